#include "io/mesh/avatar_naming.h"

#include "core/text.h"

namespace tsrn {
namespace {

/// A name that only starts with that of a body part gets the part's letter case there.
std::string RespellPrefix(std::string name) {
    for (int tag = kAvatarRootTag; tag < kAvatarTagCount; ++tag) {
        const std::string part = AvatarTagName(AvatarNames::Standard, tag);
        if (StartsWithNoCase(name, part)) return name.replace(0, part.size(), part);
    }
    return name;
}

}  // namespace

void NameAvatarParts(tag_OBJECT_DATA& model, AvatarNames scheme) {
    if (!model.layers.Find(AvatarTagName(scheme, kAvatarRootTag))) return;
    for (tag_LAYER_DATA& layer : model.layers) {
        const int tag = FindAvatarTag(scheme, layer.name()).value_or(kNoAvatarTag);
        layer.material.avatarTag = static_cast<std::int16_t>(tag);
        model.layers.Rename(
            layer, tag == kNoAvatarTag ? RespellPrefix(layer.name()) : AvatarTagName(AvatarNames::Standard, tag));
        model.layerTree.RenameLayerNode(layer);
    }
}

}  // namespace tsrn
