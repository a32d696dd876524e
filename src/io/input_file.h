#pragma once

#include <memory>
#include <string>
#include <utility>

#include "io/bytes.h"

namespace tsrn {

/// The whole of an input as one run of bytes, whether it is a file, the host's buffer or a member of an archive.
/// Views into it last as long as it, or a copy of it, does. No zero byte follows the last one.
class InputFile {
public:
    /// `owner` keeps the bytes alive; without one they are borrowed.
    InputFile(std::string path, ByteSpan bytes, std::shared_ptr<const void> owner = nullptr)
        : path_(std::move(path)), bytes_(bytes), owner_(std::move(owner)) {}

    const std::string& path() const { return path_; }
    ByteSpan bytes() const { return bytes_; }
    std::string_view text() const { return AsText(bytes_); }
    std::size_t size() const { return bytes_.size(); }

private:
    std::string path_;
    ByteSpan bytes_;
    std::shared_ptr<const void> owner_;
};

}  // namespace tsrn
