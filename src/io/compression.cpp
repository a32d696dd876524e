#include "io/compression.h"

#define ZLIB_CONST
#include <zlib.h>

#include <new>

namespace tsrn {
namespace {

constexpr std::size_t kChunkSize = 64 * 1024;

// The best level tries 4096 earlier places for each match. On markup, where every tag has come many times before, 8
// are some twenty times as fast and cost about seven per cent in size.
constexpr int kMatchesTried = 8;
constexpr int kGoodMatchLength = 4;     ///< After a match this long, zlib tries a quarter as many for a better one.
constexpr int kEnoughMatchLength = 16;  ///< After one this long, it tries none.
constexpr int kLongestMatch = 258;

/// Gives zlib the start of `bytes`, since it counts in 32 bits, and returns the rest.
ByteSpan Feed(z_stream& stream, ByteSpan bytes) {
    stream.next_in = bytes.data();
    stream.avail_in = static_cast<uInt>(std::min(bytes.size(), kChunkSize));
    return bytes.subspan(stream.avail_in);
}

class DeflateSink final : public OutputSink {
public:
    explicit DeflateSink(std::unique_ptr<OutputSink> target) : target_(std::move(target)) {
        if (deflateInit2(&stream_, Z_BEST_COMPRESSION, Z_DEFLATED, MAX_WBITS, kDeflateMemoryLevel,
                         Z_DEFAULT_STRATEGY) != Z_OK)
            throw std::bad_alloc();
        deflateTune(&stream_, kGoodMatchLength, kEnoughMatchLength, kLongestMatch, kMatchesTried);
    }
    DeflateSink(const DeflateSink&) = delete;
    DeflateSink& operator=(const DeflateSink&) = delete;
    ~DeflateSink() override { deflateEnd(&stream_); }

    bool Store(std::uint64_t offset, ByteSpan bytes) override {
        if (offset != stream_.total_in) return false;
        while (!bytes.empty()) {
            bytes = Feed(stream_, bytes);
            if (!Drain(Z_NO_FLUSH)) return false;
        }
        return true;
    }

    bool Finish() override { return (stream_.total_in == 0 || Drain(Z_FINISH)) && target_->Finish(); }

private:
    bool Drain(int flush) {
        do {
            const std::uint64_t offset = stream_.total_out;
            stream_.next_out = chunk_.data();
            stream_.avail_out = kChunkSize;
            if (deflate(&stream_, flush) == Z_STREAM_ERROR) return false;
            if (!target_->Store(offset, ByteSpan(chunk_).first(kChunkSize - stream_.avail_out))) return false;
        } while (stream_.avail_out == 0);
        return true;
    }

    std::unique_ptr<OutputSink> target_;
    z_stream stream_{};
    std::array<std::uint8_t, kChunkSize> chunk_;
};

}  // namespace

std::unique_ptr<OutputSink> MakeDeflateSink(std::unique_ptr<OutputSink> target) {
    return std::make_unique<DeflateSink>(std::move(target));
}

std::size_t MostInflated(std::size_t compressedSize) {
    constexpr std::size_t kForAnyFile = std::size_t{128} << 20;
    constexpr std::size_t kPerByte = 100;
    constexpr std::size_t kAtMost = std::numeric_limits<std::int32_t>::max();
    return std::min(kForAnyFile + kPerByte * compressedSize, kAtMost);
}

Inflated InflateFile(ByteSpan compressed, std::size_t maxSize) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> release(&stream, inflateEnd);

    // Room that is never filled costs nothing, whereas growing copies everything.
    constexpr std::size_t kGenerousRatio = 32;
    Inflated result;
    result.bytes.reserve(std::min(compressed.size() * kGenerousRatio, maxSize) + kChunkSize);
    int status = Z_OK;
    while (status == Z_OK && stream.total_out <= maxSize) {
        if (stream.avail_in == 0) compressed = Feed(stream, compressed);
        result.bytes.resize(stream.total_out + kChunkSize);
        stream.next_out = result.bytes.data() + stream.total_out;
        stream.avail_out = kChunkSize;
        status = inflate(&stream, Z_NO_FLUSH);
    }
    result.bytes.resize(std::min<std::size_t>(stream.total_out, maxSize));
    result.complete = status == Z_STREAM_END && stream.total_out <= maxSize;
    return result;
}

}  // namespace tsrn
