/*
 * Projects points to pixels, and turns view rotations into angles and back. A point goes through
 * ToViewFrame and PixelOffset before it is rounded to a pixel. A rotation matrix goes through
 * AngleTriples, which yields two equivalent triples; AnglesFromAxes picks one by the axes in use,
 * AnglesNearest by distance. Both rely on TidyAngles, without which the exact comparisons with 0,
 * 90 and 180 degrees would miss.
 */
#include "core/projection.h"

#include <algorithm>

#include "core/angles.h"
#include "core/matrix.h"
#include "core/numbers.h"

namespace tsrn {
namespace {

constexpr int kFarOutside = 10'000;

// Clearing tiny coordinates lets the callers recognise a point level with the eye by y == 0,
// before anything is divided by that depth.
Vec3 ToViewFrame(const Matrix4& matrix, const Vec3& position) {
    constexpr double kNegligible = 1e-6;
    const Vec3 view = matrix * position;
    return {ZeroIfBelow(view.x, kNegligible), ZeroIfBelow(view.y, kNegligible), ZeroIfBelow(view.z, kNegligible)};
}

/// Within a half turn, and free of the rounding that would hide a zero or a right angle.
Vec3 TidyAngles(Vec3 angles) {
    constexpr double kRounding = 1e-7;
    for (int axis = 0; axis < 3; ++axis) {
        const double whole = std::round(angles[axis]);
        angles[axis] = NormalizeAngle180(std::abs(angles[axis] - whole) < kRounding ? whole : angles[axis]);
    }
    return angles;
}

/// Two triples that give the rotation. With a right angle about x, y and z turn about one axis, and either can do all.
std::array<Vec3, 2> AngleTriples(const Matrix4& m) {
    constexpr double kRightAngleCosine = 1e-8;
    const auto angle = [](double sine, double cosine) { return ToDegrees(std::atan2(sine, cosine)); };
    // This is |cos x|, which puts the first triple's x within -90..90. The sines and cosines of y
    // and z below carry the same factor; near 0 it would leave atan2 nothing but rounding errors.
    const double cosine = std::hypot(m[1][0], m[1][1]);
    const double x = angle(-m[1][2], cosine);
    if (cosine < kRightAngleCosine) {
        return {TidyAngles({x, 0, angle(-m[0][1], m[0][0])}), TidyAngles({x, angle(-m[2][0], m[0][0]), 0})};
    }
    const double y = angle(m[0][2], m[2][2]);
    const double z = angle(m[1][0], m[1][1]);
    // Adding a half turn to y and z and mirroring x gives the same rotation: (30, 180, 0) is also
    // (150, 0, 180).
    return {TidyAngles({x, y, z}), TidyAngles({kHalfTurn - x, y + kHalfTurn, z + kHalfTurn})};
}

/// Whether the angle about one axis is 0, and the other two are not.
bool LeavesOutOnly(const Vec3& angles, int axis) {
    return angles[axis] == 0 && angles[(axis + 1) % 3] != 0 && angles[(axis + 2) % 3] != 0;
}

/// Chooses between the `AngleTriples`, given the first: mostly so as to keep to the axes that were in use.
bool TakesOtherTriple(const Vec3& usual, const Vec3& previous, const Vec3& step) {
    enum { kAboutX, kAboutY, kAboutZ };
    const auto leftOut = [&](int axis) { return LeavesOutOnly(previous, axis) || LeavesOutOnly(step, axis); };
    const auto [x, y, z] = usual;
    // Here the usual triple has y = 0 and the other z = 0, so the choice is which of the two axes
    // carries the whole turn.
    if (std::abs(x) == kQuarterTurn) {
        if (x > 0 && z == -kQuarterTurn) return leftOut(kAboutZ);
        return z == kQuarterTurn || !leftOut(kAboutY);
    }
    if (x == 0 && y == kHalfTurn) {
        if (z != 0) return !leftOut(kAboutX);
        return (previous.y == 0 && previous.z == kHalfTurn) || LeavesOutOnly(step, kAboutY);
    }
    if (x == 0 && z == kHalfTurn) {
        return y == 0 || (previous.x == kHalfTurn && previous.z == 0) ||
               (step.x == kHalfTurn && LeavesOutOnly(step, kAboutZ));
    }
    // After a step of (30, 0, 0) from (120, 0, 180) the usual triple is (30, 180, 0). Neither
    // input leaves out z alone, so the other one, (150, 0, 180), is taken and the angles run on
    // without a jump.
    if (y == kHalfTurn && z == 0) return !leftOut(kAboutZ);
    if (y == 0 && z == kHalfTurn) return leftOut(kAboutZ);
    return y == kHalfTurn || z == kHalfTurn;
}

}  // namespace

Vec3 Projection::PixelOffset(const Vec3& view) const {
    const double depth = parallelDepth.value_or(view.y);
    if (depth == 0) return {};
    // Both axes scale by the width, which keeps pixels square. In a view 800 wide, (1, 4, 0.5)
    // lands 200 pixels right and 100 up. Points behind the eye are not clipped: their negative
    // depth mirrors them.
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
    // Rounds the offset before subtracting it. With a centre row of 299 and an offset of 100.5
    // this gives 299 - 100 = 199, where ProjectVertex floors 198.5 to 198.
    return {view, viewport.centreX() + FloorToInt(offset.x), viewport.centreY() - FloorToInt(offset.z)};
}

Box TransformBox(const Matrix4& matrix, const Box& box) {
    BoxBuilder builder;
    // All corners are needed, because after a turn any of them can be the outermost.
    for (const Vec3& corner : box.Corners()) builder.Add(matrix * corner);
    return builder.box();
}

Matrix4 ViewRotation(const Vec3& angles) {
    return Mat4RotateY(angles.y) * Mat4RotateX(angles.x) * Mat4RotateZ(angles.z);
}

Matrix4 InverseViewRotation(const Vec3& angles) {
    // Undoing a product takes the opposite turns in reverse order.
    return Mat4RotateZ(-angles.z) * Mat4RotateX(-angles.x) * Mat4RotateY(-angles.y);
}

Vec3 AnglesFromAxes(const Matrix4& rotation, const Vec3& previous, const Vec3& step) {
    const auto [usual, other] = AngleTriples(rotation);
    return TakesOtherTriple(usual, previous, step) ? other : usual;
}

Vec3 AnglesNearest(const Matrix4& rotation, const Vec3& previous) {
    // The difference is brought within a half turn before it is measured, so 179 and -179 count as
    // 2 degrees apart, not 358. On a tie the first triple wins.
    return std::ranges::min(AngleTriples(rotation), {},
                            [&](const Vec3& angles) { return VectorLength(TidyAngles(angles - previous)); });
}

Matrix4 RotationAbout(const Vec3& pivot, const Vec3& angles) {
    // Read from the right: the pivot moves to the origin, the turn is made, and the pivot moves
    // back, so it stays where it is.
    return Mat4Translate(pivot) * ViewRotation(angles) * Mat4Translate(-pivot);
}

}  // namespace tsrn
