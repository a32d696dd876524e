// What is settled about the layers of an LWO2 or LXO file before it is written.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/layer.h"
#include "formats/lightwave/chunk_fields.h"

namespace tsrn::lightwave {

struct tag_LW_WRITE_LAYER {
    const tag_LAYER_DATA& layer;
    int number = 0;             ///< Also that of its polygon tag and, in a MODO file, of its mesh item.
    std::optional<int> parent;  ///< The number of the layer above it, in a MODO file with a hierarchy.
    int childOrdinal = 0;       ///< Its place among that layer's children.
    bool isCloudColor = false;  ///< It holds the points of one colour of a split cloud.

    // The vertex maps that its surface uses; empty for none.
    std::string_view uvMap;
    std::string_view colorMap;
};

struct WritePlan {
    FileKind kind;
    std::string path;
    std::vector<tag_LW_WRITE_LAYER> layers;
    /// When all layers are written as one, which tells them apart by its polygon tags: that one's name.
    std::optional<std::string> combinedName;
    /// Each layer's points are counted from its pivot, where its mesh item lies.
    bool relativeToPivots = false;

    const std::string& MeshName(const tag_LW_WRITE_LAYER& entry) const {
        return combinedName && !combinedName->empty() ? *combinedName : entry.layer.exportName;
    }
};

}  // namespace tsrn::lightwave
