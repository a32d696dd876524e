#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "io/read_progress.h"

namespace tsrn::vrml {

/// Cuts VRML text into tokens, which are views into it: words, quoted strings, and single brackets of any shape.
/// White space, commas and comments lie between them.
class Lexer {
public:
    explicit Lexer(std::string_view text) : text_(text) {}

    /// Also shows the read progress, and ends early when the user aborts.
    Lexer(std::string_view text, TTsrnBase& state);

    /// Empty at the end of the text.
    std::string_view NextToken();

    /// Makes the token that was just taken the next one again.
    void PutBack(std::string_view token);

    /// Passes over the operands of a ROUTE.
    void SkipRoute();

    /// Passes over tokens up to the first point where some brace or square bracket was opened and all are closed.
    void SkipBlock();

    /// The first character that was not taken.
    const char* position() const { return text_.data() + position_; }

private:
    void SkipSeparators();
    void SkipString();

    std::string_view text_;
    std::size_t position_ = 0;
    bool nameFollows_ = false;  ///< After DEF and USE, where "#", "(" and ")" are letters like any other.
    std::optional<ReadProgress> progress_;
};

/// What a quoted token stands for, on one line; empty for any other token.
std::string StringOfToken(std::string_view token);

}  // namespace tsrn::vrml
