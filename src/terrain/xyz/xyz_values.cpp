#include "terrain/xyz/xyz_values.h"

#include "core/text.h"
#include "io/input_file.h"
#include "io/phrases.h"

namespace tsrn {
namespace {

constexpr CharSet kTitleSeparators(",; \t");
constexpr std::string_view kCommentMarks = "#*";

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
