/*
 * Turns doubles into decimal text and reads numbers with grouping commas back. Decimal::WriteTo
 * chooses between the fixed style, which follows C, and the others, which round half up. Both try
 * RoundQuickly first; when it declines, the fixed style turns to std::to_chars and the others to
 * RoundHalfUp, which tries RoundWidely before it goes through decimal digits. The Write functions
 * take the place to write at and return the new end, without a terminator, so the caller's buffer
 * must have room for the whole number.
 */
#include "io/number_format.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <optional>
#include <string_view>

#include "core/numbers.h"
#include "core/text.h"

namespace tsrn {
namespace {

constexpr int kSignificantDigits = 18;
constexpr int kScientificDigits = 15;
// Below this a whole part has at most 18 digits, which the casts to 64 bits and the table of
// powers rely on.
constexpr double kScientificFrom = 1e18;
constexpr int kMaxIntegerDigits = 20;

// Holds 10^0 to 10^18, which all fit 64 bits. A larger index is out of range, so callers limit
// theirs first.
constexpr auto kPowersOfTen = [] {
    std::array<std::uint64_t, kSignificantDigits + 1> powers{1};
    for (std::size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
    return powers;
}();

constexpr auto kDigitPairs = [] {
    std::array<std::array<char, 2>, 100> pairs{};
    for (int i = 0; i < std::ssize(pairs); ++i)
        pairs[i] = {static_cast<char>('0' + i / 10), static_cast<char>('0' + i % 10)};
    return pairs;
}();

/// A magnitude rounded to some decimals; `fraction` counts units of the last place.
struct Rounded {
    std::uint64_t whole;
    std::uint64_t fraction;
};

Rounded Split(std::uint64_t units, int decimals) {
    return {units / kPowersOfTen[decimals], units % kPowersOfTen[decimals]};
}

/// Rounds by one multiplication, unless the result lies so near a half that the product's own error could decide it.
std::optional<Rounded> RoundQuickly(double magnitude, int decimals) {
    constexpr double kLargestScaled = 1e14;
    constexpr double kRelativeError = 1e-15;
    const double scaled = magnitude * static_cast<double>(kPowersOfTen[decimals]);
    // Written as a negated comparison so that NaN is declined along with large and infinite
    // values.
    if (!(scaled < kLargestScaled)) return std::nullopt;
    const auto units = static_cast<std::int64_t>(scaled);
    const double pastHalf = scaled - static_cast<double>(units) - 0.5;
    // With two decimals, 2.346 scales to about 234.6 and lies 0.1 past the half, which gives 235
    // units, or 2 and 35. 2.345 lands on the half within the error and is declined. An exact tie
    // is declined as well, because the callers settle it differently: 0.5 without decimals becomes
    // "0" in the fixed style and "1" in the others.
    if (std::abs(pastHalf) <= scaled * kRelativeError) return std::nullopt;
    return Split(static_cast<std::uint64_t>(units) + (pastHalf > 0), decimals);
}

/// What `RoundHalfUp` gives, by a multiplication of 128 bits. Nothing just below a half, where the rounding to the
/// significant digits could decide it.
std::optional<Rounded> RoundWidely(double magnitude, int decimals) {
    __extension__ using Wide = unsigned __int128;
    constexpr int kWordBits = 64;
    constexpr std::uint64_t kHalf = std::uint64_t{1} << (kWordBits - 1);
    constexpr std::uint64_t kSurelyBelowHalf = kHalf / 8 * 7;
    const auto whole = static_cast<std::int64_t>(magnitude);
    // Whole digits and places together may not exceed 18. For 12345 with 15 decimals, places falls
    // to 13, and the last two decimals are filled with zeros at the end.
    int places = decimals;
    while (static_cast<std::uint64_t>(whole) >= kPowersOfTen[kSignificantDigits - places]) --places;

    // The fraction is scaled by 2^63 to fit the signed cast, and the shift below makes it units of
    // 2^-64. After the multiplication the high word holds the decimals and the low word the rest
    // to be rounded.
    const auto halves = static_cast<std::int64_t>((magnitude - static_cast<double>(whole)) * kHalf);
    const Wide scaled = Wide{static_cast<std::uint64_t>(halves) << 1} * kPowersOfTen[places];
    const auto rest = static_cast<std::uint64_t>(scaled);
    // Declines a rest from 0.4375 to 0.5 of a unit, the tie included.
    if (rest >= kSurelyBelowHalf && rest <= kHalf) return std::nullopt;
    const std::uint64_t fraction = static_cast<std::uint64_t>(scaled >> kWordBits) + (rest > kHalf);
    // Rounding up can fill the fraction: 1.96 with one decimal gives 10 tenths, which carry over
    // to 2 and 0.
    if (fraction == kPowersOfTen[places]) return Rounded{static_cast<std::uint64_t>(whole) + 1, 0};
    return Rounded{static_cast<std::uint64_t>(whole), fraction * kPowersOfTen[decimals - places]};
}

/// The leading decimal digits of a magnitude as an integer, and the power of ten of the first.
struct Digits {
    std::uint64_t digits = 0;
    int exponent = 0;
};

// Reads the digits back from scientific text: 0.25 with a count of 3 prints as "2.50e-01" and
// gives 250 and -1. The magnitude must be finite, as the loop ends only at an 'e'.
Digits LeadingDigits(double magnitude, int count) {
    char text[Decimal::kMaxLength];
    const char* end = std::to_chars(text, std::end(text), magnitude, std::chars_format::scientific, count - 1).ptr;
    Digits result;
    const char* c = text;
    for (; *c != 'e'; ++c) {
        if (*c != '.') result.digits = result.digits * 10 + static_cast<std::uint64_t>(*c - '0');
    }
    // std::from_chars accepts a minus but no plus, so the plus is stepped over.
    std::from_chars(c + (c[1] == '+' ? 2 : 1), end, result.exponent);
    return result;
}

Rounded RoundHalfUp(double magnitude, int decimals) {
    if (const auto wide = RoundWidely(magnitude, decimals)) return *wide;
    const auto [digits, exponent] = LeadingDigits(magnitude, kSignificantDigits);
    // The number of decimals that the 18 digits reach: the value is digits divided by 10^places.
    const int places = kSignificantDigits - 1 - exponent;
    if (places <= decimals) {
        const auto [whole, fraction] = Split(digits, places);
        return {whole, fraction * kPowersOfTen[decimals - places]};
    }
    const int dropped = places - decimals;
    // So many dropped digits mean less than a tenth of the last unit, which rounds to 0. The test
    // also keeps the index below within the table.
    if (dropped > kSignificantDigits) return {0, 0};
    // For 0.25 with one decimal, the digits are 25 and sixteen zeros, places is 18 and dropped is
    // 17. Adding half of 10^17 and dividing gives 3, hence "0.3".
    return Split((digits + kPowersOfTen[dropped] / 2) / kPowersOfTen[dropped], decimals);
}

char* WriteText(char* out, std::string_view text) {
    return std::copy(text.begin(), text.end(), out);
}

char* WriteInteger(char* out, std::uint64_t value) {
    return std::to_chars(out, out + kMaxIntegerDigits, value).ptr;
}

// Fills in pairs from the right, so leading zeros come by themselves: 45 with three decimals
// writes "45", then "0", for ".045". The fraction must be below 10^decimals.
char* WriteFraction(char* out, std::uint64_t fraction, int decimals) {
    *out = '.';
    int place = decimals;
    for (; place > 1; place -= 2, fraction /= kDigitPairs.size()) {
        std::ranges::copy(kDigitPairs[fraction % kDigitPairs.size()], out + place - 1);
    }
    if (place == 1) out[1] = kDigitPairs[fraction].back();
    return out + 1 + decimals;
}

/// Writes the point and the decimals without trailing zeros; nothing for a fraction of 0.
char* WriteShortFraction(char* out, std::uint64_t fraction, int decimals) {
    // A fraction other than 0 has a digit that stops the removal of zeros before it reaches the
    // point.
    if (fraction == 0) return out;
    out = WriteFraction(out, fraction, decimals);
    while (out[-1] == '0') --out;
    return out;
}

char* WriteScientific(char* out, double value) {
    if (value < 0) *out++ = '-';
    // Infinity must leave here, before LeadingDigits looks for an exponent.
    if (std::isinf(value)) return WriteText(out, "INF");
    const auto [digits, exponent] = LeadingDigits(std::abs(value), kScientificDigits);
    const auto [whole, fraction] = Split(digits, kScientificDigits - 1);
    out = WriteShortFraction(WriteInteger(out, whole), fraction, kScientificDigits - 1);
    *out++ = 'E';
    // Only magnitudes from 1e18 come here, so the exponent is positive and needs no sign: 1.5e20
    // becomes "1.5E20".
    return WriteInteger(out, static_cast<std::uint64_t>(exponent));
}

char* WriteFixed(char* out, double value, int decimals) {
    const auto rounded = RoundQuickly(std::abs(value), decimals);
    // std::to_chars writes the sign itself, so the sign below belongs to the quick way alone. That
    // one tests the sign bit because C prints a minus for negative zero too.
    if (!rounded) return std::to_chars(out, out + Decimal::kMaxLength, value, std::chars_format::fixed, decimals).ptr;
    if (std::signbit(value)) *out++ = '-';
    out = WriteInteger(out, rounded->whole);
    return decimals > 0 ? WriteFraction(out, rounded->fraction, decimals) : out;
}

char* WriteShortest(char* out, double value, int decimals, Decimal::Style style) {
    if (std::isnan(value)) return WriteText(out, "NAN");
    const double magnitude = std::abs(value);
    if (magnitude >= kScientificFrom) return WriteScientific(out, value);
    const auto quick = RoundQuickly(magnitude, decimals);
    const auto [whole, fraction] = quick ? *quick : RoundHalfUp(magnitude, decimals);
    // Comes before the sign, so that -0.001 with two decimals gives "0" and not "-0".
    if (whole == 0 && fraction == 0) return WriteText(out, "0");
    if (value < 0) *out++ = '-';
    if (whole != 0 || style != Decimal::Style::Compact) out = WriteInteger(out, whole);
    if (fraction == 0 && style == Decimal::Style::Plain && decimals > 0) return WriteText(out, ".0");
    return WriteShortFraction(out, fraction, decimals);
}

std::string GroupThousands(std::string number) {
    constexpr std::size_t kGroup = 3;
    const std::size_t first = number.starts_with('-') ? 1 : 0;
    // The digits end at the point, an exponent or the end of the text. Commas go in from the
    // right: "-1234567.5" becomes "-1234,567.5", then "-1,234,567.5".
    std::size_t end = std::min(number.find_first_not_of("0123456789", first), number.size());
    while (end > first + kGroup) number.insert(end -= kGroup, 1, ',');
    return number;
}

}  // namespace

char* Decimal::WriteTo(char* text) const {
    const int places = std::clamp(decimals, 0, kMaxDecimals);
    if (style == Style::Fixed) return WriteFixed(text, value, places);
    return WriteShortest(text, value, places, style);
}

std::string NumberToText(NumberFormat format, double value) {
    char text[Decimal::kMaxLength];
    return {text, format(value).WriteTo(text)};
}

std::string FormatFloatDigits(bool compact, int decimals, double value) {
    return NumberToText({std::clamp(decimals, 1, kMaxDecimals), compact}, value);
}

std::string FormatFloatGrouped(bool compact, int decimals, double value) {
    return GroupThousands(FormatFloatDigits(compact, decimals, value));
}

std::string FormatIntGrouped(long long value) {
    return value < 0 ? std::to_string(value) : GroupThousands(std::to_string(value));
}

std::optional<double> ParseGroupedNumber(std::string_view text) {
    constexpr std::size_t kGroupLength = 3;
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::string_view after = text.substr(i + 1);
        // A comma is dropped only when exactly three digits follow it before the next other
        // character or the end. "1,234,567" loses both, while "1,5" and "1,2345" keep theirs.
        const bool separates =
            text[i] == ',' && after.substr(0, after.find_first_not_of("0123456789")).size() == kGroupLength;
        if (!separates) plain += text[i];
    }
    std::string_view rest = plain;
    const std::optional<double> number = TakeDouble(rest);
    // Blanks may follow the number, but anything else left over rejects the whole text.
    return Trim(rest).empty() ? number : std::nullopt;
}

std::optional<int> ParseGroupedInt(std::string_view text) {
    const std::optional<double> number = ParseGroupedNumber(text);
    if (!number || *number != FloorToInt(*number)) return std::nullopt;
    return FloorToInt(*number);
}

}  // namespace tsrn
