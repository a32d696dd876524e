#include "formats/xyz/xyz_values.h"

#include "core/box.h"
#include "core/text.h"
#include "io/input_file.h"
#include "io/phrases.h"

namespace tsrn {
namespace {

constexpr std::string_view kCommentMarks = "#*/";
constexpr std::size_t kCoordinates = 3;
constexpr int kLinesThatTell = 1000;  ///< What a text holds is told by so many.
constexpr int kLinesInARow = 100;     ///< Of these, so many follow one another.

using Words = std::span<const std::string_view>;
using Lines = std::vector<Words>;

/// The number of a word, perhaps after an axis letter: also "12.5m", "nan(ind)" and "inf", but not "12.03.2021",
/// "17-3", "Infrared" or "nan_count".
std::optional<double> NumberOf(std::string_view word) {
    std::string_view rest = word = WithoutLetter(word, "xyz");
    const std::optional<double> number = TakeDouble(rest);
    if (!number || rest.empty()) return number;
    if (rest.front() == ',') return TextWithCommaToDouble(word);
    const bool isNumber = IsLetter(word.front()) ? rest.front() == '(' : std::ranges::none_of(rest, IsDigit);
    return isNumber ? number : std::nullopt;
}

/// The first three values, 0 for one that is missing and NaN for one that is no number.
Vec3 TripleOf(Words words) {
    Vec3 triple;
    for (std::size_t i = 0; i < std::min(words.size(), kCoordinates); ++i) {
        triple[i] = NumberOf(words[i]).value_or(std::numeric_limits<double>::quiet_NaN());
    }
    return triple;
}

double Largest(const Vec3& v) {
    return std::max({std::abs(v.x), std::abs(v.y), std::abs(v.z)});
}

bool AreMostlyWhole(Words words) {
    const auto isWhole = [](std::string_view word) { return word.find_first_of(".,") == word.npos; };
    return 2 * std::ranges::count_if(words, isWhole) >= std::ssize(words);
}

bool AreNormal(Words words) {
    constexpr double kTolerance = 0.01;
    return std::abs(VectorLength(TripleOf(words)) - 1) < kTolerance;
}

bool AreColor(Words words) {
    const Vec3 color = TripleOf(words);
    return color.x >= 0 && color.y >= 0 && color.z >= 0 && color.x <= 1 && color.y <= 1 && color.z <= 1;
}

bool AreByteColor(Words words) {
    const Vec3 color = TripleOf(words);
    const Vec3 whole{std::trunc(color.x), std::trunc(color.y), std::trunc(color.z)};
    return color == whole && std::min({color.x, color.y, color.z}) >= 0 && Largest(color) <= kMaxColorByte;
}

/// At most `count` values from the place `first` on, of the lines that reach it.
Lines Columns(const Lines& lines, std::size_t first, std::size_t count = std::string_view::npos) {
    Lines columns;
    for (const Words line : lines) {
        if (line.size() > first) columns.push_back(line.subspan(first, std::min(count, line.size() - first)));
    }
    return columns;
}

Box BoxOf(const Lines& lines) {
    BoxBuilder box;
    for (const Words line : lines) box.Add(TripleOf(line));
    return box.box();
}

/// How far points lie from their middle along each axis, on the average.
Vec3 Scatter(std::span<const Vec3> points) {
    const auto count = static_cast<double>(points.size());
    Vec3 middle, scatter;
    for (const Vec3& point : points) middle += point / count;
    for (const Vec3& point : points) {
        const Vec3 offset = point - middle;
        scatter += Vec3{std::abs(offset.x), std::abs(offset.y), std::abs(offset.z)} / count;
    }
    return scatter;
}

/// Whether `scatter` is less than `other` by more than chance, which can do much where it was taken of a small `count`.
bool IsClearlyLess(const Vec3& scatter, const Vec3& other, std::size_t count) {
    constexpr double kClearly = 0.85, kChance = 1.05;
    const double share = kClearly - kChance / std::sqrt(static_cast<double>(count));
    return scatter.x + scatter.y + scatter.z < share * (other.x + other.y + other.z);
}

/// Whether the three values after x, y and z, which may lie on the next line, scatter otherwise or lie far off. Further
/// points would not.
bool LieOtherwise(const Lines& lines) {
    std::vector<Vec3> points, next;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        std::vector<std::string_view> words(lines[i].begin() + kCoordinates, lines[i].end());
        if (i + 1 < lines.size()) words.insert(words.end(), lines[i + 1].begin(), lines[i + 1].end());
        const Vec3 point = TripleOf(lines[i]), other = TripleOf(words), offset = other - point;
        if (words.size() < kCoordinates || !std::isfinite(offset.x + offset.y + offset.z)) continue;
        points.push_back(point);
        next.push_back(other);
    }
    if (points == next) return true;  // The normals of a unit sphere.
    BoxBuilder scatters;
    scatters.Add(Scatter(points));
    scatters.Add(Scatter(next));
    const auto [least, most] = scatters.box();
    if (IsClearlyLess(least, most, next.size())) return true;
    constexpr double kFar = 2.5;  // The ends of many edges also lie apart.
    points.insert(points.end(), next.begin(), next.end());
    return IsClearlyLess(kFar * least, Scatter(points), next.size());
}

/// Whether points run on from line to line: then those that begin the lines mix up x, y and z, and scatter more.
bool RunOn(Lines lines) {
    lines.resize(std::min<std::size_t>(lines.size(), kLinesInARow));
    std::vector<std::string_view> words;
    std::vector<Vec3> first, running;
    for (const Words line : lines) {
        first.push_back(TripleOf(line));
        words.insert(words.end(), line.begin(), line.end());
    }
    for (Words rest = words; rest.size() >= kCoordinates; rest = rest.subspan(kCoordinates)) {
        running.push_back(TripleOf(rest));
    }
    return IsClearlyLess(Scatter(running), Scatter(first), words.size());
}

/// Whether the first three values are certain to be a colour.
bool HaveColors(const Lines& lines, bool (*areColor)(Words)) {
    if (Columns(lines, 2).empty() || !std::ranges::all_of(lines, areColor) || std::ranges::all_of(lines, AreNormal)) {
        return false;
    }
    // The first of four may be an intensity, unless the last is an opacity that never changes.
    const Lines fromSecond = Columns(lines, 1);
    const Vec3 change = BoxOf(fromSecond).Size();
    const bool mayBeNext = !Columns(lines, 3).empty() && std::ranges::all_of(fromSecond, areColor);
    if (mayBeNext && (change.x == 0 || change.z > 0)) return false;
    // When most columns stay low, they may be a scanner's counts.
    constexpr double kLow = 0.125;
    const Vec3 highest = BoxOf(lines).max / (areColor == AreByteColor ? kMaxColorByte : 1);
    int balance = 0;
    for (const double part : {highest.x, highest.y, highest.z}) balance += part > kLow ? 1 : -(part > 0);
    return balance > 0;
}

/// Whether each line is one point with further values, rather than several points or a part of one. `endsInPart` says
/// that the last line has only one or two values.
bool HaveExtraValues(const Lines& lines, bool endsInPart) {
    const Lines points = Columns(lines, 0, kCoordinates), extras = Columns(lines, kCoordinates);
    if (extras.empty()) return false;
    const auto differ = [&](bool (*areOfKind)(Words)) {
        return std::ranges::all_of(extras, areOfKind) &&
               2 * std::ranges::count_if(points, areOfKind) < std::ssize(points);
    };
    if (differ(AreMostlyWhole) || differ(AreNormal) || differ(AreColor) || LieOtherwise(lines)) return true;
    // Whole numbers up to 255 may be a second point, but far more often they are a colour.
    if (HaveColors(extras, AreByteColor) && !HaveColors(points, AreByteColor)) return true;
    // So all values scatter alike. Those of several points on a line do, but x, y and z seldom do among themselves.
    const std::size_t size = lines.front().size();
    const bool endsEarly = endsInPart || lines.back().size() < size;
    return size < 2 * kCoordinates && !endsEarly && !RunOn(lines);
}

/// Not a code such as "12EP" or "17-3".
bool IsBareNumber(std::string_view word) {
    word = WithoutLetter(word, "xyz");
    return TakeDouble(word) && word.find_first_not_of(",0123456789") == word.npos;
}

/// Whether `words`, which follow x, y and z, hold more points with `extraCount` values after each, the last one perhaps
/// in part.
bool HoldMorePoints(WordScanner words, int extraCount, bool inPart) {
    constexpr std::size_t kMostColumns = 20;
    for (int i = 0; i < extraCount && !words.atEnd(); ++i) words.Word();
    std::size_t count = 0;
    for (; !words.atEnd() && count <= kMostColumns; ++count) {
        if (!IsBareNumber(words.Word()) && count < kCoordinates) return false;
    }
    return inPart || count > kMostColumns || (count > 0 && count % (kCoordinates + extraCount) == 0);
}

/// Whether a line begins with x and y, rather than with a title, a date or the number of points.
bool StartsWithPoint(std::string_view line, const CharSet& separators) {
    WordScanner words(line, separators);
    return NumberOf(words.Word()) && NumberOf(words.Word()) && !words.atEnd();
}

/// So many numbers begin a line.
std::size_t CountNumbers(std::string_view line, const CharSet& separators) {
    std::size_t count = 0;
    for (WordScanner words(line, separators); NumberOf(words.Word());) ++count;
    return count;
}

/// Lines that begin with a point, from all over a text.
struct Sample {
    std::vector<std::vector<std::string_view>> lines;
    bool endsInPart = false;  ///< One or two values follow the last of them.
};

Sample TakeSample(std::string_view text, const CharSet& separators) {
    constexpr std::size_t kMostWords = 1000;
    Sample sample;
    LineReader reader(text);
    for (int i = 0; i < kLinesThatTell; ++i) {
        const std::size_t place = text.size() / kLinesThatTell * i;
        if (i % kLinesInARow == 0 && place > reader.position()) {
            reader.Seek(place);
            reader.ReadTextLine();  // The rest of one.
        }
        const std::optional<std::string_view> line = reader.ReadStatement(kCommentMarks);
        if (!line) break;
        const bool isPoint = StartsWithPoint(*line, separators);
        sample.endsInPart = !isPoint && CountNumbers(*line, separators) > 0;
        if (!isPoint) continue;
        std::vector<std::string_view>& words = sample.lines.emplace_back();
        for (WordScanner scanner(*line, separators); !scanner.atEnd();) {
            if (words.size() == kMostWords) return {};  // A whole cloud may stand on one line.
            words.push_back(scanner.Word());
        }
    }
    return sample;
}

/// Whether the first line with a comma is a point like "12,5;8,25;3" or "12;8;3,5", but not several like "1 2 3,4 5 6".
bool HasDecimalCommas(std::string_view text) {
    LineReader lines(WithoutHeading(text, XyzImportOptions{}.delimiters));
    std::string_view line;
    for (int i = 0; i < kLinesThatTell && line.find(',') == line.npos; ++i) {
        line = lines.ReadStatement(kCommentMarks).value_or("");
    }
    constexpr CharSet kOthers("; \t");
    WordScanner words(line, kOthers);
    int commas = 0;
    for (std::size_t i = 0; i < kCoordinates; ++i) {
        std::string_view word = words.Word();
        if (!TakeInt(word)) return false;
        if (word.empty()) continue;
        if (word.size() < 2 || word.front() != ',' || !std::ranges::all_of(word.substr(1), IsDigit)) return false;
        ++commas;
    }
    return commas > 1 || (commas == 1 && !IsBareNumber(words.Word())) || line.find_first_of(";\t") != line.npos;
}

}  // namespace

