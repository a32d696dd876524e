#pragma once

#include <string>

#include "io/bytes.h"

namespace tsrn {

/// Where the bytes of an `OutputFile` go.
class OutputSink {
public:
    virtual ~OutputSink() = default;

    /// Stores `bytes` at `offset`: behind all that came before, or over a part of it. False on failure.
    virtual bool Store(std::uint64_t offset, ByteSpan bytes) = 0;

    /// Completes the output. A sink that is destroyed without this keeps nothing that it can take back.
    virtual bool Finish() { return true; }
};

/// Collects the output in a string, for a file that goes into an archive or another file.
class StringSink final : public OutputSink {
public:
    explicit StringSink(std::string& text) : text_(text) { text_.clear(); }

    bool Store(std::uint64_t offset, ByteSpan bytes) override {
        text_.replace(offset, bytes.size(), AsText(bytes));
        return true;
    }

private:
    std::string& text_;
};

}  // namespace tsrn
