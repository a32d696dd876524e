#pragma once

#include <algorithm>
#include <optional>
#include <string_view>

#include "io/read_progress.h"

namespace tsrn {

/// A text from its first line that is not empty, which is where a signature is looked for.
constexpr std::string_view WithoutEmptyFirstLines(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of("\r\n"), text.size()));
}

/// Hands out the lines of a text as views into it. CR, LF and CR LF each end a line; a line may have any length and
/// hold any other byte. A copy remembers the place, for looking ahead.
class LineReader {
public:
    explicit LineReader(std::string_view text);

    /// Also shows the read progress, and ends early when the user aborts.
    LineReader(std::string_view text, TTsrnBase& state);

    /// The next line without its line end; nothing after the last.
    std::optional<std::string_view> ReadTextLine();

    /// The next line that holds more than white space, without that at its start and end.
    std::optional<std::string_view> ReadFilledLine();

    /// The same, passing over the lines that begin with one of `commentMarks` too.
    std::optional<std::string_view> ReadStatement(std::string_view commentMarks);

    /// The number of lines read so far.
    int lineNumber() const { return lineNumber_; }
    std::size_t position() const { return position_; }
    bool atEnd() const { return position_ == text_.size(); }
    std::string_view rest() const { return text_.substr(position_); }

    /// Goes on at `offset` from the start, or at the end when that is nearer.
    void Seek(std::size_t offset);

private:
    bool CanContinue();

    std::string_view text_;
    std::size_t position_ = 0;
    int lineNumber_ = 0;
    std::optional<ReadProgress> progress_;
};

}  // namespace tsrn
