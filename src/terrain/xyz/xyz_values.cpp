/*
 * Splits XYZ data into numbers and judges how its text is laid out. Before a read, WithoutHeading,
 * DelimitersOf and SuggestExtraValues look at the first lines to find titles, decimal commas and
 * values that follow each point. During a read, XyzValues hands out one value after another, from
 * bytes or from the words of the current line. In text, atEnd is what moves on to the next line,
 * and Extra decides after x, y and z whether the point has its line to itself, which Word then
 * respects.
 */
#include "terrain/xyz/xyz_values.h"

#include "core/box.h"
#include "core/text.h"
#include "io/input_file.h"
#include "io/phrases.h"

namespace tsrn {
namespace {

constexpr std::string_view kCommentMarks = "#*/";
constexpr std::size_t kCoordinates = 3;
constexpr CharSet kAnySeparator(", ;\t");

using Words = std::span<const std::string_view>;

// A comma counts too, as it may be a decimal comma.
bool HasFraction(std::string_view word) {
    return word.find_first_of(".,") != word.npos;
}

// Exactly three whole numbers up to 255: "255 0 12" passes, "256 0 0" and "1.0 0 0" do not.
bool IsByteColor(Words words) {
    return words.size() == 3 && std::ranges::all_of(words, [](std::string_view word) {
               return std::ranges::all_of(word, IsDigit) && TextToInt(word) <= UINT8_MAX;
           });
}

Vec3 PointOf(Words words) {
    return {TextWithCommaToDouble(words[0]), TextWithCommaToDouble(words[1]), TextWithCommaToDouble(words[2])};
}

bool StartsWithUnitVector(Words words) {
    constexpr double kTolerance = 0.01;
    // The size is tested first because PointOf reads three words. The values 0.6, 0 and 0.8 have
    // length 1 and pass.
    return words.size() >= kCoordinates && std::abs(VectorLength(PointOf(words)) - 1) < kTolerance;
}

/// What follows x, y and z, were each line one point. A line may also hold several points, or a part of one; but then
/// all its values are of one kind.
class PointLines {
public:
    static constexpr int kMost = 50;

    /// False when the line cannot be such a point. Some may lack what the others have.
    bool Add(Words line) {
        if (line.size() < kCoordinates) return false;
        const Words position = line.first(kCoordinates);
        const Words extra = line.subspan(kCoordinates);
        ++count_;
        positions_.Add(PointOf(position));
        // Keeps the extra values as well, which HaveFurtherValues needs. These are views, so the
        // text must outlive this object.
        values_.insert(values_.end(), line.begin(), line.end());
        fractions_ += std::ranges::all_of(position, HasFraction);
        unitPositions_ += StartsWithUnitVector(position);
        // A line without extra values says nothing about their kind, so it leaves the three flags
        // as they are.
        if (extra.empty()) return true;
        extraCount_ = std::max(extraCount_, extra.size());
        wholes_ &= !HasFraction(extra.front());
        colors_ &= IsByteColor(extra);
        normals_ &= StartsWithUnitVector(extra);
        return true;
    }

