// Finding the image files that a model names, which have often moved or been converted since it was made.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace tsrn {

class TTsrnBase;
struct ImageFile;
struct tag_MATERIAL;

/// What an image that is named without an extension is taken to be.
inline constexpr std::string_view kDefaultImageExtension = ".bmp";

ImageFile ImageFileAt(std::string_view path);

/// Whether the extension is that of some image format, be it one that the library cannot decode. A model may name any
/// file as its texture, a key or a script as well, so nothing else is copied, packed or unpacked for it.
bool IsTextureExtension(std::string_view extension);

/// The folder that a file in the folder `base` names. One leading backslash means below `base`; a slash, a drive or a
/// network share is absolute.
std::string AbsoluteFolder(std::string_view folder, const std::string& base);

/// What a picture is opened for.
enum class ImageUse { Texture, Mask, ClipMap, BitmapToXyz };

/// The filter of a dialog that opens a picture: descriptions and patterns with '|' between them.
std::string BuildImageFileFilter(ImageUse use);

/// Points each material's texture and mask at the file that is meant: the same name in any image format, in its own
/// folder, the model's, one of `knownFolders`, or the usual folders beside them. Asks the user for the rest where the
/// options allow, and adds the folders of the answers to `knownFolders`. What stays missing is left as it was.
void LocateMissingTextures(TTsrnBase& state, std::span<tag_MATERIAL* const> materials,
                           std::vector<std::string>& knownFolders);

/// The image that a file in `folder` names by `path`, found in the same places, but neither as a URI nor by asking.
std::optional<std::string> FindTextureFrom(TTsrnBase& state, const std::string& folder, std::string_view path);

}  // namespace tsrn
