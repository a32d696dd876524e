#include "processing/writing/cloud_color_layers.h"

#include <algorithm>

#include <fmt/format.h>

#include "core/state.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

constexpr int kByteValues = 256;

/// A name that no layer's name begins with.
std::string UnusedBaseName(const LayerList& layers) {
    std::string base = "Cloud_Color";
    const auto isTaken = [&](const tag_LAYER_DATA& layer) { return layer.name().starts_with(base); };
    for (int number = 1; std::any_of(layers.begin(), layers.end(), isTaken); ++number) {
        base = fmt::format("Cloud_Color_{}", number);
    }
    return base;
}

}  // namespace

tag_CLOUD_COLOR SetCloudColorPen(const TTsrnBase& state, const Rgb& color) {
    return {color, state.FindNearestPen(color, Palette::Standard)};
}

void FindCloudDxfPens(TTsrnBase& state, Geometry& cloud) {
    if (cloud.cloudColors.empty()) return;
    state.ShowStatusText("Finding DXF pens for point cloud.", StatusMode::OncePerSecond);

    // One row of blues for each red and green that occurs; 0, which is no pen, stands for "not looked up".
    std::vector<std::vector<std::uint8_t>> known(kByteValues * kByteValues);
    for (tag_CLOUD_COLOR& point : cloud.cloudColors) {
        const Rgb8 bytes = ToRgb8(point.color);
        std::vector<std::uint8_t>& blues = known[bytes.r * kByteValues + bytes.g];
        blues.resize(kByteValues);
        if (blues[bytes.b] == 0) blues[bytes.b] = static_cast<std::uint8_t>(SetCloudColorPen(state, point.color).pen);
        point.pen = blues[bytes.b];
    }
    state.ClearStatusText();
}

bool CloudColorLayers::SplitCloudsByColor() {
    tag_OBJECT_DATA& model = state_.model();
    if (model.hasLandscape || !state_.options.writePointRecords || !state_.options.splitCloudColors) return false;
    WithholdClouds();
    if (withheld_.empty()) return false;

    std::vector<Geometry> byPen(kPenCount);
    for (const auto& [record, layer] : withheld_) {
        for (int point = 0; point < record->vertexCount(); ++point) {
            const tag_CLOUD_COLOR* color = record->cloudColors.Get(point);
            const int pen = std::clamp(color ? color->pen : layer->material.pen, 1, kPenCount - 1);
            byPen[pen].vertices.Append(record->vertices[point]);
        }
    }

    const std::string base = UnusedBaseName(model.layers);
    for (int pen = 0; pen < kPenCount; ++pen) {
        if (byPen[pen].vertices.empty()) continue;
        tag_LAYER_DATA& layer = state_.AddLayer(fmt::format("{}_{:03}", base, pen), LayerReuse::AlwaysNew);
        colorLayers_.push_back(&layer);
        layer.material.pen = pen;
        SetMaterialColor(layer.material, ToRgb(BuiltInColorMap()[pen]));
        layer.hasData = true;
        layer.output = true;
        tag_DXF_DATA& record = model.dxfDataList.PushBack();
        record.SetLayer(&layer);
        record.geometry() = std::move(byPen[pen]);
    }
    state_.CountLayerData();
    return true;
}

void CloudColorLayers::WithholdClouds() {
    for (tag_LAYER_DATA& layer : state_.model().layers) {
        if (!layer.output || layer.records().empty()) continue;
        for (tag_DXF_DATA& record : layer.records()) {
            if (!record.IsCloud() || record.cloudColors.empty()) continue;
            withheld_.emplace_back(&record, &layer);
            record.SetLayer(&shelter_);
        }
        layer.output = !layer.records().empty();
    }
}

void CloudColorLayers::RestoreCloudColorLayers() {
    if (withheld_.empty()) return;
    for (tag_LAYER_DATA* layer : colorLayers_) {
        state_.DeleteLayerRecords(*layer);
        state_.DeleteLayer(*layer);
    }
    for (const auto& [record, layer] : withheld_) {
        record->SetLayer(layer);
        layer->output = true;
    }
    state_.CountLayerData();
}

}  // namespace tsrn
