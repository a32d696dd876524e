#include "io/line_reader.h"

#include <algorithm>
#include <bit>
#include <climits>

#include "core/text.h"

#include "io/read_ahead.h"

namespace tsrn {
namespace {

/// The offset of the first CR or LF from `offset` on, or the text's size. Most lines are too short to repay a call of
/// `memchr` for each of the two, so eight bytes at a time are tested for one that is no greater than CR.
std::size_t FindLineEnd(std::string_view text, std::size_t offset) {
    using Word = std::uint64_t;
    constexpr Word kEachByte = ~Word{0} / UINT8_MAX;
    constexpr Word kHighBits = kEachByte << (CHAR_BIT - 1);
    for (; offset < text.size(); ++offset) {
        for (; text.size() - offset > sizeof(Word); offset += sizeof(Word)) {
            const auto word = DecodeNumber<Word>(AsBytes(text).data() + offset, ByteOrder::little);
            const Word controls = (word - kEachByte * ('\r' + 1)) & ~word & kHighBits;
            if (controls == 0) continue;
            offset += std::countr_zero(controls) / CHAR_BIT;
            break;
        }
        if (text[offset] == '\r' || text[offset] == '\n') break;
    }
    return offset;
}

}  // namespace

LineReader::LineReader(std::string_view text) : text_(text) {}

LineReader::LineReader(std::string_view text, TTsrnBase& state)
    : text_(text), progress_(std::in_place, state, AsBytes(text)) {}

std::optional<std::string_view> LineReader::ReadTextLine() {
    if (!CanContinue()) return std::nullopt;
    const std::size_t start = position_;
    PrefetchAhead(text_.substr(start));
    position_ = FindLineEnd(text_, start);
    const std::string_view line(text_.data() + start, position_ - start);
    if (!atEnd() && text_[position_++] == '\r' && !atEnd() && text_[position_] == '\n') ++position_;
    ++lineNumber_;
    return line;
}

std::optional<std::string_view> LineReader::ReadFilledLine() {
    while (const auto line = ReadTextLine()) {
        if (const std::string_view content = Trim(*line); !content.empty()) return content;
    }
    return std::nullopt;
}

std::optional<std::string_view> LineReader::ReadStatement(std::string_view commentMarks) {
    while (const auto line = ReadFilledLine()) {
        if (std::ranges::count(commentMarks, line->front()) == 0) return line;
    }
    return std::nullopt;
}

void LineReader::Seek(std::size_t offset) {
    position_ = std::min(offset, text_.size());
}

bool LineReader::CanContinue() {
    if (progress_ && !progress_->Continue(position_)) position_ = text_.size();
    return !atEnd();
}

}  // namespace tsrn
