#pragma once

#include <array>
#include <string>

#include "core/state_facet.h"
#include "io/formats.h"

namespace tsrn {

/// Takes a file through detection, its reader and the post-read pipeline into the model.
class ReadDriver : public StateFacet<ReadDriver> {
public:
    /// The scale of the running read. The post-read pipeline applies it, for the formats that take one.
    double readScale = 1;
    /// The file being read, or the last one tried.
    std::string inputFileName;

    /// Reads a file, starting from the selected format. After a failure the model is empty.
    /// False when the file was refused, its reader failed or the user aborted.
    bool ReadFile(const std::string& path);

    /// Tidies what a reader has left and runs the post-read pipeline; with the error counter set, empties the model.
    bool FinishRead();

    /// The file last read without error by a reader of this kind.
    const std::string& LastReadPath(ReaderKind kind) const { return lastReadPaths_[static_cast<std::size_t>(kind)]; }

private:
    void ReadByType(const std::string& path);

    std::array<std::string, kFormatKindCount> lastReadPaths_;
};

}  // namespace tsrn
