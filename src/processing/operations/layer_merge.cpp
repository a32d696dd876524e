/*
 * Puts the records of several layers on one layer and joins them there. MergeLayers has
 * GatherRecords choose the layers that stay, and MoveRecords hands the other records over, noting
 * in `savedLayer` where each came from. EvenOutNormals reads that note for the smoothing each mesh
 * had, and the joining step is told to take colours from it. The emptied layers must therefore
 * outlive both steps, and are deleted only after the notes are cleared.
 */
#include "processing/operations/layer_merge.h"

#include <algorithm>
#include <map>
#include <tuple>
#include <vector>

#include "core/model_change.h"
#include "core/numbers.h"
#include "core/state.h"
#include "processing/image_identity.h"
#include "processing/material_setters.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

constexpr double kSameValueTolerance = 1e-6;

/// What must be equal in two layers of the same material.
auto SettingsOf(const tag_LAYER_DATA& layer, const tag_MATERIAL& m) {
    // These are compared exactly, as the key of a map, so a difference in any one of them keeps
    // two layers apart.
    return std::tuple(layer.hasVertexColors, m.pen, m.doubleSided, m.smoothing, m.geometrySampling, m.textureModes,
                      m.collision, ImageKey(m.texture.Path()), ImageKey(m.mask.Path()));
}

/// What must be nearly equal in them.
std::vector<float> ValuesOf(const tag_MATERIAL& m) {
    // 8 numbers and 7 colours of 3 components give 29 values. Their order fixes the weight each
    // gets in TargetFor, and equal positions are compared with each other.
    std::vector<float> values{m.smoothingAngle,   m.ambientFraction, m.diffuseFraction, m.diffuseAlpha,
                              m.specularFraction, m.reflectFraction, m.shininess,       m.transparency};
    for (const Rgb& color : {m.baseColor, m.ambientColor, m.diffuseColor, m.specularColor, m.reflectColor,
                             m.secondColor, m.transparencyColor}) {
        values.insert(values.end(), {color.r, color.g, color.b});
    }
    return values;
}

/// The layers that stay in a merge by material, found without comparing all pairs.
class MaterialIndex {
public:
    /// The first layer given so far that has this one's material; else the layer itself, which then stays.
    tag_LAYER_DATA& TargetFor(tag_LAYER_DATA& layer) {
        // A copy, because the smoothing is changed below for the comparison only and the layer
        // must keep its own.
        tag_MATERIAL material = layer.material;
        // Normals go along in a merge, so one layer may be smooth by them and the other flat.
        if (std::ranges::any_of(layer.records(), HasOwnNormals)) SetMaterialSmoothing(material, false);
        std::vector<float> values = ValuesOf(material);
        // The weighted sum lets a sorted map find the few layers worth comparing. If no value
        // differs by more than the tolerance, the sums differ by no more than `reach`, about
        // 1.1e-4 for 29 values, so the search window holds every match. Different materials can
        // also fall into it, hence the comparison value by value.
        double digest = 0;
        double reach = 0;
        for (std::size_t k = 0; k < values.size(); ++k) {
            // Unequal weights keep colours apart that differ only in the order of their components.
            const double weight = std::sqrt(k + 2.0);
            digest += weight * SanitizeDouble(values[k]);
            reach += weight * kSameValueTolerance;
        }

        auto& candidates = bySettings_[SettingsOf(layer, material)];
        const Entry* first = nullptr;
        for (auto near = candidates.lower_bound(digest - reach);
             near != candidates.end() && near->first <= digest + reach; ++near) {
            const Entry& entry = near->second;
            const auto same = [](float a, float b) { return std::abs(a - b) < kSameValueTolerance; };
            // The map runs by digest, so the earliest layer has to be picked by `order`. Nearness
            // is not passed on: with values 0, 8e-7 and 1.6e-6 the second layer joins the first,
            // but the third is too far from the first and stays.
            if ((!first || entry.order < first->order) && std::ranges::equal(entry.values, values, same))
                first = &entry;
        }
        if (first) return *first->layer;
        // Only layers that stay are entered, so a target is never itself moved to another layer
        // later.
        candidates.emplace(digest, Entry{&layer, count_++, std::move(values)});
        return layer;
    }

private:
    struct Entry {
        tag_LAYER_DATA* layer;
        int order;
        std::vector<float> values;
    };
    using Settings = decltype(SettingsOf(std::declval<tag_LAYER_DATA>(), std::declval<tag_MATERIAL>()));

    std::map<Settings, std::multimap<double, Entry>> bySettings_;
    int count_ = 0;
};

