#include "processing/seam_closing.h"

#include "core/vector_maths.h"
#include "processing/mesh_cleanup.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_set_index.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

/// The places where the chosen vertices are after a weld, and an edge from each vertex's place to itself.
Geometry WeldedPlaces(const Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach) {
    Geometry places;
    for (const int vertex : chosen) {
        const int place = places.AddVertex(geometry.vertices[vertex].position);
        places.AddEdge(place, place);
    }
    WeldVertices(places, reach);
    return places;
}

/// The edges that do not join two faces, which in an outline is all of them.
class Rim {
public:
    explicit Rim(Geometry& geometry)
        : geometry_(geometry), shortestAt_(geometry.vertexCount(), HUGE_VAL), joined_(geometry.vertexCount()) {
        std::iota(joined_.begin(), joined_.end(), 0);
        const std::vector<int> faceCounts = CountFacesAtEdges(geometry);
        std::vector<char> atRim(geometry.vertexCount());
        for (int index = 0; index < geometry.edgeCount(); ++index) {
            const std::array ends{geometry.edges[index].vertex0, geometry.edges[index].vertex1};
            const double length =
                PointDistance(geometry.vertices[ends[0]].position, geometry.vertices[ends[1]].position);
            for (const int end : ends) shortestAt_[end] = std::min(shortestAt_[end], length);
            if (faceCounts[index] >= 2) continue;
            sides_.push_back(ends);
            for (const int end : ends) atRim[end] = true;
        }
        for (int vertex = 0; vertex < geometry.vertexCount(); ++vertex) {
            if (atRim[vertex]) vertices_.push_back(vertex);
        }
    }

    bool empty() const { return sides_.empty(); }

    bool HasGapsWithin(const Vec3& reach) const {
        return WeldedPlaces(geometry_, vertices_, reach).vertices.size() < std::ssize(vertices_);
    }

    /// Joins the ends of sides that lie on no other to each other and to closed places, which stay where they are.
    /// Vertices at edges no longer than `leastEdge` take no part.
    void Close(const Vec3& reach, double leastEdge) {
        const std::vector<char> isOpen = FindOpenPlaces();
        std::vector<int> chosen;
        for (const bool open : {false, true}) {
            std::ranges::copy_if(vertices_, std::back_inserter(chosen),
                                 [&](int vertex) { return isOpen[vertex] == open && shortestAt_[vertex] > leastEdge; });
        }
        if (chosen.empty() || !isOpen[chosen.back()]) return;

        const Geometry places = WeldedPlaces(geometry_, chosen, reach);
        std::vector<int> firstAt;
        for (std::size_t i = 0; i < chosen.size(); ++i) {
            const int vertex = chosen[i];
            const int place = places.edges[i].vertex0;
            if (place == std::ssize(firstAt)) firstAt.push_back(vertex);
            if (!isOpen[vertex]) continue;
            joined_[vertex] = firstAt[place];
            shortestAt_[firstAt[place]] = std::min(shortestAt_[firstAt[place]], shortestAt_[vertex]);
        }
        std::erase_if(vertices_, [&](int vertex) { return joined_[vertex] != vertex; });
        for (auto& ends : sides_) ends = {joined_[ends[0]], joined_[ends[1]]};
    }

    /// Until this call, vertices that have joined others are where they were.
    void MoveVertices() {
        for (int vertex = 0; vertex < geometry_.vertexCount(); ++vertex) {
            int place = vertex;
            while (joined_[place] != place) place = joined_[place];
            if (place != vertex) geometry_.vertices[vertex].position = geometry_.vertices[place].position;
        }
    }

private:
    std::vector<char> FindOpenPlaces() const {
        // Sides that lie on each other have one place.
        VertexSetIndex<2> places(geometry_.vertexCount(), static_cast<int>(sides_.size()));
        std::vector<int> placeOf;
        std::vector<int> sidesAt;
        for (const auto& [from, to] : sides_) {
            const auto [place, isNew] = places.Insert({std::min(from, to), std::max(from, to)});
            if (isNew) sidesAt.push_back(0);
            ++sidesAt[place];
            placeOf.push_back(place);
        }
        std::vector<char> isOpen(geometry_.vertexCount());
        for (std::size_t side = 0; side < sides_.size(); ++side) {
            if (sidesAt[placeOf[side]] > 1) continue;
            for (const int end : sides_[side]) isOpen[end] = true;
        }
        return isOpen;
    }

    Geometry& geometry_;
    std::vector<std::array<int, 2>> sides_;
    std::vector<int> vertices_;
    std::vector<double> shortestAt_;
    std::vector<int> joined_;  ///< Itself for a vertex that stays.
};

}  // namespace

std::vector<int> MoveTogether(Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach) {
    const Geometry places = WeldedPlaces(geometry, chosen, reach);
    std::vector<int> placeOf;
    for (const tag_EDGE& edge : places.edges) {
        geometry.vertices[chosen[placeOf.size()]].position = places.vertices[edge.vertex0].position;
        placeOf.push_back(edge.vertex0);
    }
    return placeOf;
}

bool CloseSeams(Geometry& geometry, const Vec3& reach) {
    constexpr double kLeastEdge = 4;  // In reaches: no edge may collapse.
    Rim rim(geometry);
    if (rim.empty()) return false;
    if (!rim.HasGapsWithin(reach)) return true;
    // The narrowest first: a bevel on a layer of its own, or the play of a shaft, may be narrower than the reach.
    const double farthest = std::max({reach.x, reach.y, reach.z});
    for (int step = static_cast<int>(std::ceil(std::log10(farthest / kCoincidentWithin))) - 1; step >= 0; --step) {
        const double share = std::pow(10, -step);
        rim.Close(reach * share, kLeastEdge * share * farthest);
    }
    rim.MoveVertices();
    return true;
}

}  // namespace tsrn
