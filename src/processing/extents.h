#pragma once

#include "core/box.h"
#include "core/geometry_record.h"
#include "core/scope_guard.h"
#include "core/state_facet.h"

namespace tsrn {

/// Measures the model and its layers.
class Extents : public StateFacet<Extents> {
public:
    /// Sets the model's extents and largest side from every record of the main list, shown or not.
    void CalculateExtents();

    /// Sets the model's centre from its extents.
    void CalculateCenter();

    /// Makes the model's centre the point that the main camera returns to.
    void CopyCenterToView();

    /// Sets each layer's `bounds` from its records in the list; `UpdateLayerBox` does so for one, from the main list.
    void UpdateLayerBounds(const RecordList& records);
    static void UpdateLayerBox(tag_LAYER_DATA& layer);

    /// Sets each output layer's `center` to the middle of its meshes.
    void CalculateLayerCenters();
};

/// For the length of a scope the model's extents and centre are those of the layers that are output, so that a written
/// scene's cameras and lights stand around what the file holds.
class [[nodiscard]] OutputExtents {
public:
    explicit OutputExtents(tag_OBJECT_DATA& model);

private:
    ScopedValue<Vec3> min_;
    ScopedValue<Vec3> max_;
    ScopedValue<Vec3> center_;
    ScopedValue<double> largestSide_;
};

}  // namespace tsrn
