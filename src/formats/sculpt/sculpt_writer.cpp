/*
 * Writes a scene as one IFF form of vertices, edges and faces, taken either from the mesh layers
 * or from a landscape grid. Each of the two paths counts its items and hands three list-writing
 * callbacks to WriteScene, which checks the counts, opens the file and runs the callbacks in chunk
 * order. Edges and faces name vertices by their place in the vertex list, so the three callbacks
 * of a path must agree on one order.
 */
#include "core/state.h"
#include "formats/sculpt/sculpt_engine.h"
#include "formats/sculpt/sculpt_layout.h"
#include "io/iff_chunk.h"
#include "io/mesh/face_colors.h"
#include "io/mesh/item_counts.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"
#include "processing/writing/layer_division.h"

namespace tsrn::sculpt {
namespace {

void WriteVertex(OutputFile& out, const Vec3& point) {
    using Limits = std::numeric_limits<std::int32_t>;
    for (int axis = 0; axis < 3; ++axis) {
        // The clamp has to come before the conversion, since a double outside the 32-bit range has
        // no defined integer value. A coordinate of 3e9 is written as 2147483647.
        out.Be<std::int32_t>(std::clamp<double>(SanitizeDouble(point[axis]), Limits::min(), Limits::max()));
    }
}

void WriteFace(OutputFile& out, std::array<int, 3> corners, const Rgb8& color, const ImagineSettings& surface) {
    out.Be<std::int32_t>(corners[0], corners[1], corners[2]);
    // A set switch with code 5 gives 0x85. The code has to lie within 0 to 127 to leave the flag
    // bit alone.
    out.Be<std::uint8_t>(color.r, color.g, color.b, (surface.tdddSwitch6 ? kFaceFlag : 0) | surface.faceCode);
}

using ListWriter = std::function<void(OutputFile&)>;

void WriteScene(TTsrnBase& state, const std::string& path, const ItemCounts& counts, const ListWriter& vertices,
                const ListWriter& edges, const ListWriter& faces) {
    RefuseExcess(state, counts, kSculptLimit);
    // Checked before the file is opened, so a refused scene does not touch what is at the path.
    if (state.Failed()) return;
    const auto out = state.OpenFileForWrite(path);
    if (!out) return;
    state.ShowStatusText("Writing Sculpt File");
    {
        // The block ends the scope of the form before Close, while the file is still open for
        // whatever the scope has to finish.
        const IffChunkScope form(*out, "FORM");
        out->Put(kFormType);
        // The reader depends on this order: it checks edges against the vertices and looks up face
        // sides among the edges.
        for (const auto& [id, list] : {std::pair{"VERT", &vertices}, {"EDGE", &edges}, {"FACE", &faces}}) {
            const IffChunkScope chunk(*out, id);
            state.CheckForUserAbort();
            (*list)(*out);
        }
    }
    out->Close();
    state.ClearStatusText();
}

// Meshes and outlines are added together because both count against the same limit. The sums serve
// only that check.
ItemCounts CountItems(const MeshLists& lists) {
    ItemCounts counts;
    for (const OutputLayer& layer : lists.layers()) {
        for (const OutputRecord& mesh : layer.meshes) counts = counts + ItemCounts::Of(mesh.record);
        for (const OutputRecord& outline : layer.outlines) counts = counts + ItemCounts::Of(outline.record);
    }
    return counts;
}

void WriteLayers(TTsrnBase& state, const std::string& path) {
    const MeshLists lists(state, state.model().dxfDataList, {});
    const auto vertices = [&](OutputFile& out) {
        lists.WriteLayerVertexLists([&](const ListedVertex& vertex) { WriteVertex(out, vertex.point); });
    };
    const auto edges = [&](OutputFile& out) {
        // Edges are numbered within their own mesh, so each mesh is shifted by the vertices of all
        // meshes before it, across layers too. After a first mesh of 8 vertices, edge 0-1 of the
        // second is written as 8-9.
        int base = 0;
        lists.ForEachLayer([&](const OutputLayer& layer) {
            for (const OutputRecord& mesh : layer.meshes) {
                for (const tag_EDGE& edge : mesh.record.edges)
                    out.Be<std::int32_t>(base + edge.vertex0, base + edge.vertex1);
                base += mesh.record.vertexCount();
            }
        });
        // By now base is the vertex total of all meshes, and the line lists are numbered from
        // there.
        lists.WriteLayerLineLists(base, [&](const ListedLine& line) { out.Be<std::int32_t>(line.from, line.to); });
    };
    const auto faces = [&](OutputFile& out) {
        lists.WriteLayerFaceLists({}, [&](const ListedFace& face) {
            // The colour is chosen for each face, but the switch and the code come from the
            // material of its layer.
            WriteFace(out, {face.corners[0].vertex, face.corners[1].vertex, face.corners[2].vertex},
                      WrittenFaceColor(state, face.mesh.record, face.polygon.faceIndex()), face.layer.material.imagine);
        });
    };
    WriteScene(state, path, CountItems(lists), vertices, edges, faces);
}

void WriteLandscape(TTsrnBase& state, const std::string& path) {
    const std::optional<LandscapeOutput> grid = state.BeginLandscapeOutput();
    if (!grid) return;
    // A refusal is not tested here, because WriteScene looks for a failure before it opens the
    // file.
    RefuseLargeLandscape(state, *grid, kSculptLimit);

    const auto vertices = [&](OutputFile& out) {
        grid->WriteLandscapeVertices([&](const GridVertex& vertex) { WriteVertex(out, vertex.position); });
    };
    const auto edges = [&](OutputFile& out) {
        // The faces are halves of cells, so the diagonal they share has to be among the edges as
        // well.
        grid->WriteLandscapeEdges(Diagonals::With, [&](int from, int to) { out.Be<std::int32_t>(from, to); });
    };
    const auto faces = [&](OutputFile& out) {
        const tag_MATERIAL& material = grid->layer().material;
        const Rgb8 color = ToRgb8(material.diffuseColor);
        grid->WriteLandscapeFaces([&](const GridCell& cell) {
            // Both triangles share the side from north-west to south-east and go round the same
            // way, clockwise seen from above, so they face the same side.
            WriteFace(out, {cell.nw.number, cell.se.number, cell.sw.number}, color, material.imagine);
            WriteFace(out, {cell.nw.number, cell.ne.number, cell.se.number}, color, material.imagine);
        });
    };
    WriteScene(state, path, ItemCounts::Of(*grid), vertices, edges, faces);
}

}  // namespace
}  // namespace tsrn::sculpt

namespace tsrn {

void TRwsc::Write(const std::string& path) {
    const tag_OBJECT_DATA& model = state().model();
    if (!model.HasGeometry() || !CheckWriterLimits(state(), {.limit = kSculptLimit})) return;
    // A model with a landscape is written from its grid alone; its mesh lists are not used then.
    model.hasLandscape ? sculpt::WriteLandscape(state(), path) : sculpt::WriteLayers(state(), path);
}

}  // namespace tsrn
