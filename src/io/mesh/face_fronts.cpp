/*
 * Checks whether an object's faces agree with each other and point outward, and has them aligned
 * only if not.
 */
#include "io/mesh/face_fronts.h"

#include <algorithm>
#include <vector>

#include "core/geometry_measures.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

bool FacesAgree(const Geometry& object) {
    std::vector<int> surplus(object.edgeCount());
    for (const tag_CONNECT& face : object.faces) {
        // Two faces that agree run along their shared edge in opposite senses and cancel to 0. A
        // border edge is left with 1 or -1, and two faces that clash give 2 or -2.
        for (const int edge : face.e) surplus[edge] += SenseOf(face, object.edges[edge]);
    }
    return std::ranges::all_of(surplus, [](int count) { return std::abs(count) <= 1; });
}

bool IsInsideOut(const Geometry& object) {
    SurfaceSums sums;
    sums.Add(object);
    // The sign of the volume is asked for last, as it means nothing for an open or flat surface.
    return sums.IsBalanced() && sums.HasVolume() && sums.volume() < 0;
}

}  // namespace

void ChooseFaceFronts(Geometry& object) {
    const auto hasSides = [&](const tag_CONNECT& face) { return object.HasEdges(face); };
    if (!std::all_of(object.faces.begin(), object.faces.end(), hasSides)) return;
    // Aligning takes longer than reading, and most files need none.
    if (!FacesAgree(object) || IsInsideOut(object)) AlignSurfaceNormals(object, OpenPatches::AsMost);
}

}  // namespace tsrn
