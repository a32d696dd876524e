/*
 * Checks the numbering that mesh writers use when records of several layers are flattened into
 * shared vertex, face and line lists. Small square records are added to the model, a MeshLists is
 * built over them, and the emitted indices are compared as text. Further tests cover welding by
 * position and uv, merging layers into combined records, and turning a record onto the Z axis and
 * back. Records and options live in the shared state and must be set before the lists are built
 * from them.
 */
#include "io/mesh/mesh_lists.h"

#include "core/state.h"
#include "io/mesh/combined_records.h"
#include "processing/record_orientation.h"
#include "support/library_test.h"

namespace tsrn {
namespace {

using testing::ElementsAre;

class MeshListsTest : public test::LibraryTest {
protected:
    // Adds a unit square whose kind decides what connects its corners: one edge for an outline,
    // two triangles for a mesh, and nothing for a cloud. Records with the same layer name share
    // one layer.
    tag_DXF_DATA& AddRecord(std::string_view layerName, RecordKind kind) {
        tag_LAYER_DATA& layer = state.AddLayer(layerName, LayerReuse::ReuseExisting);
        layer.output = true;
        tag_DXF_DATA& record = records.PushBack();
        record.SetLayer(&layer);
        // The record is already in the list here, so the first one lies at height 1. The height
        // later tells which record a vertex came from.
        const double z = records.size();
        for (const Vec3& corner : {Vec3{0, 0, z}, Vec3{0, 1, z}, Vec3{1, 1, z}, Vec3{1, 0, z}})
            record.AddVertex(corner);
        if (kind == RecordKind::Outline) record.AddEdge(0, 3);
        if (kind == RecordKind::Mesh) {
            record.AddTriangle(0, 1, 2);
            record.AddTriangle(2, 3, 0);
        }
        return record;
    }

    // Marks the two triangles as halves of one quad. Partners are counted from 1, so face 0 names
    // 2 and face 1 names 1; both sides must agree.
    tag_DXF_DATA& AddQuad(std::string_view layerName) {
        tag_DXF_DATA& mesh = AddRecord(layerName, RecordKind::Mesh);
        mesh.faces[0].quadHead = QuadHead::First;
        mesh.faces[0].partner = 2;
        mesh.faces[1].quadHead = QuadHead::Second;
        mesh.faces[1].partner = 1;
        mesh.quadCount = 1;
        return mesh;
    }

    /// The vertex numbers of all faces, then of all lines.
    static std::vector<std::string> Indices(const MeshLists& lists) {
        std::vector<std::string> items;
        // The face pass returns where its numbering ended, and the lines continue from there.
        // Without that base, the line indices would point at mesh vertices.
        const ListIndices base = lists.WriteLayerFaceLists({}, [&](const ListedFace& face) {
            std::string& text = items.emplace_back();
            for (const ListIndices& corner : face.corners) text += fmt::format("{} ", corner.vertex);
        });
        lists.WriteLayerLineLists(
            base.vertex, [&](const ListedLine& line) { items.push_back(fmt::format("{}-{}", line.from, line.to)); });
        return items;
    }

