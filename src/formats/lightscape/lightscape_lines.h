#pragma once

#include <string>
#include <string_view>

#include "core/layer.h"
#include "core/text.h"
#include "io/line_reader.h"
#include "io/phrases.h"
#include "io/word_scanner.h"

namespace tsrn {

/// The current line of a Lightscape file: a title, or a keyword that ends in a colon and its values.
class LightscapeLines {
public:
    static constexpr std::string_view kTableEnd = "Table End";
    static constexpr std::string_view kEntity = "Entity:";

    LightscapeLines(std::string_view text, TTsrnBase& state) : lines_(text, state) {}

    /// Moves to the next line that is not blank.
    void NextLine() { line_ = lines_.ReadFilledLine().value_or(""); }

    bool atEnd() const { return line_.empty(); }
    std::string_view line() const { return line_; }

    bool Is(std::string_view whole) const { return IsPhrase(line_, whole); }
    bool Begins(std::string_view keyword) const { return StartsWithPhrase(line_, keyword); }

    /// What follows the keyword.
    std::string_view Value() const { return TrimLeft(line_.substr(line_.find(':') + 1)); }

    /// The value as a name, which may hold blanks and ends at a semicolon.
    std::string_view Name() const { return Value().substr(0, Value().find(';')); }

    /// Fills as many of the fields as the value has numbers.
    template <class... Fields>
    void ReadNumbers(Fields&... fields) const {
        WordScanner(Value()).Fill(fields...);
    }

private:
    LineReader lines_;
    std::string_view line_;
};

}  // namespace tsrn
