#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

/// Files and folders. Paths are bytes with '/' between folders. Only regular files are ever read, so a name that leads
/// to a device or a pipe cannot make a reader wait.
namespace tsrn::platform {

/// The whole of a file in memory: small files are read, large ones are mapped.
class FileContents {
public:
    /// Nothing when `path` is not a readable regular file.
    static std::optional<FileContents> Load(const std::string& path);

    /// The views stay valid when the object is moved. No terminator follows the last byte.
    std::span<const std::byte> bytes() const { return {data_.get(), size_}; }
    std::span<const std::uint8_t> octets() const { return {reinterpret_cast<const std::uint8_t*>(data_.get()), size_}; }
    std::string_view text() const { return {reinterpret_cast<const char*>(data_.get()), size_}; }
    std::size_t size() const { return size_; }

    /// Gives the memory of the first `count` bytes back to the system. They stay readable; reading them costs a fetch.
    void ReleasePages(std::size_t count) const;

private:
    struct Release {
        std::size_t mappedSize;  ///< 0 for a block on the heap
        void operator()(std::byte* data) const;
    };

    FileContents(std::byte* data, std::size_t size, bool mapped) : data_(data, {mapped ? size : 0}), size_(size) {}

    std::unique_ptr<std::byte, Release> data_;
    std::size_t size_;
};

/// A file that appears under its name only when it is complete. The bytes go, buffered, to a unique temporary name
/// beside the target; without `Commit` they are dropped and what was at the target stays.
class OutputFile {
public:
    /// Null when the target cannot be written.
    static std::unique_ptr<OutputFile> Create(const std::string& path);

    OutputFile(const OutputFile&) = delete;
    OutputFile& operator=(const OutputFile&) = delete;
    ~OutputFile();

    /// Writes at the position. A failure is remembered: every later call and `Commit` fail too.
    bool Write(const void* data, std::size_t size);
    bool Write(std::string_view text) { return Write(text.data(), text.size()); }
    bool Seek(std::uint64_t position);
    std::uint64_t Position() const { return position_; }
    /// The highest position reached.
    std::uint64_t Size() const { return size_; }

    /// Completes the file under its temporary name. False when that or any write failed.
    bool Close();
    /// Closes the file and gives it its name. False when that or any write failed.
    bool Commit();
    /// Commits all of them or none. After a failure, what was at their targets is there again once they are destroyed.
    static bool CommitAll(std::span<const std::unique_ptr<OutputFile>> files);

private:
    OutputFile() = default;
    bool CommitRevocably();
    void Revoke();
    bool Flush();
    bool WriteThrough(const char* data, std::size_t size);

    int descriptor_ = -1;
    std::string target_;
    /// Empty for a device or a pipe, which is written directly. After `CommitRevocably` it names the replaced file.
    std::string temporary_;
    std::string pending_;
    std::uint64_t position_ = 0;
    std::uint64_t size_ = 0;
    bool failed_ = false;
    bool isRevocable_ = false;
};

/// Makes `path` hold exactly these bytes, or leaves it as it was.
bool WriteWholeFile(const std::string& path, std::span<const std::byte> bytes);
bool WriteWholeFile(const std::string& path, std::string_view text);

/// True for a regular file.
bool FileExists(const std::string& path);
bool FolderExists(const std::string& path);
bool IsReadable(const std::string& path);
bool IsWritable(const std::string& path);
std::optional<std::uint64_t> FileSize(const std::string& path);
/// Whether two names lead to one existing file.
bool IsSameFile(const std::string& first, const std::string& second);

/// What all names of one file have in common.
struct FileId {
    std::uint64_t device;
    std::uint64_t number;

    auto operator<=>(const FileId&) const = default;
};
/// Nothing when there is no such file.
std::optional<FileId> IdentifyFile(const std::string& path);

bool DeleteFile(const std::string& path);
/// Fails for a folder that is not empty.
bool DeleteFolder(const std::string& path);
/// Replaces the target; copying a file onto itself succeeds and changes nothing.
bool CopyFile(const std::string& source, const std::string& target);
/// Makes the folder and any missing folder above it. True when it exists afterwards.
bool CreateFolder(const std::string& path);
/// The names of a folder's entries, sorted.
std::vector<std::string> ListFolder(const std::string& path);

/// The current folder, ending in '/'.
std::string CurrentFolder();
/// `path` from the root, without "." and ".." steps.
std::string AbsolutePath(const std::string& path);
/// The one spelling that all names of an existing file or folder share; `path` itself when there is none.
std::string RealPath(const std::string& path);

/// The system's text for the last failed call of this thread; empty when none has failed.
std::string LastSystemErrorText();
void ClearLastSystemError();

}  // namespace tsrn::platform
