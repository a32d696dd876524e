#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/state_facet.h"

namespace tsrn {

class InputFile;
class TMy_Bitmap;

/// Whether files of this extension, given with its dot and in any letter case, can be loaded as images.
bool IsImageExtension(std::string_view extension);

/// Unlike a texture, a picture that is read as a model keeps its palette.
std::optional<TMy_Bitmap> DecodeModelPicture(TTsrnBase& state, const InputFile& file);

/// The name under which an embedded item is exported. It keeps its own extension.
enum class ExportName {
    Own = 0,
    Fixed = 1,   ///< "tsrn_embedded"
    Target = 2,  ///< The target's, when that has one.
};

/// Loads and saves pictures, choosing the format by extension.
class Images : public StateFacet<Images> {
public:
    /// Loads a file on disk, or an item under one of the pseudo-folders. On failure `bitmap` stays as it was. The
    /// result has 24 or 32 bits, or 8 for an IFF picture with a palette.
    bool LoadTextureImage(std::string_view path, TMy_Bitmap& bitmap);

    /// Writes a ".bmp", ".jpg" or ".png" file; any other extension fails.
    bool SaveImageByExtension(const std::string& path, const TMy_Bitmap& bitmap);
    bool SavePngImage(const std::string& path, const TMy_Bitmap& bitmap);
    /// Writes at the bitmap's own depth, to the caller's buffer while one stands in for the file.
    bool SaveBmpImage(const std::string& path, const TMy_Bitmap& bitmap);

    /// Writes the model as a picture: of the view, or the contour map when that was selected.
    void WriteBmp(const std::string& path);

    bool LoadEmbeddedImage(std::string_view pseudoPath, TMy_Bitmap& bitmap);
    /// Writes an embedded item as a real file in the folder of `target`, and returns its path.
    std::optional<std::string> ExportEmbeddedFile(std::string_view pseudoPath, std::string_view target,
                                                  ExportName name);
    /// Names the embedded textures after `base`, numbered when there are several. False when there are none, or when
    /// some texture already has such a name.
    bool RenameEmbeddedTextures(std::string_view base);

private:
    bool SaveJpegImage(const std::string& path, const TMy_Bitmap& bitmap);
};

}  // namespace tsrn
