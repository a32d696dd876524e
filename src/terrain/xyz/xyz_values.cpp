#include "terrain/xyz/xyz_values.h"

#include "core/text.h"
#include "io/input_file.h"
#include "io/phrases.h"

namespace tsrn {
namespace {

constexpr std::string_view kCommentMarks = "#*/";
constexpr std::size_t kCoordinates = 3;

using Words = std::span<const std::string_view>;

bool HasFraction(std::string_view word) {
    return word.find('.') != word.npos;
}

bool IsByteColor(Words words) {
    return words.size() == 3 && std::ranges::all_of(words, [](std::string_view word) {
               return std::ranges::all_of(word, IsDigit) && TextToInt(word) <= UINT8_MAX;
           });
}

bool StartsWithUnitVector(Words words) {
    constexpr double kTolerance = 0.01;
    if (words.size() < 3) return false;
    const double length = std::hypot(TextToDouble(words[0]), TextToDouble(words[1]), TextToDouble(words[2]));
    return std::abs(length - 1) < kTolerance;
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
        fractions_ += std::ranges::all_of(position, HasFraction);
        unitPositions_ += StartsWithUnitVector(position);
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
    bool HaveWholes() const { return wholes_ && count_ > 1 && 2 * fractions_ > count_; }
    bool HaveNormals() const { return normals_ && count_ == kMost && 2 * unitPositions_ < count_; }

private:
    int count_ = 0;
    std::size_t extraCount_ = 0;
    int fractions_ = 0;
    int unitPositions_ = 0;
    bool wholes_ = true;
    bool colors_ = true;
    bool normals_ = true;
};

/// Also "nan", "nan(ind)" and "inf", but not "Infrared" or "nan_count".
bool IsNumber(std::string_view word) {
    std::string_view rest = word = WithoutLetter(word, "xyz");
    return TakeDouble(rest) && !(IsLetter(word.front()) && !rest.empty() && rest.front() != '(');
}

/// Whether `words`, which follow x, y and z, hold more points with `extraCount` values after each, the last one perhaps
/// in part.
bool HoldMorePoints(WordScanner words, int extraCount, bool inPart) {
    constexpr std::size_t kMostColumns = 20;
    for (int i = 0; i < extraCount && !words.atEnd(); ++i) words.Word();
    std::size_t count = 0;
    for (; !words.atEnd() && count <= kMostColumns; ++count) {
        if (!IsNumber(words.Word()) && count < kCoordinates) return false;
    }
    return inPart || count > kMostColumns || (count > 0 && count % (kCoordinates + extraCount) == 0);
}

bool StartsWithPoint(std::string_view line, const CharSet& separators) {
    WordScanner words(line, separators);
    const bool isNumber = IsNumber(words.Word());
    words.Word();
    return isNumber && !words.atEnd();
}

}  // namespace

bool StartsWithColumnTitles(std::string_view text) {
    return IsPhrase(LineReader(WithoutByteOrderMark(text)).ReadStatement(kCommentMarks).value_or(""), "X , Y , Z");
}

std::string_view WithoutHeading(std::string_view text) {
    text = WithoutByteOrderMark(text);
    LineReader lines(text);
    const std::string_view first = lines.ReadStatement(kCommentMarks).value_or("");
    const CharSet separators(", ;\t");
    if (std::ranges::all_of(first, IsDigit)) {
        const std::string_view next = LineReader(lines).ReadStatement(kCommentMarks).value_or("");
        return StartsWithPoint(next, separators) ? lines.rest() : text;
    }
    if (std::ranges::none_of(first, IsLetter)) return text;
    for (WordScanner words(first, separators); !words.atEnd();) {
        if (IsNumber(words.Word())) return text;
    }
    return lines.rest();
}

bool SuggestExtraValues(std::string_view text, XyzImportOptions& xyz) {
    using Extra = XyzImportOptions::Extra;
    constexpr std::size_t kMostValues = 1000;
    const CharSet separators(xyz.delimiters + " \t");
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
        if (!points.Add(values)) return false;
    }
    if (points.extraCount() == 0 || (!points.HaveWholes() && !points.HaveNormals())) return false;
    xyz.rgbIntegers = points.HaveColors();
    xyz.extraValues = xyz.rgbIntegers ? Extra::Rgb : Extra::Skip;
    xyz.skipCount = points.extraCount();
    return true;
}

std::string_view WithoutLetter(std::string_view word, std::string_view letters) {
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
    if (binary_) return !bytes_.Holds(1, ValueSize()) || !progress_.Continue(bytes_.bytes().subspan(bytes_.position()));
    while (AtLineEnd()) {
        words_ = WordScanner({});
        const std::optional<std::string_view> line = lines_.ReadStatement(kCommentMarks);
        if (!line || !progress_.Continue(AsBytes(*line))) return true;
        words_ = WordScanner(*line, separators_);
        wordsOfLine_ = 0;
    }
    return false;
}

bool XyzValues::AtLineEnd() const {
    return words_.atEnd() || (words_.rest().starts_with('#') && words_.PeekWord().size() == 1);
}

std::size_t XyzValues::mostPoints() const {
    constexpr std::size_t kShortestPoint = std::string_view("0 0 0").size();
    return bytes_.size() / kShortestPoint;
}

double XyzValues::Number() {
    if (!binary_) return TextToDouble(WithoutLetter(Word(), "xyz"));
    overran_ |= !bytes_.Holds(1, ValueSize());
    return doubles_ ? bytes_.F64() : bytes_.F32();
}

std::string_view XyzValues::Word() {
    overran_ |= (pointTakesLine_ && AtLineEnd()) || atEnd();
    if (overran_) return {};
    ++wordsOfLine_;
    return words_.Word();
}

bool XyzValues::HasLineToItself(int extraCount) const {
    if (wordsOfLine_ != kCoordinates) return pointTakesLine_;
    if (!AtLineEnd()) return !HoldMorePoints(words_, extraCount, extraCount == 0 && !pointTakesLine_);
    if (pointTakesLine_) return true;
    // What it lacks here may stand on the next line.
    const std::optional<std::string_view> next = LineReader(lines_).ReadStatement(kCommentMarks);
    return !next || StartsWithPoint(*next, separators_);
}

WordScanner XyzValues::Extra(int count) {
    pointTakesLine_ = HasLineToItself(count);
    std::string_view text;
    for (int i = 0; pointTakesLine_ ? !AtLineEnd() : i < count && !overran_; ++i) {
        const std::string_view word = Word();
        if (!word.empty()) text = {text.empty() ? word.begin() : text.begin(), word.end()};
    }
    return WordScanner(text, separators_);
}

}  // namespace tsrn
