/*
 * Reads numbers off the front of a text and converts 16.16 fixed point. TakeDouble tries
 * ReadShortDecimal first and hands what that declines, such as exponents and long digit strings,
 * to std::from_chars. Both Take functions move the caller's view only once a number was found, so
 * after a failure the same text can be tried in another way.
 */
#include "core/numbers.h"

#include <charconv>
#include <limits>

#include "core/text.h"

namespace tsrn {
namespace {

constexpr double kFixed16One = 65536.0;

/// Skips what std::from_chars does not take: white space and a plus sign.
inline std::string_view SkipToNumber(std::string_view text) {
    text = TrimLeft(text);
    // The plus stays in front of a minus, so that "+-5" is refused rather than read as -5.
    if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);
    return text;
}

/// Reads the form that nearly all numbers in files have, such as "-12.375", and returns its end; null for any other.
/// The digits and the power of ten are both exact as doubles, so their quotient is correctly rounded.
const char* ReadShortDecimal(const char* next, const char* end, double& value) {
    static constexpr double kPowersOfTen[] = {1e0, 1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                              1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
    std::uint64_t digits = 0;
    const auto takeDigits = [&] {
        const char* const first = next;
        for (; next != end && IsDigit(*next); ++next) digits = digits * 10 + (*next - '0');
        return next - first;
    };
    const auto take = [&](char c) { return next != end && *next == c && ++next; };

    const bool negative = take('-');
    const auto wholeDigits = takeDigits();
    const auto decimals = take('.') ? takeDigits() : 0;
    // At most 15 digits pass; for more, the sum may have wrapped and is dropped. Exponents are
    // declined, or "2e3" would read as 2.
    if (wholeDigits == 0 || wholeDigits + decimals >= std::ssize(kPowersOfTen) || take('e') || take('E'))
        return nullptr;
    // "-12.375" becomes 12375 / -1000. With the sign on the divisor, "-0" gives -0.0.
    value = static_cast<double>(digits) / (negative ? -kPowersOfTen[decimals] : kPowersOfTen[decimals]);
    return next;
}

}  // namespace

std::optional<double> TakeDouble(std::string_view& rest) {
    const std::string_view text = SkipToNumber(rest);
    const char* const end = text.data() + text.size();
    double value = 0;
    if (const char* const stop = ReadShortDecimal(text.data(), end, value)) {
        rest = {stop, end};
        return value;
    }
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error == std::errc::invalid_argument) return std::nullopt;
    rest = {stop, end};
    return SanitizeDouble(value);
}

double TextWithCommaToDouble(std::string_view text) {
    std::string_view rest = text;
    const double value = TakeDouble(rest).value_or(0.0);
    // "1,5" stops at the comma after 1, and ",5" at once; both are read again with a point.
    if (!rest.starts_with(',')) return value;
    std::string number(text);
    std::ranges::replace(number, ',', '.');
    return TextToDouble(number);
}

std::optional<int> TakeInt(std::string_view& rest) {
    const std::string_view text = SkipToNumber(rest);
    const char* const end = text.data() + text.size();
    int value = 0;
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error == std::errc::invalid_argument) return std::nullopt;
    if (error == std::errc::result_out_of_range) {
        // from_chars leaves the value alone on overflow, so the sign comes from the text.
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
    // Clamping comes before the cast, which is undefined for a double outside the integer's range.
    // 1.5 gives 98304.
    return static_cast<std::int32_t>(std::clamp<double>(value * kFixed16One, Limits::min(), Limits::max()));
}

}  // namespace tsrn
