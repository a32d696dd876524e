/*
 * Keeps the model's one grid of heights together with a layer that holds a two-triangle outline of
 * it. A reader begins the landscape, writes heights into it and finishes it; finishing creates the
 * layer first and measures second, because measuring moves the outline found through that layer.
 * Trouble along the way is noted in the state's error counter, and finishing with it set drops the
 * grid. The `hasLandscape` flag stays false until the layer exists, and later lookups of the
 * layer, for output or for freeing, depend on it.
 */
#include "terrain/landscapes.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "io/mesh/landscape_output.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

constexpr std::size_t kMaxBaseNameLength = 63;
constexpr std::int64_t kCellsOfAnyFile = 4'000'000;

// The values are the vertex indices of the outline, so the order must be the same where the faces
// are built and where the corners are placed.
enum Corner { kSouthWest, kSouthEast, kNorthWest, kNorthEast, kCornerCount };

// The window must hold at least one cell, since its first height starts both bounds. Its last row
// is included.
HeightRange RangeOf(const tag_LANDSCAPE& landscape, GridWindow window) {
    float lowest = landscape.Height(window.firstColumn, window.firstRow);
    float highest = lowest;
    for (int row = window.firstRow; row <= window.lastRow; ++row) {
        for (const float height : landscape.Row(row).subspan(window.firstColumn, window.columns())) {
            lowest = std::min(lowest, height);
            highest = std::max(highest, height);
        }
    }
    return {lowest, highest};
}

std::string UnusedLayerName(const LayerList& layers, std::string_view wanted) {
    const std::string base = SanitizeName(wanted.empty() ? "Landscape" : wanted.substr(0, kMaxBaseNameLength));
    int lastNumber = 0;
    return FreeLayerName(layers, base, lastNumber);
}

// Both faces run clockwise seen from above and share the diagonal. Edge `i` of a face joins its
// corners `i` and `i + 1`, the last one leading back to the first. The corners get their positions
// later, when the grid is measured.
void BuildOutline(Geometry& outline) {
    outline.vertices.Resize(kCornerCount);
    const int south = outline.AddEdge(kSouthEast, kSouthWest);
    const int west = outline.AddEdge(kSouthWest, kNorthWest);
    const int north = outline.AddEdge(kNorthWest, kNorthEast);
    const int east = outline.AddEdge(kNorthEast, kSouthEast);
    const int diagonal = outline.AddEdge(kNorthWest, kSouthEast);
    outline.faces.Append({.e = {south, west, diagonal}, .c = {kSouthEast, kSouthWest, kNorthWest}});
    outline.faces.Append({.e = {north, east, diagonal}, .c = {kNorthWest, kNorthEast, kSouthEast}});
}

}  // namespace

tag_LANDSCAPE* Landscapes::BeginLandscape(std::int64_t columns, std::int64_t rows, double spacingX, double spacingY) {
    // The old grid goes before the size is checked, so a refused size leaves the model without a
    // landscape.
    model().landscape = {};
    model().hasLandscape = false;
    if (columns < 1 || rows < 1) {
        state().RaiseError();
        return nullptr;
    }
    tag_LANDSCAPE& landscape = model().landscape;
    // Each side is cut to one more than the limit, which bounds the product of two huge sides. As
    // the other side is at least 1, an oversized grid still comes out above the limit.
    const std::int64_t cells = std::min(columns, kMaxLandscapeCells + 1) * std::min(rows, kMaxLandscapeCells + 1);
    const bool allocated = state().TryAllocate("Landscape", cells * sizeof(float), [&] {
        // Throwing here makes a grid over the limit end the same way as a failed `resize`.
        if (cells > kMaxLandscapeCells) throw std::bad_alloc();
        landscape.heights.resize(cells);
    });
    if (!allocated) return nullptr;
    landscape.columns = static_cast<int>(columns);
    landscape.rows = static_cast<int>(rows);
    landscape.spacingX = spacingX;
    landscape.spacingY = spacingY;
    landscape.clip = landscape.WholeGrid();
    landscape.textureSpan = {.columns = landscape.columns, .rows = landscape.rows};
    return &landscape;
}

tag_LANDSCAPE* Landscapes::BeginClaimedLandscape(std::int64_t fileCapacity, int columns, int rows, double spacingX,
                                                 double spacingY) {
    // Up to 4,000,000 cells pass whatever the file's length: 2000 by 2000 does, while 2001 by 2000
    // needs a capacity of 4,002,000. The product is taken in 64 bits because two `int` sides can
    // overflow 32.
    if (std::int64_t{columns} * rows > std::max(fileCapacity, kCellsOfAnyFile)) state().RaiseError();
    return BeginLandscape(columns, rows, spacingX, spacingY);
}

