#pragma once

#include <string_view>

#include "core/layer.h"
#include "core/numbers.h"
#include "core/text.h"
#include "formats/dxf/group_codes.h"
#include "io/line_reader.h"

namespace tsrn::dxf {

/// Steps through the groups of a drawing. A code that is no number reads as 0, and comments are passed over.
class GroupReader {
public:
    GroupReader(std::string_view text, TTsrnBase& state) : lines_(text, state) {}

    /// Moves to the group that names the next section, over whatever lies between sections.
    bool NextSection() {
        while (const auto line = lines_.ReadFilledLine()) {
            if (*line == "SECTION") return Next();
        }
        return false;
    }

    /// False at the end of the file and after an abort.
    bool Next() {
        do {
            const auto code = lines_.ReadTextLine();
            const auto value = lines_.ReadTextLine();
            code_ = code ? CodeOf(*code) : kPastEnd;
            value_ = value.value_or(std::string_view());
            ended_ = !value;
        } while (code_ == group::kComment);
        if (code_ == group::kStart) value_ = Trim(value_);
        return !ended_;
    }

    /// Moves to the next group of the entity or entry in hand. False when that is over: the reader then stands on the
    /// start of the next one, or has `ended`.
    bool NextField() { return Next() && code_ != group::kStart; }

    void SkipFields() {
        while (NextField()) {
        }
    }
    void SkipToEndSection() {
        while (Next() && !AtEndOfSection()) {
        }
    }

    bool ended() const { return ended_; }
    bool AtEndOfSection() const { return ended_ || value_ == "ENDSEC"; }
    /// After the last field: whether the entity was closed by another's start, and not cut off with the file.
    bool AtStart() const { return code_ == group::kStart; }
    std::size_t position() const { return lines_.position(); }

    int code() const { return code_; }
    std::string_view text() const { return value_; }
    std::string_view name() const { return TrimRight(value_); }
    double real() const { return TextToDouble(value_); }
    int integer() const { return TextToInt(value_); }

private:
    static constexpr int kPastEnd = -1;

    /// Half of a file's lines are codes, and nearly all of those have this plain form.
    static int CodeOf(std::string_view line) {
        constexpr std::size_t kCodeWidth = 3;
        if (line.size() > kCodeWidth) return TextToInt(line);
        int code = 0;
        for (const char c : TrimLeft(line)) {
            if (!IsDigit(c)) return TextToInt(line);
            code = code * 10 + (c - '0');
        }
        return code;
    }

    LineReader lines_;
    int code_ = kPastEnd;
    std::string_view value_;
    bool ended_ = false;
};

}  // namespace tsrn::dxf
