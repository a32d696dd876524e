/*
 * Keeps the model's texture entries, their look-up by key and the layers' links in agreement.
 * NewTextureRecord derives a key from a layer's material, LinkToTexture finds or creates the entry
 * for it and counts the user, and DeleteTexture takes an entry out again. RebuildTextureList does
 * this for all layers; UpdateLayerTexture does it for one, and falls back on the rebuild when more
 * than that layer may be affected. While painting is suspended, both only normalize paths and note
 * that a rebuild is due.
 */
#include "io/textures/texture_list.h"

#include <map>
#include <unordered_map>

#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "core/write_preparation.h"
#include "io/textures/texture_search.h"
#include "processing/image_identity.h"

namespace tsrn {
namespace {

std::string PathOrEmpty(const ImageFile& image) {
    return image.empty() ? std::string() : image.Path();
}

Rgb8 ToBytes(const Rgb& color) {
    return {UnitToByte(color.r), UnitToByte(color.g), UnitToByte(color.b)};
}

/// The entry that a layer needs.
std::unique_ptr<tag_TEXTURE_DATA> NewTextureRecord(const tag_LAYER_DATA& layer) {
    auto texture = std::make_unique<tag_TEXTURE_DATA>();
    texture->texturePath = PathOrEmpty(layer.material.texture);
    texture->maskPath = PathOrEmpty(layer.material.mask);
    texture->maskColor = layer.maskColor;
    // Only a mask without a texture takes the layer's name and colour. The name is part of the
    // key, so two layers with the same mask get an entry each, while layers with the same texture
    // and mask share one. Neither colour is in the key.
    if (layer.material.texture.empty()) {
        texture->colorName = layer.name();
        texture->color = ToBytes(layer.material.diffuseColor);
    }
    texture->key = {ImageKey(texture->texturePath), ImageKey(texture->maskPath), ToLower(texture->colorName)};
    return texture;
}

// Looks up by a key made afresh from the material, so it finds the entry only while the paths are
// as they were when the layer was linked.
tag_TEXTURE_DATA* FindTexture(tag_OBJECT_DATA& model, const tag_LAYER_DATA& layer) {
    const auto entry = model.texturesByKey.find(NewTextureRecord(layer)->key);
    return entry == model.texturesByKey.end() ? nullptr : entry->second;
}

// Keys come from whole paths, so a relative and an absolute spelling of one folder would otherwise
// end in two entries.
void NormalizeTexturePaths(tag_MATERIAL& material, const std::string& base) {
    for (ImageFile* image : {&material.texture, &material.mask}) {
        if (image->empty() || IsEmbeddedPath(image->dir)) continue;
        if (image->ext.empty()) image->ext = kDefaultImageExtension;
        AssignIfFits(image->dir, AbsoluteFolder(image->dir, base), kMaxPathLength);
    }
}

WritePreparation::TextureIndex IndexTextures(const tag_OBJECT_DATA& model) {
    WritePreparation::TextureIndex index;
    for (const tag_TEXTURE_DATA& texture : model.textures) {
        // Inserting does not replace, so the first entry of an image stays, and places count
        // distinct images: for A, B, A, C they are 0, 1 and 2.
        index.insert({ImageKey(texture.texturePath), {index.size(), texture.texturePath}});
    }
    return index;
}

}  // namespace

std::vector<std::string> ListedTexturePaths(const tag_OBJECT_DATA& model, std::span<const std::string> wanted) {
    const auto prepared = model.layers.Preparation();
    if (!prepared->textures) prepared->textures = IndexTextures(model);
    // Sorts by place and drops repeats: asking for C, A, C returns A, C. Paths that are not in the
    // list are passed over.
    std::map<std::size_t, std::string> byPlace;
    for (const std::string& path : wanted) {
        const auto found = prepared->textures->find(ImageKey(path));
        if (found != prepared->textures->end()) byPlace.emplace(found->second.place, found->second.path);
    }
    std::vector<std::string> paths;
    paths.reserve(byPlace.size());
    for (auto& [place, path] : byPlace) paths.push_back(std::move(path));
    return paths;
}

void TextureList::RebuildTextureList() {
    const std::string base = GetTextureBaseFolder();
    std::vector<tag_MATERIAL*> materials;
    for (tag_LAYER_DATA& layer : model().layers) {
        NormalizeTexturePaths(layer.material, base);
        materials.push_back(&layer.material);
    }
    textureRebuildPending = state().options.view.paintingSuspended;
    if (textureRebuildPending) return;
    // The search may change the materials, from which the keys are made, so it precedes the
    // linking.
    if (state().options.textures.searchOnRebuild) LocateMissingTextures(state(), materials, knownTextureFolders_);

    model().texturesChanged = true;
    model().textureLinksStale = false;
    // Counts start from zero, linking raises them, and only then do entries without a user go.
    // Deleting first would lose entries that are still needed, and their addresses with them.
    for (tag_TEXTURE_DATA& texture : model().textures) texture.userCount = 0;
    for (tag_LAYER_DATA& layer : model().layers) LinkToTexture(layer);
    for (tag_TEXTURE_DATA& texture : model().textures) {
        if (texture.userCount == 0) DeleteTexture(texture);
    }
}

void TextureList::UpdateLayerTexture(tag_LAYER_DATA& layer) {
    NormalizeTexturePaths(layer.material, GetTextureBaseFolder());
    if (state().options.view.paintingSuspended) {
        textureRebuildPending = true;
        return;
    }
    if (textureRebuildPending || model().textureLinksStale) return RebuildTextureList();

    const std::size_t folderCount = knownTextureFolders_.size();
    if (state().options.textures.searchOnRebuild)
        LocateMissingTextures(state(), std::array{&layer.material}, knownTextureFolders_);
    // The folder that the user has shown may hold what other layers miss.
    if (knownTextureFolders_.size() != folderCount) return RebuildTextureList();

    model().texturesChanged = true;
    // Kept because LinkToTexture overwrites the link without lowering the old entry's count.
    tag_TEXTURE_DATA* former = layer.textureData;
    LinkToTexture(layer);
    // Released after linking. If the layer stays with an entry that it alone uses, the count goes
    // from 1 to 2 and back to 1; in the other order it would reach 0 and the entry would be
    // deleted.
    if (former && --former->userCount == 0) DeleteTexture(*former);
}

void TextureList::ApplyMaskColor(const tag_LAYER_DATA& layer) {
    const tag_MATERIAL& material = layer.material;
    if (material.texture.empty()) return;
    // The mask colour is not in the key, so a later rebuild would find this entry again with its
    // old colour. It is therefore removed, unless the colour already agrees.
    tag_TEXTURE_DATA* stale = FindTexture(model(), layer);
    if (stale && stale->maskColor == layer.maskColor) stale = nullptr;

    for (tag_LAYER_DATA& other : model().layers) {
        // Links are cleared before the deletion below, so that no layer points to a removed entry.
        if (other.textureData == stale) other.textureData = nullptr;
        if (IsSameImage(other.material.texture, material.texture) && IsSameImage(other.material.mask, material.mask)) {
            other.maskColor = layer.maskColor;
        }
    }
    if (stale) DeleteTexture(*stale);
}

void TextureList::UpdateMaskTextureColor(const tag_LAYER_DATA& layer) {
    if (!layer.material.texture.empty() || layer.material.mask.empty()) return;
    tag_TEXTURE_DATA* texture = FindTexture(model(), layer);
    if (!texture) return;
    // The diffuse colour is not in the key either, so the entry can be changed where it is and the
    // links hold. The OpenGL texture made from the old colour is freed.
    texture->color = ToBytes(layer.material.diffuseColor);
    state().FreeOpenGLTexture(*texture);
    model().texturesChanged = true;
    state().RefreshOpenGL();
}

std::string TextureList::GetTextureBaseFolder() const {
    return std::string(PathFolder(model().readFileName));
}

void TextureList::LinkToTexture(tag_LAYER_DATA& layer) {
    layer.textureData = nullptr;
    if (layer.material.texture.empty() && layer.material.mask.empty()) return;
    auto needed = NewTextureRecord(layer);
    // A key that is new gets a null pointer here, which the next line fills. The key is read
    // before `needed` is moved from.
    tag_TEXTURE_DATA*& entry = model().texturesByKey[needed->key];
    if (!entry) entry = &model().textures.PushFront(std::move(needed));
    ++entry->userCount;
    layer.textureData = entry;
}

void TextureList::DeleteTexture(tag_TEXTURE_DATA& texture) {
    state().FreeOpenGLTexture(texture);
    // The key belongs to the entry itself, so the look-up is cleared before the entry leaves the
    // list. Callers must not use the reference afterwards.
    model().texturesByKey.erase(texture.key);
    model().textures.Extract(texture);
}

}  // namespace tsrn
