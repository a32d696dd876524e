#pragma once

#include "io/bytes.h"

namespace tsrn {

class TTsrnBase;

/// Shows how far a read has come and lets the user abort it. Cheap enough to ask for every record.
class ReadProgress {
public:
    ReadProgress(TTsrnBase& state, ByteSpan input) : state_(&state), input_(input) {}

    /// Notes that the reader is at `offset` of the input. False once the read was aborted or has failed.
    bool Continue(std::size_t offset) { return offset - reported_ < kInterval ? running_ : Report(offset); }

    /// The same for a view into the input, such as a nested chunk's data.
    bool Continue(ByteSpan part) { return Continue(static_cast<std::size_t>(part.data() - input_.data())); }

private:
    static constexpr std::size_t kInterval = 64 * 1024;

    bool Report(std::size_t offset);

    TTsrnBase* state_;
    ByteSpan input_;
    std::size_t reported_ = 0;
    bool running_ = true;
};

}  // namespace tsrn
