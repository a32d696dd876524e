// Zip archives in memory and in an output. Neither opens a file by name.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/large_vector.h"
#include "io/bytes.h"

namespace tsrn {

class OutputFile;

using ZipMemberData = LargeVector<std::uint8_t>;

/// Goes through the members of an archive in order. One that cannot be opened has none.
class ZipReader {
public:
    explicit ZipReader(ByteSpan archive);
    ~ZipReader();

    /// Moves to the next member that is not empty and returns its name; nothing after the last.
    std::optional<std::string> NextMember();

    /// The present member's bytes; nothing when it is damaged or encrypted. Memory follows what really comes out, not
    /// what the archive says will.
    std::optional<ZipMemberData> Extract();

private:
    struct Stream;

    std::unique_ptr<Stream> stream_;
    void* archive_ = nullptr;
    bool started_ = false;
    std::uint64_t memberSize_ = 0;
    std::uint64_t allowance_;  ///< Members may share their data, so what they give in all is bounded.
};

/// Writes an archive to `out`, which is told of any failure.
class ZipWriter {
public:
    enum class Method { Store, Deflate };

    ZipWriter(OutputFile& out, Method method);
    /// Completes the archive.
    ~ZipWriter();

    /// Adds a member with what `write` puts out.
    void Add(const std::string& name, const std::function<void(OutputFile&)>& write);

private:
    struct Stream;

    OutputFile& out_;
    const Method method_;
    std::unique_ptr<Stream> stream_;
    void* archive_ = nullptr;
};

}  // namespace tsrn
