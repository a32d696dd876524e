/*
 * Checks the geometry helpers on inputs whose results can be worked out by hand. Results that pass
 * through roots or sines are compared within a small tolerance, while simple ones must match
 * exactly. Many cases sit on a border, such as a tangent line, a half turn or a zero vector,
 * because that is where a changed comparison or sign shows first. The rotation tests lean on one
 * another: single axes fix the direction of turning, and combined angles then go through a matrix
 * and back.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "core/angles.h"
#include "core/intersection.h"
#include "core/matrix.h"
#include "core/plane.h"
#include "core/rotation.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

constexpr double kTolerance = 1e-9;

testing::AssertionResult Near(const Vec3& actual, const Vec3& expected) {
    // A distance that is not a number fails this comparison, so a NaN in the result cannot pass.
    if (PointDistance(actual, expected) < kTolerance) return testing::AssertionSuccess();
    return testing::AssertionFailure() << actual.x << ' ' << actual.y << ' ' << actual.z;
}

void ExpectSameMatrix(const Matrix4& actual, const Matrix4& expected) {
    for (int row = 0; row < 4; ++row) {
        for (int column = 0; column < 4; ++column) {
            EXPECT_NEAR(actual[row][column], expected[row][column], kTolerance) << row << ',' << column;
        }
    }
}

// Vectors stand on the right of the matrix, so the turn about Z acts first, then X, then Y. The
// angle extraction tested below must assume the same order.
Matrix4 FromEuler(const Vec3& angles) {
    return Mat4RotateY(angles.y) * Mat4RotateX(angles.x) * Mat4RotateZ(angles.z);
}

TEST(Vectors, NormalsPointToTheClockwiseSide) {
    // The corners run anticlockwise seen from above, and the normal points down, opposite to the
    // right-hand rule.
    EXPECT_EQ(FaceNormal({0, 0, 0}, {1, 0, 0}, {0, 1, 0}), (Vec3{0, 0, -1}));
    // Tiny components snap to zero, and a vector that is too short or holds a NaN gives the zero
    // vector, so callers get no infinities.
    EXPECT_EQ(NormalizeVector({1, 1e-15, 0}), (Vec3{1, 0, 0}));
    EXPECT_EQ(NormalizeVector({1e-15, 0, 0}), Vec3{});
    EXPECT_EQ(NormalizeVector({std::nan(""), 1, 0}), Vec3{});
}

TEST(Vectors, OnlyFlatConvexQuadsPass) {
    EXPECT_TRUE(IsFlatConvexQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0}, {0, 1, 0}));
    // In turn: one corner lifted out of the plane, two corners swapped so that the sides cross,
    // and a corner pulled inwards to make a dent.
    EXPECT_FALSE(IsFlatConvexQuad({0, 0, 0}, {1, 0, 0}, {1, 1, 0.5}, {0, 1, 0}));
    EXPECT_FALSE(IsFlatConvexQuad({1, 0, 0}, {0, 0, 0}, {1, 1, 0}, {0, 1, 0}));
    EXPECT_FALSE(IsFlatConvexQuad({0, 0, 0}, {1, 0, 0}, {0.2, 0.2, 0}, {0, 1, 0}));
}

TEST(Planes, FindsThePlaneOfAPolygon) {
    std::vector<Vec3> square{{0, 0, 2}, {1, 0, 2}, {1, 1, 2}, {0, 1, 2}};
    const Plane level = GetPolygonPlane(square, 0.001).value();
    EXPECT_EQ(level.Normal(), (Vec3{0, 0, 1}));
    EXPECT_EQ(PlaneHeightAt(7, 8, level), 2);
    // A lift of 0.01 is ten times the tolerance of 0.001, so there must be no plane.
    square[2].z += 0.01;
    EXPECT_FALSE(GetPolygonPlane(square, 0.001));

    // Seen from above this slope winds the same way as the square, yet its normal points down, so
    // the winding cannot be read from the sign.
    const std::vector<Vec3> slope{{0, 0, 0}, {1, 0, 1}, {1, 1, 1}, {0, 1, 0}};
    EXPECT_TRUE(Near(GetPolygonPlane(slope, 0.001).value().Normal(), {std::sqrt(0.5), 0, -std::sqrt(0.5)}));
    // Three corners lie in one plane by nature, so rounding must not make the check refuse them.
    EXPECT_TRUE(GetPolygonPlane(std::vector<Vec3>{{0, 0, 9}, {5, -2.5, 0}, {3.3, -4.6, 0}}, 0.001));
}

// The result lies above -180 and reaches up to 180, so -180 turns into 180, and so does a value
// within rounding of it. By whole turns, 725 - 720 = 5 and 190 - 360 = -170. Infinity gives 0.
TEST(Angles, WrapIntoHalfATurnEitherWay) {
    const std::pair<double, double> cases[] = {
        {180, 180}, {-180, 180}, {-179.9999995, 180}, {190, -170}, {-190, 170},
        {360, 0},   {-360, 0},   {540, 180},          {725, 5},    {std::numeric_limits<double>::infinity(), 0}};
    for (const auto& [angle, wrapped] : cases) EXPECT_EQ(NormalizeAngle180(angle), wrapped) << angle;
    // Doubles of this size lie much further apart than one turn, so only the range can be checked.
    EXPECT_LE(std::abs(NormalizeAngle180(1e300)), 180);
    // One degree on a sphere of radius 6,371,000 measures 6,371,000 × π / 180 = 111,194.93.
    EXPECT_NEAR(HaversineDistance(0, 0, 0, 1), 111'194.93, 0.01);
}

TEST(Rotations, TurnAnticlockwise) {
    EXPECT_TRUE(Near(Mat4RotateZ(90) * Vec3{1, 0, 0}, {0, 1, 0}));
    EXPECT_TRUE(Near(Mat4RotateX(90) * Vec3{0, 1, 0}, {0, 0, 1}));
    EXPECT_TRUE(Near(Mat4RotateY(90) * Vec3{0, 0, 1}, {1, 0, 0}));
    ExpectSameMatrix(QuaternionToMatrix(AxisAngleToQuaternion({0, 0, 1}, 70)), Mat4RotateZ(70));
    ExpectSameMatrix(QuaternionToMatrix(AxisAngleToQuaternion({0, 1, 0}, 70)), Mat4RotateY(70));
    // An axis of zero length names no direction, so the result must be the identity whatever the
    // angle.
    ExpectSameMatrix(QuaternionToMatrix(AxisAngleToQuaternion({0, 0, 0}, 180)), Matrix4{});
}

TEST(Rotations, EulerAnglesComeBackFromTheirMatrix) {
    // At 90 and -90 about X, the turns about Y and Z share one axis and only their combination is
    // fixed. The expected angles put all of it into Z and leave Y at 0.
    for (const Vec3& angles : {Vec3{20, 30, 10}, Vec3{90, 0, 30}, Vec3{20, -150, 170}, Vec3{-90, 0, 0}}) {
        EXPECT_TRUE(Near(EulerAnglesFromMatrix(FromEuler(angles)), angles));
    }
    // Half turns about X and Z together equal one half turn about Y.
    EXPECT_EQ(CanonicalizeEulerAngles(EulerOrder::Xyz, {180, 0, 180}), (Vec3{0, 180, 0}));
    const Vec3 halfTurn{20, 180, 10};
    // Different angles can describe one rotation, so the matrices are compared and not the angles.
    ExpectSameMatrix(FromEuler(CanonicalizeEulerAngles(EulerOrder::Zxy, halfTurn)), FromEuler(halfTurn));
}

TEST(Matrices, InverseUndoesAnAffineMatrix) {
    const Matrix4 matrix = Mat4Translate({1, 2, 3}) * FromEuler({20, 30, 40}) * Mat4Scale({2, -3, 0.5});
    ExpectSameMatrix(Mat4InvertAffine(matrix).value() * matrix, Matrix4{});
    // Rotation and translation leave the determinant alone, so it is the product of the scales: 2
    // × -3 × 0.5 = -3.
    EXPECT_NEAR(Mat4Determinant(matrix), -3, kTolerance);
    // This determinant is only 1e-24, yet the matrix can be inverted, so small size alone must not
    // count as singular.
    EXPECT_TRUE(Mat4InvertAffine(Mat4Scale({1e-8, 1e-8, 1e-8})));
    EXPECT_FALSE(Mat4InvertAffine(Mat4Scale({0, 1, 1})));
}

TEST(Intersections, LinesMeetPlanesAndSpheres) {
    // The plane lies halfway between the two points, so t is 0.5; the line after it runs parallel
    // to the plane and has no hit.
    EXPECT_EQ(IntersectLinePlane({0, 0, -1}, {0, 0, 1}, {}, {0, 0, 1}).value().t, 0.5);
    EXPECT_FALSE(IntersectLinePlane({0, 0, 1}, {1, 0, 1}, {}, {0, 0, 1}));

    const SphereHits through = IntersectLineSphere({-2, 0, 0}, {2, 0, 0}, {}, 1);
    EXPECT_EQ(through.count, 2);
    // The hit further from the start of the line comes first, and callers may depend on that
    // order. A tangent line counts as one hit.
    EXPECT_EQ(through.points, (std::array{Vec3{1, 0, 0}, Vec3{-1, 0, 0}}));
    EXPECT_EQ(IntersectLineSphere({-2, 1, 0}, {2, 1, 0}, {}, 1).count, 1);
    EXPECT_EQ(IntersectLineSphere({-2, 2, 0}, {2, 2, 0}, {}, 1).count, 0);
}

TEST(Intersections, PointsOnTrianglesAndSegments) {
    // Corners and edges belong to the triangle: (1.5, 1.5) lies on the long side and counts, while
    // (2, 2) is beyond it and 0.1 above the plane is too far.
    const std::pair<Vec3, bool> cases[] = {{{0, 0, 0}, true},    {{1, 1, 0}, true},   {{1.5, 1.5, 0}, true},
                                           {{1, 1, 0.1}, false}, {{-1, 1, 0}, false}, {{1, -1, 0}, false},
                                           {{2, 2, 0}, false}};
    for (const auto& [point, inside] : cases) EXPECT_EQ(IsPointInTriangle(point, {}, {3, 0, 0}, {0, 3, 0}), inside);
    EXPECT_EQ(ClosestPointOnSegment({0.5, 1, 0}, {}, {1, 0, 0}).value().point, (Vec3{0.5, 0, 0}));
    // The foot of the perpendicular falls at x = 2, past the end, and the result is empty rather
    // than the nearer end point.
    EXPECT_FALSE(ClosestPointOnSegment({2, 1, 0}, {}, {1, 0, 0}));
}

}  // namespace
}  // namespace tsrn