bool UserAgrees(TTsrnBase& state, MergedLayers which) {
    if (!state.options.askBeforeMerge) return true;
    const char* question = which == MergedLayers::Selected ? "Merge SELECTED layers into one layer?"
                           : which == MergedLayers::All    ? "Merge ALL layers into one layer?"
                                                        : "Merge layers using same material properties into one layer?";
    return state.ShowMessageBox(question, "Merge Layers", MessageIcon::Question, MessageButtons::YesNo) == Answer::Yes;
}

void MoveRecords(const tag_LAYER_DATA& source, tag_LAYER_DATA& target) {
    for (tag_DXF_DATA& record : source.records()) {
        // Must be read before SetLayer, which replaces the layer it records.
        record.savedLayer = record.layer();
        record.pen = 0;
        record.SetLayer(&target);
    }
    if (source.hasData) target.NoteGeometry();
    target.material.frontless |= source.material.frontless;
    target.hasUV |= source.hasUV;
    target.hasVertexColors |= source.hasVertexColors;
}

/// False when there is nothing to merge.
bool GatherRecords(LayerList& layers, MergedLayers which) {
    if (which == MergedLayers::SameMaterial) {
        MaterialIndex index;
        for (tag_LAYER_DATA& layer : layers) {
            // Records of a layer that stays are not visited, so they get no `savedLayer` here;
            // EvenOutNormals then falls back on the layer itself.
            if (tag_LAYER_DATA& target = index.TargetFor(layer); &target != &layer) MoveRecords(layer, target);
        }
        return true;
    }

    std::vector<tag_LAYER_DATA*> sources;
    for (tag_LAYER_DATA& layer : layers) {
        if (which == MergedLayers::All || layer.output) sources.push_back(&layer);
    }
    // A single layer is enough for All, whose own records are then still joined. The check also
    // keeps `front()` below from meeting an empty list.
    if (sources.size() < (which == MergedLayers::Selected ? 2U : 1U)) return false;

    // Among selected layers, a body part of an avatar takes the others in.
    const auto bodyPart = std::ranges::find_if(sources, [](auto* layer) { return layer->material.avatarTag != 0; });
    tag_LAYER_DATA& target =
        which == MergedLayers::Selected && bodyPart != sources.end() ? **bodyPart : *sources.front();
    // The target is moved onto itself, so that its records too get a `savedLayer` and pen 0.
    MoveRecords(target, target);
    for (const tag_LAYER_DATA* source : sources) {
        if (source != &target) MoveRecords(*source, target);
    }
    return true;
}

/// The joined record has normals for all faces or for none, so meshes that lack them get those of their own smoothing.
void EvenOutNormals(tag_LAYER_DATA& layer) {
    const LayerRecords& records = layer.records();
    if (std::none_of(records.begin(), records.end(),
                     [](const tag_DXF_DATA& record) { return record.normalsMode != 0; })) {
        return;
    }
    bool smooth = false;
    for (tag_DXF_DATA& record : records) {
        if (record.faces.empty()) continue;
        // The smoothing comes from the layer the mesh was on before, as the target's may differ.
        const tag_MATERIAL& material = (record.savedLayer ? *record.savedLayer : layer).material;
        smooth |= material.smoothing;
        if (record.normalsMode == 0) SetWrittenNormals(record, material);
        record.normalsMode = 1;
    }
    // One smooth mesh is enough to make the layer smooth; the flat ones keep their look through
    // the normals written for them.
    if (smooth && !layer.material.smoothing) SetMaterialSmoothing(layer.material, true);
}

}  // namespace

void MergeLayers(TTsrnBase& state, MergedLayers which) {
    tag_OBJECT_DATA& model = state.model();
    state.StopActiveEditTool();
    if (!model.IsIdle() || !model.outlineDataList.empty() || AwaitsExtrusion(model)) {
        state.CountLayerData();
        return;
    }
    if (!UserAgrees(state, which)) return;
    const ModelChange change(model);
    // A note left from earlier would give EvenOutNormals the smoothing of the wrong layer.
    state.ClearSavedRecordLayers();
    if (!GatherRecords(model.layers, which)) return;

    // Has to come after the records have moved and before they are joined, while each mesh can
    // still be treated by itself.
    for (tag_LAYER_DATA& layer : model.layers) EvenOutNormals(layer);
    state.MergeEntitiesOnEachLayer(
        {.closeSeams = true, .colorsFromSavedLayers = true, .includeHidden = which != MergedLayers::Selected});
    state.ClearSavedRecordLayers();
    state.DeleteEmptyLayers();
    state.RefreshLayerList();
    // When one layer is all that remains, it is made opaque.
    if (model.layers.size() == 1) SetMaterialTransparency(model.layers.first()->material, 0);

    state.UpdateLayerBounds(model.dxfDataList);
    state.CountLayerData();
    model.refreshFlag = Refresh::Everything;
    state.SetUpSoftView();
}

}  // namespace tsrn
