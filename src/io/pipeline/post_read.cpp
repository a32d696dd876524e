/*
 * Takes what a reader has left and brings it, step by step, into the state the rest of the program
 * works with. `Run` fixes the order, and the steps hand results on through the shared model and
 * options instead of return values. The traits of the current reader kind and the modes in the
 * model decide which steps do anything. Steps that depend on an unbroken run ask `Failed()`
 * themselves, since an earlier step may have been aborted.
 */
#include "io/pipeline/post_read.h"

#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"
#include "io/textures/tex_coords.h"
#include "processing/duplicate_removal.h"
#include "processing/material_setters.h"
#include "processing/mesh_edges.h"
#include "processing/operations/material_commands.h"
#include "processing/operations/object_transforms.h"
#include "processing/text_frame.h"
#include "processing/vertex_normals.h"
#include "tools/extrusion/extrude.h"

namespace tsrn {
namespace {

/// One run of the pipeline. After an abort the steps that would take long are left out, but the model still ends up
/// with names, extents and counts.
class Pipeline {
public:
    explicit Pipeline(TTsrnBase& state)
        : state_(state), model_(state.model()), options_(state.options), traits_(TraitsOf(state.readerKind)) {}

    // The order matters: scaling comes before the extents are measured, and `Measure` resets
    // `dxfMode`, which `CleanRecords` still has to see.
    void Run(bool skipCleanup) {
        model_.dxfBlocks.clear();
        CheckPens();
        state_.ShowStatusText("Check for layers with no data");
        // Formats that keep groups have their layers only counted, because deleting the empty ones
        // would take the group layers too.
        traits_.keepsGroups ? state_.CountLayerData() : state_.DeleteEmptyLayers();
        ScaleInput();
        CleanRecords(skipCleanup);
        RemoveUnusedData();
        ExtrudeDrawing();
        CheckRanges();
        NameLayers();
        Measure();
        FinishSurfaces();
        PrepareView();
        MergeRecords();
        ShowDroppedBacks(model_.layers);
        for (tag_DXF_DATA& record : model_.dxfDataList) NoteLetters(record);
        HideLayers();
        // Counted again, since cleaning, extruding and merging may have changed the records of
        // each layer since the first step.
        state_.CountLayerData();
        state_.ClearStatusText();
    }

private:
    void CheckPens() {
        options_.checkPens = false;
        state_.ShowStatusText("Check for bad DXF Pen number");
        // Negative pens become 1 and too large ones the last valid pen. The loops below rely on
        // this: a record with pen -3 gets 1 and, if its layer's pen is 1 as well, ends with 0, so
        // that it no longer repeats its layer's pen.
        for (tag_DXF_DATA& record : model_.dxfDataList)
            record.pen = record.pen < 0 ? 1 : std::min(record.pen, kPenCount - 1);

        state_.ShowStatusText("Check Layer and Pen Numbers");
        for (tag_LAYER_DATA& layer : model_.layers) layer.material.pen = ValidatePen(layer.material.pen);
        for (tag_DXF_DATA& record : model_.dxfDataList) {
            if (record.layer() && record.pen == record.layer()->material.pen) record.pen = 0;
        }
    }

    void ScaleInput() {
        constexpr double kScaleTolerance = 1e-6;
        const double scale = state_.readScale;
        // Written as a negated comparison so that a scale that is not a number also leaves the
        // data alone. A scale of 1.0000005 counts as 1.
        if (!traits_.scaled || !(std::abs(scale - 1) > kScaleTolerance)) return;
        state_.ShowStatusText("Scale input data");
        ScaleContents(model_, {scale, scale, scale});
    }

    // Repairing corners and splitting off line edges happens even when the clean-up is skipped;
    // only the second loop depends on `skipCleanup` and the modes.
    void CleanRecords(bool skipCleanup) {
        for (tag_DXF_DATA& record : model_.dxfDataList) {
            if (record.faces.empty()) continue;
            if (traits_.cornersFromEdges) state_.SetPointsInFaces(record);
            if (record.quadCount == 0) state_.SplitOffLineEdges(record);
        }
        if (skipCleanup || model_.dxfMode != DxfMode::None || model_.extrusionMode) return;
        for (tag_DXF_DATA& record : model_.dxfDataList) {
            // Closed outlines are kept out of a cleaning that discards line edges.
            if (record.entityCode != kClosedOutlineCode) state_.CleanGeometryRecord(record, {.discardLineEdges = true});
        }
    }

    /// Only the tables of a drawing name what nothing uses.
    void RemoveUnusedData() {
        if (state_.readerKind != ReaderKind::Dxf) return;
        state_.ShowStatusText("Remove Unused Data");
        state_.RemoveUnusedLayers();
    }

    void ExtrudeDrawing() {
        if (state_.readerKind != ReaderKind::Dxf || !model_.extrusionMode || state_.Failed()) return;
        // The parts are named after their layers.
        state_.NumberNamesakeLayers();
        state_.engine<TExtrude>().ExtrudeDrawing();
    }

    void CheckRanges() {
        state_.ShowStatusText("Check edges and faces for out of range");
        for (tag_DXF_DATA& record : model_.dxfDataList) RemoveBadEdgesAndFaces(record);
    }

    // Sanitizing can make two different names equal, so the numbering follows it, and the sorting
    // comes last to see the final names.
    void NameLayers() {
        DropNumberOfOnlyLayer();
        state_.ShowStatusText("Set Layer Pointers");
        CheckLayerNames();
        state_.NumberNamesakeLayers();
        state_.SortLayerNames();
    }