bool StartsWithColumnTitles(std::string_view text) {
    return IsPhrase(LineReader(WithoutByteOrderMark(text)).ReadStatement(kCommentMarks).value_or(""), "X , Y , Z");
}

std::string_view WithoutHeading(std::string_view text, std::string_view delimiters) {
    const CharSet separators(std::string(delimiters) + " \t");
    LineReader lines(WithoutByteOrderMark(text));
    std::string_view values;
    std::size_t valueCount = 0;
    for (int i = 0; i < kLinesThatTell; ++i) {
        const std::string_view rest = lines.rest();
        const std::optional<std::string_view> line = lines.ReadStatement(kCommentMarks);
        if (!line) break;
        if (StartsWithPoint(*line, separators)) return rest;
        // A point may also take several lines. Fewer numbers above other words are a year, a count or the like.
        if (valueCount == 0) values = rest;
        const std::size_t count = CountNumbers(*line, separators);
        valueCount = count > 0 || valueCount >= kCoordinates ? valueCount + count : 0;
    }
    return valueCount > 0 ? values : std::string_view();
}

std::string DelimitersOf(std::string_view text, const XyzImportOptions& xyz) {
    std::string delimiters = xyz.delimiters;
    if (delimiters == XyzImportOptions{}.delimiters && HasDecimalCommas(text)) std::erase(delimiters, ',');
    return delimiters;
}

