#pragma once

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

}  // namespace tsrn
