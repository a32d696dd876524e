#include "formats/xyz/xyz_grid.h"

#include <algorithm>

#include "core/axes.h"
#include "core/geometry_measures.h"
#include "core/grid_topology.h"
#include "core/large_vector.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "processing/face_orientation.h"
#include "terrain/scans/scan_mesh.h"

namespace tsrn {
namespace {

/// A grid of up to this many points is made even from a file that is too short for it.
constexpr std::int64_t kGridPointsOfAnyFile = 100'000;

/// Row by row. The points that the file lacks lie at the origin.
LargeVector<Vec3> ReadGridPoints(XyzValues& values, const XyzImportOptions& xyz, const GridClip& clip) {
    const GridTopology grid{clip.columns(), clip.rows()};
    LargeVector<Vec3> points(grid.vertexCount());
    const int lineLength = xyz.byColumn ? xyz.rows : xyz.columns;
    for (int index = 0; const std::optional<Vec3> point = values.Point(); ++index) {
        values.Extra(0);
        const int row = (xyz.byColumn ? index % lineLength : index / lineLength) - (clip.firstRow - 1);
        const int column = (xyz.byColumn ? index / lineLength : index % lineLength) - (clip.firstColumn - 1);
        if (row < 0 || row >= grid.rows || column < 0 || column >= grid.columns) continue;
        points[grid.Vertex(column, row)] = ToModelAxes(*point, xyz.axisOrder);
    }
    return points;
}

/// A failure does not spoil the read.
void SaveGridAsDxf(TTsrnBase& state, const XyzImportOptions& xyz, GridTopology grid, std::span<const Vec3> points) {
    const ScopedValue view(state.model().xyzGrid, {grid.rows, grid.columns, points});
    const ScopedValue mode(state.model().dxfMode, DxfMode::Xyz);
    const ScopedValue scale(state.outputScale, xyz.dxfScale);
    const Task saving;
    state.WriteByType(xyz.dxfFileName);
}

/// Goes by their number, since points that the file lacks give a few large faces.
bool MostLookDown(const Geometry& terrain) {
    std::int64_t balance = 0;
    for (const tag_CONNECT& face : terrain.faces) {
        const double height = AreaVector(terrain, face).z;
        balance += (height > 0) - (height < 0);
    }
    return balance < 0;
}

void ConvertXyzGrid(TTsrnBase& state, GridTopology grid, std::span<const Vec3> points) {
    state.ShowStatusText("Converting XYZ to 3D Object");
    tag_DXF_DATA& record = AddPointsRecord(state, state.options.defaultLayerName, RecordKind::Mesh);
    for (const Vec3& point : points) record.AddVertex(point);
    BuildMeshGrid(record, grid);
    if (MostLookDown(record)) FlipRecordFaces(record);
}

}  // namespace

void ReadXyzGrid(TTsrnBase& state, XyzValues& values, const XyzImportOptions& xyz) {
    if (xyz.rows < 1 || xyz.columns < 1) return state.RaiseError();
    const GridClip clip = xyz.readClip ? xyz.clip : GridClip::Whole(xyz.columns, xyz.rows);
    const GridTopology grid{clip.columns(), clip.rows()};
    if (std::int64_t{grid.columns} * grid.rows > std::max<std::int64_t>(values.mostPoints(), kGridPointsOfAnyFile)) {
        return state.RaiseError();
    }
    const LargeVector<Vec3> points = ReadGridPoints(values, xyz, clip);
    if (state.Failed()) return;
    if (xyz.saveAsDxf) SaveGridAsDxf(state, xyz, grid, points);
    ConvertXyzGrid(state, grid, points);
}

}  // namespace tsrn