bool SuggestExtraValues(std::string_view text, XyzImportOptions& xyz) {
    using Extra = XyzImportOptions::Extra;
    const std::string delimiters = DelimitersOf(text, xyz);
    auto [sample, endsInPart] = TakeSample(WithoutHeading(text, delimiters), CharSet(delimiters + " \t"));
    if (sample.size() < 2) return false;
    // A scanner gives 0 or NaN for what it has missed.
    const auto isFound = [](Words line) { return Largest(TripleOf(line)) > 0; };
    if (std::ranges::count_if(sample, isFound) > 1) std::erase_if(sample, std::not_fn(isFound));
    const Lines lines(sample.begin(), sample.end());
    if (!HaveExtraValues(lines, endsInPart)) return false;
    const Lines extras = Columns(lines, kCoordinates);
    xyz.rgbIntegers = std::ranges::all_of(extras, AreByteColor);
    xyz.extraValues = HaveColors(extras, xyz.rgbIntegers ? AreByteColor : AreColor) ? Extra::Rgb : Extra::Skip;
    xyz.skipCount = static_cast<int>(std::ranges::max(extras, {}, &Words::size).size());
    return true;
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

std::optional<Vec3> XyzValues::Point() {
    while (!atEnd()) {
        overran_ = misread_ = false;
        const double x = Number(), y = Number();
        if (!misread_ || !pointTakesLine_) return Vec3{x, y, Number()};
        words_ = WordScanner({});
    }
    return std::nullopt;
}

double XyzValues::Number() {
    if (binary_) {
        overran_ |= !bytes_.Holds(1, ValueSize());
        return doubles_ ? bytes_.F64() : bytes_.F32();
    }
    const std::string_view word = Word();
    if (const std::optional<double> number = NumberOf(word)) return *number;
    misread_ = true;
    return TextWithCommaToDouble(word);
}

std::string_view XyzValues::Word() {
    if (AtLineEnd()) overran_ |= pointTakesLine_ || atEnd();
    if (overran_) return {};
    ++wordsOfLine_;
    return words_.Word();
}

bool XyzValues::HasLineToItself(int extraCount) const {
    if (wordsOfLine_ != kCoordinates) return pointTakesLine_;
    if (!AtLineEnd()) return !HoldMorePoints(words_, extraCount, extraCount == 0 && !pointTakesLine_);
    if (pointTakesLine_ || extraCount == 0) return true;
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
