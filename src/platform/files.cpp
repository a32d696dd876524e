/*
 * Loads whole files into memory, writes files by way of temporary ones, and answers questions
 * about paths and folders. Loading chooses between a mapping and a plain read by size. Writing
 * goes from Create through a buffer into a temporary file beside the target, which Commit renames
 * onto it; an output destroyed without a commit removes its temporary file. CommitAll replaces
 * several files together and keeps the old ones until the last is in place. Existing targets that
 * are not regular files are written directly.
 */
#include "platform/files.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <filesystem>
#include <system_error>

#include "platform/file_mapping.h"
#include "platform/shortage.h"

namespace tsrn::platform {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kSmallestMappedFile = std::size_t{4} << 20;
constexpr std::size_t kOutputBufferSize = std::size_t{64} << 10;
// The process's umask still takes bits away from this when a file is created.
constexpr mode_t kNewFileMode = 0666;
constexpr mode_t kPermissionBits = 0777;

class Descriptor {
public:
    explicit Descriptor(int value) : value_(value) {}
    Descriptor(const Descriptor&) = delete;
    Descriptor& operator=(const Descriptor&) = delete;
    ~Descriptor() {
        if (value_ >= 0) close(value_);
    }
    int get() const { return value_; }

private:
    int value_;
};

/// The system would stop at a null character, and so take another file than the one whose name was looked at.
bool IsWholeName(std::string_view path) {
    return path.find('\0') == std::string_view::npos;
}

std::optional<struct stat> Status(const std::string& path) {
    struct stat status{};
    if (!IsWholeName(path) || stat(path.c_str(), &status) != 0) return std::nullopt;
    return status;
}

// A read may deliver less than asked, so it goes on until `size` bytes are there. The end of the
// file before that counts as failure; a size of 0 succeeds without reading.
bool ReadExactly(int descriptor, std::byte* data, std::size_t size) {
    while (size > 0) {
        const ssize_t count = read(descriptor, data, size);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return false;
        data += count;
        size -= static_cast<std::size_t>(count);
    }
    return true;
}

/// Opens a new file in the folder of `target` and stores its name. The name is short so that it fits where the target's
/// does. Killed processes may have left any number of such files, and process ids come again.
int OpenTemporaryBeside(const std::string& target, std::string& name) {
    static unsigned serial = 0;
    // The same folder means the same file system, which a rename needs. For "a/b.txt" the name
    // starts "a/.tsrn-"; without a slash, rfind gives npos, npos + 1 wraps to 0, and the folder
    // part is empty.
    const std::string prefix = target.substr(0, target.rfind('/') + 1) + ".tsrn-" + std::to_string(getpid()) + '-';
    while (true) {
        std::string candidate = prefix + std::to_string(serial++);
        // O_EXCL refuses a name that is already taken, and the loop then tries the next number;
        // any other error ends it.
        const int descriptor = open(candidate.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, kNewFileMode);
        if (descriptor >= 0) name = std::move(candidate);
        if (descriptor >= 0 || errno != EEXIST) return descriptor;
    }
}

/// Gives the file that is to replace the one at `path` the owner, group and rights of that, as far as the system
/// allows.
void KeepAccess(int descriptor, const std::string& path, const struct stat& replaced) {
    constexpr uid_t kSameOwner = -1;
    constexpr const char* kAccessList = "system.posix_acl_access";
    mode_t rights = replaced.st_mode & kPermissionBits;
    // Few may give a file away, but its writer can mostly pass it on to the group.
    if (fchown(descriptor, replaced.st_uid, replaced.st_gid) != 0 &&
        fchown(descriptor, kSameOwner, replaced.st_gid) != 0) {
        // The writer's own group gets no rights that others did not have.
        rights &= ~S_IRWXG | rights << 3;
    }
    std::array<char, 4096> list;
    const ssize_t size = getxattr(path.c_str(), kAccessList, list.data(), list.size());
    // The folder may have given the new file a list.
    size > 0 ? fsetxattr(descriptor, kAccessList, list.data(), size, 0) : fremovexattr(descriptor, kAccessList);
    // Comes last because setting an access list also changes the mode bits.
    fchmod(descriptor, rights);
}

}  // namespace

void FileContents::Release::operator()(std::byte* data) const {
    // A mapping is never empty, as only large files are mapped, so 0 can stand for memory from
    // new[].
    if (mappedSize > 0) {
        UnmapFile(data, mappedSize);
    } else {
        delete[] data;
    }
}

