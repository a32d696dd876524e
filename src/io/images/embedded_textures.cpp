/*
 * Finds, exports and renames the pictures kept inside the model, which materials refer to by a
 * pseudo path. Loading and exporting look a record up by base name and extension. Renaming first
 * groups the references by path, then changes each record together with its references, so that
 * later lookups still match. Records under kEmbeddedImageFolder are used through their bitmap, the
 * others through their stored bytes.
 */
#include <fmt/format.h>

#include <map>
#include <vector>

#include "core/layer_names.h"
#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "io/bytes.h"
#include "platform/files.h"

namespace tsrn {
namespace {

constexpr std::size_t kMaxBaseLength = 70;

/// The materials' references to each file, in the order of the files' paths.
using ReferencesByPath = std::map<std::string, std::vector<ImageFile*>, NoCaseLess>;

const tag_EMBEDDED_IMAGE* FindRecord(const tag_OBJECT_DATA& model, std::string_view pseudoPath) {
    return model.embeddedImages.FindEmbeddedImage(PathBaseName(pseudoPath), PathExtension(pseudoPath));
}

std::string_view ExportedBaseName(std::string_view pseudoPath, std::string_view target, ExportName name) {
    // A target that is only a folder has no base name, so that choice falls through to the name of
    // the embedded picture.
    if (name == ExportName::Fixed) return "tsrn_embedded";
    if (name == ExportName::Target && !PathBaseName(target).empty()) return PathBaseName(target);
    return PathBaseName(pseudoPath);
}

// The sizes are compared before the next character is read, so a name equal to the base is not
// read past its end. With the base "roof", "Roof" and "roof12" match, "roofing" does not.
bool CarriesBase(std::string_view name, std::string_view base) {
    return StartsWithNoCase(name, base) && (name.size() == base.size() || IsDigit(name[base.size()]));
}

/// A mask that is also some layer's texture is counted with it, so that it follows a change of name.
ReferencesByPath CollectEmbeddedTextures(LayerList& layers) {
    // Paths that differ only in case share one entry.
    ReferencesByPath textures;
    for (tag_LAYER_DATA& layer : layers) {
        ImageFile& texture = layer.material.texture;
        // The map holds pointers into the layers, so layers must not be added or removed while it
        // is in use.
        if (!texture.empty() && IsEmbeddedPath(texture.dir)) textures[texture.Path()].push_back(&texture);
    }
    // Masks wait until every texture is in, so that a mask can match the texture of a later layer.
    // A mask that matches none adds no entry and keeps its name.
    for (tag_LAYER_DATA& layer : layers) {
        const auto found = textures.find(layer.material.mask.Path());
        if (found != textures.end()) found->second.push_back(&layer.material.mask);
    }
    return textures;
}

}  // namespace

bool Images::LoadEmbeddedImage(std::string_view pseudoPath, TMy_Bitmap& bitmap) {
    if (!StartsWithNoCase(pseudoPath, kEmbeddedImageFolder)) return false;
    const tag_EMBEDDED_IMAGE* record = FindRecord(model(), pseudoPath);
    // Refuses an 8-bit bitmap as well as a missing or empty one. On each refusal the caller's
    // bitmap stays as it was.
    if (!record || record->bitmap.IsEmpty() || record->bitmap.PixelFormat() == BitmapFormat::pf8bit) return false;
    bitmap = record->bitmap;
    return true;
}

std::optional<std::string> Images::ExportEmbeddedFile(std::string_view pseudoPath, std::string_view target,
                                                      ExportName name) {
    const tag_EMBEDDED_IMAGE* record = FindRecord(model(), pseudoPath);
    if (!record || target.empty() || !IsEmbeddedPath(pseudoPath)) return std::nullopt;
    const std::string path =
        SafeMakePath(PathFolder(target), ExportedBaseName(pseudoPath, target, name), PathExtension(pseudoPath));
    // A bitmap is encoded by the extension of the path, while stored bytes go out unchanged.
    const bool written = StartsWithNoCase(pseudoPath, kEmbeddedImageFolder)
                             ? SaveImageByExtension(path, record->bitmap)
                             : !record->data.empty() && platform::WriteWholeFile(path, AsText(record->data));
    return written ? std::optional(path) : std::nullopt;
}

bool Images::RenameEmbeddedTextures(std::string_view base) {
    if (base.empty() || model().embeddedImages.empty()) return false;
    const std::string cleanBase = SanitizeName(base.substr(0, kMaxBaseLength));
    // Checked before anything changes. After a successful renaming the textures carry the base, so
    // a second call with the same one stops here.
    for (const tag_LAYER_DATA& layer : model().layers) {
        if (CarriesBase(layer.material.texture.name, cleanBase)) return false;
    }
    const ReferencesByPath textures = CollectEmbeddedTextures(model().layers);
    if (textures.empty()) return false;

    int number = 0;
    for (const auto& [path, references] : textures) {
        // A single picture takes the bare base. Several get numbers padded with zeros to one
        // width: 12 pictures on "roof" become roof01 to roof12.
        const std::string name = textures.size() == 1
                                     ? cleanBase
                                     : fmt::format("{}{:0{}}", cleanBase, ++number, DecimalDigits(textures.size()));
        // The record is found by its old name, which is read from the first reference, so this
        // must come before the references change.
        model().embeddedImages.Rename(references.front()->name, references.front()->ext, name);
        for (ImageFile* reference : references) reference->name = name;
    }
    model().refreshFlag = Refresh::Everything;
    state().RebuildTextureList();
    return true;
}

}  // namespace tsrn
