#pragma once

// Angles are in degrees throughout the library.

#include <numbers>

namespace tsrn {

inline constexpr double kQuarterTurn = 90;
inline constexpr double kHalfTurn = 180;
inline constexpr double kFullTurn = 360;

constexpr double ToRadians(double degrees) {
    return degrees * (std::numbers::pi / kHalfTurn);
}
constexpr double ToDegrees(double radians) {
    return radians * kHalfTurn / std::numbers::pi;
}

/// The same direction within (-180, 180]; 0 for an angle that is not finite.
double NormalizeAngle180(double degrees);

/// The great-circle distance in metres between two places on the Earth.
double HaversineDistance(double latitude1, double longitude1, double latitude2, double longitude2);

}  // namespace tsrn
