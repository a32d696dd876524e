/*
 * Finds the face under a pixel and toggles the highlight of a face or of the region around it.
 * Picking projects each face, weighs its corners at the pixel and keeps the smallest positive
 * depth. The highlight is the lowest bit of `alignState`, which both toggling functions change in
 * place.
 */
#include "processing/face_picking.h"

namespace tsrn {
namespace {

/// Twice the signed area of the triangle that two projected corners make with a pixel.
double AreaWith(const tag_PROJECTED_POINT& a, const tag_PROJECTED_POINT& b, double x, double y) {
    return (a.sx - x) * (b.sy - y) - (a.sy - y) * (b.sx - x);
}

/// The depth of a face at a pixel that lies inside it or on its outline.
std::optional<double> DepthAt(const Geometry& mesh, const tag_CONNECT& face, const Projection& projection, int x,
                              int y) {
    const auto corner = [&](int index) { return projection.ProjectVertex(mesh.CornerPosition(face, index)); };
    const tag_PROJECTED_POINT a = corner(0), b = corner(1), c = corner(2);
    // Each corner's weight is the area opposite it. Corners (0, 0), (4, 0), (0, 4) and pixel (1,
    // 1) give 8, 4, 4 of 16, so weights 0.5, 0.25, 0.25. Dividing by the signed sum makes either
    // winding count as a hit.
    const Vec3 areas{AreaWith(b, c, x, y), AreaWith(c, a, x, y), AreaWith(a, b, x, y)};
    const double whole = areas.x + areas.y + areas.z;
    if (whole == 0) return std::nullopt;
    const Vec3 weights = areas / whole;
    if (weights.x < 0 || weights.y < 0 || weights.z < 0) return std::nullopt;
    return DotProduct(weights, {a.depth(), b.depth(), c.depth()});
}

std::uint8_t Toggled(std::uint8_t state) {
    // Only the lowest bit changes, so 0 pairs with 1 and 2 with 3.
    return state ^ 1;
}

}  // namespace

std::optional<PickedFace> PickLayerFace(const tag_LAYER_DATA& layer, const Projection& projection, int x, int y) {
    std::optional<PickedFace> picked;
    double nearest = std::numeric_limits<double>::infinity();
    for (tag_DXF_DATA& record : layer.records()) {
        for (int index = 0; index < record.faceCount(); ++index) {
            if (!record.HasCorners(record.faces[index])) continue;
            // A miss becomes depth 0, which the test below rejects.
            const double depth = DepthAt(record, record.faces[index], projection, x, y).value_or(0);
            if (depth > 0 && depth < nearest) {
                nearest = depth;
                picked = {&record, index};
            }
        }
    }
    return picked;
}

void ToggleFaceHighlight(Geometry& mesh, int faceIndex) {
    tag_CONNECT* face = mesh.faces.Get(faceIndex);
    if (!face) return;
    face->alignState = Toggled(face->alignState);
    // The partner copies the new state rather than toggling its own, so halves that differed end
    // up alike.
    if (tag_CONNECT* partner = mesh.Partner(*face)) partner->alignState = face->alignState;
}

void HighlightFaceRegion(Geometry& mesh, int faceIndex) {
    tag_CONNECT* seed = mesh.faces.Get(faceIndex);
    if (!seed || !mesh.HasEdges(*seed)) return;
    const std::uint8_t newState = Toggled(seed->alignState);

    std::vector<std::vector<tag_CONNECT*>> facesAt(mesh.edgeCount());
    for (tag_CONNECT& face : mesh.faces) {
        // Only faces in the seed's pair of states join: from a seed of 2, faces of 2 or 3 do,
        // while 0 and 1 bound the region.
        if ((face.alignState != newState && face.alignState != Toggled(newState)) || !mesh.HasEdges(face)) continue;
        for (const int edge : face.e) facesAt[edge].push_back(&face);
    }
    for (std::vector<tag_CONNECT*> pending{seed}; !pending.empty();) {
        tag_CONNECT& face = *pending.back();
        pending.pop_back();
        face.alignState = newState;
        for (const int edge : face.e) {
            pending.insert(pending.end(), facesAt[edge].begin(), facesAt[edge].end());
            // Emptying the list lets each edge hand out its faces once, which is what ends the
            // loop.
            facesAt[edge].clear();
        }
    }
}

}  // namespace tsrn
