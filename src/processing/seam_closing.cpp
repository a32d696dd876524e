#include "processing/seam_closing.h"

#include "core/vector_maths.h"
#include "processing/mesh_cleanup.h"
#include "processing/mesh_edges.h"
#include "processing/position_table.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

/// The edges that do not join two faces, which in an outline is all of them.
class Rim {
public:
    explicit Rim(const Geometry& geometry)
        : geometry_(geometry), shortestAt_(geometry.vertexCount(), HUGE_VAL), placeOf_(geometry.vertexCount()) {
        const std::vector<int> faceCounts = CountFacesAtEdges(geometry);
        std::vector<char> atRim(geometry.vertexCount());
        for (int index = 0; index < geometry.edgeCount(); ++index) {
            const tag_EDGE& edge = geometry.edges[index];
            const double length =
                PointDistance(geometry.vertices[edge.vertex0].position, geometry.vertices[edge.vertex1].position);
            for (const int end : {edge.vertex0, edge.vertex1}) shortestAt_[end] = std::min(shortestAt_[end], length);
            if (faceCounts[index] >= 2) continue;
            edges_.push_back(index);
            atRim[edge.vertex0] = atRim[edge.vertex1] = true;
        }
        for (int vertex = 0; vertex < geometry.vertexCount(); ++vertex) {
            if (atRim[vertex]) vertices_.push_back(vertex);
        }
    }

    bool empty() const { return edges_.empty(); }

    /// The vertices at places where an edge of the rim lies on no other, and every edge is longer than `leastEdge`.
    std::vector<int> OpenVertices(double leastEdge) {
        PositionTable places(geometry_.vertices, std::ssize(vertices_));
        for (const int vertex : vertices_) {
            const int place = places.FindOrFile(geometry_.vertices[vertex].position, vertex);
            shortestAt_[place] = std::min(shortestAt_[place], shortestAt_[vertex]);
            placeOf_[vertex] = place;
        }
        std::vector<std::pair<int, int>> sides;
        for (const int index : edges_) {
            const tag_EDGE& edge = geometry_.edges[index];
            sides.push_back(std::minmax(placeOf_[edge.vertex0], placeOf_[edge.vertex1]));
        }
        std::ranges::sort(sides);
        std::vector<char> isOpen(geometry_.vertexCount());
        for (auto side = sides.begin(); side != sides.end();) {
            const auto next = std::find_if(side, sides.end(), [&](const auto& other) { return other != *side; });
            if (next - side == 1) isOpen[side->first] = isOpen[side->second] = true;
            side = next;
        }
        std::vector<int> open;
        std::ranges::copy_if(vertices_, std::back_inserter(open), [&](int vertex) {
            return isOpen[placeOf_[vertex]] && shortestAt_[placeOf_[vertex]] > leastEdge;
        });
        return open;
    }

private:
    const Geometry& geometry_;
    std::vector<int> edges_;
    std::vector<int> vertices_;
    std::vector<double> shortestAt_;
    std::vector<int> placeOf_;  ///< The first vertex where each one is.
};

}  // namespace

std::vector<int> MoveTogether(Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach) {
    Geometry places;
    for (const int vertex : chosen) {
        const int place = places.AddVertex(geometry.vertices[vertex].position);
        places.AddEdge(place, place);
    }
    WeldVertices(places, reach);
    std::vector<int> placeOf;
    for (const tag_EDGE& edge : places.edges) {
        geometry.vertices[chosen[placeOf.size()]].position = places.vertices[edge.vertex0].position;
        placeOf.push_back(edge.vertex0);
    }
    return placeOf;
}

bool CloseSeams(Geometry& geometry, const Vec3& reach) {
    constexpr double kStep = 10;
    constexpr double kLeastEdge = 4;  // In reaches: no edge may collapse.
    Rim rim(geometry);
    if (rim.empty()) return false;
    // The narrowest first: a bevel on a layer of its own, or the play of a shaft, may be narrower than the reach.
    const double farthest = std::max({reach.x, reach.y, reach.z});
    for (double within = kCoincidentWithin; within < farthest;) {
        within = std::min(kStep * within, farthest);
        MoveTogether(geometry, rim.OpenVertices(kLeastEdge * within), reach * (within / farthest));
    }
    return true;
}

}  // namespace tsrn
