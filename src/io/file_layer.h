#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/state_facet.h"

namespace tsrn {

namespace platform {
class FileContents;
class OutputFile;
}  // namespace platform

class InputFile;
class OutputFile;

/// The host's buffer that takes the place of a file being written. Without room it only counts.
struct MemoryTarget {
    std::span<std::uint8_t> buffer;
    std::uint64_t size = 0;  ///< Of the whole output, whether or not it fitted.
};

/// What a file is to the write that makes it. It matters when the host's buffers stand in for files.
enum class OutputRole {
    Main,      ///< Goes to the memory target.
    Material,  ///< A Wavefront material file: goes to the companion target, or nowhere.
    Side,      ///< Any other further file: goes nowhere.
};

/// Opens what readers and writers work on: files, or the host's buffers while those stand in for them.
class FileLayer : public StateFacet<FileLayer> {
public:
    /// The host's buffer during a buffer read. Other files then count as missing.
    const InputFile* memorySource = nullptr;
    /// The host's buffers during a buffer write or a dry run. No file is made then.
    MemoryTarget* memoryTarget = nullptr;
    MemoryTarget* companionTarget = nullptr;

    /// During a read, the list that takes the path of each file that is opened.
    std::vector<std::string>* openedFiles = nullptr;

    /// What the host has set for its next buffer write, and the size of the last one's material file.
    std::string bufferBaseName;
    MemoryTarget mtlTarget;

    /// What ends the lines of text files. A DXF write sets it, for later writes too.
    std::string_view lineEnd = "\r\n";

    /// The whole of a file (io/input_file.h); nothing when it is missing, unreadable, or 2 GiB or larger.
    std::optional<InputFile> OpenFile(const std::string& path);

    /// False while a buffer stands in for the file being read or written.
    bool FileExists(const std::string& path) const;

    /// A new output (io/output_file.h), indented as the options say. Null, after a message unless `quiet` is set, when
    /// the file cannot be made; that raises the error counter. Its `Close` keeps the file only while
    /// the error counter is 0.
    std::unique_ptr<OutputFile> OpenFileForWrite(const std::string& path, OutputRole role = OutputRole::Main);

    /// Gives back the memory behind a part of an open file that has been read. The bytes stay readable.
    void ReleaseReadPages(std::span<const std::uint8_t> consumed);

    /// While one lives, closed files wait under their temporary names, so that a write which makes several files makes
    /// all of them or none. An inner one joins the outer.
    class [[nodiscard]] Transaction {
    public:
        explicit Transaction(TTsrnBase& state);
        Transaction(const Transaction&) = delete;
        Transaction& operator=(const Transaction&) = delete;
        ~Transaction();

        /// Gives the files their names, unless the error counter is set.
        void Commit();

    private:
        friend class FileLayer;

        TTsrnBase& state_;
        std::vector<std::unique_ptr<platform::OutputFile>> files_;
    };

private:
    class DiskSink;

    bool KeepFile(std::unique_ptr<platform::OutputFile> file);

    Transaction* transaction_ = nullptr;
    std::weak_ptr<const platform::FileContents> largestOpenFile_;
};

}  // namespace tsrn
