/*
 * Writes an SI_Mesh: a shape block with arrays of positions, normals, colours and UVs, then face
 * lists whose indices point into them. One WriteMesh takes a layer, collects its polygons and cuts
 * them into a face list per stretch of one layer; the other takes a landscape grid and writes its
 * cells as quads. Both fix the counts first, and these decide which arrays, heading parts and
 * index lists appear. The order of normals, colours and UVs has to be the same in all three.
 */
#include "formats/xsi/xsi_mesh.h"

#include <algorithm>

#include "core/axes.h"
#include "core/state.h"
#include "formats/xsi/xsi_templates.h"

namespace tsrn::xsi {
namespace {

constexpr int kCellCorners = 4;

}  // namespace

MeshWriter::MeshWriter(TTsrnBase& state, OutputFile& out, const MeshLists& lists)
    : out_(out),
      lists_(lists),
      coord_(state.SetCoordFormat()),
      normal_(state.SetNormalFormat()),
      uv_(state.SetUvFormat()) {}

void MeshWriter::WriteMesh(const std::string& name, const OutputLayer& layer, bool combined) {
    const Counts counts{.vertex = lists_.VertexCount(layer.meshes),
                        .uv = layer.PaddedSize(&OutputRecord::uvs),
                        .normal = layer.PaddedSize(&OutputRecord::normals),
                        .color = layer.PaddedSize(&OutputRecord::colors)};
    const LargeVector<Polygon> polygons = CollectPolygons(layer, counts, combined);
    // A single larger polygon turns all face lists of the mesh into polygon lists, even that of a
    // layer with nothing but triangles.
    const bool hasQuads = std::ranges::any_of(polygons, [](const Polygon& polygon) { return polygon.size > 3; });
    WriteTemplate(out_, "SI_Mesh MSH-" + name, [&] {
        WriteShape(name, layer, counts);
        for (auto first = polygons.begin(); first != polygons.end();) {
            // The search starts at first, which matches itself, so a group is never empty and the
            // list writers can call front(). Polygons of one layer that are not adjacent get
            // separate lists.
            const auto end =
                std::find_if(first, polygons.end(), [&](const Polygon& next) { return next.layer != first->layer; });
            hasQuads ? WritePolygonList({first, end}, counts) : WriteTriangleList({first, end}, counts);
            first = end;
        }
    });
}

void MeshWriter::WriteMesh(const std::string& name, const LandscapeOutput& grid) {
    // Normals are counted by cell and UVs by vertex; WriteGridFaceList derives its indices from
    // that.
    const Counts counts{
        .vertex = grid.vertexCount(), .uv = grid.textured() ? grid.vertexCount() : 0, .normal = grid.cellCount()};
    WriteTemplate(out_, "SI_Mesh MSH-" + name, [&] {
        OpenShape(name, counts);
        BeginArray(counts.vertex, "POSITION");
        grid.WriteLandscapeVertices(
            [&](const GridVertex& vertex) { WriteTriple(out_, coord_, lists_.OutputPoint(vertex.point)); });
        BeginArray(counts.normal, "NORMAL");
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            WriteTriple(out_, normal_, FromModelAxes(cell.Normal(), AxisOrder::XzMinusY));
        });
        if (counts.uv > 0) {
            BeginUvArray(counts.uv);
            grid.WriteLandscapeVertices([&](const GridVertex& vertex) { WriteUv(vertex.uv); });
        }
        out_.CloseBlock("}}");
        WriteGridFaceList(grid, counts);
    });
}

void MeshWriter::OpenShape(const std::string& name, const Counts& counts) {
    constexpr int kPositionsAndNormals = 2;
    out_.OpenBlock("SI_Shape SHP-{}-ORG {{", name);
    // Counts the arrays that follow, each comparison adding 1 when true: 2 for positions and
    // normals alone, 3 with colours or UVs, 4 with both.
    out_.Line("{},", kPositionsAndNormals + (counts.color > 0) + (counts.uv > 0));
    out_.Line(R"("ORDERED",)");
}

// The caller has to follow this with exactly as many entries as it announces.
void MeshWriter::BeginArray(int count, std::string_view component) {
    out_.EndLine();
    out_.Line("{},", count);
    out_.Line(R"("{}",)", component);
}

void MeshWriter::BeginUvArray(int count) {
    BeginArray(count, "TEX_COORD_UV0");
    out_.Line(R"("Texture_Projection",)");
}

void MeshWriter::WriteUv(const Uv& uv) {
    out_.PutLine(uv_(uv.u), ", ", uv_(uv.v), ',');
}

void MeshWriter::WriteColor(const Rgba& color) {
    out_.PutLine(coord_(color.r), ", ", coord_(color.g), ", ", coord_(color.b), ", ", coord_(color.a), ',');
}

void MeshWriter::WriteShape(const std::string& name, const OutputLayer& layer, const Counts& counts) {
    OpenShape(name, counts);
    BeginArray(counts.vertex, "POSITION");
    lists_.WriteVertexList(layer.meshes, [&](const ListedVertex& vertex) { WriteTriple(out_, coord_, vertex.point); });
    BeginArray(counts.normal, "NORMAL");
    layer.ForEachPadded(&OutputRecord::normals, {},
                        [&](const Vec3f& normal) { WriteTriple(out_, normal_, lists_.OutputDirection(normal)); });
    if (counts.color > 0) {
        BeginArray(counts.color, "COLOR");
        // The material's diffuse colour, fully opaque, stands in for meshes that have no colours
        // of their own.
        const auto [r, g, b] = layer.layer.material.diffuseColor;
        layer.ForEachPadded(&OutputRecord::colors, {r, g, b, 1}, [&](const Rgba& color) { WriteColor(color); });
    }
    if (counts.uv > 0) {
        BeginUvArray(counts.uv);
        layer.ForEachPadded(&OutputRecord::uvs, {}, [&](const tag_WELD_UV& entry) { WriteUv(entry.uv); });
    }
    out_.CloseBlock("}}");
}

