/*
 * Traces the regions of each palette colour into closed outlines and, where the options ask for
 * it, fills and extrudes them. BitmapTo3d runs the dialog, has BuildOutlineRecords make the layers
 * and records in pixel units, scales them, and then saves, fills and extrudes in that order.
 * Errors travel in the state, so the steps test Failed before they build on earlier results. The
 * cost of the outlines is charged to the budget before their records are made.
 */
#include "tools/bitmaps/bitmap_to_3d.h"

#include "core/numbers.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "io/source_files.h"
#include "processing/material_setters.h"
#include "tools/bitmaps/staircase_smoothing.h"
#include "tools/extrusion/extrude.h"
#include "tools/outlines/outline_fill.h"
#include "tools/outlines/outline_nesting.h"

namespace tsrn {
namespace {

constexpr int kBackgroundColor = 0;

tag_LAYER_DATA& AddColorLayer(TTsrnBase& state, const ColorRaster& raster, int color) {
    const bool named = !raster.names.empty();
    // Without names, colour 7 gives the default layer name followed by "_007". A new layer is made
    // each time, so colours that share a name stay apart.
    tag_LAYER_DATA& layer =
        state.AddLayer(named ? raster.names[color] : fmt::format("{}_{:03}", state.options.defaultLayerName, color),
                       LayerReuse::AlwaysNew);
    layer.hasData = layer.output = true;
    layer.material.pen = named ? 0 : color;
    const PixelColor shade = raster.palette[color];
    SetMaterialColor(layer.material, {ByteToUnit(shade.red), ByteToUnit(shade.green), ByteToUnit(shade.blue)});
    return layer;
}

/// How many triangles an outline becomes, or of how many it takes the memory when it stays one.
std::size_t FacesOf(const NestedOutline& outline, const BitmapTo3dOptions& options) {
    const std::size_t corners = outline.corners.size();
    if (!options.joinOutlines || !options.addFaces) return corners;
    // A square with a square hole takes 4 - 2 = 2 and 4 + 2 = 6 triangles, 8 in all. Extruded,
    // there are two such caps and two triangles along each edge: 12 for the square and 20 for the
    // hole.
    const std::size_t cap = outline.hole ? corners + 2 : corners - 2;
    return options.extrude ? 2 * cap + 2 * corners : cap;
}

/// By colour, without those that simplifying has left with no area.
std::map<int, std::vector<NestedOutline>> OutlinesByColor(const TracedRegions& regions, bool withBackground) {
    std::map<int, std::vector<NestedOutline>> byColor;
    // The one outline of a picture in a single colour keeps its first corner twice.
    const std::size_t repeats = regions.outlines.size() > 1 ? 1 : 0;
    for (const tag_BMP_OUTLINE& traced : regions.outlines) {
        if (traced.color == kBackgroundColor && !withBackground) continue;
        NestedOutline outline{.hole = traced.hole};
        // Leaves off the last corner where it repeats the first, so five stored corners become the
        // four of a square.
        for (const int corner : std::span(traced.corners).first(traced.corners.size() - repeats)) {
            const tag_BMP_VERTEX& vertex = regions.vertices[corner];
            outline.corners.push_back({static_cast<double>(vertex.x), static_cast<double>(vertex.y), 0});
        }
        // Also keeps outlines with fewer than three corners from FacesOf, whose subtraction is
        // unsigned.
        if (SignedArea(outline.corners) != 0) byColor[traced.color].push_back(std::move(outline));
    }
    return byColor;
}

/// A picture that came from memory has no folder for the drawing to go to.
void SaveOutlinesBesidePicture(TTsrnBase& state) {
    const std::string path = ReplaceExtension(state.inputFileName, ".dxf");
    // The drawing is also not written when its path is one of the source files, which it would
    // overwrite.
    if (state.memorySource || SourceFiles(state).Contains(path)) return;
    const ScopedValue mode(state.model().dxfMode, DxfMode::Outlines);
    state.WriteByType(path);
}

void FillAndExtrude(TTsrnBase& state, const BitmapTo3dOptions& options) {
    for (tag_DXF_DATA& record : state.model().dxfDataList) {
        state.CheckForUserAbort();
        if (state.Failed()) return;
        FillOutline(state, record);
        // Without extrusion only the faces are wanted. With it the outlines must stay, because the
        // extruder works from them below.
        if (!options.extrude) DropOutlineChain(record);
    }
    if (!options.extrude) return;

    TExtrude& extruder = state.engine<TExtrude>();
    state.model().defaultBevelSet.divide = false;
    // The vertices have been scaled already, so the height is scaled alike: 10 at a scale of 0.5
    // becomes 5. The profile has to be there before the extrusion is prepared.
    extruder.AddHeightProfile(options.extrudeHeight * state.readScale);
    extruder.PrepareExtrusion();
    if (!state.Failed()) extruder.ExtrudeOutlines(TExtrude::Solids::Joined);
}

}  // namespace

void BuildOutlineRecords(TTsrnBase& state, const ColorRaster& raster, const BitmapTo3dOptions& options,
                         ExpansionBudget budget) {
    TracedRegions regions = TraceColorOutlines(state, raster, budget);
    if (state.Failed()) return;
    SimplifyTracedOutlines(regions);
    for (auto& [color, outlines] : OutlinesByColor(regions, options.decodeColorZero)) {
        state.CheckForUserAbort();
        for (const NestedOutline& outline : outlines) {
            // The whole colour is charged before its layer is added, so a colour that exceeds the
            // budget leaves no records. The loop runs on after an error; the test below it ends
            // the work.
            if (!budget.Spend(FacesOf(outline, options))) state.RaiseError();
        }
        if (state.Failed()) return;
        // The list holds one colour, so a hole is paired only with outlines of its own colour.
        if (options.joinOutlines) PairOutlinesAndHoles(outlines, HoleStart::Leftmost);
        tag_LAYER_DATA& layer = AddColorLayer(state, raster, color);
        for (const NestedOutline& outline : outlines) {
            tag_DXF_DATA& record = state.AddGeometryRecord(&layer, RecordKind::Outline);
            record.geometry() = MakeClosedOutline(outline.corners);
            record.entityCode = kClosedOutlineCode;
        }
    }
}

void BitmapTo3d(TTsrnBase& state, const TMy_Bitmap& picture, ExpansionBudget budget) {
    // A reference, so what the dialog changes is in force below.
    const BitmapTo3dOptions& options = state.options.bitmapTo3d;
    // Leaving the dialog by Cancel is no error; the model just stays empty.
    if (!options.noDialog && !RunBitmapTo3dDialog(state, picture)) return;
    const ScopeExit clearStatus([&] { state.ClearStatusText(); });

    // The names stay empty, so the layers are numbered by palette index.
    const ColorRaster raster{picture, {picture.colorTable().begin(), picture.colorTable().end()}, {}};
    BuildOutlineRecords(state, raster, options, budget);
    RecordList& records = state.model().dxfDataList;
    if (state.Failed() || records.empty()) return;
    for (tag_DXF_DATA& record : records) {
        // From pixels to model units, before the extents are calculated and the drawing is saved.
        for (tag_FVECTOR& vertex : record.vertices) vertex.position *= state.readScale;
    }
    state.CalculateExtents();

    // Saved before filling, which may drop the outlines that the drawing consists of.
    if (options.saveAsDxf) SaveOutlinesBesidePicture(state);
    state.model().extrusionMode = true;
    // Tested again here because options used without the dialog need not keep the order of the
    // stages. Extrusion without joining or faces leaves plain outlines.
    if (options.joinOutlines && options.addFaces) FillAndExtrude(state, options);
    if (!state.Failed()) state.AssignLayerDxfPens();
}

}  // namespace tsrn
