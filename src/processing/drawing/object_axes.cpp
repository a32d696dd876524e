/*
 * Turns points from an entity's own axes to world axes with a matrix built from the extrusion
 * direction; a text's insertion and axes turn likewise, but also lose their tiny components.
 */
#include "processing/drawing/object_axes.h"

#include "core/matrix.h"
#include "core/numbers.h"
#include "core/vector_maths.h"

namespace tsrn {

Matrix4 ArbitraryAxes(const Vec3& extrusion) {
    const Vec3 z = NormalizeVector(SanitizeVector(extrusion));
    Matrix4 axes;
    if (z == Vec3{}) return axes;
    constexpr double kUprightLimit = 1.0 / 64;
    // Close to the z axis, the cross product with (0, 0, 1) would be almost zero, so the y axis
    // takes its place.
    const bool upright = std::abs(z.x) < kUprightLimit && std::abs(z.y) < kUprightLimit;
    const Vec3 x = NormalizeVector(CrossProduct(upright ? Vec3{0, 1, 0} : Vec3{0, 0, 1}, z));
    const Vec3 y = NormalizeVector(CrossProduct(z, x));
    // For (0, 0, -1) the axes are (-1, 0, 0), (0, 1, 0) and (0, 0, -1), so the point (5, 2, 0)
    // lands at (-5, 2, 0).
    for (int row = 0; row < 3; ++row) axes[row] = {x[row], y[row], z[row], 0};
    return axes;
}

void ApplyExtrusion(Geometry& geometry, const Vec3& extrusion) {
    const Matrix4 axes = ArbitraryAxes(extrusion);
    for (tag_FVECTOR& vertex : geometry.vertices) vertex.position = axes * vertex.position;
}

void ApplyExtrusion(tag_DXF_DATA& record, const Vec3& extrusion) {
    ApplyExtrusion(record.geometry(), extrusion);
    if (!record.text) return;
    const Matrix4 axes = ArbitraryAxes(extrusion);
    record.text->insertion = WithoutRoundingNoise(axes * record.text->insertion);
    for (Vec3& axis : record.text->axes) axis = WithoutRoundingNoise(axes * axis);
}

Vec3 WithoutRoundingNoise(const Vec3& v) {
    constexpr double kNoise = 1e-6;
    return {ZeroIfBelow(v.x, kNoise), ZeroIfBelow(v.y, kNoise), ZeroIfBelow(v.z, kNoise)};
}

}  // namespace tsrn
