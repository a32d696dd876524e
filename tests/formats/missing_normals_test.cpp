/*
 * Reads one small mesh from four formats and counts where the normals of its corners come from.
 * The mesh has two triangles that share an edge; the file gives a normal to the first and none to
 * the second. A reader must keep the given one and work out the other from the triangle, without
 * letting either spread to its neighbour.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using MissingNormals = LibraryTest;

/// In each file, one of a mesh's two faces has the normal (0.6, 0, 0.8), and the other has none.
TEST_F(MissingNormals, AFaceWithoutAnyGetsItsOwn) {
    const std::tuple<int, const char*, std::string> files[] = {
        {TSRN_READ_WAVEFRONT, "a.obj", ReadFile(SourcePath("fuzz/corpus/obj/some_normals.obj"))},
        {TSRN_READ_VRML, "a.wrl", R"(#VRML V2.0 utf8
            Shape { geometry IndexedFaceSet { coord Coordinate { point [0 0 0, 1 0 0, 0 1 0, 0 0 1] }
            normal Normal { vector [.6 0 .8] } coordIndex [0 1 2 -1 0 3 1 -1] normalIndex [0 0 0 -1] } })"},
        {TSRN_READ_XGL, "a.xgl", R"(<WORLD><OBJECT><MESH>
            <P ID="0">0,0,0</P><P ID="1">1,0,0</P><P ID="2">0,1,0</P><P ID="3">0,0,1</P><N ID="0">.6,0,.8</N>
            <F><FV1><PREF>0</PREF><NREF>0</NREF></FV1><FV2><PREF>1</PREF><NREF>0</NREF></FV2>
            <FV3><PREF>2</PREF><NREF>0</NREF></FV3></F>
            <F><FV1><PREF>0</PREF></FV1><FV2><PREF>3</PREF></FV2><FV3><PREF>1</PREF></FV3></F></MESH></OBJECT></WORLD>)"},
        {TSRN_READ_COLLADA, "a.dae", R"(<COLLADA version="1.4.1"><library_geometries><geometry><mesh>
            <source id="p"><float_array>0 0 0 1 0 0 0 1 0 0 0 1</float_array>
            <technique_common><accessor count="4" stride="3"/></technique_common></source>
            <source id="n"><float_array>.6 0 .8</float_array>
            <technique_common><accessor count="1" stride="3"/></technique_common></source>
            <vertices id="v"><input semantic="POSITION" source="#p"/></vertices>
            <triangles count="1"><input semantic="VERTEX" source="#v" offset="0"/>
            <input semantic="NORMAL" source="#n" offset="1"/><p>0 0 1 0 2 0</p></triangles>
            <triangles count="1"><input semantic="VERTEX" source="#v" offset="0"/><p>0 3 1</p></triangles>
            </mesh></geometry></library_geometries></COLLADA>)"},
    };
    // Each file is read in turn, and the snapshot is expected to hold that file's two triangles
    // alone.
    for (const auto& [format, name, text] : files) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(Tsrn_Read(format, WriteFile(name, text).c_str(), 1));
        int given = 0, own = 0;
        for (const Triangle& triangle : Snapshot().triangles) {
            // The facing of this triangle alone, which its own normal is compared with.
            const Point facing = Geometry{{triangle}, {}, {}}.facing();
            for (const Corner& corner : triangle) {
                const auto [x, y, z] = corner.normal;
                // The sign is ignored. The second triangle lies in the plane y = 0, so the x of
                // its own normal is 0 and it can't be counted here.
                given += std::abs(std::abs(x) - 0.6) < kTolerance;
                // The triangle has two sides of 1 at a right angle, hence an area of 0.5, and the
                // facing is that long. A normal of length 1 must be halved to match. For the first
                // triangle half the given normal is (0.3, 0, 0.4), far from its facing (0, 0,
                // 0.5), so no corner is counted twice.
                own += static_cast<bool>(Near(Point{x / 2, y / 2, z / 2}, facing));
            }
        }
        EXPECT_EQ(given, 3);
        EXPECT_EQ(own, 3);
    }
}

}  // namespace
}  // namespace tsrn::test
