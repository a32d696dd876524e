/*
 * Writes a drawing section by section: header, tables, blocks and entities, as far as the mode and
 * the options allow. Before that it offers to divide large meshes, sets the line end, opens the
 * file and settles the layer names, which must stand before the sections that use them. Once the
 * state has failed, the remaining sections are skipped.
 */
#include "formats/dxf/writing/drawing_writer.h"

#include "core/export_names.h"
#include "core/layer_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "formats/dxf/writing/contour_lines.h"
#include "formats/dxf/writing/model_entities.h"
#include "formats/dxf/writing/saved_entities.h"
#include "formats/dxf/writing/table_writer.h"
#include "io/mesh/mesh_lists.h"
#include "processing/writing/layer_division.h"

namespace tsrn::dxf {
namespace {

bool HoldsOrdinaryRecords(const tag_OBJECT_DATA& model) {
    return model.dxfMode == DxfMode::None && !model.hasLandscape;
}

/// The user may have large polyface meshes divided, but they are written either way.
void OfferToDivideLayers(TTsrnBase& state) {
    // The limit is one of polyface meshes, so it does not matter when 3D faces are written.
    if (state.options.dxf.write3dFaces || !HoldsOrdinaryRecords(state.model())) return;
    const Task division;
    CheckWriterLimits(state, {.limit = kDxfPolyfaceLimit, .dxfPolyface = true});
}

/// Returns whether all layers have been given one name, that of the file.
bool NameOutputLayers(TTsrnBase& state, const std::string& path) {
    tag_OBJECT_DATA& model = state.model();
    // The cheap conditions come first, so the layers in use are collected only when merging is
    // possible at all. A single layer keeps its own name.
    const bool merged = state.options.combineLayers && HoldsOrdinaryRecords(model) && model.dxfBlocks.empty() &&
                        CollectOutputLayers(state, model.dxfDataList).size() > 1;
    if (!merged) {
        MakeUniqueExportNames(model.layers);
        return false;
    }
    // Cleaned before it is cut, so the length limit applies to the name as written.
    const std::string name = SanitizeName(PathBaseName(path)).substr(0, kMaxLayerNameLength);
    for (tag_LAYER_DATA& layer : model.layers) layer.exportName = name;
    return true;
}

void ChooseLineEnd(TTsrnBase& state) {
    switch (state.options.dxf.lineEnd) {
        case DxfOptions::LineEnd::CrLf: state.lineEnd = "\r\n"; break;
        case DxfOptions::LineEnd::Lf: state.lineEnd = "\n"; break;
        case DxfOptions::LineEnd::Cr: state.lineEnd = "\r"; break;
    }
}

// Only ordinary model entities take `withPens`; the other modes ignore it.
void WriteEntitiesOfMode(TTsrnBase& state, GroupWriter& groups, bool withPens) {
    switch (state.model().dxfMode) {
        case DxfMode::None: return WriteModelEntities(state, groups, withPens);
        case DxfMode::DxfToDxf: return WriteSavedEntities(state, groups);
        case DxfMode::Xyz: return WriteXyzPolylineMesh(groups, state.model().xyzGrid);
        case DxfMode::Outlines: return WriteOutlinesAsDxf(groups, state.model().dxfDataList);
        // The dialog comes first because WriteContourLines takes the interval from the state.
        case DxfMode::Contours: state.RunDemIntervalDialog(); return WriteContourLines(state, groups);
    }
}

}  // namespace

void WriteDrawing(TTsrnBase& state, const std::string& path) {
    const tag_OBJECT_DATA& model = state.model();
    // Leaves before the file is opened, so an empty model does not create or replace one.
    if (model.dxfDataList.empty() && model.xyzGrid.points.empty()) return;
    OfferToDivideLayers(state);
    ChooseLineEnd(state);
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    state.ShowStatusText("Writing DXF File");
    // Runs on every way out of the function from here on.
    const ScopeExit clearCaption([&] { state.ClearStatusText(); });
    const bool mergedLayers = NameOutputLayers(state, path);

    GroupWriter groups(*out, state.options.numbers.coordinateDecimals);
    // The abort check precedes the opening group, so a skipped section leaves no trace, and one
    // that was begun gets its end even if its contents stop early.
    const auto section = [&](std::string_view name, auto writeContents) {
        state.CheckForUserAbort();
        if (state.Failed()) return;
        groups.Start("SECTION");
        groups.WriteGroupString(group::kName, name);
        writeContents();
        groups.Start("ENDSEC");
    };
    const DxfOptions::Sections sections = state.options.dxf.sections;
    const bool hasTables = sections != DxfOptions::Sections::EntitiesOnly;
    const bool isCopy = model.dxfMode == DxfMode::DxfToDxf;
    if (isCopy && sections == DxfOptions::Sections::WithHeader && !model.dxfHeader.empty())
        section("HEADER", [&] { WriteHeaderVariables(groups, model.dxfHeader, state.options.dxf.release); });
    // Grids, outlines and contours get no tables, whatever the options say.
    if (hasTables && (isCopy || model.dxfMode == DxfMode::None))
        section("TABLES", [&] { WriteTables(state, groups, mergedLayers || model.hasLandscape); });
    if (hasTables && isCopy && !model.dxfBlocks.empty()) section("BLOCKS", [&] { WriteSavedBlocks(state, groups); });
    // Without a table of layers nothing else gives their colours.
    section("ENTITIES", [&] { WriteEntitiesOfMode(state, groups, mergedLayers || !hasTables); });
    // Reached even after an abort, so the file gets its end mark and is closed.
    groups.Start("EOF");
    out->Close();
}

}  // namespace tsrn::dxf
