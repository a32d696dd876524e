/*
 * Opens inputs and outputs on disk, or on the host's buffers while the pointers to those are set.
 * An output writes through a MemorySink or a DiskSink. When a DiskSink finishes, KeepFile commits
 * its file at once or hands it to the running Transaction, which commits its files together. The
 * state's error counter is asked before either commit, and once it is set no file is kept.
 */
#include "io/file_layer.h"

#include <limits>

#include "core/state.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "platform/files.h"

namespace tsrn {
namespace {

constexpr std::size_t kMaxFileSize = std::numeric_limits<std::int32_t>::max();

/// Appends to a memory target, or to nothing. A piece that does not fit whole is dropped, but counted.
class MemorySink final : public OutputSink {
public:
    // Starts behind what the target already holds, so a second output appends to the first.
    explicit MemorySink(MemoryTarget* target) : target_(target), start_(target ? target->size : 0) {}

    bool Store(std::uint64_t offset, ByteSpan bytes) override {
        if (!target_) return true;
        // With a buffer of 10, 8 bytes at offset 0 are copied and 4 more at 8 are dropped, yet
        // `size` becomes 12, which tells the host how much room is needed. Taking the maximum
        // keeps a later write to an earlier offset from shrinking it.
        const std::uint64_t end = start_ + offset + bytes.size();
        if (end <= target_->buffer.size()) std::ranges::copy(bytes, target_->buffer.data() + start_ + offset);
        target_->size = std::max(target_->size, end);
        return true;
    }

private:
    MemoryTarget* target_;
    std::uint64_t start_;
};

}  // namespace

class FileLayer::DiskSink final : public OutputSink {
public:
    DiskSink(FileLayer& layer, std::unique_ptr<platform::OutputFile> file) : layer_(layer), file_(std::move(file)) {}

    bool Store(std::uint64_t offset, ByteSpan bytes) override {
        return (offset == file_->Position() || file_->Seek(offset)) && file_->Write(AsText(bytes));
    }

    // Gives the file away, so nothing may be stored afterwards.
    bool Finish() override { return layer_.KeepFile(std::move(file_)); }

private:
    FileLayer& layer_;
    std::unique_ptr<platform::OutputFile> file_;
};

std::optional<InputFile> FileLayer::OpenFile(const std::string& path) {
    if (memorySource) return path == memorySource->path() ? std::optional(*memorySource) : std::nullopt;

    auto loaded = platform::FileContents::Load(path);
    if (!loaded || loaded->size() > kMaxFileSize) return std::nullopt;
    const auto contents = std::make_shared<const platform::FileContents>(std::move(*loaded));
    if (openedFiles) openedFiles->push_back(path);
    // Held weakly, so that this record does not keep a file in memory that nobody reads any more.
    // Once it has expired, the next file takes its place.
    const auto largest = largestOpenFile_.lock();
    if (!largest || largest->size() < contents->size()) largestOpenFile_ = contents;
    return InputFile(path, contents->octets(), contents);
}

bool FileLayer::FileExists(const std::string& path) const {
    return !memorySource && !memoryTarget && platform::FileExists(path);
}

void FileLayer::ReleaseReadPages(ByteSpan consumed) {
    const auto file = largestOpenFile_.lock();
    // The starts are compared, so pages are given back only when `consumed` begins at the first
    // byte of that largest file.
    if (file && file->octets().data() == consumed.data()) file->ReleasePages(consumed.size());
}

std::unique_ptr<OutputFile> FileLayer::OpenFileForWrite(const std::string& path, OutputRole role) {
    std::unique_ptr<OutputSink> sink;
    if (memoryTarget) {
        MemoryTarget* further = role == OutputRole::Material ? companionTarget : nullptr;
        sink = std::make_unique<MemorySink>(role == OutputRole::Main ? memoryTarget : further);
    } else if (auto file = platform::OutputFile::Create(path)) {
        sink = std::make_unique<DiskSink>(*this, std::move(file));
    } else {
        state().ReportFailure(path + "\nFile could NOT be opened", "Write File", MessageIcon::Information);
        return nullptr;
    }
    // The callback, like DiskSink, refers to this layer, which must therefore outlive the output.
    auto out = std::make_unique<OutputFile>(std::move(sink), [this] { state().RaiseError(); });
    out->layout.lineEnd = lineEnd;
    if (state().options.noIndent) out->layout.indent = {};
    return out;
}

bool FileLayer::KeepFile(std::unique_ptr<platform::OutputFile> file) {
    if (state().Failed()) return false;
    if (!transaction_) return file->Commit();
    if (!file->Close()) return false;
    transaction_->files_.push_back(std::move(file));
    return true;
}

FileLayer::Transaction::Transaction(TTsrnBase& state) : state_(state) {
    // An inner transaction does not register: files go to the outer one, and the inner Commit
    // finds an empty list.
    if (!state_.transaction_) state_.transaction_ = this;
}

FileLayer::Transaction::~Transaction() {
    if (state_.transaction_ == this) state_.transaction_ = nullptr;
}

void FileLayer::Transaction::Commit() {
    if (!state_.Failed() && !platform::OutputFile::CommitAll(files_)) state_.RaiseError();
    files_.clear();
}

}  // namespace tsrn
