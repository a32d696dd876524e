/*
 * Writes the value lists of a shape and the index lists that point into them. FaceShapeOf wraps
 * either the welded meshes of a layer or the landscape grid and notes what the corners carry; the
 * methods then branch on which of the two is set. Values and indices are produced by separate
 * walks, so both must go through the records or grid vertices in the same order. Callers check the
 * flags of the shape before they ask for normals or colours.
 */
#include "io/scene/shape_lists.h"

#include "core/numbers.h"
#include "core/state.h"

namespace tsrn::scene {
namespace {

constexpr int kHeightsPerLine = 8;
constexpr int kUvsPerLine = 4;

}  // namespace

FaceShape FaceShapeOf(const OutputLayer& layer) {
    return {.layer = layer.layer,
            .source = &layer,
            .hasUvs = layer.HasUvs(),
            .hasNormals = layer.PaddedSize(&OutputRecord::normals) > 0,
            .hasColors = layer.PaddedSize(&OutputRecord::colors) > 0};
}

// Normals and colours stay off for a grid. WriteNormals, WriteColors and their index lists use the
// source without a check for null, so they must not be called for it.
FaceShape FaceShapeOf(const LandscapeOutput& grid) {
    return {.layer = grid.layer(), .grid = &grid, .hasUvs = grid.textured()};
}

ShapeLists::ShapeLists(TTsrnBase& state, OutputFile& out, const MeshLists& meshes)
    : out_(out),
      meshes_(meshes),
      coord_(state.SetCoordFormat()),
      normal_(state.SetNormalFormat()),
      uv_(state.SetUvFormat()) {}

void ShapeLists::WritePoints(std::span<const OutputRecord> records) const {
    meshes_.WriteVertexList(records, [&](const ListedVertex& vertex) { WriteTriple(coord_, vertex.point); });
}

void ShapeLists::WritePoints(const FaceShape& shape) const {
    if (!shape.grid) return WritePoints(shape.source->meshes);
    // Grid points pass through OutputPoint to get the same axes and origin as mesh points. Their
    // order has to match the numbers that WriteCells writes.
    shape.grid->WriteLandscapeVertices(
        [&](const GridVertex& vertex) { WriteTriple(coord_, meshes_.OutputPoint(vertex.point)); });
}

void ShapeLists::WriteNormals(const FaceShape& shape) const {
    shape.source->ForEachPadded(&OutputRecord::normals, {},
                                [&](const Vec3f& normal) { WriteTriple(normal_, meshes_.OutputDirection(normal)); });
}

void ShapeLists::WriteColors(const FaceShape& shape) const {
    // The filler for records without colours. Its alpha of 1 just completes the type, as alpha is
    // not written.
    const auto [r, g, b] = shape.layer.material.diffuseColor;
    shape.source->ForEachPadded(&OutputRecord::colors, {r, g, b, 1},
                                [&](const Rgba& color) { WriteColor({color.r, color.g, color.b}); });
}

void ShapeLists::WriteUvs(const FaceShape& shape) const {
    // One entry for each grid vertex, in the order of the points, which is why WriteUvIndices can
    // use the cells again.
    if (shape.grid) return shape.grid->WriteLandscapeVertices([&](const GridVertex& vertex) { WriteUv(vertex.uv); });
    shape.source->ForEachPadded(&OutputRecord::uvs, {}, [&](const tag_WELD_UV& entry) { WriteUv(entry.uv); });
}

void ShapeLists::WritePointColors(const OutputLayer& layer) const {
    for (const OutputRecord& cloud : layer.clouds) {
        // Runs over all vertices and not over the stored colours, so that the list stays as long
        // as that of the points.
        for (int index = 0; index < cloud.record.vertexCount(); ++index) {
            const tag_CLOUD_COLOR* own = cloud.record.cloudColors.Get(index);
            WriteColor(own ? own->color : layer.layer.material.diffuseColor);
        }
    }
}

void ShapeLists::WriteFaces(const FaceShape& shape) const {
    if (shape.grid) return WriteCells(*shape.grid);
    meshes_.WriteFaceList(*shape.source, {}, [&](const ListedFace& face) {
        WriteTriangle(face.corners[0].vertex, face.corners[1].vertex, face.corners[2].vertex);
    });
}

void ShapeLists::WriteNormalIndices(const FaceShape& shape) const {
    WriteIndices(*shape.source, &OutputRecord::normals, &ListIndices::normal);
}

void ShapeLists::WriteColorIndices(const FaceShape& shape) const {
    WriteIndices(*shape.source, &OutputRecord::colors, &ListIndices::color);
}

void ShapeLists::WriteUvIndices(const FaceShape& shape) const {
    if (shape.grid) return WriteCells(*shape.grid);
    WriteIndices(*shape.source, &OutputRecord::uvs, &ListIndices::uv);
}

void ShapeLists::WriteEdges(const OutputLayer& layer) const {
    // The -1 ends each line, so an edge from 4 to 5 becomes "4, 5, -1,".
    meshes_.WriteLineList(layer, 0, [&](const ListedLine& line) { out_.PutLine(line.from, ", ", line.to, ", -1,"); });
}

void ShapeLists::WriteHeights(const LandscapeOutput& grid) const {
    // The height is the z of the grid position, taken before any turn to Y up.
    WritePacked(grid, RowOrder::NorthFirst, kHeightsPerLine,
                [&](const GridVertex& vertex, bool) { out_.Put(' ', coord_(vertex.position.z), ','); });
}

void ShapeLists::WriteGridUvs(const LandscapeOutput& grid, RowOrder order) const {
    WritePacked(grid, order, kUvsPerLine, [&](const GridVertex& vertex, bool startsLine) {
        out_.Put(startsLine ? "" : " ", uv_(vertex.uv.u), ' ', uv_(vertex.uv.v), ',');
    });
}

template <class Entry>
void ShapeLists::WriteIndices(const OutputLayer& layer, CornerWeld<Entry> OutputRecord::* weld,
                              int ListIndices::* index) const {
    // The filler for records without entries is the last one of the padded list. With 10 welded
    // entries and a filler the size is 11, and a face of such a record gets "10, 10, 10, -1,".
    // When every record has entries, the number goes unused.
    const int standIn = layer.PaddedSize(weld) - 1;
    meshes_.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        if ((face.mesh.*weld).empty()) return WriteTriangle(standIn, standIn, standIn);
        WriteTriangle(face.corners[0].*index, face.corners[1].*index, face.corners[2].*index);
    });
}

