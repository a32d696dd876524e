#include "core/projection.h"

#include "core/matrix.h"
#include "core/numbers.h"

namespace tsrn {
namespace {

constexpr int kFarOutside = 10'000;

Vec3 ToViewFrame(const Matrix4& matrix, const Vec3& position) {
    constexpr double kNegligible = 1e-6;
    const Vec3 view = matrix * position;
    return {ZeroIfBelow(view.x, kNegligible), ZeroIfBelow(view.y, kNegligible), ZeroIfBelow(view.z, kNegligible)};
}

}  // namespace

Vec3 Projection::PixelOffset(const Vec3& view) const {
    const double depth = parallelDepth.value_or(view.y);
    if (depth == 0) return {};
    return {view.x / depth * viewport.width, 0, view.z / depth * viewport.width};
}

tag_PROJECTED_POINT Projection::ProjectVertex(const Vec3& position) const {
    const Vec3 view = ToViewFrame(matrix, position);
    if (view.y == 0) return {view, FloorToInt(view.x) + kFarOutside, FloorToInt(view.z) + kFarOutside};
    const Vec3 offset = PixelOffset(view);
    return {view, FloorToInt(viewport.centreX() + offset.x), FloorToInt(viewport.centreY() - offset.z)};
}

tag_PROJECTED_POINT Projection::ProjectPoint(const Vec3& position) const {
    const Vec3 view = ToViewFrame(matrix, position);
    if (view.y == 0) return {view, viewport.innerRight() + kFarOutside, viewport.innerBottom() + kFarOutside};
    const Vec3 offset = PixelOffset(view);
    return {view, viewport.centreX() + FloorToInt(offset.x), viewport.centreY() - FloorToInt(offset.z)};
}

Matrix4 ViewRotation(const Vec3& angles) {
    return Mat4RotateY(angles.y) * Mat4RotateX(angles.x) * Mat4RotateZ(angles.z);
}

Matrix4 RotationAbout(const Vec3& pivot, const Vec3& angles) {
    return Mat4Translate(pivot) * ViewRotation(angles) * Mat4Translate(-pivot);
}

}  // namespace tsrn
