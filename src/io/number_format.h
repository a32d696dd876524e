#pragma once

#include <fmt/format.h>

#include <optional>
#include <string>
#include <string_view>

namespace tsrn {

constexpr int kMaxDecimals = 15;

/// A number on its way into a text. Hand it to `fmt::format` or to an `OutputFile`; the point is always '.'.
struct Decimal {
    enum class Style : char {
        Plain,    ///< Rounded half up, trailing zeros dropped: "2.0", "0.25", "0".
        Compact,  ///< As `Plain`, without the zeros beside the point: "2", ".25", "0".
        Bare,     ///< As `Plain`, but a whole number has no point: "2", "0.25", "0".
        Fixed,    ///< As C's "%.*f".
    };

    /// Room for the largest double in the fixed style.
    static constexpr std::size_t kMaxLength = 336;

    double value;
    int decimals;  ///< 0 to `kMaxDecimals`.
    Style style;

    /// Stores the text, unterminated, and returns its end.
    char* WriteTo(char* text) const;
};

/// `value` as "%.*f" prints it, several times faster.
inline Decimal Fixed(double value, int decimals = 6) {
    return {value, decimals, Decimal::Style::Fixed};
}

/// How the user wants one kind of number written: `out.Line("v {} {} {}", coord(x), coord(y), coord(z))`.
struct NumberFormat {
    int decimals = 6;
    bool compact = false;
    bool bareIntegers = false;

    Decimal operator()(double value) const {
        using enum Decimal::Style;
        return {value, decimals, compact ? Compact : bareIntegers ? Bare : Plain};
    }

    /// One unit of the last written place (0.1 without decimals): values closer than this may be merged.
    template <class Real = double>
    Real Tolerance() const {
        constexpr Real kTenth = static_cast<Real>(0.1);
        Real tolerance = kTenth;
        for (int place = 1; place < decimals; ++place) tolerance *= kTenth;
        return tolerance;
    }
};

std::string NumberToText(NumberFormat format, double value);

/// A number for a dialog, with 1 to 15 decimals.
std::string FormatFloatDigits(bool compact, int decimals, double value);

/// The same with ',' between the thousands.
std::string FormatFloatGrouped(bool compact, int decimals, double value);

/// An integer with ',' between the thousands; negative values are not grouped.
std::string FormatIntGrouped(long long value);

/// The number typed into a dialog, with or without ',' between the thousands; nothing when the text is anything else.
std::optional<double> ParseGroupedNumber(std::string_view text);

/// The same for a whole number that fits an int.
std::optional<int> ParseGroupedInt(std::string_view text);

}  // namespace tsrn

template <>
struct fmt::formatter<tsrn::Decimal> : fmt::formatter<fmt::string_view> {
    template <class Context>
    auto format(const tsrn::Decimal& number, Context& context) const {
        char text[tsrn::Decimal::kMaxLength];
        const auto length = static_cast<std::size_t>(number.WriteTo(text) - text);
        return formatter<fmt::string_view>::format({text, length}, context);
    }
};
