#include "processing/seam_closing.h"

#include "core/vector_maths.h"
#include "processing/mesh_cleanup.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

/// The ends of the edges that do not join two faces, which in an outline is all of them.
std::vector<int> RimVertices(const Geometry& geometry) {
    const std::vector<int> faceCounts = CountFacesAtEdges(geometry);
    std::vector<char> atRim(geometry.vertexCount());
    for (int edge = 0; edge < geometry.edgeCount(); ++edge) {
        if (faceCounts[edge] < 2) atRim[geometry.edges[edge].vertex0] = atRim[geometry.edges[edge].vertex1] = true;
    }
    std::vector<int> rim;
    for (int vertex = 0; vertex < geometry.vertexCount(); ++vertex) {
        if (atRim[vertex]) rim.push_back(vertex);
    }
    return rim;
}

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
    const std::vector<int> rim = RimVertices(geometry);
    if (rim.empty()) return false;
    std::vector<double> shortestAt(geometry.vertexCount(), HUGE_VAL);
    for (const tag_EDGE& edge : geometry.edges) {
        const double length =
            PointDistance(geometry.vertices[edge.vertex0].position, geometry.vertices[edge.vertex1].position);
        for (const int end : {edge.vertex0, edge.vertex1}) shortestAt[end] = std::min(shortestAt[end], length);
    }
    const double farthest = std::max({reach.x, reach.y, reach.z});
    std::vector<int> chosen;
    for (double share = 1; chosen.size() < rim.size() && share * farthest > kCoincidentWithin; share /= kStep) {
        chosen.clear();
        for (const int vertex : rim) {
            if (shortestAt[vertex] > kLeastEdge * share * farthest) chosen.push_back(vertex);
        }
        MoveTogether(geometry, chosen, reach * share);
    }
    return true;
}

}  // namespace tsrn
