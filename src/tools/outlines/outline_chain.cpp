/*
 * Turns the loose edges of a drawing into lines whose vertices and edges stand in order, and
 * answers simple questions about such lines. SplitIntoChains first lifts out the recorded closed
 * lines that touch others, then joins ends that nearly meet, and lets ChainSplitter walk along
 * what is left. These steps change how many edges meet at a vertex, so their order decides where
 * lines are cut: a vertex with two edges is passed through, one with any other number ends a line.
 */
#include "tools/outlines/outline_chain.h"

#include <numeric>
#include <ranges>
#include <set>

#include "core/vector_maths.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/seam_closing.h"
#include "processing/vertex_set_index.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

// Walks the edges from vertex to vertex and puts each into one chain. It serves for a single
// Split, which moves the chains out and leaves the edges used.
class ChainSplitter {
public:
    explicit ChainSplitter(const Geometry& drawing)
        : drawing_(drawing), edgesAt_(drawing.vertexCount()), next_(drawing.vertexCount()), used_(drawing.edgeCount()) {
        for (int index = 0; index < drawing.edgeCount(); ++index) {
            const tag_EDGE& edge = drawing.edges[index];
            // An edge from a vertex to itself counts as used from the start and is not listed, so
            // it cannot make its vertex look like a branch.
            used_[index] = edge.vertex0 == edge.vertex1;
            if (used_[index]) continue;
            edgesAt_[edge.vertex0].push_back(index);
            edgesAt_[edge.vertex1].push_back(index);
        }
    }

    std::vector<Geometry> Split() {
        // Lines with an end or a branch go first. What is left then runs only through vertices
        // with two edges, so the second round finds rings and may start at any of their corners.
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
        // Used edges do not become free again, so the search goes on from where it stopped and
        // passes each edge of a vertex once.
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
            // There is a free edge here: Split has checked the start, and any later vertex has two
            // edges, of which the walk has used one.
            const int index = *FindEdge(vertex);
            used_[index] = true;
            const tag_EDGE& edge = drawing_.edges[index];
            vertex = edge.vertex0 == vertex ? edge.vertex1 : edge.vertex0;
        } while (vertex != start && IsInsideLine(vertex));
        // Two edges between the same two vertices lead back to the start after two corners. That
        // is no ring and becomes an open line.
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

/// The closed lines of a drawing that others touch, so that its edges do not tell them apart. Every edge must be sound.
class TouchedLines {
public:
    explicit TouchedLines(Geometry& drawing)
        : drawing_(drawing),
          edgesAt_(CountEdgesAtVertices(drawing)),
          sides_(drawing.vertexCount(), drawing.edgeCount()),
          isDrawn_(drawing.edgeCount()) {
        // Edges between the same two vertices share a side number, whichever way they run. `work`
        // keeps it, so that Take can erase them all.
        for (tag_EDGE& edge : drawing.edges) isDrawn_[edge.work = SideBetween(edge.vertex0, edge.vertex1)] = true;
    }

    /// Takes them out of the drawing. Of several with the same sides only the first is returned.
    std::vector<Geometry> Take() {
        for (const auto line : std::views::split(drawing_.closedLines, Geometry::kEndOfLine)) {
            if (IsTouched(line)) Add(line);
        }
        // Only after the last line, since lines may share a side: of two squares drawn wall to
        // wall, both must still find it drawn.
        for (const int side : std::views::join(taken_)) isDrawn_[side] = false;
        drawing_.edges.EraseIf([&](const tag_EDGE& edge) { return !isDrawn_[edge.work]; });
        return std::move(outlines_);
    }

private:
    using Line = std::ranges::subrange<std::vector<int>::iterator>;

    int SideBetween(int a, int b) { return sides_.Insert({std::min(a, b), std::max(a, b)}).number; }

    bool IsTouched(Line line) const {
        const auto isThere = [&](int corner) { return drawing_.vertices.Contains(corner); };
        const auto isApart = [&](int corner) { return edgesAt_[corner] == 2; };
        // The vertices are checked first, as edgesAt_ has no entry for others. A line with two
        // edges at every corner is left to ChainSplitter. An empty one fails too, so Add can ask
        // for a first corner.
        return std::ranges::all_of(line, isThere) && !std::ranges::all_of(line, isApart);
    }

