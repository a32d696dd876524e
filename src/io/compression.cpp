#include "io/compression.h"

#define ZLIB_CONST
#include <zlib.h>

#include <new>

namespace tsrn {
namespace {

constexpr std::size_t kChunkSize = 64 * 1024;
using Chunk = std::array<std::uint8_t, kChunkSize>;

/// Gives zlib the start of `bytes`, since it counts in 32 bits, and returns the rest.
ByteSpan Feed(z_stream& stream, ByteSpan bytes) {
    stream.next_in = bytes.data();
    stream.avail_in = static_cast<uInt>(std::min(bytes.size(), kChunkSize));
    return bytes.subspan(stream.avail_in);
}

class DeflateSink final : public OutputSink {
public:
    explicit DeflateSink(std::unique_ptr<OutputSink> target) : target_(std::move(target)) {
        if (deflateInit(&stream_, Z_BEST_COMPRESSION) != Z_OK) throw std::bad_alloc();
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
    Chunk chunk_;
};

}  // namespace

std::unique_ptr<OutputSink> MakeDeflateSink(std::unique_ptr<OutputSink> target) {
    return std::make_unique<DeflateSink>(std::move(target));
}

Inflated InflateFile(ByteSpan compressed, std::size_t maxSize) {
    z_stream stream{};
    if (inflateInit(&stream) != Z_OK) throw std::bad_alloc();
    const std::unique_ptr<z_stream, decltype(&inflateEnd)> release(&stream, inflateEnd);

    Inflated result;
    Chunk chunk;
    int status = Z_OK;
    while (status == Z_OK && stream.total_out <= maxSize) {
        if (stream.avail_in == 0) compressed = Feed(stream, compressed);
        stream.next_out = chunk.data();
        stream.avail_out = kChunkSize;
        status = inflate(&stream, Z_NO_FLUSH);
        result.data += AsText(chunk).substr(0, std::min(kChunkSize - stream.avail_out, maxSize - result.data.size()));
    }
    result.complete = status == Z_STREAM_END && stream.total_out <= maxSize;
    return result;
}

}  // namespace tsrn
