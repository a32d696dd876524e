/*
 * Builds a mesh from a grid of heights, or an outline if the grid is a single row or column. The
 * vertices go in first because the faces refer to them, then their texture coordinates are copied
 * to the faces, and the winding is settled last.
 */
#include "core/grid_topology.h"
#include "core/state.h"
#include "formats/vrml/read/geometry/vrml_solid.h"
#include "processing/face_orientation.h"

namespace tsrn::vrml {

void SolidBuilder::BuildElevationGrid(const GeometryNode& node, Solid& solid) {
    const NodeFields& fields = node.fields;
    const auto heights = fields.Reals("height");
    const GridTopology grid{.columns = fields.Integer("xDimension", 0), .rows = fields.Integer("zDimension", 0)};
    // The product is taken in 64 bits so that large dimensions cannot overflow. A grid whose
    // heights do not match its size is left out.
    if (grid.columns < 1 || grid.rows < 1 || std::int64_t{grid.columns} * grid.rows != std::ssize(heights)) return;
    reading_.state.ShowStatusText("Make Elevation Grid", StatusMode::OncePerSecond);

    const double xSpacing = fields.Real("xSpacing", 1);
    const double zSpacing = fields.Real("zSpacing", 1);
    const auto texCoords = node.lists.texCoordPoints.values();
    const auto uvAt = [&](int i, int j) {
        if (!texCoords.empty()) return PairAt(texCoords, grid.Vertex(i, j)).value_or(Uv{});
        // Without cells one of the divisors below would be zero. With 5 columns, column 2 gets u =
        // 2 / 4 = 0.5.
        if (!node.IsTextured() || grid.cellCount() == 0) return Uv{};
        return Uv{static_cast<float>(i / (grid.columns - 1.0)), static_cast<float>(j / (grid.rows - 1.0))};
    };
    // From the last row back, since z runs against the model's y.
    tag_DXF_DATA& mesh = solid.AddRecord(grid.cellCount() > 0 ? RecordKind::Mesh : RecordKind::Outline);
    for (int j = grid.rows - 1; j >= 0; --j) {
        for (int i = 0; i < grid.columns; ++i) {
            mesh.vertices.Append(
                {.position = {i * xSpacing, heights[grid.Vertex(i, j)], j * zSpacing}, .uv = uvAt(i, j)});
        }
    }

    BuildMeshGrid(mesh, grid);
    for (tag_CONNECT& face : mesh.faces) {
        face.hasUV = true;
        for (int k = 0; k < 3; ++k) face.uv[k] = mesh.vertices[face.c[k]].uv;
    }
    if (!texCoords.empty() || node.IsTextured()) ApplyTextureTransform(node.appearance.textureTransform, mesh);
    // The grid's faces run clockwise from above, unless one spacing mirrors it.
    const bool runsClockwise = (xSpacing < 0) == (zSpacing < 0);
    // With both spacings positive and ccw true the faces are flipped; with one spacing negative
    // they already run the right way.
    if (runsClockwise == fields.Bool("ccw")) FlipRecordFaces(mesh);
    reading_.state.ClearStatusText();
}

}  // namespace tsrn::vrml