    void Add(Line line) {
        constexpr int kFewestSides = 3;
        OutlineLoop corners;
        std::vector<int> sides;
        // Corners 4 5 5 6 4 give the sides 4-5, 5-6 and 6-4 and the positions of 4, 5 and 6. Each
        // step stores the corner it leaves, so the closing one is not stored twice.
        for (int last = line.front(); const int corner : line) {
            if (corner == last) continue;
            sides.push_back(SideBetween(last, corner));
            corners.push_back(drawing_.vertices[std::exchange(last, corner)].position);
        }
        // Insert also numbers sides that the drawing lacks. Those numbers lie past the flags or at
        // one that is not set.
        const auto isDrawn = [&](int side) { return side < std::ssize(isDrawn_) && isDrawn_[side]; };
        if (sides.size() < kFewestSides || !std::ranges::all_of(sides, isDrawn)) return;

        // Sorted, the sides compare equal wherever the line starts and whichever way it runs.
        std::ranges::sort(sides);
        if (taken_.insert(std::move(sides)).second) outlines_.push_back(MakeClosedOutline(corners));
    }

    Geometry& drawing_;
    std::vector<int> edgesAt_;
    VertexSetIndex<2> sides_;
    std::vector<bool> isDrawn_;  ///< For each side, whether the drawing has it.
    std::set<std::vector<int>> taken_;
    std::vector<Geometry> outlines_;
};

/// Joins the ends of lines that miss each other by no more than `reach`, if that is little against their edges.
void JoinLooseEnds(Geometry& drawing, double reach) {
    // At a reach of 0.1, loose ends on edges shorter than 10 have to wait. The next round, at
    // 0.01, takes those on edges longer than 1, and so on.
    constexpr double kLeastEdge = 100;  // In reaches.
    const std::vector<int> edgesAt = CountEdgesAtVertices(drawing);
    std::vector<int> ends;
    bool leavesAny = false;
    for (const tag_EDGE& edge : drawing.edges) {
        const Vec3 &from = drawing.vertices[edge.vertex0].position, &to = drawing.vertices[edge.vertex1].position;
        const bool isShort = AreNear(from, to, kLeastEdge * reach);
        for (const int vertex : {edge.vertex0, edge.vertex1}) {
            if (edgesAt[vertex] != 1) continue;
            if (!isShort) ends.push_back(vertex);
            leavesAny |= isShort;
        }
    }

    std::vector<int> joined(drawing.vertexCount());
    std::iota(joined.begin(), joined.end(), 0);
    const std::vector<int> places = MoveTogether(drawing, ends, {reach, reach, reach});
    std::vector<int> firstAt;
    for (std::size_t i = 0; i < ends.size(); ++i) {
        // This relies on places being numbered in the order they first turn up: a number equal to
        // the count is a new place. The first end there then stands for all the others.
        if (places[i] == std::ssize(firstAt)) firstAt.push_back(ends[i]);
        joined[ends[i]] = firstAt[places[i]];
    }
    RenumberVertexUses(drawing, [&](int vertex) { return joined[vertex]; });
    // An infinite reach stays infinite when divided, so without the last test the rounds would not
    // end.
    if (leavesAny && reach > kCoincidentWithin && reach < HUGE_VAL) JoinLooseEnds(drawing, reach / 10);
}

}  // namespace

std::vector<Geometry> SplitIntoChains(Geometry drawing, double reach) {
    RemoveBadEdgesAndFaces(drawing);
    // Once these lines are gone, one that met them at a corner has a free end there or runs
    // straight through, and the steps below count the edges afresh.
    std::vector<Geometry> chains = TouchedLines(drawing).Take();
    JoinLooseEnds(drawing, reach);
    std::ranges::move(ChainSplitter(drawing).Split(), std::back_inserter(chains));
    return chains;
}

Geometry MakeClosedOutline(std::span<const Vec3> corners) {
    Geometry outline;
    for (const Vec3& corner : corners) outline.AddVertex(corner);
    BuildChain(outline, ChainEnds::Closed);
    return outline;
}

// Direction counts too: edge 0 must run from vertex 0 to 1. An empty geometry passes as a closed
// chain, and a single vertex without edges as an open one.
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

// Adds up triangles that fan out from the first corner. The square (0,0), (2,0), (2,2), (0,2)
// gives 4 + 4, halved to 4. Fewer than three corners give 0.
double SignedArea(std::span<const Vec3> corners) {
    double doubled = 0;
    for (std::size_t i = 2; i < corners.size(); ++i) {
        doubled += CrossXy(corners[i - 1] - corners.front(), corners[i] - corners.front());
    }
    return doubled / 2;
}

}  // namespace tsrn
