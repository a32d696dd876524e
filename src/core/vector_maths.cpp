/*
 * Cleans, normalises and measures vectors. Degenerate input gives zero instead of NaN, so callers
 * such as `IsFlatConvexQuad`, which adds up four results of `AngleBetweenVectors`, need no checks
 * of their own.
 */
#include "core/vector_maths.h"

#include "core/angles.h"
#include "core/numbers.h"

namespace tsrn {

Vec3 SanitizeVector(const Vec3& v) {
    return {SanitizeDouble(v.x), SanitizeDouble(v.y), SanitizeDouble(v.z)};
}

Vec3 NormalizeVector(const Vec3& v) {
    constexpr double kNegligible = 1e-14;
    const double length = VectorLength(v);
    // Put as a negated test so that a NaN length, which fails every comparison, ends here too.
    if (!(length > kNegligible && length < HUGE_VAL)) return {};
    return {ZeroIfBelow(v.x / length, kNegligible), ZeroIfBelow(v.y / length, kNegligible),
            ZeroIfBelow(v.z / length, kNegligible)};
}

double AngleBetweenVectors(const Vec3& a, const Vec3& b) {
    constexpr double kNegligibleDegrees = 1e-5;
    const double lengths = VectorLength(a) * VectorLength(b);
    if (lengths == 0) return 0;
    const double cosine = DotProduct(a, b) / lengths;
    // Catches NaN as well as a cosine that rounding has lifted above 1, where `acos` has no
    // result.
    if (!(cosine < 1)) return 0;
    if (cosine <= -1) return kHalfTurn;
    return ZeroIfBelow(ToDegrees(std::acos(cosine)), kNegligibleDegrees);
}

bool IsFlatConvexQuad(const Vec3& p1, const Vec3& p2, const Vec3& p3, const Vec3& p4) {
    constexpr double kToleranceDegrees = 1.0;
    // A square gives 4 x 90 = 360; the same corners joined crosswise give 4 x 45 = 180.
    const double sum = AngleBetweenVectors(p4 - p1, p2 - p1) + AngleBetweenVectors(p1 - p2, p3 - p2) +
                       AngleBetweenVectors(p2 - p3, p4 - p3) + AngleBetweenVectors(p3 - p4, p1 - p4);
    return std::abs(kFullTurn - sum) < kToleranceDegrees;
}

}  // namespace tsrn
