// How LightWave and MODO files name images.
#pragma once

#include <string>
#include <string_view>

#include "core/material.h"
#include "io/textures/folder_index.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::lightwave {

/// Turns the image names of one file into paths. LightWave counts them from the content folder, the one that holds
/// "Objects" and "Images".
class ImagePaths {
public:
    ImagePaths(const TTsrnBase& state, const std::string& modelPath);

    /// A path without a base name changes nothing.
    void SetSurfaceImageFromPath(ImageFile& image, std::string_view path) const;

private:
    std::string FolderOf(std::string_view path) const;
    bool Exists(const std::string& path) const;

    const TTsrnBase& state_;
    const std::shared_ptr<FolderIndex> files_ = FolderIndex::Current();
    std::string modelFolder_;
    std::string contentFolder_;  ///< Empty for a file that does not lie below a folder "Objects".
};

/// The name of an image in the file `outputPath`; empty for an image without a name.
std::string MakeClipPath(const TTsrnBase& state, const std::string& outputPath, const ImageFile& image);

}  // namespace tsrn::lightwave
