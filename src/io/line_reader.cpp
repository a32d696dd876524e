#include "io/line_reader.h"

#include <algorithm>

#include "core/text.h"

namespace tsrn {
namespace {

/// How far ahead a line end is sought at once. It keeps a seek or a look at the first line cheap in a large file.
constexpr std::size_t kSearchWindow = 4096;

}  // namespace

LineReader::LineReader(std::string_view text) : text_(text) {}

LineReader::LineReader(std::string_view text, TTsrnBase& state)
    : text_(text), progress_(std::in_place, state, AsBytes(text)) {}

std::optional<std::string_view> LineReader::ReadTextLine() {
    if (!CanContinue()) return std::nullopt;
    const std::size_t start = position_;
    for (;;) {
        if (nextCr_ <= position_) nextCr_ = Find('\r');
        if (nextLf_ <= position_) nextLf_ = Find('\n');
        position_ = std::min(nextCr_, nextLf_);
        if (atEnd() || text_[position_] == '\r' || text_[position_] == '\n') break;
    }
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

std::optional<std::string> LineReader::ReadXmlTag() {
    if (!CanContinue()) return std::nullopt;
    const std::size_t open = text_.find('<', position_);
    const std::size_t close = text_.find('>', open);
    position_ = close == std::string_view::npos ? text_.size() : close + 1;
    if (open == std::string_view::npos) return std::nullopt;
    std::string tag(text_.substr(open, position_ - open));
    std::erase_if(tag, [](char c) { return c == '\r' || c == '\n'; });
    return tag;
}

void LineReader::Seek(std::size_t offset) {
    position_ = std::min(offset, text_.size());
    nextCr_ = nextLf_ = 0;
}

bool LineReader::CanContinue() {
    if (progress_ && !progress_->Continue(position_)) position_ = text_.size();
    return !atEnd();
}

std::size_t LineReader::Find(char c) const {
    const std::string_view window = text_.substr(position_, kSearchWindow);
    return position_ + std::min(window.find(c), window.size());
}

}  // namespace tsrn
