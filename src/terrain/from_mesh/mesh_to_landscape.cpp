/*
 * Turns the upper surface of the sampled meshes into an XYZ file, a point cloud, a landscape or a
 * grid mesh. ComputeMeshToLandscapeGrid has to succeed first, because ConvertMeshToLandscape works
 * from the stored grid_ and does nothing without it. The conversion collects all heights in a
 * HeightSampler and writes the file before it changes the model, so a failure up to that point
 * leaves the model as it was. After that, ReplaceModel clears the model and builds the result in
 * its place, while AddPointCloud adds to what is there.
 */
#include "terrain/from_mesh/mesh_to_landscape.h"

#include <algorithm>

#include "core/geometry_measures.h"
#include "core/model_change.h"
#include "core/numbers.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "terrain/from_mesh/height_sampler.h"
#include "terrain/from_mesh/low_faces.h"
#include "terrain/from_mesh/solid_from_surface.h"
#include "terrain/from_mesh/xyz_point_file.h"

namespace tsrn {
namespace {

using Result = MeshToLandscapeOptions::Result;

bool IsSampled(const tag_DXF_DATA& record) {
    return record.IsMesh() && record.layer() && record.layer()->output;
}

// Puts the last line one normal spacing after its neighbour. SamplingAxis::At returns `last` for
// that line, so this is the only value to change: from 0 to 10 at spacing 3, `last` moves from 10
// to 9.
SamplingAxis EvenlySpaced(SamplingAxis axis) {
    // A spacing that divides the mesh evenly must not be rounded past its end, where no face is.
    axis.last = std::min((axis.count - 1) * axis.spacing + axis.first, axis.last);
    return axis;
}

std::optional<SamplingAxis> LayAxis(double min, double max, double spacing, bool stretch) {
    // Counts the lines, not the gaps: from 0 to 10 at spacing 3 the result is 4, for lines at 0,
    // 3, 6 and 9, or 10 when stretched.
    const double count = std::floor((max - min) / spacing + 1);
    // The count stays a double until its range is known, since a zero spacing yields infinity or
    // NaN, which must not be cast to int. Negating the whole condition rejects NaN as well.
    if (!(spacing > 0 && count >= 2 && count <= kMaxLandscapeCells)) return std::nullopt;
    const SamplingAxis axis{.count = static_cast<int>(count), .first = min, .last = max, .spacing = spacing};
    return stretch ? axis : EvenlySpaced(axis);
}

/// Adds a record of the sampled points to the layer of that name.
tag_DXF_DATA& AddPoints(TTsrnBase& state, const HeightSampler& sampled, std::string_view layerName, RecordKind kind) {
    tag_LAYER_DATA& layer = state.AddLayer(layerName, LayerReuse::ReuseExisting);
    layer.NoteGeometry();
    tag_DXF_DATA& record = state.AddGeometryRecord(&layer, kind);
    // The vertices go in row by row, and later steps look them up through the grid topology, so
    // the record must hold nothing else before them.
    sampled.ForEachPoint([&](int column, int row) { record.AddVertex(sampled.Point(column, row)); });
    return record;
}

// The existing model stays, so the new layer has to be put into the layer tree and the lists,
// counts and view brought up to date here; ReplaceModel relies on PostReadProcess instead.
void AddPointCloud(TTsrnBase& state, const HeightSampler& sampled) {
    tag_LAYER_DATA& layer = *AddPoints(state, sampled, "DEM_PointCloud", RecordKind::Cloud).layer();
    tag_OBJECT_DATA& model = state.model();
    model.layerTree.AttachLayerByName(layer);
    state.SortLayerNames();
    state.RefreshLayerList();
    state.CountLayerData();
    model.refreshFlag = Refresh::Everything;
    state.RedrawView();
}

void BuildLandscape(TTsrnBase& state, const HeightSampler& sampled, const SamplingGrid& grid) {
    tag_LANDSCAPE* landscape = state.BeginLandscape(grid.x.count, grid.y.count, grid.x.spacing, grid.y.spacing);
    if (!landscape) return;
    sampled.ForEachPoint(
        [&](int column, int row) { landscape->Height(column, row) = DoubleToFloat(sampled.Point(column, row).z); });
    state.FinishLandscape();
}

/// The vertices carry the coordinates from the surface to the base and through the clean-up.
void SpreadUvsOverVertices(Geometry& mesh, GridTopology grid) {
    // Divides by one less than the number of columns and rows, which LayAxis guarantees to be at
    // least 1. With 5 columns, column 1 gets 0.25.
    for (int row = 0; row < grid.rows; ++row) {
        for (int column = 0; column < grid.columns; ++column) {
            mesh.vertices[grid.Vertex(column, row)].uv = {DoubleToFloat(column / (grid.columns - 1.0)),
                                                          DoubleToFloat(row / (grid.rows - 1.0))};
        }
    }
}

// Runs after the base is built, so the base and wall faces receive coordinates too: AppendCopy
// duplicates whole vertices, and only their positions are changed afterwards.
void MoveUvsToFaces(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) {
        face.hasUV = true;
        std::ranges::transform(face.c, face.uv.begin(), [&](int vertex) { return mesh.vertices[vertex].uv; });
    }
    for (tag_FVECTOR& vertex : mesh.vertices) vertex.uv = {};
}

void CloseWithFlatBase(TTsrnBase& state, tag_DXF_DATA& record, double depth) {
    // Measured once, before the solid exists, so that all base vertices share one height: a lowest
    // point of 12 and a depth of 5 put the base at 7.
    const double lowest = BoxAround(record).min.z;
    BuildSolidFromGrid(state, record, [&](int vertex) {
        const Vec3& top = record.vertices[vertex].position;
        return Vec3{top.x, top.y, lowest - depth};
    });
}

// The order of the steps matters. Coordinates are spread while the vertices still match the grid,
// low faces go before the solid is closed so that the walls follow the remaining rim, and the
// coordinates move to the faces last.
void BuildGridMesh(TTsrnBase& state, const HeightSampler& sampled, std::string_view layerName, double threshold,
                   double baseDepth) {
    const MeshToLandscapeOptions& options = state.options.meshToLandscape;
    tag_DXF_DATA& record = AddPoints(state, sampled, layerName, RecordKind::Mesh);
    BuildMeshGrid(record, sampled.topology());
    if (options.makeUvs) SpreadUvsOverVertices(record, sampled.topology());
    if (options.dropLowFaces) DropLowGridFaces(record, options.dropMode, threshold);
    if (options.makeSolid && baseDepth > 0) CloseWithFlatBase(state, record, baseDepth);
    if (options.makeUvs) MoveUvsToFaces(record);
}

void ReplaceModel(TTsrnBase& state, const HeightSampler& sampled, const SamplingGrid& grid, double threshold,
                  double baseDepth) {
    const LayerList& layers = state.model().layers;
    const bool hasOneName = layers.size() == 1 && !layers.first()->name().empty();
    // The name is copied and the source files are moved out before ClearObject, because both
    // belong to the model being cleared.
    const std::string layerName = hasOneName ? layers.first()->name() : state.options.defaultLayerName;
    const Task replacing(Task::Escape::Ignored);
    std::vector<SourceFile> sources = std::move(state.model().sourceFiles);
    state.ClearObject();
    state.model().sourceFiles = std::move(sources);
    if (state.options.meshToLandscape.result == Result::Landscape) {
        BuildLandscape(state, sampled, grid);
    } else {
        BuildGridMesh(state, sampled, layerName, threshold, baseDepth);
    }
    // A partly built result is not left behind as the model.
    if (state.Failed()) return state.ClearObject();

    // The heights were taken from a model that already had the scale of its read.
    const ScopedValue unscaled(state.readScale, 1);
    state.PostReadProcess();
    state.ResetSoftView();
    state.SetUpSoftView();
}

}  // namespace

