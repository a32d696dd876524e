/*
 * Brings angles into one half-open turn and measures distances on a spherical Earth.
 */
#include "core/angles.h"

#include "core/numbers.h"

namespace tsrn {

double NormalizeAngle180(double degrees) {
    constexpr double kTolerance = 1e-6;
    double angle = std::fmod(SanitizeDouble(degrees), kFullTurn);
    // Just above -360 counts as a full turn, so -359.9999999 gives 0.
    if (angle == 0 || std::abs(angle + kFullTurn) < kTolerance) return 0;
    if (angle < -kHalfTurn) angle += kFullTurn;
    if (angle > kHalfTurn) angle -= kFullTurn;
    // The lower end belongs to the upper one: -540 leaves -180, which becomes 180.
    return std::abs(angle + kHalfTurn) < kTolerance ? kHalfTurn : angle;
}

double HaversineDistance(double latitude1, double longitude1, double latitude2, double longitude2) {
    constexpr double kEarthRadius = 6'371'000;
    const double north = std::sin(ToRadians(latitude2 - latitude1) / 2);
    const double east = std::sin(ToRadians(longitude2 - longitude1) / 2);
    const double sum = north * north + std::cos(ToRadians(latitude1)) * std::cos(ToRadians(latitude2)) * east * east;
    // Rounding can lift the sum above 1 for opposite places, and the root of 1 - haversine would
    // then not be a number.
    const double haversine = std::clamp(sum, 0.0, 1.0);
    return kEarthRadius * 2 * std::atan2(std::sqrt(haversine), std::sqrt(1 - haversine));
}

}  // namespace tsrn
