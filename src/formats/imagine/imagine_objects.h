// Which objects an Imagine file gets.
#pragma once

#include <vector>

#include "core/geometry_record.h"
#include "core/layer.h"
#include "io/mesh/item_counts.h"

namespace tsrn::imagine {

/// One object: a layer, or a part of one that is too large for the format.
struct tag_IOB_DATA {
    tag_LAYER_DATA* layer = nullptr;
    int part = 0;  ///< From 0 in each layer.
    ItemCounts counts = {};
    std::vector<const tag_DXF_DATA*> records = {};  ///< The meshes, then the outlines, then the clouds.

    /// The middle of the box around its records.
    Vec3 Center() const;
};

/// The objects of the output layers in layer order. A part holds whole records, so a single record above the limit is
/// reported as a failure.
std::vector<tag_IOB_DATA> BuildObjects(TTsrnBase& state, const WriterLimit& limit);

}  // namespace tsrn::imagine
