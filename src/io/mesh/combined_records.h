#pragma once

#include <functional>
#include <span>
#include <vector>

#include "core/geometry_record.h"

namespace tsrn {

class TTsrnBase;

/// The number by which a writer knows a layer.
using LayerNumbering = std::function<int(const tag_LAYER_DATA&)>;

/// Gathers what would be written of `records` into at most one mesh, one outline and one cloud, in that order and all
/// on the first layer that has anything, for a writer whose host asks for one object. The model is not changed.
///
/// The result is empty, and the writer goes layer by layer, when fewer than two layers have anything to write, while a
/// landscape is shown as a map, or when memory runs out. An abort also leaves it empty, and fails the write.
///
/// Each element tells where it came from by its layer's number: a face and an outline's edge in `part`, a cloud's point
/// in `mark`. Without `numberOf`, the layers that have anything to write count from 0. A face also has its `faceLayer`.
RecordList BuildCombinedWriteRecords(TTsrnBase& state, RecordList& records, const LayerNumbering& numberOf = {});

/// The same for the model's main list when the host asks for one object and the model is no landscape; otherwise empty.
RecordList CombineIfAsked(TTsrnBase& state, const LayerNumbering& numberOf = {});

/// The output layers that have faces, in layer order: the materials of a format that holds nothing but meshes.
std::vector<const tag_LAYER_DATA*> FindMeshLayers(TTsrnBase& state);

/// Numbers each of `layers` by its place among them, and any other layer 0.
LayerNumbering NumberByPlace(std::span<const tag_LAYER_DATA* const> layers);

}  // namespace tsrn
