#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "core/numbers.h"

namespace tsrn {

/// A set of characters, such as the separators of a format. Make it a `constexpr` constant.
class CharSet {
public:
    constexpr explicit CharSet(std::string_view characters) {
        for (char c : characters) members_[static_cast<unsigned char>(c)] = true;
    }

    constexpr bool Contains(char c) const { return members_[static_cast<unsigned char>(c)]; }

private:
    std::array<bool, 256> members_{};
};

inline constexpr CharSet kWhiteSpace(" \t\r\n\v\f");

/// Splits a line, or a whole text, into words at runs of separators, without copying.
class WordScanner {
public:
    explicit WordScanner(std::string_view text, const CharSet& separators = kWhiteSpace)
        : next_(text.data()), end_(text.data() + text.size()), separators_(&separators) {
        SkipSeparators();
    }
    WordScanner(std::string_view text, CharSet&& separators) = delete;

    bool atEnd() const { return next_ == end_; }

    /// What has not been read, from its first word on.
    std::string_view rest() const { return {next_, end_}; }

    /// The next word; empty after the last.
    std::string_view Word() {
        const char* start = next_;
        const char* stop = start;
        while (stop != end_ && !separators_->Contains(*stop)) ++stop;
        next_ = stop;
        SkipSeparators();
        return {start, stop};
    }

    std::string_view PeekWord() const { return WordScanner(*this).Word(); }

    /// The number that the next word starts with; 0 when it starts with none, or after the last word.
    double Double() { return TextToDouble(Word()); }
    float Float() { return DoubleToFloat(Double()); }
    int Int() { return TextToInt(Word()); }

    /// The next N words as numbers: `auto [x, y, z] = words.Doubles<3>();`
    template <std::size_t N>
    std::array<double, N> Doubles() {
        std::array<double, N> values;
        for (double& value : values) value = Double();
        return values;
    }

    /// Gives the fields the next numbers. Those for which no word is left keep their values.
    template <class... Fields>
    void Fill(Fields&... fields) {
        ((atEnd() ? void() : Take(fields)), ...);
    }

private:
    void Take(double& field) { field = Double(); }
    void Take(float& field) { field = Float(); }
    void Take(int& field) { field = Int(); }

    void SkipSeparators() {
        while (next_ != end_ && separators_->Contains(*next_)) ++next_;
    }

    const char* next_;
    const char* end_;
    const CharSet* separators_;
};

}  // namespace tsrn