void Landscapes::FinishLandscape() {
    if (state().Failed() || model().landscape.heights.empty()) return FreeLandscape();
    CreateLandscapeLayer();
    ComputeLandscapeElevationRange();
}

void Landscapes::ComputeLandscapeElevationRange() {
    tag_LANDSCAPE& landscape = model().landscape;
    if (landscape.heights.empty()) return;
    landscape.range = RangeOf(landscape, landscape.WholeGrid());
    // The clip window is measured separately only when it differs from the whole grid.
    landscape.clipRange =
        landscape.clip == landscape.WholeGrid() ? landscape.range : RangeOf(landscape, landscape.clip);
    // The corners come first, since the extents are to take in their new positions.
    SetLandscapeCornerVertices();
    state().CalculateExtents();
    state().CalculateCenter();
}

void Landscapes::CreateLandscapeLayer() {
    tag_LANDSCAPE& landscape = model().landscape;
    const std::string_view name =
        landscape.name.empty() ? PathBaseName(state().inputFileName) : std::string_view(landscape.name);
    // The landscape never shares a layer, so `FreeLandscape` can delete the layer with all its
    // records.
    tag_LAYER_DATA& layer = state().AddLayer(UnusedLayerName(model().layers, name), LayerReuse::AlwaysNew);
    layer.material.pen = kDefaultPen;
    layer.hasData = true;
    layer.output = true;
    BuildOutline(state().AddGeometryRecord(&layer));
    // The id is kept rather than a pointer, so that a layer deleted elsewhere is simply not found.
    landscape.layerId = layer.id();
    model().hasLandscape = true;
}

void Landscapes::SetLandscapeCornerVertices() {
    const tag_LAYER_DATA* layer = LandscapeLayer();
    tag_DXF_DATA* outline = layer ? layer->firstRecord() : nullptr;
    // A record that no longer has exactly four vertices is left as it is.
    if (!outline || outline->vertexCount() != kCornerCount) return;
    const tag_LANDSCAPE& landscape = model().landscape;
    // Positions are cell indices times the spacing: a window of columns 10 to 50 at a spacing of
    // 30 runs from 300 to 1500. The heights below come from the whole grid's range, not the
    // window's.
    const double west = landscape.clip.firstColumn * landscape.spacingX;
    const double east = landscape.clip.lastColumn * landscape.spacingX;
    const double south = landscape.clip.firstRow * landscape.spacingY;
    const double north = landscape.clip.lastRow * landscape.spacingY;
    // One corner is raised, so that the model's extents hold every height.
    outline->vertices[kSouthWest].position = {west, south, landscape.range.min};
    outline->vertices[kSouthEast].position = {east, south, landscape.range.min};
    outline->vertices[kNorthWest].position = {west, north, landscape.range.min};
    outline->vertices[kNorthEast].position = {east, north, landscape.range.max};
}

void Landscapes::FreeLandscape() {
    // The layer has to be looked up before the reset below, which clears the id and the flag that
    // lead to it.
    if (tag_LAYER_DATA* layer = LandscapeLayer()) {
        state().DeleteLayerRecords(*layer);
        state().DeleteLayer(*layer);
    }
    model().landscape = {};
    model().hasLandscape = false;
}

tag_LAYER_DATA* Landscapes::LandscapeLayer() {
    return model().hasLandscape ? model().layers.FindById(model().landscape.layerId) : nullptr;
}

std::optional<LandscapeOutput> Landscapes::BeginLandscapeOutput(DemOutputMode mode) {
    tag_LAYER_DATA* layer = LandscapeLayer();
    // Without a layer the dialog is not run. The step is read only once the dialog has returned
    // true.
    if (layer && RunDemStepDialog(mode)) return LandscapeOutput(state(), *layer, vertexInterval.Step());
    state().RaiseError();
    return std::nullopt;
}

void Landscapes::WriteDemContourMap(const std::string& path) {
    const std::unique_ptr<OutputFile> out = state().OpenFileForWrite(path);
    if (!out) return;
    out->Put(EncodeContourMap(model().landscape, contourMap, state().demColorMap));
    out->Close();
}

}  // namespace tsrn