    int count() const { return count_; }
    int extraCount() const { return static_cast<int>(extraCount_); }
    bool HaveColors() const { return colors_ && HaveWholes(); }
    // One line proves nothing, and more than half of the lines need a fraction in all three
    // coordinates: 26 of 50. Whole extra values stand out only against such coordinates.
    bool HaveWholes() const { return wholes_ && count_ > 1 && 2 * fractions_ > count_; }
    /// Read on from line to line, the values would scatter the points.
    bool HaveFurtherValues() const {
        constexpr double kScatter = 10;
        // Extra values in threes may be further points on the same line, so they are not judged
        // here. There must also be more lines than extra values.
        if (extraCount_ % kCoordinates == 0 || count_ <= extraCount()) return false;
        BoxBuilder readOn;
        // Takes the values in threes, regardless of lines. With four on each line, the second
        // triple starts with the fourth value of the first line, followed by x and y of the next.
        // If that value is no coordinate, the box grows far beyond that of the positions.
        for (Words rest = values_; rest.size() >= kCoordinates; rest = rest.subspan(kCoordinates)) {
            readOn.Add(PointOf(rest));
        }
        return kScatter * VectorLength(positions_.box().Size()) < VectorLength(readOn.box().Size());
    }
    // Points on a unit sphere, two to a line, would look like points with normals. So fewer than
    // half of the positions may have unit length themselves, at most 24 of the 50 lines required.
    bool HaveNormals() const { return normals_ && count_ == kMost && 2 * unitPositions_ < count_; }

private:
    int count_ = 0;
    std::size_t extraCount_ = 0;
    int fractions_ = 0;
    int unitPositions_ = 0;
    BoxBuilder positions_;
    std::vector<std::string_view> values_;
    bool wholes_ = true;
    bool colors_ = true;
    bool normals_ = true;
};

/// Also "nan", "nan(ind)" and "inf", but not "Infrared" or "nan_count".
bool IsNumber(std::string_view word) {
    std::string_view rest = word = WithoutLetter(word, "xyz");
    // Only a word that begins with a letter has to be used up by the number. "Infrared" leaves
    // "rared" and fails, while "12EP" passes here.
    return TakeDouble(rest) && !(IsLetter(word.front()) && !rest.empty() && rest.front() != '(');
}

/// Not a code such as "12EP" or "17-3".
bool IsBareNumber(std::string_view word) {
    word = WithoutLetter(word, "xyz");
    // The number may stop at a decimal comma, so a rest of digits and commas, such as ",5" from
    // "12,5", is accepted.
    return TakeDouble(word) && word.find_first_not_of(",0123456789") == word.npos;
}

/// Whether `words`, which follow x, y and z, hold more points with `extraCount` values after each, the last one perhaps
/// in part.
bool HoldMorePoints(WordScanner words, int extraCount, bool inPart) {
    constexpr std::size_t kMostColumns = 20;
    // The scanner is a copy, so the caller's place in the line is kept. The current point's own
    // extra values are passed over first.
    for (int i = 0; i < extraCount && !words.atEnd(); ++i) words.Word();
    std::size_t count = 0;
    for (; !words.atEnd() && count <= kMostColumns; ++count) {
        if (!IsBareNumber(words.Word()) && count < kCoordinates) return false;
    }
    // With one extra value, "9 4 5 6 8" after a point leaves four words once the 9 is passed, and
    // 4 % (3 + 1) is 0, so another point follows. More than 20 words are taken for points whatever
    // their number.
    return inPart || count > kMostColumns || (count > 0 && count % (kCoordinates + extraCount) == 0);
}

bool StartsWithPoint(std::string_view line, const CharSet& separators) {
    WordScanner words(line, separators);
    const bool isNumber = IsNumber(words.Word());
    words.Word();
    // Two words are gone by now, so a third must be left. Only the first is checked to be a
    // number.
    return isNumber && !words.atEnd();
}

/// Words, perhaps with a date, a scale or the like. Two numbers at the start, or three in a row, are a point's.
bool IsTitle(std::string_view line) {
    bool hasWords = false;
    int numbersInARow = 0;
    for (WordScanner words(line, kAnySeparator); !words.atEnd();) {
        if (!IsNumber(words.Word())) {
            hasWords = true;
            // "Scale 1 500" is a title, since two numbers are allowed after a word. "1 2 Point" is
            // not, since its second number comes before any word.
            numbersInARow = 0;
        } else if (++numbersInARow > (hasWords ? 2 : 1)) {
            return false;
        }
    }
    return hasWords;
}

std::string_view WithoutTitles(std::string_view text) {
    LineReader lines(text);
    for (auto line = lines.ReadStatement(kCommentMarks); line && IsTitle(*line);
         line = lines.ReadStatement(kCommentMarks)) {
        text = lines.rest();
    }
    return text;
}

/// Whether the first line with a comma is a point like "12,5;8,25;3" or "12;8;3,5", but not several like "1 2 3,4 5 6".
bool HasDecimalCommas(std::string_view text) {
    LineReader lines(WithoutHeading(text));
    std::string_view line;
    // Stops at the first line with a comma, or after 50 lines.
    for (int i = 0; i < PointLines::kMost && line.find(',') == line.npos; ++i) {
        line = lines.ReadStatement(kCommentMarks).value_or("");
    }
    constexpr CharSet kOthers("; \t");
    WordScanner words(line, kOthers);
    int commas = 0;
    for (std::size_t i = 0; i < kCoordinates; ++i) {
        std::string_view word = words.Word();
        // Takes the whole part, which leaves nothing or a fraction such as ",25". Anything else
        // rules out decimal commas.
        if (!TakeInt(word)) return false;
        if (word.empty()) continue;
        if (word.size() < 2 || word.front() != ',' || !std::ranges::all_of(word.substr(1), IsDigit)) return false;
        ++commas;
    }
    // "12,5;8,25;3" has two commas and passes. "12;8;3,5" has one and ends after three words. "1 2
    // 3,4 5 6" has one too, but goes on without a semicolon or tab, so its comma separates.
    return commas > 1 || (commas == 1 && (words.atEnd() || line.find_first_of(";\t") != line.npos));
}

}  // namespace

bool StartsWithColumnTitles(std::string_view text) {
    return IsPhrase(LineReader(WithoutByteOrderMark(text)).ReadStatement(kCommentMarks).value_or(""), "X , Y , Z");
}

std::string_view WithoutHeading(std::string_view text) {
    text = WithoutTitles(WithoutByteOrderMark(text));
    LineReader lines(text);
    WordScanner words(lines.ReadStatement(kCommentMarks).value_or(""), kAnySeparator);
    // A lone whole number may be a count of points. It is dropped only if a line with a point
    // follows, so in a file with one value on each line the first x stays.
    if (!std::ranges::all_of(words.Word(), IsDigit) || !words.atEnd()) return text;
    const std::string_view points = WithoutTitles(lines.rest());
    const std::string_view first = LineReader(points).ReadStatement(kCommentMarks).value_or("");
    return StartsWithPoint(first, kAnySeparator) ? points : text;
}

std::string DelimitersOf(std::string_view text, const XyzImportOptions& xyz) {
    std::string delimiters = xyz.delimiters;
    // Only the default list gives up its comma; a list that was changed is used as it stands.
    if (delimiters == XyzImportOptions{}.delimiters && HasDecimalCommas(text)) std::erase(delimiters, ',');
    return delimiters;
}

bool SuggestExtraValues(std::string_view text, XyzImportOptions& xyz) {
    using Extra = XyzImportOptions::Extra;
    constexpr std::size_t kMostValues = 1000;
    const CharSet separators(DelimitersOf(text, xyz) + " \t");
    LineReader lines(WithoutHeading(text));
    PointLines points;
    while (points.count() < PointLines::kMost) {
        const std::optional<std::string_view> line = lines.ReadStatement(kCommentMarks);
        if (!line) break;
        std::vector<std::string_view> values;
        for (WordScanner words(*line, separators); !words.atEnd();) {
            // A whole cloud may stand on one line.
            if (values.size() == kMostValues) return false;
            values.push_back(words.Word());
        }
        // A line with fewer than three values means that points run across lines, so nothing can
        // be suggested.
        if (!points.Add(values)) return false;
    }
    if (points.extraCount() == 0 || !(points.HaveWholes() || points.HaveNormals() || points.HaveFurtherValues()))
        return false;
    // The options are written only from here on, so a return of false leaves them untouched. Lines
    // like "1.5 2.5 3.5 255 0 12" give Rgb with a count of 3, lines like "1.5 2.5 3.5 812" give
    // Skip with a count of 1.
    xyz.rgbIntegers = points.HaveColors();
    xyz.extraValues = xyz.rgbIntegers ? Extra::Rgb : Extra::Skip;
    xyz.skipCount = points.extraCount();
    return true;
}

std::string_view WithoutLetter(std::string_view word, std::string_view letters) {
    // Removes one letter at most, in either case, so "X12.5" becomes "12.5".
    const bool lettered = !word.empty() && IsLetter(word.front()) && letters.find(ToLower(word.front())) != word.npos;
    return word.substr(lettered ? 1 : 0);
}

XyzValues::XyzValues(TTsrnBase& state, const InputFile& file, ByteSpan data, const XyzImportOptions& xyz)
    : binary_(xyz.binary),
      doubles_(xyz.doubles),
      separators_(xyz.delimiters + " \t\r\n"),
      bytes_(data, xyz.bigEndian ? ByteOrder::big : ByteOrder::little),
      lines_(AsText(data)),
      progress_(state, file.bytes()) {}

bool XyzValues::atEnd() {
    // A rest shorter than one value counts as the end.
    if (binary_) return !bytes_.Holds(1, ValueSize()) || !progress_.Continue(bytes_.bytes().subspan(bytes_.position()));
    while (AtLineEnd()) {
        // Emptied first, so that after the last line a further call still finds the line at its
        // end and returns true.
        words_ = WordScanner({});
        const std::optional<std::string_view> line = lines_.ReadStatement(kCommentMarks);
        if (!line || !progress_.Continue(AsBytes(*line))) return true;
        words_ = WordScanner(*line, separators_);
        wordsOfLine_ = 0;
    }
    return false;
}

bool XyzValues::AtLineEnd() const {
    // A "#" that stands alone starts a remark up to the end of the line; "#5" does not.
    return words_.atEnd() || (words_.rest().starts_with('#') && words_.PeekWord().size() == 1);
}

std::size_t XyzValues::mostPoints() const {
    // An upper bound: 100 bytes hold at most 20 points, and binary points are longer still.
    constexpr std::size_t kShortestPoint = std::string_view("0 0 0").size();
    return bytes_.size() / kShortestPoint;
}

double XyzValues::Number() {
    if (!binary_) return TextWithCommaToDouble(WithoutLetter(Word(), "xyz"));
    overran_ |= !bytes_.Holds(1, ValueSize());
    return doubles_ ? bytes_.F64() : bytes_.F32();
}

std::string_view XyzValues::Word() {
    // When the point has its line to itself, the end of the line is an overrun, and atEnd is not
    // reached, so no value is borrowed from the next line. Callers must therefore call atEnd
    // between points to move on. Otherwise a point may continue on the next line.
    overran_ |= (pointTakesLine_ && AtLineEnd()) || atEnd();
    if (overran_) return {};
    ++wordsOfLine_;
    return words_.Word();
}

bool XyzValues::HasLineToItself(int extraCount) const {
    // Only a point that has just used the first three words of a line can settle the question;
    // elsewhere the earlier answer stands.
    if (wordsOfLine_ != kCoordinates) return pointTakesLine_;
    if (!AtLineEnd()) return !HoldMorePoints(words_, extraCount, extraCount == 0 && !pointTakesLine_);
    if (pointTakesLine_) return true;
    // What it lacks here may stand on the next line.
    const std::optional<std::string_view> next = LineReader(lines_).ReadStatement(kCommentMarks);
    return !next || StartsWithPoint(*next, separators_);
}

WordScanner XyzValues::Extra(int count) {
    // Has to be settled before more words are taken, as it depends on exactly x, y and z having
    // been read from the line.
    pointTakesLine_ = HasLineToItself(count);
    std::string_view text;
    for (int i = 0; pointTakesLine_ ? !AtLineEnd() : i < count && !overran_; ++i) {
        const std::string_view word = Word();
        // Stretches one view from the first word to the last, which may span lines. The separators
        // include line ends, so the result splits into the same words again.
        if (!word.empty()) text = {text.empty() ? word.begin() : text.begin(), word.end()};
    }
    return WordScanner(text, separators_);
}

}  // namespace tsrn
