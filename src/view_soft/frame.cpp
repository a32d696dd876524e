/*
 * Holds the tests and choices that come before drawing: whether a record is shown, which pen it
 * gets, and which faces are worth painting. Vertices are projected once per record, and
 * VisibleCorners then picks a face's corners from them by index. FacesViewer works on the corners
 * that this returns.
 */
#include "view_soft/frame.h"

#include <algorithm>

#include "core/state.h"

namespace tsrn {
namespace {

bool IsPen(int pen) {
    return pen > 0 && pen < kPenCount;
}

}  // namespace

bool Frame::Cancelled() const {
    // The check must come first, as it is what can bring the flag up to date during a paint.
    state.CheckForUserCancel();
    return state.cancelled;
}

bool IsShown(const tag_DXF_DATA& record) {
    return record.layer() && record.layer()->output && !record.vertices.empty();
}

std::uint8_t RecordPen(const tag_DXF_DATA& record) {
    // A record with pen 0 on a layer with pen 7 gets 7; without a layer it gets the default pen.
    if (IsPen(record.pen)) return static_cast<std::uint8_t>(record.pen);
    return record.layer() ? LayerPen(*record.layer()) : kDefaultPen;
}

std::uint8_t LayerPen(const tag_LAYER_DATA& layer) {
    return static_cast<std::uint8_t>(IsPen(layer.material.pen) ? layer.material.pen : kDefaultPen);
}

std::optional<std::uint8_t> LayerComparePen(const TTsrnBase& state, const tag_LAYER_DATA* layer) {
    const ToolState& tools = state.model().tools;
    if (!tools.layerCompareMode) return std::nullopt;
    // The target is tested first, so a layer that is both target and moved shows as the target.
    if (layer == tools.targetLayer) return state.drawPens[kPenLayerTarget];
    return state.drawPens[layer == tools.moveLayer ? kPenLayerMove : kPenLayerOther];
}

ProjectedVertices::ProjectedVertices(const Geometry& geometry, const Projection& projection) {
    points_.reserve(geometry.vertexCount());
    for (const tag_FVECTOR& vertex : geometry.vertices) points_.push_back(projection.ProjectVertex(vertex.position));
}

std::optional<ProjectedFace> VisibleCorners(const tag_CONNECT& face, const ProjectedVertices& vertices,
                                            const Viewport& viewport) {
    const tag_PROJECTED_POINT *a = vertices.Get(face.c[0]), *b = vertices.Get(face.c[1]), *c = vertices.Get(face.c[2]);
    // Equal pointers mean that the face names one vertex twice.
    if (!a || !b || !c || a == b || b == c || a == c) return std::nullopt;
    if (!(a->depth() > 0 && b->depth() > 0 && c->depth() > 0)) return std::nullopt;
    const auto [left, right] = std::minmax({a->sx, b->sx, c->sx});
    const auto [top, bottom] = std::minmax({a->sy, b->sy, c->sy});
    if (right <= 0 || left >= viewport.right() || bottom <= 0 || top >= viewport.bottom()) return std::nullopt;
    return ProjectedFace{*a, *b, *c};
}

bool FacesViewer(const ProjectedFace& face, const Projection& projection) {
    // The offsets have x to the right and z upwards, so y is the axis of sight. A face seen
    // edge-on gives 0 and counts as turned away.
    const Vec3 origin = projection.PixelOffset(face[0].view);
    // Corners that run clockwise on the screen give a product that points away from the eye.
    return CrossProduct(projection.PixelOffset(face[1].view) - origin, projection.PixelOffset(face[2].view) - origin)
               .y > 0;
}

}  // namespace tsrn