void ShapeLists::WriteTriangle(int a, int b, int c) const {
    out_.PutLine(a, ", ", b, ", ", c, ", -1,");
}

void ShapeLists::WriteCells(const LandscapeOutput& grid) const {
    grid.WriteLandscapeFaces([&](const GridCell& cell) {
        // The corners run counter-clockwise as seen from above, and a cell stays one quad instead
        // of two triangles.
        out_.PutLine(cell.se.number, ", ", cell.ne.number, ", ", cell.nw.number, ", ", cell.sw.number, ", -1,");
    });
}

void ShapeLists::WriteTriple(const NumberFormat& number, const Vec3& v) const {
    out_.PutLine(number(v.x), ' ', number(v.y), ' ', number(v.z), ',');
}

// LightWave's corner colours may be brighter than white, which these formats forbid.
void ShapeLists::WriteColor(const Rgb& color) const {
    WriteTriple(coord_, {ClampUnit(color.r), ClampUnit(color.g), ClampUnit(color.b)});
}

void ShapeLists::WriteUv(const Uv& uv) const {
    out_.PutLine(uv_(uv.u), ' ', uv_(uv.v), ',');
}

void ShapeLists::WritePacked(const LandscapeOutput& grid, RowOrder order, int perLine,
                             const std::function<void(const GridVertex&, bool)>& put) const {
    int onLine = 0;
    const auto add = [&](const GridVertex& vertex) {
        // Only the first entry of a line is indented, and put is told so, because it writes its
        // own separators.
        if (onLine == 0) out_.Indent(out_.level);
        put(vertex, onLine == 0);
        onLine = (onLine + 1) % perLine;
        if (onLine == 0) out_.EndLine();
    };
    grid.WriteLandscapeVertices(add, order);
    // Ends a line that is not full: 20 entries at 8 to a line give lines of 8, 8 and 4. After 16
    // the last line has already been ended.
    if (onLine > 0) out_.EndLine();
}

}  // namespace tsrn::scene