    TTsrnBase& state = *g_TsrnBase;
    // Must stay below state, because members are initialized in the order of their declaration and
    // this one reads state.
    RecordList& records = state.model().dxfDataList;
};

TEST_F(MeshListsTest, NumbersMeshesOfAllLayersBeforeOutlines) {
    AddRecord("a", RecordKind::Outline);
    AddQuad("b");
    AddRecord("hidden", RecordKind::Mesh).layer()->output = false;
    AddRecord("a", RecordKind::Mesh);

    // Meshes go first, layer by layer: "a" gets 0 to 3 and "b" gets 4 to 7. The outline, though
    // added first, starts at 8, so its edge 0-3 becomes 8-11. The hidden record uses up no
    // numbers.
    const MeshLists lists(state, records, {.corners = CornerOrder::Reversed, .quads = QuadMode::Quads});
    EXPECT_THAT(Indices(lists), ElementsAre("2 1 0 ", "0 3 2 ", "6 5 4 7 ", "8-11"));
    std::vector<double> heights;
    lists.WriteLayerVertexLists([&](const ListedVertex& vertex) {
        // Numbers restart at 0 for each record here, so this picks the first corner of each one.
        // Heights 4, 2, 1 are the mesh of "a", the mesh of "b" and the outline.
        if (vertex.number == 0) heights.push_back(vertex.point.z);
    });
    EXPECT_THAT(heights, ElementsAre(4, 2, 1));

    // The options outrank the mode asked for: the quad falls apart into two triangles and the line
    // disappears.
    state.options.writeQuads = state.options.writeLineRecords = false;
    EXPECT_THAT(Indices(MeshLists(state, records, {.quads = QuadMode::Quads})),
                ElementsAre("0 1 2 ", "2 3 0 ", "4 5 6 ", "6 7 4 "));
}

TEST_F(MeshListsTest, WeldedEntriesStandInForVertices) {
    tag_DXF_DATA& seamed = AddRecord("a", RecordKind::Mesh);
    seamed.faces[1].hasUV = true;
    // Corner 2 of the second face is vertex 0, which the first face uses without this uv. The
    // vertex therefore needs two entries, while the other three keep one.
    seamed.faces[1].uv[2] = {1, 0};
    AddRecord("a", RecordKind::Mesh);

    MeshLists lists(state, records, {.uvKey = UvKey::PositionAndUv});
    // Welding has to come before the counts and indices are asked for. The seamed record then has
    // 5 entries and the other 4, so 9 in total, and the second record starts at 5.
    lists.WeldVerticesUv();
    EXPECT_EQ(lists.VertexCount(lists.layers()[0].meshes), 9);
    EXPECT_THAT(Indices(lists), ElementsAre("0 2 4 ", "4 3 1 ", "5 6 7 ", "7 8 5 "));
}

TEST_F(MeshListsTest, CombinesLayersAndKeepsWhatEachHad) {
    AddRecord("plain", RecordKind::Mesh);
    // With a single layer, the result is an empty list.
    EXPECT_TRUE(BuildCombinedWriteRecords(state, records).empty());

    tag_DXF_DATA& smooth = AddQuad("smooth");
    smooth.normalsMode = 1;
    smooth.layer()->hasUV = true;
    AddRecord("smooth", RecordKind::Outline);
    AddRecord("smooth", RecordKind::Cloud);
    state.options.writeVertexNormals = true;

    RecordList combined = BuildCombinedWriteRecords(state, records);
    ASSERT_EQ(combined.size(), 3);
    const tag_DXF_DATA& mesh = *combined.first();
    // The combined mesh carries normals because one of its sources had them. The plain faces get a
    // flat normal, which points to +Z although the corners run clockwise seen from there.
    EXPECT_NE(mesh.normalsMode, 0);
    EXPECT_EQ(mesh.faces[0].normal[0], (Vec3f{0, 0, 1}));
    // Parts number the source layers, with "plain" as 0 and "smooth" as 1. Edges keep the part
    // themselves; a cloud has neither faces nor edges, so its vertices hold it in their mark.
    EXPECT_EQ(mesh.next()->edges[0].part, 1);
    EXPECT_EQ(combined.last()->vertices[0].mark, 1u);

    std::vector<std::array<int, 3>> polygons;
    MeshLists(state, combined, {.quads = QuadMode::Quads}).WriteLayerFaceLists({}, [&](const ListedFace& face) {
        // The face still refers to the layer it came from, so the textured state can differ within
        // one merged record.
        const int textured = face.polygon.face().faceLayer->hasUV;
        polygons.push_back({face.polygon.size(), face.polygon.face().part, textured});
    });
    EXPECT_THAT(polygons, ElementsAre(ElementsAre(3, 0, 0), ElementsAre(3, 0, 0), ElementsAre(4, 1, 1)));
}

// The directions include both signs of Z and axis-parallel ones, where an angle taken from two
// zero components would be undefined.
TEST(RecordOrientation, TurnsAnyDirectionOntoZAndBack) {
    const Vec3 center{1, 2, 3};
    for (const Vec3& direction : {Vec3{0, 1, 0}, Vec3{1, 0, 0}, Vec3{0, 0, -1}, Vec3{0, 3, -4}, Vec3{-3, 0, -4},
                                  Vec3{1, 2, 2}, Vec3{-1, 2, -2}, Vec3{2, -1, -2}}) {
        Geometry record;
        record.AddVertex(center + direction);
        const Vec3 angles = OrientRecordToDirection(record, center, direction);
        // The vertex must land straight above the center at its old distance: {0, 3, -4} has
        // length 5 and ends at {1, 2, 8}.
        EXPECT_NEAR(VectorLength(record.vertices[0].position - center - Vec3{0, 0, VectorLength(direction)}), 0, 1e-9);
        // The negated angles alone must undo the turn, so a caller needs to keep just the center
        // and the angles.
        RotateRecordAboutPoint(record, center, -angles);
        EXPECT_NEAR(VectorLength(record.vertices[0].position - center - direction), 0, 1e-9);
    }
}

}  // namespace
}  // namespace tsrn
