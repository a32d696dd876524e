// Point colours as DXF pens, and as layers for the formats that have no colour for each point.
#pragma once

#include <utility>
#include <vector>

#include "core/geometry_record.h"
#include "core/layer.h"

namespace tsrn {

class TTsrnBase;

/// The colour with its nearest standard pen.
tag_CLOUD_COLOR SetCloudColorPen(const TTsrnBase& state, const Rgb& color);

/// Gives each point colour of the cloud its nearest standard pen.
void FindCloudDxfPens(TTsrnBase& state, Geometry& cloud);

/// While it lives, the coloured clouds of the output layers are replaced by one layer "Cloud_Color_NNN" for each pen,
/// with an ordinary cloud record. A writer needs no special case for them:
///
///     CloudColorLayers colorLayers(state);
///     colorLayers.SplitCloudsByColor();
class CloudColorLayers {
public:
    explicit CloudColorLayers(TTsrnBase& state) : state_(state) {}
    CloudColorLayers(const CloudColorLayers&) = delete;
    CloudColorLayers& operator=(const CloudColorLayers&) = delete;
    ~CloudColorLayers();

    /// Makes and counts the layers. False for a landscape, without options 117 and 275, or without a coloured cloud.
    bool SplitCloudsByColor();

    /// In pen order; each one's pen is that of its material.
    const std::vector<tag_LAYER_DATA*>& layers() const { return colorLayers_; }

private:
    void WithholdClouds();
    void RestoreCloudColorLayers();

    TTsrnBase& state_;
    /// Holds the split records. It is not shown and not in the model, so no writer finds them.
    tag_LAYER_DATA shelter_;
    std::vector<std::pair<tag_DXF_DATA*, tag_LAYER_DATA*>> withheld_;
    std::vector<tag_LAYER_DATA*> colorLayers_;
};

}  // namespace tsrn
