#pragma once

#include <span>
#include <string>
#include <vector>

#include "core/state_facet.h"

namespace tsrn {

class tag_LAYER_DATA;
struct tag_OBJECT_DATA;
struct tag_TEXTURE_DATA;

/// The texture path of the first entry in the model's list for each image wanted, in the list's order.
std::vector<std::string> ListedTexturePaths(const tag_OBJECT_DATA& model, std::span<const std::string> wanted);

/// Keeps the model's list of distinct textures in step with the layers' materials, and finds the files they name.
class TextureList : public StateFacet<TextureList> {
public:
    /// A rebuild was asked for while painting was suspended; the view makes up for it when it next draws.
    bool textureRebuildPending = false;

    /// Call after any change of a layer's texture or mask. Makes their folders absolute, looks for missing files, and
    /// links each layer to its entry. Entries that are still in use keep their address.
    void RebuildTextureList();

    /// The same after a change to one layer alone, at a cost that does not grow with the number of layers.
    void UpdateLayerTexture(tag_LAYER_DATA& layer);

    /// Call after a layer's `maskColor` changed, then rebuild. Layers with the same images follow it.
    void ApplyMaskColor(const tag_LAYER_DATA& layer);

    /// Call after a layer's diffuse colour changed: a mask without a texture is drawn in that colour.
    void UpdateMaskTextureColor(const tag_LAYER_DATA& layer);

    /// The absolute folder of the file last read, below which relative texture folders lie; empty when none was read.
    std::string GetTextureBaseFolder() const;

private:
    void LinkToTexture(tag_LAYER_DATA& layer);
    void DeleteTexture(tag_TEXTURE_DATA& texture);

    /// Where the user has found missing files, in that order.
    std::vector<std::string> knownTextureFolders_;
};

}  // namespace tsrn
