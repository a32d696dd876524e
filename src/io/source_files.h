// The files that the model came from. A write replaces none of them, unless the caller named it.
#pragma once

#include <memory>
#include <span>
#include <string>

namespace tsrn {

class TTsrnBase;
struct WritePreparation;

/// Notes that the model was read from `paths`: the file that the caller named, then those that this one led to.
void RememberSourceFiles(TTsrnBase& state, std::span<const std::string> paths);

/// The files that the model was read from and its images. One serves for one write.
class SourceFiles {
public:
    explicit SourceFiles(const TTsrnBase& state) : state_(state) {}

    /// Whether writing to `path` would replace one of them, under whatever name.
    bool Contains(const std::string& path) const;

    /// Where a file goes that the one at `mainPath` refers to: to `wanted`, unless that is a source file or the main
    /// file itself. Then its name takes in the main file's extension: "part.mtx.obj" for "part.obj". A main file that
    /// replaces a source file may also replace those that were read along with it.
    std::string SideFilePath(const std::string& wanted, const std::string& mainPath) const;

private:
    bool WasReadAlongWith(const std::string& path, const std::string& mainPath) const;

    const TTsrnBase& state_;
    mutable std::shared_ptr<WritePreparation> prepared_;  ///< Found when first needed.
};

}  // namespace tsrn
