// The files that the model came from. A write replaces none of them, unless the caller named it.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/write_preparation.h"

namespace tsrn {

class TTsrnBase;
class tag_LAYER_DATA;

/// Notes that the model was read from `paths`: the file that the caller named, then those that this one led to.
void RememberSourceFiles(TTsrnBase& state, std::span<const std::string> paths);

/// The files that the model was read from and its images. One serves for one write.
class SourceFiles {
public:
    explicit SourceFiles(const TTsrnBase& state) : state_(state) {}

    /// Whether writing to `path` would replace one of them, under whatever name.
    bool Contains(const std::string& path) const { return Find(path); }

    struct LayerFile {
        std::string name;  ///< Without folder and extension.
        const tag_LAYER_DATA* layer;
    };
    /// Where files go that hold a layer each, beside `mainPath` and with its extension, all in lower case. A name gets
    /// a number, "roof_1", if another file has it or if it is that of a source file, unless this gave the model the
    /// layer and no other.
    std::vector<std::string> LayerFilePaths(std::string_view mainPath, std::vector<LayerFile> files) const;

    /// Where a file goes that the one at `mainPath` refers to: to `wanted`, unless that is a source file or the main
    /// file itself. Then its name takes in the main file's extension: "part.mtx.obj" for "part.obj". A main file that
    /// replaces a source file may also replace those that were read along with that one alone.
    std::string SideFilePath(const std::string& wanted, const std::string& mainPath) const;

private:
    using Use = WritePreparation::SourceUse;

    /// What the file at `path` gave to the model; null when it is no source file.
    const Use* Find(const std::string& path) const;
    bool MayReplaceWith(const std::string& path, const tag_LAYER_DATA& layer) const;
    bool WasReadAlongWith(const std::string& path, const std::string& mainPath) const;

    const TTsrnBase& state_;
    mutable std::shared_ptr<WritePreparation> prepared_;  ///< Found when first needed.
};

}  // namespace tsrn
