/*
 * Joins one geometry to the end of another by shifting every index in the copied items by the
 * counts the target had beforehand. It can also number items through their work words, which
 * overwrites whatever a pass left there.
 */
#include "core/geometry_append.h"

namespace tsrn {
namespace {

template <class Array>
void Renumber(Array& items) {
    int index = 0;
    for (auto& item : items) item.work = index++;
}

}  // namespace

void AppendGeometry(Geometry& target, const Geometry& piece) {
    // Taken before anything is appended, because the counts grow with it. With 4 vertices in the
    // target, the piece's corner 2 becomes 6.
    const int vertexOffset = target.vertexCount();
    const int edgeOffset = target.edgeCount();
    const int faceOffset = target.faceCount();

    for (const tag_FVECTOR& vertex : piece.vertices) target.vertices.Append(vertex);
    for (tag_EDGE edge : piece.edges) {
        edge.vertex0 += vertexOffset;
        edge.vertex1 += vertexOffset;
        target.edges.Append(edge);
    }
    for (const tag_CONNECT& source : piece.faces) {
        tag_CONNECT& face = target.faces.Append(source);
        for (int& corner : face.c) corner += vertexOffset;
        for (int& edge : face.e) edge += edgeOffset;
        // Partners count from 1, so 0 must stay 0 to mean a single triangle. After 10 earlier
        // faces, partner 2 becomes 12.
        if (face.partner != 0) face.partner += faceOffset;
    }
    for (const tag_CLOUD_COLOR& color : piece.cloudColors) target.cloudColors.Append(color);
    if (target.cloudColors.size() != target.vertexCount()) target.cloudColors.Clear();
    target.triangleCount += piece.triangleCount;
    target.quadCount += piece.quadCount;
}

void RenumberGeometry(Geometry& geometry) {
    Renumber(geometry.vertices);
    Renumber(geometry.edges);
    Renumber(geometry.faces);
}

void RenumberGeometry(const RecordList& records) {
    for (tag_DXF_DATA& record : records) RenumberGeometry(record);
}

}  // namespace tsrn
