/*
 * Appends one geometry to another by copying its items and shifting their indices by the sizes the
 * target had before. The counts are brought up to date last, by classifying faces only where quads
 * are involved.
 */
#include "processing/record_merge.h"

#include "processing/quad_counts.h"

namespace tsrn {

void AppendGeometry(Geometry& target, const Geometry& source) {
    const int firstVertex = target.vertexCount();
    const int firstEdge = target.edgeCount();
    const int firstFace = target.faceCount();

    // An index that is out of range must not come to name an item of another source.
    const auto shifted = [](int index, int count, int first) { return index >= 0 && index < count ? first + index : -1; };
    for (const tag_FVECTOR& vertex : source.vertices) target.vertices.Append(vertex);
    for (tag_EDGE edge : source.edges) {
        edge.vertex0 = shifted(edge.vertex0, source.vertexCount(), firstVertex);
        edge.vertex1 = shifted(edge.vertex1, source.vertexCount(), firstVertex);
        target.edges.Append(edge);
    }

    const bool hadQuads = target.quadCount > 0;
    bool addsQuads = false;
    for (const tag_CONNECT& original : source.faces) {
        tag_CONNECT& face = target.faces.Append(original);
        for (int& edge : face.e) edge = shifted(edge, source.edgeCount(), firstEdge);
        for (int& corner : face.c) corner = shifted(corner, source.vertexCount(), firstVertex);
        // Partners count from 1: behind 10 faces, 3 becomes 10 + 2 + 1 = 13. One out of range
        // becomes -1 + 1 = 0, which means no partner.
        if (face.partner > 0) face.partner = shifted(face.partner - 1, source.faceCount(), firstFace) + 1;
        addsQuads = addsQuads || LeadsQuad(face);
    }
    if (hadQuads || addsQuads) {
        // A target that had quads keeps its counts and only the new faces are added. One that gets
        // its first quads may still hold unclassified faces, so it is counted from 0.
        ClassifyFaces(target, hadQuads ? firstFace : 0);
    } else {
        target.triangleCount += source.triangleCount;
    }
}

}  // namespace tsrn