std::optional<FileContents> FileContents::Load(const std::string& path) {
    if (!IsWholeName(path)) return std::nullopt;
    // O_NONBLOCK keeps the open from waiting for a writer when the path is a named pipe, which the
    // check for a regular file then turns away.
    const Descriptor file(open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK));
    if (file.get() < 0) FailOnShortage(errno);
    struct stat status{};
    if (file.get() < 0 || fstat(file.get(), &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
    const auto size = static_cast<std::size_t>(status.st_size);
    // A file of 4194304 bytes or more is mapped, and the mapping outlives the descriptor. Where
    // mapping fails, the file is read like a small one.
    if (size >= kSmallestMappedFile) {
        if (std::byte* mapping = MapFile(file.get(), size)) return FileContents(mapping, size, true);
    }
    FileContents contents(new std::byte[size], size, false);
    // Fails if the file has become shorter since fstat; bytes added since then are not read.
    if (!ReadExactly(file.get(), contents.data_.get(), size)) return std::nullopt;
    return contents;
}

void FileContents::ReleasePages(std::size_t count) const {
    const std::size_t mappedSize = data_.get_deleter().mappedSize;
    // The mapping is read-only, so dropped pages lose nothing and are fetched again when next
    // touched. Contents held in memory from new[] stay as they are.
    if (mappedSize > 0) madvise(data_.get(), std::min(count, mappedSize), MADV_DONTNEED);
}

std::unique_ptr<OutputFile> OutputFile::Create(const std::string& path) {
    const auto existing = Status(path);
    // A rename needs rights to the folder only, so without this check a write-protected file would
    // be replaced.
    if (path.empty() || (existing && !IsWritable(path))) return nullptr;
    // Relies on errno from the stat call in Status: only a missing file may be created, while an
    // unreachable path is refused.
    if (!existing && errno != ENOENT) return nullptr;

    std::unique_ptr<OutputFile> file(new OutputFile);
    if (existing && !S_ISREG(existing->st_mode)) {
        // A device or pipe must be kept and not replaced. With no temporary name, Commit has only
        // to close it.
        file->descriptor_ = open(path.c_str(), O_WRONLY | O_CLOEXEC);
    } else {
        // Renaming onto a symbolic link would replace the link and not the file it leads to.
        std::error_code error;
        file->target_ = existing ? fs::canonical(path, error).string() : path;
        if (error) return nullptr;
        file->descriptor_ = OpenTemporaryBeside(file->target_, file->temporary_);
        if (existing && file->descriptor_ >= 0) KeepAccess(file->descriptor_, file->target_, *existing);
    }
    return file->descriptor_ >= 0 ? std::move(file) : nullptr;
}

OutputFile::~OutputFile() {
    if (descriptor_ >= 0) close(descriptor_);
    // Three states meet here: a revocable commit is undone, a leftover temporary name is deleted,
    // and after a plain Commit that name is empty and nothing happens. After a successful
    // CommitAll the name may belong to the replaced file, which is deleted now.
    if (isRevocable_) {
        Revoke();
    } else if (!temporary_.empty()) {
        unlink(temporary_.c_str());
    }
}

bool OutputFile::Write(const void* data, std::size_t size) {
    // With 60000 bytes pending, 10000 more would make 70000, above 65536, so the pending ones are
    // written first. This also keeps the order right for large blocks, which bypass the buffer
    // below.
    if (failed_ || (pending_.size() + size > kOutputBufferSize && !Flush())) return false;
    position_ += size;
    // Seeking back and overwriting does not shrink the size; it is the furthest position written
    // to.
    size_ = std::max(size_, position_);
    if (size >= kOutputBufferSize) return WriteThrough(static_cast<const char*>(data), size);
    if (size > 0) pending_.append(static_cast<const char*>(data), size);
    return true;
}

bool OutputFile::Seek(std::uint64_t position) {
    // Pending bytes belong at the old position, so they must go out before the move.
    if (!Flush() || lseek(descriptor_, static_cast<off_t>(position), SEEK_SET) < 0) failed_ = true;
    position_ = position;
    return !failed_;
}

bool OutputFile::Close() {
    // Taking the descriptor out first means it is closed once only. The result of close counts,
    // since some file systems report a failed write only then.
    if (descriptor_ >= 0 && Flush()) failed_ = close(std::exchange(descriptor_, -1)) != 0;
    pending_.shrink_to_fit();
    return !failed_;
}

bool OutputFile::Commit() {
    if (!Close() || (!temporary_.empty() && rename(temporary_.c_str(), target_.c_str()) != 0)) return false;
    temporary_.clear();
    return true;
}

bool OutputFile::CommitAll(std::span<const std::unique_ptr<OutputFile>> files) {
    if (files.empty()) return true;
    // Nothing can fail after the last, so it needs no way back.
    const auto others = files.first(files.size() - 1);
    const auto commit = [](const std::unique_ptr<OutputFile>& file) { return file->CommitRevocably(); };
    // all_of stops at the first failure. Files already committed stay revocable, and their
    // destructors put the old state back.
    if (!std::ranges::all_of(others, commit) || !files.back()->Commit()) return false;
    for (const std::unique_ptr<OutputFile>& file : others) file->isRevocable_ = false;
    return true;
}

bool OutputFile::CommitRevocably() {
    // An exchange would swap even a folder with the file, where a plain rename refuses.
    if (!Close() || FolderExists(target_)) return false;
    if (temporary_.empty()) return true;
    // Afterwards the temporary name holds the old file, ready for Revoke to rename back.
    const int exchanged = renameat2(AT_FDCWD, temporary_.c_str(), AT_FDCWD, target_.c_str(), RENAME_EXCHANGE);
    if (exchanged == 0) return isRevocable_ = true;

    // There is nothing to exchange with, or the system cannot do it, as on many network file systems.
    std::string replaced = temporary_ + '~';
    // ENOENT means that there was no target. Commit then clears the temporary name, which tells
    // Revoke to delete the new file instead of restoring an old one.
    if (rename(target_.c_str(), replaced.c_str()) != 0) return isRevocable_ = errno == ENOENT && Commit();
    if (!Commit()) {
        rename(replaced.c_str(), target_.c_str());
        return false;
    }
    // From here the state is the same as after an exchange: the temporary name leads to the
    // replaced file.
    temporary_ = std::move(replaced);
    return isRevocable_ = true;
}

void OutputFile::Revoke() {
    if (temporary_.empty()) {
        unlink(target_.c_str());
    } else {
        rename(temporary_.c_str(), target_.c_str());
    }
}

bool OutputFile::Flush() {
    const bool written = WriteThrough(pending_.data(), pending_.size());
    pending_.clear();
    return written;
}

// Repeats after partial writes and interruptions. A count of 0 is treated as failure so that the
// loop cannot run forever. Once failed_ is set, nothing more is written.
bool OutputFile::WriteThrough(const char* data, std::size_t size) {
    while (size > 0 && !failed_) {
        const ssize_t count = write(descriptor_, data, size);
        if (count > 0) {
            data += count;
            size -= static_cast<std::size_t>(count);
        } else if (count == 0 || errno != EINTR) {
            failed_ = true;
        }
    }
    return !failed_;
}

bool WriteWholeFile(const std::string& path, std::span<const std::byte> bytes) {
    const auto file = OutputFile::Create(path);
    return file && file->Write(bytes.data(), bytes.size()) && file->Commit();
}

bool WriteWholeFile(const std::string& path, std::string_view text) {
    return WriteWholeFile(path, std::as_bytes(std::span(text)));
}

bool FileExists(const std::string& path) {
    return FileSize(path).has_value();
}

bool FolderExists(const std::string& path) {
    const auto status = Status(path);
    return status && S_ISDIR(status->st_mode);
}

bool IsReadable(const std::string& path) {
    return access(path.c_str(), R_OK) == 0;
}

bool IsWritable(const std::string& path) {
    return access(path.c_str(), W_OK) == 0;
}

std::optional<std::uint64_t> FileSize(const std::string& path) {
    const auto status = Status(path);
    if (!status || !S_ISREG(status->st_mode)) return std::nullopt;
    return status->st_size;
}

// An error, such as a missing file, gives false, so CopyFile goes on when its target does not
// exist yet.
bool IsSameFile(const std::string& first, const std::string& second) {
    std::error_code error;
    return fs::equivalent(first, second, error);
}

std::optional<FileId> IdentifyFile(const std::string& path) {
    const auto status = Status(path);
    // Device and inode together name a file, so a symbolic link and the file it leads to give the
    // same id.
    return status ? std::optional(FileId{status->st_dev, status->st_ino}) : std::nullopt;
}

bool DeleteFile(const std::string& path) {
    return unlink(path.c_str()) == 0;
}

bool DeleteFolder(const std::string& path) {
    return rmdir(path.c_str()) == 0;
}

bool CopyFile(const std::string& source, const std::string& target) {
    // Copying a file onto itself counts as done.
    if (IsSameFile(source, target)) return true;
    const auto contents = FileContents::Load(source);
    return contents && WriteWholeFile(target, contents->bytes());
}

bool CreateFolder(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    // create_directories also returns false for a folder that was there before, so the outcome is
    // looked up instead.
    return FolderExists(path);
}

std::vector<std::string> ListFolder(const std::string& path) {
    // Not std::filesystem's iterator, which ends the process when memory runs out.
    const std::unique_ptr<DIR, int (*)(DIR*)> folder(opendir(path.c_str()), closedir);
    if (!folder) FailOnShortage(errno);
    std::vector<std::string> names;
    while (const dirent* entry = folder ? readdir(folder.get()) : nullptr) {
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") names.emplace_back(name);
    }
    // readdir promises no order.
    std::ranges::sort(names);
    return names;
}

std::string CurrentFolder() {
    std::error_code error;
    const std::string folder = fs::current_path(error).string();
    FailOnShortage(error.value());
    if (error) return "./";
    // The closing slash lets AbsolutePath append a relative path directly; the root "/" already
    // has it.
    return folder.ends_with('/') ? folder : folder + '/';
}

std::string AbsolutePath(const std::string& path) {
    // Works on the text alone: with "/data/" as current folder, "x/../y" gives "/data/y", whether
    // or not x exists or is a link.
    return fs::path(path.starts_with('/') ? path : CurrentFolder() + path).lexically_normal().string();
}

std::string RealPath(const std::string& path) {
    std::error_code error;
    const fs::path real = fs::canonical(path, error);
    FailOnShortage(error.value());
    return error ? path : real.string();
}

std::string LastSystemErrorText() {
    return errno == 0 ? std::string() : std::generic_category().message(errno);
}

void ClearLastSystemError() {
    // Successful calls need not reset errno, so an old error would otherwise still be reported.
    errno = 0;
}

}  // namespace tsrn::platform
