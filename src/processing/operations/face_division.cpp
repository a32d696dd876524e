#include "processing/operations/face_division.h"

#include <algorithm>
#include <map>
#include <unordered_set>

#include <fmt/format.h>

#include "core/layer_names.h"
#include "core/state.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

using ColorBytes = std::array<std::uint8_t, 3>;

constexpr int kMostDigits = 6;

ColorBytes BytesOf(const Rgb& color) {
    return {UnitToByte(std::abs(color.r)), UnitToByte(std::abs(color.g)), UnitToByte(std::abs(color.b))};
}

void SplitByFaceLayer(TTsrnBase& state, tag_DXF_DATA& mesh) {
    state.SplitRecordByFaceLayer(mesh);
    if (mesh.vertices.empty()) state.model().dxfDataList.Erase(mesh);
}

void ShowDividedModel(TTsrnBase& state) {
    for (tag_LAYER_DATA& layer : state.model().layers) layer.hasData |= !layer.records().empty();
    state.RefreshLayers();
    state.UpdateLayerBounds(state.model().dxfDataList);
    state.CountLayerData();
    state.model().refreshFlag = Refresh::Everything;
    state.SetUpSoftView();
}

}  // namespace

void DivideFaceColors(TTsrnBase& state, tag_DXF_DATA& mesh) {
    struct Group {
        Rgb color;  ///< That of its first face.
        tag_LAYER_DATA* layer = nullptr;
    };
    std::map<ColorBytes, Group> groups;
    for (const tag_CONNECT& face : mesh.faces) groups.try_emplace(BytesOf(face.faceColor), face.faceColor);

    tag_LAYER_DATA& whole = *mesh.layer();
    const int digits = std::min(DecimalDigits(groups.size() - 1), kMostDigits);
    int number = 0;
    for (auto& [bytes, group] : groups) {
        group.layer = number == 0
                          ? &whole
                          : &state.AddLayer(NumberedLayerName(whole.name(), number, digits), LayerReuse::AlwaysNew);
        ++number;
        tag_LAYER_DATA& layer = *group.layer;
        layer.material = whole.material;
        layer.hasUV = whole.hasUV;
        layer.hasVertexColors = whole.hasVertexColors;
        SetMaterialColor(layer.material, group.color);
        state.SetMaterialPenFromColor(layer);
    }

    for (tag_CONNECT& face : mesh.faces) face.faceLayer = groups[BytesOf(face.faceColor)].layer;
    SplitByFaceLayer(state, mesh);
    ShowDividedModel(state);
}

void DivideFaceLayerPointers(TTsrnBase& state, tag_DXF_DATA& mesh) {
    // A face may still point to a layer that was deleted since.
    std::unordered_set<const tag_LAYER_DATA*> layers;
    for (const tag_LAYER_DATA& layer : state.model().layers) layers.insert(&layer);
    for (tag_CONNECT& face : mesh.faces) {
        if (!layers.contains(face.faceLayer)) face.faceLayer = mesh.layer();
    }
    SplitByFaceLayer(state, mesh);

    for (tag_LAYER_DATA& layer : state.model().layers) {
        const auto first = std::find_if(layer.records().begin(), layer.records().end(), std::mem_fn(&Geometry::IsMesh));
        if (first != layer.records().end() && first->faces[0].hasUV) layer.hasUV = true;
    }
    ShowDividedModel(state);
}

}  // namespace tsrn
