#pragma once

// Conversions between text, doubles, floats, colour bytes and fixed point. None looks at the process's locale.

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string_view>

namespace tsrn {

/// Takes white space and one decimal number off the front of `rest`. Without a number there, `rest` stays and the
/// result is empty. A number outside the range of a double, "inf" and "nan" read as 0.
std::optional<double> TakeDouble(std::string_view& rest);

/// The same for a decimal integer. One too large for 32 bits saturates.
std::optional<int> TakeInt(std::string_view& rest);

/// The number that `text` starts with, 0 when there is none: "12.5abc" is 12.5.
inline double TextToDouble(std::string_view text) {
    return TakeDouble(text).value_or(0.0);
}

/// The same for numbers with a point or a comma: some programs write the one of their user's language.
double TextWithCommaToDouble(std::string_view text);

/// The integer that `text` starts with, 0 when there is none: "12.5" is 12.
inline int TextToInt(std::string_view text) {
    return TakeInt(text).value_or(0);
}

/// The nearest float that neither overflows nor underflows: magnitudes are kept within 3e-37 to 3e38, or are 0.
inline float DoubleToFloat(double value) {
    constexpr double kLargest = 3e38;
    constexpr double kSmallest = 3e-37;
    const double magnitude = std::abs(value);
    if (magnitude > kLargest) return static_cast<float>(std::copysign(kLargest, value));
    if (magnitude < kSmallest && magnitude != 0) return static_cast<float>(std::copysign(kSmallest, value));
    return static_cast<float>(value);
}

inline float TextToFloat(std::string_view text) {
    return DoubleToFloat(TextToDouble(text));
}

inline bool IsNanOrInfinite(double value) {
    return !std::isfinite(value);
}

/// The value, or 0 for NaN and the infinities. For numbers that come from a file or a caller.
[[nodiscard]] inline double SanitizeDouble(double value) {
    return std::isfinite(value) ? value : 0.0;
}
[[nodiscard]] inline float SanitizeFloat(float value) {
    return std::isfinite(value) ? value : 0.0f;
}

/// The value when it is finite and above 0, otherwise `fallback`.
inline double PositiveOr(double value, double fallback) {
    return SanitizeDouble(value) > 0 ? value : fallback;
}

/// The value, or exactly 0 when its magnitude is below `tolerance`.
inline double ZeroIfBelow(double value, double tolerance) {
    return std::abs(value) < tolerance ? 0.0 : value;
}

/// The value held within 0 to 1; NaN gives 0.
constexpr float ClampUnit(float value) {
    return value > 0.0f ? std::min(value, 1.0f) : 0.0f;
}

inline constexpr int kMaxColorByte = 255;

/// A colour byte, clamped to 0..255, as a fraction 0..1.
constexpr float ByteToUnit(int value) {
    return static_cast<float>(std::clamp(value, 0, kMaxColorByte) / static_cast<double>(kMaxColorByte));
}

/// A colour fraction, clamped to 0..1, as a byte. Exact halves round down, so 0.5 gives 127.
constexpr std::uint8_t UnitToByte(float value) {
    constexpr double kRoundUpAbove = 0.5000009;
    const float scaled = ClampUnit(value) * kMaxColorByte;
    const int whole = static_cast<int>(scaled);
    return static_cast<std::uint8_t>(scaled - static_cast<float>(whole) > kRoundUpAbove ? whole + 1 : whole);
}

/// Rounds down to a screen coordinate or grid cell within plus or minus two thousand million; NaN gives 0.
inline int FloorToInt(double value) {
    constexpr double kLimit = 2e9;
    return std::isnan(value) ? 0 : static_cast<int>(std::floor(std::clamp(value, -kLimit, kLimit)));
}

/// 16.16 fixed point. The way there truncates and saturates; NaN gives the most negative value.
double Fixed16ToDouble(std::int32_t value);
std::int32_t DoubleToFixed16(double value);

/// How many decimal digits `value` is written with.
constexpr int DecimalDigits(std::uint64_t value) {
    int digits = 1;
    while ((value /= 10) != 0) ++digits;
    return digits;
}

}  // namespace tsrn
