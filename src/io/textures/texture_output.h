#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/state_facet.h"

namespace tsrn {

struct ImageFile;

/// Where the images lie, seen from a written file.
enum class TextureLayout {
    Ordinary,    ///< Where they are now.
    Kmz,         ///< In the archive's image folder.
    MtxObjects,  ///< Below the output's folder or beside it, as JPEG files.
};

/// What relocating does when the target folder already has a file of an image's name.
enum class RelocateNames {
    KeepExisting = 0,
    Overwrite = 1,
    MakeUnique = 2,
    KeepIdentical,  ///< The file is taken for the image when it has its bytes; otherwise as `MakeUnique`.
};

enum class RelocateFormat { Keep = 0, Bmp = 1, Jpeg = 2, Png = 3 };

/// The images of a model that is written: how the file refers to them, and bringing them together in one folder.
class TextureOutput : public StateFacet<TextureOutput> {
public:
    /// The reference to write into `outputPath`: with the image's folder, a relative one or none, as the format allows
    /// and the options ask. Empty for an image without a name.
    std::string MakeTextureOutputPath(const std::string& outputPath, const ImageFile& image,
                                      TextureLayout layout = TextureLayout::Ordinary) const;

    /// Copies or converts the textures, and the masks that go with them, into the folder of the absolute `targetPath`,
    /// and points the layers there. An image that fails stays where it was. False when none was placed.
    bool RelocateTextures(std::string_view targetPath, RelocateNames names, RelocateFormat format);

    /// Makes files of the embedded textures in a folder beside `outputPath`, or beside it if the format names no
    /// folder, and runs `write`. When that answers false, the files go again and the textures stay embedded. A format
    /// that embeds images itself needs no files.
    void ExportEmbeddedTextures(const std::string& outputPath, const std::function<bool()>& write);
};

/// `textureFolder` as seen from the absolute `outputPath` when it lies below that file's folder; else its last step.
std::string MakeRelativeTextureFolder(std::string_view textureFolder, std::string_view outputPath);

}  // namespace tsrn
