#pragma once

#include <memory>
#include <string_view>

#include "core/large_vector.h"
#include "io/output_sink.h"

namespace tsrn {

/// One below zlib's usual: it goes through its hash table for every 32 KiB, and markup compresses as well with half.
inline constexpr int kDeflateMemoryLevel = 7;

/// A sink that hands `target` one tightly compressed zlib stream of what it is given; of nothing, nothing.
std::unique_ptr<OutputSink> MakeDeflateSink(std::unique_ptr<OutputSink> target);

/// What a compressed file may hold. One that swells beyond this is no document, but made to fill the memory.
std::size_t MostInflated(std::size_t compressedSize);

struct Inflated {
    LargeVector<std::uint8_t> bytes;
    bool complete = false;  ///< False when the stream is cut or damaged, or holds more than was allowed.

    std::string_view text() const { return AsText(bytes); }
};

/// What the zlib stream in `compressed` holds, as far as it is intact and at most `maxSize` bytes of it.
Inflated InflateFile(ByteSpan compressed, std::size_t maxSize);

}  // namespace tsrn
