#pragma once

#include <map>
#include <string>

#include "core/layer.h"
#include "formats/rwx/rwx_material.h"

namespace tsrn::rwx {

/// What a layer takes from the material state.
tag_MATERIAL ToLayerMaterial(const tag_RWX_MATERIAL& material);

/// The layers of one clump, by the material that each was made for.
class ClumpLayers {
public:
    /// The oldest with the same material, apart from its being double-sided; null when there is none. Images lie
    /// below `folder`.
    tag_LAYER_DATA* Find(const tag_RWX_MATERIAL& material, std::string_view folder) const;
    void Add(const tag_RWX_MATERIAL& material, tag_LAYER_DATA& layer);

private:
    using Values = std::array<float, 7>;
    /// What must be equal, and a weighted sum of what may differ a little.
    using Key = std::pair<std::string, double>;

    struct Entry {
        Values values;
        std::string texture;  ///< As the script spells it.
        std::string mask;
        tag_LAYER_DATA* layer;
    };

    static Values ValuesOf(const tag_RWX_MATERIAL& material);
    static Key KeyOf(const tag_RWX_MATERIAL& material);

    std::multimap<Key, Entry> entries_;
};

}  // namespace tsrn::rwx
