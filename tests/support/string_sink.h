/*
 * Writes output into the caller's string, which must outlive the sink.
 */
#pragma once

#include <string>

#include "io/output_sink.h"

namespace tsrn {

/// Collects the output in a string.
class StringSink final : public OutputSink {
public:
    explicit StringSink(std::string& text) : text_(text) { text_.clear(); }

    bool Store(std::uint64_t offset, ByteSpan bytes) override {
        // Overwrites, or extends at the end; an offset beyond the end throws std::out_of_range.
        text_.replace(offset, bytes.size(), AsText(bytes));
        return true;
    }

private:
    std::string& text_;
};

}  // namespace tsrn
