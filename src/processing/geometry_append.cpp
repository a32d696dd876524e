/*
 * Joins one geometry onto the end of another. The three shifts are taken from the target's sizes
 * before anything is copied; each copied index then goes through the shift of its own kind. The
 * quad counts are settled last, when the new faces are in place with their links translated.
 */
#include "processing/geometry_append.h"

#include "processing/quad_counts.h"

namespace tsrn {
namespace {

/// Moves the indices of a piece behind those of the target. One that is out of range must not come to name an item of
/// another piece.
struct Shift {
    int offset;
    int count;

    // With 10 items in the target and 4 in the piece, index 3 becomes 13, while 4 and -1 both
    // become -1.
    int operator()(int index) const { return index >= 0 && index < count ? offset + index : -1; }
};

}  // namespace

void AppendGeometry(Geometry& target, const Geometry& piece) {
    const Shift vertexShift{target.vertexCount(), piece.vertexCount()};
    const Shift edgeShift{target.edgeCount(), piece.edgeCount()};
    const Shift faceShift{target.faceCount(), piece.faceCount()};

    for (const tag_FVECTOR& vertex : piece.vertices) target.vertices.Append(vertex);
    for (tag_EDGE edge : piece.edges) {
        edge.vertex0 = vertexShift(edge.vertex0);
        edge.vertex1 = vertexShift(edge.vertex1);
        target.edges.Append(edge);
    }
    for (const int corner : piece.closedLines) target.closedLines.push_back(vertexShift(corner));
    bool addsQuads = false;
    for (const tag_CONNECT& source : piece.faces) {
        tag_CONNECT& face = target.faces.Append(source);
        for (int& corner : face.c) corner = vertexShift(corner);
        for (int& edge : face.e) edge = edgeShift(edge);
        // `partner` counts from 1, hence the step down and up again: behind 10 faces, partner 3
        // becomes 13. One that is out of range gives -1 + 1 = 0, which is no partner.
        if (face.partner > 0) face.partner = faceShift(face.partner - 1) + 1;
        addsQuads = addsQuads || LeadsQuad(face);
    }
    for (const tag_CLOUD_COLOR& color : piece.cloudColors) target.cloudColors.Append(color);
    if (target.cloudColors.size() != target.vertexCount()) target.cloudColors.Clear();

    if (target.quadCount > 0) {
        // The offset is the index of the first appended face.
        ClassifyFaces(target, faceShift.offset);
    } else if (addsQuads) {
        ClassifyFaces(target);
    } else {
        target.triangleCount += piece.triangleCount;
    }
}

}  // namespace tsrn
