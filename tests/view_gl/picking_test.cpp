/*
 * Checks that a pixel of the GL view leads back to the right layer, point and face. The tests
 * project a known model point to a pixel, pick there and compare the answer with the point they
 * began with.
 */
#include "gl_view_test.h"
#include "view_gl/gl_projection.h"

namespace tsrn::test {
namespace {

using GlPicking = GlViewTest;

// Asks for the projection on each call, since every camera change makes an earlier one stale. The
// point must be one that can be projected.
PixelPoint PixelOf(const Vec3& point) {
    const GlProjection view = g_TsrnBase->OpenGlProjection();
    return view.PixelAt(view.Project(point).value());
}

TEST_F(GlPicking, FindsTheNearestLayerAndThePointOnIt) {
    AddWall("Far", {1, 1, 1}, 1);
    AddWall("Near", {1, 1, 1}, 0, 0.25);
    Tsrn_TransferDone();
    // One step of red away from black: even so, a pick on the bare background must find nothing.
    Tsrn_SetColorMap(kColorBackground, Color{1 / 255.0F, 0, 0}.data());
    for (const int viewType : {0, 1}) {
        Tsrn_ViewType(viewType);
        for (const auto& [name, point] : {std::pair("Near", Vec3{0.1, 0, -0.1}), {"Far", {-0.7, 1, 0.6}}}) {
            const LayerPick pick = state().PickLayer(PixelOf(point)).value();
            EXPECT_EQ(pick.layer->name(), name);
            EXPECT_LT(VectorLength(pick.point - point), 0.03);
            // This point may lie at another depth, but on the same line of sight, so it must fall
            // on the same pixel.
            EXPECT_EQ(PixelOf(pick.halfDepthPoint), PixelOf(point));
        }
        EXPECT_FALSE(state().PickLayer({1, 1}));
        EXPECT_FALSE(state().PickOverlay(PickKind::Billboard, {60, 60}));
    }

    const std::vector<int> faces = state().RenderLayerIdImage(*state().model().layers.Find("Far"), {20, 20, 100, 100});
    // The rectangle runs from 20 up to but not including 100, so a row has 80 entries: pixel (60,
    // 60) is entry 40 * 80 + 40 = 3240.
    const auto faceAt = [&](PixelPoint pixel) { return faces.at((pixel.y - 20) * 80 + pixel.x - 20); };
    EXPECT_EQ(faceAt(PixelOf({-0.7, 1, 0.6})), 0);
    EXPECT_EQ(faceAt(PixelOf({0.7, 1, -0.6})), 1);
    // Near covers Far in the middle, and -1 stands for no visible face.
    EXPECT_EQ(faceAt({60, 60}), -1);
}

TEST_F(GlPicking, FindsTheLastFaceOfALargeLayerAlsoAmongQuads) {
    // 300 * 200 cells of two triangles make 120,000 faces, so the last index does not fit into 16
    // bits.
    AddMesh("Grid", GridMesh(300, 200));
    Tsrn_TransferDone();
    tag_LAYER_DATA& layer = *state().model().layers.first();
    Tsrn_ViewTop();
    for (const bool quads : {false, true}) {
        if (quads) Tsrn_MakeQuads();
        // Fetched inside the loop, after the conversion to quads, so that nothing from the earlier
        // mesh is used.
        const tag_DXF_DATA& mesh = *layer.firstRecord();
        ASSERT_EQ(mesh.faceCount(), 120'000);
        const tag_CONNECT& last = mesh.faces[119'999];
        const Vec3 middle =
            (mesh.CornerPosition(last, 0) + mesh.CornerPosition(last, 1) + mesh.CornerPosition(last, 2)) / 3;
        Tsrn_SetCameraViewPoint(middle.x, middle.y, middle.z);
        Tsrn_SetCameraDistance(10);
        EXPECT_TRUE(state().PickLayer(PixelOf(middle)));
        EXPECT_EQ(state().PickFace(layer, PixelOf(middle)).value().face, 119'999);
        int where = 0;
        Vec3 found;
        // All three coordinates are written through the address of x, so Vec3 must hold them in a
        // row.
        ASSERT_EQ(Tsrn_Get_Mesh_Location_At_Point(PixelOf(middle).x, PixelOf(middle).y, &where, &found.x), 1);
        EXPECT_EQ(where, TSRN_LOCATION_ON_MESH);
        EXPECT_LT(VectorLength(found - middle), 0.1);
    }
}

}  // namespace
}  // namespace tsrn::test