    /// "Object_000" becomes "Object" when there is no other layer to tell it from.
    void DropNumberOfOnlyLayer() {
        if (model_.layers.size() != 1) return;
        tag_LAYER_DATA& layer = *model_.layers.first();
        const std::string stem = options_.defaultLayerName + '_';
        if (!StartsWithNoCase(layer.name(), stem)) return;
        // Only zeros may follow the stem: "Object_000" and "Object_" are shortened, "Object_001"
        // is not.
        if (layer.name().find_first_not_of('0', stem.size()) != std::string::npos) return;
        // The new name is cut from the layer's own, so "OBJECT_0" becomes "OBJECT" and keeps its
        // letter case.
        model_.layers.Rename(layer, layer.name().substr(0, options_.defaultLayerName.size()));
        model_.layerTree.RenameLayerNode(layer);
    }

    void CheckLayerNames() {
        state_.ShowStatusText("Checking for Illegal Characters in Layer Names");
        for (tag_LAYER_DATA& layer : model_.layers) {
            const std::string name = SanitizeName(layer.name());
            if (name == layer.name()) continue;
            model_.layers.Rename(layer, name);
            // `max` raises the origin to `Cleaned` but never lowers one that ranks higher.
            layer.nameOrigin = std::max(layer.nameOrigin, NameOrigin::Cleaned);
        }
    }

    void Measure() {
        state_.ShowStatusText("Calculate Min-Max for Drawing");
        state_.CalculateExtents();
        state_.CalculateCenter();
        state_.UpdateLayerBounds(model_.dxfDataList);
        model_.dxfMode = DxfMode::None;
        // A drawing without height turns line records on; a model with height leaves the option as
        // it is.
        if (model_.extentsMin.z == model_.extentsMax.z) options_.writeLineRecords = true;
        const auto hasPivot = [](const tag_LAYER_DATA& layer) { return layer.pivot != Vec3{}; };
        // A single layer with a pivot other than the origin is enough to keep the pivots of all
        // layers. Otherwise each gets the centre calculated above.
        if (traits_.keepsPivots || std::ranges::any_of(model_.layers, hasPivot)) return;
        for (tag_LAYER_DATA& layer : model_.layers) layer.pivot = model_.center;
    }

    void FinishSurfaces() {
        if (options_.alignNormalsOnRead) state_.AlignAllSurfaceNormals();
        // Tested after the alignment, so that an abort during it also leaves out the recounting
        // and the normals.
        if (!state_.Failed()) {
            state_.RecountQuads();
            state_.UpdateHasQuadsFlag();
            CleanUpVertexNormals(model_.dxfDataList);
            for (tag_LAYER_DATA& layer : model_.layers) {
                ClampMaterialValues(layer.material);
                layer.material.frontless = traits_.frontless;
            }
        }
        FixInvertedTransparencies();
        ApplyMaterialOverrides(state_.materialOverrides, model_);
        state_.MarkVertexColorLayers();
        DropUniformTexCoords(state_.model());
        state_.RebuildTextureList();
    }

    /// Some programs write opacity where transparency belongs, which makes every layer read as transparent, and
    /// the opaque ones as invisible.
    void FixInvertedTransparencies() {
        constexpr double kLeastVisible = 1.0 / 255;
        constexpr double kNearlyInvisible = 0.99;
        if (!options_.fixInvertedTransparency) return;
        const auto transparency = [](const tag_LAYER_DATA& layer) { return std::abs(layer.material.transparency); };
        const auto isTransparent = [](float value) { return value >= kLeastVisible; };
        const auto isInvisible = [](float value) { return value > kNearlyInvisible; };
        // Layers with 1.0, 1.0 and 0.4 are inverted: none is below 1/255 and one is above 0.99.
        // One layer at 0 prevents it, and so does a model without layers, where `any_of` is false.
        if (std::ranges::all_of(model_.layers, isTransparent, transparency) &&
            std::ranges::any_of(model_.layers, isInvisible, transparency)) {
            InvertLayerTransparencies(state_);
        }
    }

    void PrepareView() {
        // Set before the test, so the views are refreshed after an abort too.
        model_.refreshFlag = Refresh::Everything;
        if (state_.Failed()) return;
        if (model_.hasLandscape) state_.vertexInterval.SetDemStep(model_.landscape);
        model_.layerTree.BuildLayerTree(model_.layers);
    }

    void MergeRecords() {
        const bool single = model_.layers.size() == 1 && model_.dxfDataList.size() == 1;
        // One record on one layer has nothing to be joined with.
        if (single || state_.Failed()) return;
        traits_.welded ? state_.MergeEntitiesOnEachLayer() : state_.JoinRecordsForHost();
    }

    void HideLayers() {
        // Hidden layers stay in the model but are taken out of the output, except for a drawing
        // whose option keeps them.
        if (state_.readerKind == ReaderKind::Dxf && options_.dxf.keepHiddenLayers) return;
        for (tag_LAYER_DATA& layer : model_.layers) {
            if (layer.hidden) layer.output = false;
        }
    }

    TTsrnBase& state_;
    tag_OBJECT_DATA& model_;
    Options& options_;
    const FormatTraits& traits_;
};

}  // namespace

void PostRead::PostReadProcess() {
    // The exchange clears the flag as it is read, so a later run cleans again unless its reader
    // asks otherwise.
    Pipeline(state()).Run(std::exchange(skipCleanup, false));
}

}  // namespace tsrn
