/*
 * Converts between rotation matrices, Euler angles, axis-angle pairs and quaternions.
 * EulerAnglesFromMatrix reads raw angles from a matrix and passes them through
 * CanonicalizeEulerAngles, which exchanges triples with half turns for their equivalent. On the
 * other route, AxisAngleToQuaternion normalizes its result, which is what QuaternionToMatrix
 * needs.
 */
#include "core/rotation.h"

#include "core/angles.h"
#include "core/numbers.h"

namespace tsrn {
namespace {

constexpr double kNegligible = 1e-6;

struct AxisSequence {
    double Vec3::* first;
    double Vec3::* middle;
    double Vec3::* last;
};

/// Indexed by EulerOrder.
constexpr AxisSequence kAxisSequences[] = {
    {&Vec3::x, &Vec3::y, &Vec3::z}, {&Vec3::x, &Vec3::z, &Vec3::y}, {&Vec3::y, &Vec3::x, &Vec3::z},
    {&Vec3::y, &Vec3::z, &Vec3::x}, {&Vec3::z, &Vec3::x, &Vec3::y}, {&Vec3::z, &Vec3::y, &Vec3::x},
};

bool IsMinusHalfTurn(double angle) {
    constexpr double kTolerance = 1e-12;
    return std::abs(angle + kHalfTurn) < kTolerance;
}

// With a middle turn of 0, one half turn alone is kept, as flipping would only move it to the
// middle axis. Two of the same sign do flip: (180, 0, 180) becomes (0, 180, 0).
bool WantsFlip(double first, double middle, double last) {
    if (middle == 0)
        return (first == kHalfTurn && last == kHalfTurn) || (IsMinusHalfTurn(first) && IsMinusHalfTurn(last));
    return first == kHalfTurn || last == kHalfTurn || IsMinusHalfTurn(first) || IsMinusHalfTurn(last);
}

// Keeps the sign, so that the result stays within a half turn: 30 gives 150 and -30 gives -150.
double Supplement(double angle) {
    return (angle < 0 ? -kHalfTurn : kHalfTurn) - angle;
}

}  // namespace

Vec3 CanonicalizeEulerAngles(EulerOrder order, const Vec3& angles) {
    const auto [first, middle, last] = kAxisSequences[static_cast<int>(order)];
    Vec3 result = angles;
    if (WantsFlip(angles.*first, angles.*middle, angles.*last)) {
        // The negated supplement is the angle moved by a half turn, 30 becoming -150. Moving the
        // outer two and mirroring the middle one leaves the rotation unchanged, whatever the
        // order.
        result.*first = -Supplement(angles.*first);
        result.*middle = Supplement(angles.*middle);
        result.*last = -Supplement(angles.*last);
    }
    return {ZeroIfBelow(result.x, kNegligible), ZeroIfBelow(result.y, kNegligible), ZeroIfBelow(result.z, kNegligible)};
}

Vec3 EulerAnglesFromMatrix(const Matrix4& matrix) {
    constexpr double kAlmostMinusOne = -0.999999999999999;
    constexpr double kGimbalLockCosine = 0.005;
    const auto& m = matrix.rows;
    // Rounding can push the element slightly beyond -1 or 1, where asin would return NaN.
    const double aboutX = -std::asin(m[1][2] < kAlmostMinusOne ? -1.0 : std::min(m[1][2], 1.0));
    const double cosine = std::cos(aboutX);

    Vec3 angles{ToDegrees(aboutX), 0, 0};
    // Within about 0.3 degrees of a right angle about x, y and z turn about nearly the same axis.
    // So y stays 0 and z takes the whole turn.
    if (std::abs(cosine) <= kGimbalLockCosine) {
        angles.z = -ToDegrees(std::atan2(m[0][1], m[0][0]));
    } else {
        angles.y = ToDegrees(std::atan2(m[0][2] / cosine, m[2][2] / cosine));
        angles.z = ToDegrees(std::atan2(m[1][0] / cosine, m[1][1] / cosine));
    }
    return CanonicalizeEulerAngles(EulerOrder::Zxy, angles);
}

Quaternion NormalizeQuaternion(const Quaternion& q) {
    const double length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
    // Components so large that their squares overflow also end here, as no rotation.
    if (length == 0 || IsNanOrInfinite(length)) return {};
    const auto unit = [length](double component) { return ZeroIfBelow(component / length, kNegligible); };
    return {unit(q.x), unit(q.y), unit(q.z), unit(q.w)};
}

Quaternion AxisAngleToQuaternion(const Vec3& axis, double degrees) {
    const double half = ToRadians(degrees) / 2;
    // A quaternion holds half the angle: 90 degrees about z gives (0, 0, 0.707, 0.707). An axis of
    // another length would change the angle, which normalizing cannot restore.
    const Vec3 v = axis * std::sin(half);
    return NormalizeQuaternion({v.x, v.y, v.z, std::cos(half)});
}

Matrix4 QuaternionToMatrix(const Quaternion& q) {
    const auto [x, y, z, w] = q;
    Matrix4 matrix;
    // These formulas hold for unit length only; any other adds scale or shear.
    matrix[0] = {1 - 2 * (y * y + z * z), 2 * (x * y - z * w), 2 * (x * z + y * w), 0};
    matrix[1] = {2 * (x * y + z * w), 1 - 2 * (x * x + z * z), 2 * (y * z - x * w), 0};
    matrix[2] = {2 * (x * z - y * w), 2 * (y * z + x * w), 1 - 2 * (x * x + y * y), 0};
    return matrix;
}

}  // namespace tsrn