LargeVector<MeshWriter::Polygon> MeshWriter::CollectPolygons(const OutputLayer& layer, const Counts& counts,
                                                             bool combined) const {
    LargeVector<Polygon> polygons;
    polygons.reserve(lists_.PolygonCount(layer));
    lists_.WriteFaceList(layer, {}, [&](const ListedFace& face) {
        // In a combined mesh the layer is that of the face itself. WriteMesh cuts the lists by it,
        // and OpenFaceList takes the material's name from it.
        Polygon polygon{{}, face.polygon.size(), combined ? face.polygon.face().faceLayer.get() : &layer.layer};
        std::ranges::transform(face.corners, polygon.corners.begin(), [&](ListIndices corner) {
            // A mesh without UVs points its corners at the last entry, the filler that stands in
            // for missing values: with 11 entries that is index 10. A count of 0 gives -1, but
            // FinishFaceList then writes no such list. Colours work the same way.
            if (face.mesh.uvs.empty()) corner.uv = counts.uv - 1;
            if (face.mesh.colors.empty()) corner.color = counts.color - 1;
            return corner;
        });
        polygons.push_back(polygon);
    });
    return polygons;
}

void MeshWriter::OpenFaceList(std::string_view kind, std::size_t count, const Counts& counts,
                              const tag_LAYER_DATA& layer) {
    out_.EndLine();
    out_.OpenBlock("{} {{", kind);
    out_.Line("{},", count);
    // With colours and UVs this gives NORMAL|COLOR|TEX_COORD_UV0.
    out_.Line(R"("NORMAL{}{}",)", counts.color > 0 ? "|COLOR" : "", counts.uv > 0 ? "|TEX_COORD_UV0" : "");
    out_.Line(R"("MAT_{}",)", layer.exportName);
}

// Writes no corner counts, unlike WritePolygonList, since it is used when no polygon of the mesh
// has more than three corners.
void MeshWriter::WriteTriangleList(std::span<const Polygon> polygons, const Counts& counts) {
    OpenFaceList("SI_TriangleList", polygons.size(), counts, *polygons.front().layer);
    FinishFaceList(polygons, counts);
}

void MeshWriter::WritePolygonList(std::span<const Polygon> polygons, const Counts& counts) {
    OpenFaceList("SI_PolygonList", polygons.size(), counts, *polygons.front().layer);
    // A triangle and a quad give the total 7, then the sizes 3 and 4, then the indices. The sum
    // has 64 bits so that a large mesh does not overflow it.
    std::int64_t cornerCount = 0;
    for (const Polygon& polygon : polygons) cornerCount += polygon.size;
    out_.PutLine(cornerCount, ',');
    for (const Polygon& polygon : polygons) out_.PutLine(polygon.size, ',');
    out_.EndLine();
    FinishFaceList(polygons, counts);
}

void MeshWriter::FinishFaceList(std::span<const Polygon> polygons, const Counts& counts) {
    WriteIndices(polygons, &ListIndices::vertex);
    for (const auto index : {&ListIndices::normal, &ListIndices::color, &ListIndices::uv}) {
        // Colours or UVs without an array are missing from the heading too, so their indices must
        // not appear.
        if (counts.*index == 0) continue;
        out_.EndLine();
        WriteIndices(polygons, index);
    }
    out_.CloseBlock("}}");
}

void MeshWriter::WriteIndices(std::span<const Polygon> polygons, int ListIndices::* index) {
    for (const Polygon& polygon : polygons) {
        out_.Indent(out_.level);
        for (int k = 0; k < polygon.size; ++k) out_.Put(polygon.corners[k].*index, ',');
        out_.EndLine();
    }
}

void MeshWriter::WriteGridFaceList(const LandscapeOutput& grid, const Counts& counts) {
    // Serves vertices and UVs alike: the grid has one UV per vertex, written in the same order, so
    // the numbers are the same.
    const auto writeCorners = [&] {
        out_.EndLine();
        grid.WriteLandscapeFaces([&](const GridCell& cell) {
            out_.PutLine(cell.se.number, ',', cell.ne.number, ',', cell.nw.number, ',', cell.sw.number, ',');
        });
    };
    OpenFaceList("SI_PolygonList", grid.cellCount(), counts, grid.layer());
    // Multiplies in 64 bits, since four times the number of cells may not fit an int.
    out_.PutLine(std::int64_t{kCellCorners} * grid.cellCount(), ',');
    for (int cell = 0; cell < grid.cellCount(); ++cell) out_.PutLine(kCellCorners, ',');
    writeCorners();
    out_.EndLine();
    // These are the normals' indices. The four corners of a cell share its one normal, so cell 5
    // writes 5 four times.
    for (int cell = 0; cell < grid.cellCount(); ++cell) out_.PutLine(cell, ',', cell, ',', cell, ',', cell, ',');
    if (counts.uv > 0) writeCorners();
    out_.CloseBlock("}}");
}

}  // namespace tsrn::xsi
