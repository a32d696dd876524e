#include "tools/outlines/outline_chain.h"

namespace tsrn {
namespace {

class ChainSplitter {
public:
    explicit ChainSplitter(const Geometry& drawing)
        : drawing_(drawing), edgesAt_(drawing.vertexCount()), next_(drawing.vertexCount()), used_(drawing.edgeCount()) {
        for (int index = 0; index < drawing.edgeCount(); ++index) {
            const tag_EDGE& edge = drawing.edges[index];
            used_[index] = edge.vertex0 == edge.vertex1 || !drawing.vertices.Contains(edge.vertex0) ||
                           !drawing.vertices.Contains(edge.vertex1);
            if (used_[index]) continue;
            edgesAt_[edge.vertex0].push_back(index);
            edgesAt_[edge.vertex1].push_back(index);
        }
    }

    std::vector<Geometry> Split() {
        for (const bool isRing : {false, true}) {
            for (int vertex = 0; vertex < drawing_.vertexCount(); ++vertex) {
                while (IsInsideLine(vertex) == isRing && FindEdge(vertex)) Follow(vertex);
            }
        }
        return std::move(chains_);
    }

private:
    bool IsInsideLine(int vertex) const { return edgesAt_[vertex].size() == 2; }

    /// The first edge there that is in no chain yet.
    std::optional<int> FindEdge(int vertex) {
        const std::vector<int>& edges = edgesAt_[vertex];
        int& next = next_[vertex];
        while (next < std::ssize(edges) && used_[edges[next]]) ++next;
        return next < std::ssize(edges) ? std::optional(edges[next]) : std::nullopt;
    }

    void Follow(int start) {
        constexpr int kFewestInRing = 3;
        Geometry& chain = chains_.emplace_back();
        int vertex = start;
        do {
            chain.AddVertex(drawing_.vertices[vertex].position);
            const int index = *FindEdge(vertex);
            used_[index] = true;
            const tag_EDGE& edge = drawing_.edges[index];
            vertex = edge.vertex0 == vertex ? edge.vertex1 : edge.vertex0;
        } while (vertex != start && IsInsideLine(vertex));
        const bool closed = vertex == start && chain.vertexCount() >= kFewestInRing;
        if (vertex != start) chain.AddVertex(drawing_.vertices[vertex].position);
        BuildChain(chain, closed ? ChainEnds::Closed : ChainEnds::Open);
    }

    const Geometry& drawing_;
    std::vector<std::vector<int>> edgesAt_;
    std::vector<int> next_;  ///< For each vertex, where to go on looking for a free edge.
    std::vector<bool> used_;
    std::vector<Geometry> chains_;
};

}  // namespace

std::vector<Geometry> SplitIntoChains(const Geometry& drawing) {
    return ChainSplitter(drawing).Split();
}

Geometry MakeClosedOutline(std::span<const Vec3> corners) {
    Geometry outline;
    for (const Vec3& corner : corners) outline.AddVertex(corner);
    BuildChain(outline, ChainEnds::Closed);
    return outline;
}

bool IsChain(const Geometry& outline) {
    const int count = outline.vertexCount();
    if (outline.edgeCount() != count && outline.edgeCount() != count - 1) return false;
    for (int i = 0; i < outline.edgeCount(); ++i) {
        if (outline.edges[i].vertex0 != i || outline.edges[i].vertex1 != (i + 1) % count) return false;
    }
    return true;
}

bool IsClosedChain(const Geometry& outline) {
    return outline.edgeCount() == outline.vertexCount() && IsChain(outline);
}

double SignedArea(std::span<const Vec3> corners) {
    double doubled = 0;
    for (std::size_t i = 2; i < corners.size(); ++i) {
        doubled += CrossXy(corners[i - 1] - corners.front(), corners[i] - corners.front());
    }
    return doubled / 2;
}

}  // namespace tsrn
