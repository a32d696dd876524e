#pragma once

#include <string_view>

#include "core/options.h"
#include "core/text.h"
#include "core/vector.h"
#include "io/byte_reader.h"
#include "io/line_reader.h"
#include "io/word_scanner.h"

namespace tsrn {

class InputFile;

/// True when the first line that is neither blank nor a comment is "X,Y,Z".
bool StartsWithColumnTitles(std::string_view text);
/// Takes off what precedes the first point, such as titles, a date or the number of points.
std::string_view WithoutHeading(std::string_view text, std::string_view delimiters);

/// The delimiters that the options name. The default ones lose the comma where the text has it for a decimal point.
std::string DelimitersOf(std::string_view text, const XyzImportOptions& xyz);

/// Says in `xyz` what follows x, y and z, when the lines of a text look like one point each with a colour, a normal or
/// the like. Otherwise returns false.
bool SuggestExtraValues(std::string_view text, XyzImportOptions& xyz);

/// The values of an XYZ file one after the other, whether text or binary. They end early when the user aborts.
/// A line of text that begins with '#' or '*' is a comment, and so is the rest of a line after a lone '#'.
class XyzValues {
public:
    /// `data` lies in `file`.
    XyzValues(TTsrnBase& state, const InputFile& file, ByteSpan data, const XyzImportOptions& xyz);
    XyzValues(const XyzValues&) = delete;
    XyzValues& operator=(const XyzValues&) = delete;

    /// The last point lacks values; they are 0 or empty.
    bool overran() const { return overran_; }
    /// No more points than this are in the file.
    std::size_t mostPoints() const;

    /// The next x, y and z; nothing after the last. In a text, each may follow an axis letter. Where points have lines
    /// to themselves, a line that does not begin with x and y is passed over.
    std::optional<Vec3> Point();
    double Number();
    /// In a text, what follows the point just read: `count` values or, where that point has a line to itself, as many
    /// as there are.
    WordScanner Extra(int count);

private:
    bool atEnd();
    std::size_t ValueSize() const { return doubles_ ? sizeof(double) : sizeof(float); }
    std::string_view Word();
    bool AtLineEnd() const;
    bool HasLineToItself(int extraCount) const;

    bool binary_;
    bool doubles_;
    CharSet separators_;
    ByteReader bytes_;
    LineReader lines_;
    WordScanner words_{{}};
    std::size_t wordsOfLine_ = 0;  ///< So many have been read.
    ReadProgress progress_;
    bool pointTakesLine_ = false;  ///< The last one did, so the next does not reach beyond its line either.
    bool overran_ = false;
    bool misread_ = false;  ///< A value was no number.
};

/// The word without its first character, when that is one of the lower-case `letters` in either case.
constexpr std::string_view WithoutLetter(std::string_view word, std::string_view letters) {
    const bool lettered = !word.empty() && IsLetter(word.front()) && letters.find(ToLower(word.front())) != word.npos;
    return word.substr(lettered ? 1 : 0);
}

}  // namespace tsrn
