#include "core/numbers.h"

#include <charconv>
#include <limits>

#include "core/text.h"

namespace tsrn {
namespace {

constexpr double kFixed16One = 65536.0;

/// Skips what std::from_chars does not take: white space and a plus sign.
std::string_view SkipToNumber(std::string_view text) {
    text = TrimLeft(text);
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

}  // namespace

std::optional<double> TakeDouble(std::string_view& rest) {
    const std::string_view text = SkipToNumber(rest);
    const char* const end = text.data() + text.size();
    double value = 0;
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error == std::errc::invalid_argument) return std::nullopt;
    rest = {stop, end};
    return SanitizeDouble(value);
}

std::optional<int> TakeInt(std::string_view& rest) {
    const std::string_view text = SkipToNumber(rest);
    const char* const end = text.data() + text.size();
    int value = 0;
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error == std::errc::invalid_argument) return std::nullopt;
    if (error == std::errc::result_out_of_range) {
        value = text.front() == '-' ? std::numeric_limits<int>::min() : std::numeric_limits<int>::max();
    }
    rest = {stop, end};
    return value;
}

double Fixed16ToDouble(std::int32_t value) {
    return value / kFixed16One;
}

std::int32_t DoubleToFixed16(double value) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (std::isnan(value)) return Limits::min();
    return static_cast<std::int32_t>(std::clamp<double>(value * kFixed16One, Limits::min(), Limits::max()));
}

}  // namespace tsrn
