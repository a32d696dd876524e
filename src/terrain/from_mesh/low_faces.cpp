/*
 * Selects the faces to keep and compacts the face array first, so that the edge pass sees only
 * surviving faces and removes the edges no face uses any more.
 */
#include "terrain/from_mesh/low_faces.h"

#include <algorithm>
#include <cmath>

#include "processing/compaction.h"

namespace tsrn {
namespace {

void RemoveEdgesWithoutFace(Geometry& mesh) {
    IndexSubset used(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        for (const int edge : face.e) used.Add(edge);
    }
    used.Number();
    CompactEdges(mesh, used);
}

}  // namespace

void DropLowGridFaces(Geometry& mesh, MeshToLandscapeOptions::DropMode mode, double threshold) {
    using enum MeshToLandscapeOptions::DropMode;
    constexpr double kSeaLevelTolerance = 0.01;
    if (mode == KeepAll) return;
    const auto isLow = [&](int vertex) {
        const double height = mesh.vertices[vertex].position.z;
        return mode == DropSeaLevel ? std::abs(height) < kSeaLevelTolerance : height <= threshold;
    };
    const IndexSubset kept = IndexSubset::Where(mesh.faces, [&](const tag_CONNECT& face) {
        // One corner above the limit is enough to keep a face, and a face failing HasCorners is
        // kept without its vertices being read.
        return !mesh.HasCorners(face) || !std::ranges::all_of(face.c, isLow);
    });
    if (kept.IsWholeArray()) return;

    CompactFaces(mesh, kept);
    RemoveEdgesWithoutFace(mesh);
    if (mode != DropBelow) return;
    // Kept faces may still dip under the threshold: at threshold 5, corners at 3, 5 and 8 become
    // 5, 5 and 8.
    for (tag_FVECTOR& vertex : mesh.vertices) vertex.position.z = std::max(vertex.position.z, threshold);
}

}  // namespace tsrn