Box MeshToLandscape::GetMeshToLandscapeSize() const {
    BoxBuilder extents;
    for (const tag_DXF_DATA& record : model().dxfDataList) {
        if (IsSampled(record)) AddVertices(extents, record);
    }
    return extents.box();
}

const std::optional<SamplingGrid>& MeshToLandscape::ComputeMeshToLandscapeGrid(double spacingX, double spacingY) {
    const MeshToLandscapeOptions& options = state().options.meshToLandscape;
    const auto [min, max] = GetMeshToLandscapeSize();
    const std::optional<SamplingAxis> x = LayAxis(min.x, max.x, spacingX, options.stretchX);
    const std::optional<SamplingAxis> y = LayAxis(min.y, max.y, spacingY, options.stretchY);
    // Cleared first, so that a rejected spacing cannot leave an earlier grid for the conversion to
    // use.
    grid_.reset();
    // Two axes can each pass LayAxis and still make too many points together; the product is taken
    // in 64 bits so that it cannot overflow.
    if (x && y && std::int64_t{x->count} * y->count <= kMaxLandscapeCells) grid_ = {*x, *y, min.z};
    return grid_;
}

void MeshToLandscape::ConvertMeshToLandscape(const std::string& xyzPath, double threshold, double baseDepth) {
    if (!grid_) return;
    const MeshToLandscapeOptions& options = state().options.meshToLandscape;
    SamplingGrid grid = *grid_;
    // A landscape has no wider last cell in which stretched samples would be at their place.
    if (options.result == Result::Landscape) grid = {EvenlySpaced(grid.x), EvenlySpaced(grid.y), grid.floor};
    std::optional<HeightSampler> sampler;
    const std::uint64_t size = sizeof(double) * grid.x.count * grid.y.count;
    // The sampler allocates its heights inside the guarded call, with 8,000,000 bytes announced
    // for 1000 by 1000 points. On failure the conversion ends with the model untouched.
    if (!state().TryAllocate("Landscape", size, [&] { sampler.emplace(grid); })) return;
    for (const tag_DXF_DATA& record : model().dxfDataList) {
        if (IsSampled(record)) sampler->Sample(record);
    }

    if (options.writeXyzFile && !xyzPath.empty()) {
        const Task saving;
        WriteXyzPointFile(state(), xyzPath, *sampler);
    }
    if (state().Failed()) return;
    const ModelChange change(model());
    if (options.result != Result::Points) {
        // The sign of the depth does not matter: 5 and -5 both place the base 5 below, and 0
        // leaves the surface open. With Result::Points and keepPoints off, neither branch runs and
        // the model keeps its content.
        ReplaceModel(state(), *sampler, grid, threshold, std::abs(baseDepth));
    } else if (options.keepPoints) {
        AddPointCloud(state(), *sampler);
    }
}

}  // namespace tsrn
