#include "processing/operations/face_division.h"

#include <algorithm>
#include <climits>

#include <fmt/format.h>
#include <tsl/robin_map.h>

#include "core/layer_names.h"
#include "core/model_change.h"
#include "core/state.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

constexpr int kMostDigits = 6;

/// Orders colours by their bytes: red, then green, then blue.
int ColorKey(const Rgb& color) {
    int key = 0;
    for (const float channel : {color.r, color.g, color.b}) key = key << CHAR_BIT | UnitToByte(std::abs(channel));
    return key;
}

void SplitByFaceLayer(TTsrnBase& state, tag_DXF_DATA& mesh) {
    state.SplitRecordByFaceLayer(mesh);
    if (mesh.vertices.empty()) state.model().dxfDataList.Erase(mesh);
}

void ShowDividedModel(TTsrnBase& state) {
    for (tag_LAYER_DATA& layer : state.model().layers) {
        if (!layer.records().empty()) layer.NoteGeometry();
        layer.hasUV = std::ranges::any_of(layer.records(), &Geometry::HasTexturedFace);
    }
    state.MarkVertexColorLayers();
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
    // A prime size, since keys that differ only in red and green have the same low bits.
    tsl::robin_pg_map<int, Group> groups;
    std::vector<int> keys;
    for (const tag_CONNECT& face : mesh.faces) {
        const int key = ColorKey(face.faceColor);
        if (groups.try_emplace(key, Group{face.faceColor}).second) keys.push_back(key);
    }
    std::ranges::sort(keys);

    const ModelChange change(state.model());
    tag_LAYER_DATA& whole = *mesh.layer();
    const int digits = std::min(DecimalDigits(groups.size() - 1), kMostDigits);
    int lastNumber = 0;
    // The host, which goes by names, could not reach a second layer of one name.
    const auto isTaken = [&](std::string_view name) { return state.model().layers.Find(name) != nullptr; };
    const auto addPart = [&]() -> tag_LAYER_DATA& {
        return state.AddLayer(NextNumberedName(whole.name(), lastNumber, digits, isTaken), LayerReuse::AlwaysNew);
    };
    for (const int key : keys) {
        Group& group = groups[key];
        group.layer = key == keys.front() ? &whole : &addPart();
        tag_LAYER_DATA& layer = *group.layer;
        layer.NoteGeometryFrom(whole);
        layer.material = whole.material;
        SetMaterialColor(layer.material, group.color);
        state.SetMaterialPenFromColor(layer);
    }

    for (tag_CONNECT& face : mesh.faces) face.faceLayer = groups[ColorKey(face.faceColor)].layer;
    state.model().textureLinksStale = true;
    SplitByFaceLayer(state, mesh);
    ShowDividedModel(state);
}

void DivideFaceLayerPointers(TTsrnBase& state, tag_DXF_DATA& mesh) {
    const ModelChange change(state.model());
    for (const tag_CONNECT& face : mesh.faces) {
        tag_LAYER_DATA* target = face.faceLayer;
        if (!target) continue;
        if (!target->hasData) target->extruded = mesh.layer()->extruded;
        target->material.frontless |= mesh.layer()->material.frontless;
    }
    SplitByFaceLayer(state, mesh);

    // Faces that went to a layer with a mesh would hide that mesh from the host.
    if (!AwaitsExtrusion(state.model())) state.JoinRecordsForHost();
    ShowDividedModel(state);
}

}  // namespace tsrn
