#include "terrain/xyz/xyz_values.h"

#include "core/text.h"
#include "io/input_file.h"
#include "io/phrases.h"

namespace tsrn {
namespace {

constexpr CharSet kTitleSeparators(",; \t");
constexpr std::string_view kCommentMarks = "#*/";

/// The numbers after x, y and z of one line.
bool IsByteColor(std::span<const std::string_view> extra) {
    return std::ranges::all_of(extra, [](std::string_view word) {
        return std::ranges::all_of(word, IsDigit) && TextToInt(word) <= UINT8_MAX;
    });
}

bool IsUnitVector(std::span<const std::string_view> extra) {
    constexpr double kTolerance = 0.01;
    return std::abs(std::hypot(TextToDouble(extra[0]), TextToDouble(extra[1]), TextToDouble(extra[2])) - 1) <
           kTolerance;
}

}  // namespace

bool StartsWithColumnTitles(std::string_view text) {
    return IsPhrase(LineReader(WithoutByteOrderMark(text)).ReadStatement(kCommentMarks).value_or(""), "X , Y , Z");
}

std::string_view WithoutColumnTitles(std::string_view text) {
    text = WithoutByteOrderMark(text);
    LineReader lines(text);
    WordScanner titles(lines.ReadStatement(kCommentMarks).value_or(""), kTitleSeparators);
    const auto follows = [&](std::string_view title) { return EqualsNoCase(titles.Word(), title); };
    return follows("X") && follows("Y") && follows("Z") && titles.atEnd() ? lines.rest() : text;
}

void SuggestExtraValues(std::string_view text, XyzImportOptions& xyz) {
    constexpr int kLinesTried = 50;
    constexpr std::size_t kCoordinates = 3;
    using Extra = XyzImportOptions::Extra;
    const CharSet separators(xyz.delimiters + " \t");
    LineReader lines(WithoutColumnTitles(text));
    std::size_t columns = 0;
    int lineCount = 0;
    bool colors = true;
    bool normals = true;
    for (; lineCount < kLinesTried; ++lineCount) {
        const std::optional<std::string_view> line = lines.ReadStatement(kCommentMarks);
        if (!line) break;
        std::vector<std::string_view> values;
        for (WordScanner words(*line, separators); !words.atEnd();) values.push_back(words.Word());
        if (values.size() <= kCoordinates || (columns != 0 && values.size() != columns)) return;
        columns = values.size();
        if (columns < 2 * kCoordinates) continue;
        const std::span extra = std::span(values).subspan(kCoordinates, kCoordinates);
        colors &= IsByteColor(extra);
        normals &= IsUnitVector(extra);
    }
    // Otherwise there may be several points on a line.
    const bool isOnePoint = columns % kCoordinates != 0 || colors || normals;
    if (lineCount < 2 || !isOnePoint) return;
    xyz.rgbIntegers = columns == 2 * kCoordinates && colors && !normals;
    xyz.extraValues = xyz.rgbIntegers ? Extra::Rgb : Extra::Skip;
    xyz.skipCount = static_cast<int>(columns - kCoordinates);
}

std::string_view WithoutLetter(std::string_view word, std::string_view letters) {
    const bool lettered = !word.empty() && IsLetter(word.front()) && letters.find(ToLower(word.front())) != word.npos;
    return word.substr(lettered ? 1 : 0);
}

XyzValues::XyzValues(TTsrnBase& state, const InputFile& file, ByteSpan data, const XyzImportOptions& xyz)
    : binary_(xyz.binary),
      doubles_(xyz.doubles),
      separators_(xyz.delimiters + " \t"),
      bytes_(data, xyz.bigEndian ? ByteOrder::big : ByteOrder::little),
      lines_(AsText(data)),
      progress_(state, file.bytes()) {}

bool XyzValues::atEnd() {
    if (binary_) return !bytes_.Holds(1, ValueSize()) || !progress_.Continue(bytes_.bytes().subspan(bytes_.position()));
    while (words_.atEnd() || (words_.rest().starts_with('#') && words_.PeekWord().size() == 1)) {
        words_ = WordScanner({});
        const std::optional<std::string_view> line = lines_.ReadStatement(kCommentMarks);
        if (!line || !progress_.Continue(AsBytes(*line))) return true;
        words_ = WordScanner(*line, separators_);
    }
    return false;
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
    overran_ |= atEnd();
    return words_.Word();
}

void XyzValues::Skip(int count) {
    for (; count > 0 && !overran_; --count) Word();
}

}  // namespace tsrn
