/*
 * Checks that smooth and hard edges survive reading, writing, dividing and merging, whether a
 * format stores normals or just a crease angle. Most tests read a small Wavefront or VRML text,
 * let the library write it in some format with Written, and then look at the text, at the layer's
 * smoothing flag through IsSmooth, or at the normals of a Snapshot after reading the file back.
 * Reading replaces the model, so loops that read back a file load their source again on each pass.
 * Options set with Tsrn_WriteFlag stay in force for the rest of the test.
 */
#include <cstdlib>
#include <numbers>

#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

/// Files of three strips, each bent down from the last: by 20 degrees and then by 45.
class Smoothing : public LibraryTest {
protected:
    // Normal 2 leans 10 degrees and serves both strips along points 3 and 4, which makes that edge
    // smooth. Along points 5 and 6 the strips use normals 3 and 4, at 20 and 65 degrees, so that
    // edge is hard.
    static constexpr const char* kSmoothFirstEdge =
        "f 1//1 2//1 4//2 3//2\nf 3//2 4//2 6//3 5//3\nf 5//4 6//4 8//4 7//4\n";
    // Each strip keeps the normal of its own plane at all four corners, so neighbours agree on no
    // edge.
    static constexpr const char* kHardEdges = "f 1//1 2//1 4//1 3//1\nf 3//3 4//3 6//3 5//3\nf 5//4 6//4 8//4 7//4\n";

    void Read(const std::string& faces) const {
        const std::string points =
            "v 0 0 0\nv 0 0 1\nv 1 0 0\nv 1 0 1\n"
            "v 1.93969 -.34202 0\nv 1.93969 -.34202 1\nv 2.36231 -1.24833 0\nv 2.36231 -1.24833 1\n"
            "vn 0 1 0\nvn .17365 .98481 0\nvn .34202 .93969 0\nvn .90631 .42262 0\n";
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("a.obj", points + faces).c_str(), 1));
    }

    std::string Written(int format, const char* name) const {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }

    static bool IsSmooth(const char* layer) {
        // Starts at a value that is neither on nor off, so a flag that was not filled in does not
        // count as smooth.
        int smoothing = -1;
        Tsrn_GetMaterial_I1(layer, TSRN_MATERIAL_SMOOTHING, &smoothing);
        return smoothing == 1;
    }

    static constexpr const char* kBallInBox =
        "#VRML V2.0 utf8\nShape { geometry Box { size 4 4 4 } }\nShape { geometry Sphere {} }\n";

    static void ExpectRoundBallInFlatBox() {
        for (const Triangle& triangle : Snapshot().triangles) {
            // facing() is as long as the triangle's area. Each side of the box is 4 by 4 and split
            // in two, so dividing by 8 gives a unit normal.
            const auto [x, y, z] = Geometry{{triangle}}.facing();
            for (const auto& [position, uv, normal, color] : triangle) {
                // The corners of the box lie 2 * sqrt(3), about 3.46, from the origin and the
                // points of the ball 1, so a distance of 2 tells them apart. On a unit ball the
                // position is itself the normal.
                const bool isOnBox = std::hypot(position[0], position[1], position[2]) > 2;
                EXPECT_TRUE(Near(Point{normal[0], normal[1], normal[2]},
                                 isOnBox ? Point{x / 8, y / 8, z / 8} : position, 0.02));
            }
        }
    }
};

TEST_F(Smoothing, FilesWithoutNormalsTellSmoothEdgesFromHardOnes) {
    constexpr double kRadian = 180 / std::numbers::pi;
    // Each entry has the text that precedes the angle and the factor that turns the angle into
    // degrees. The SMAN label holds a zero byte, so its length of 6 has to be given or the string
    // would end after four characters.
    const std::tuple<int, const char*, std::string, double> formats[] = {
        {TSRN_WRITE_LIGHTWAVE1, "1.lwo", {"SMAN\0\4", 6}, kRadian},
        {TSRN_WRITE_LIGHTWAVE2, "2.lwo", {"SMAN\0\4", 6}, kRadian},
        {TSRN_WRITE_VRML2, "a.wrl", "creaseAngle ", kRadian},
        {TSRN_WRITE_X3D, "a.x3d", "creaseAngle='", kRadian},
        {TSRN_WRITE_VIEWPOINT, "a.mtx", "CreaseAngle=\"", 1},
    };
    for (const bool smooth : {true, false}) {
        Read(smooth ? kSmoothFirstEdge : kHardEdges);
        EXPECT_EQ(IsSmooth("Object"), smooth);
        for (const auto& [format, name, label, unit] : formats) {
            SCOPED_TRACE(name);
            const std::string file = Written(format, name);
            const std::size_t place = file.find(label);
            // A model without smooth edges may leave the angle out altogether; if one is written,
            // it must be 0.
            if (!smooth && place == std::string::npos) continue;
            ASSERT_NE(place, std::string::npos);
            const char* value = &file[place + label.size()];
            // LightWave stores the angle as a big-endian float right after the chunk's size, the
            // other formats as decimal text.
            const double angle = label.starts_with("SMAN") ? DecodeNumber<float>(AsBytes(value).data(), ByteOrder::big)
                                                           : std::strtod(value, nullptr);
            // The angle has to lie above the 20 degrees of the smooth edge and below the 45 of the
            // hard one, or a reader would treat one of them wrongly.
            EXPECT_GE(angle * unit, smooth ? 20.1 : 0);
            EXPECT_LE(angle * unit, smooth ? 44.9 : 0);
        }
        // RenderWare smooths over all faces at a vertex, so the ends of the hard edge are there twice.
        const std::string script = Written(TSRN_WRITE_RENDERWARE, "a.rwx");
        EXPECT_EQ(CountOf(script, "LightSampling Vertex"), smooth);
        // Ten are the eight points plus the two of the hard edge again. Without smoothing no point
        // needs a second copy.
        EXPECT_EQ(CountOf(script, "Vertex "), smooth ? 10 : 8);
    }
}

TEST_F(Smoothing, DividingTrianglesLeavesHardEdgesHard) {
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    // Each strip has a normal of its own, and so has a smooth edge.
    for (const auto& [faces, normals] : {std::pair(kSmoothFirstEdge, 4), {kHardEdges, 3}}) {
        Read(faces);
        // The second pass divides the triangles made by the first. A new point inside a strip must
        // not get a blend of the normals at its ends, say 5 degrees between 0 and 10, since that
        // would raise the count.
        for (int time = 0; time < 2; ++time) {
            Tsrn_DivideTriangles("Object", TSRN_DIVIDE_IN_4);
            EXPECT_EQ(CountOf(Written(TSRN_WRITE_WAVEFRONT, "b.obj"), "\nvn "), normals);
        }
    }
}

TEST_F(Smoothing, AConeIsSmoothThoughItsSidesHaveNormalsOfTheirOwnAtTheTip) {
    // Half a cone, whose sides are 41 degrees apart.
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT,
                          WriteFile("cone.obj",
                                    "v 0 1 0\nv 1 0 0\nv .70711 0 -.70711\nv 0 0 -1\nv -.70711 0 -.70711\n"
                                    "vn .70711 .70711 0\nvn .5 .70711 -.5\nvn 0 .70711 -.70711\nvn -.5 .70711 -.5\n"
                                    "f 2//1 3//2 1//2\nf 3//2 4//3 1//3\nf 4//3 5//4 1//4\n")
                              .c_str(),
                          1));
    const std::string file = Written(TSRN_WRITE_VRML2, "a.wrl");
    const std::string label = "creaseAngle ";
    // Neighbouring sides share a normal at the rim but not at the tip, and must still count as
    // smooth. The angle is in radians, and 0.75 is about 43 degrees.
    EXPECT_GT(std::strtod(&file[file.find(label) + label.size()], nullptr), 0.75);
}

TEST_F(Smoothing, ASmoothLayerWithoutNormalsIsWrittenWithThoseOfItsAngle) {
    const std::string file = WriteFile("a.wrl", kBallInBox);
    const std::tuple<int, int, const char*> formats[] = {
        {TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "b.obj"}, {TSRN_WRITE_KMZ, TSRN_READ_KMZ, "b.kmz"},
        {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "b.dae"},     {TSRN_WRITE_XGL, TSRN_READ_XGL, "b.xgl"},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "b.lxo"},           {TSRN_WRITE_VRML1, TSRN_READ_VRML, "b.wrl"}};
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    for (const bool combined : {false, true}) {
        Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, combined);
        for (const auto& [writeFormat, readFormat, name] : formats) {
            SCOPED_TRACE(name);
            // The VRML source gives no normals, so those found after the round trip were worked
            // out by the library on the way.
            ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, file.c_str(), 1));
            Written(writeFormat, name);
            ASSERT_TRUE(Tsrn_Read(readFormat, Path(name).c_str(), 1));
            ExpectRoundBallInFlatBox();
        }
    }
}

/// A wall and a roof, which lean 45 degrees from each other, and the two sides of a sheet.
TEST_F(Smoothing, FlatSurfacesStayFlat) {
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    const auto expectFlat = [&](int format, const char* name) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(Tsrn_Read(format, Path(name).c_str(), 1));
        EXPECT_TRUE(IsSmooth(Snapshot().names().at(0).c_str()));
        // Writing twice shows that the first write leaves the model's normals as they were. The
        // two normals are one for each flat surface.
        for (int time = 0; time < 2; ++time) EXPECT_EQ(CountOf(Written(TSRN_WRITE_WAVEFRONT, "b.obj"), "\nvn "), 2);
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, Path("b.obj").c_str(), 1));
        // The layer counted as smooth when it came with an angle, but once its normals are
        // explicit and flat, nothing in it is smooth.
        EXPECT_FALSE(IsSmooth(Snapshot().names().at(0).c_str()));
    };
    const std::tuple<int, int, const char*> formats[] = {{TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "a.rwx"},
                                                         {TSRN_WRITE_STK, TSRN_READ_STK, "a.mdl"},
                                                         {TSRN_WRITE_VRML2, TSRN_READ_VRML, "a.wrl"}};
    for (const auto& [writeFormat, readFormat, name] : formats) {
        Tsrn_Clear();
        AddMesh("House", {.vertices = {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, 1, 1}, {1, 0, 2}, {1, 1, 2}},
                          .faces = {{0, 1, 3}, {0, 3, 2}, {2, 3, 5}, {2, 5, 4}}});
        Tsrn_TransferDone();
        // At 25 degrees the 45 degree edge between wall and roof stays hard, so each keeps its own
        // normal.
        Tsrn_CalculateVertNormAll(25);
        Written(writeFormat, name);
        expectFlat(readFormat, name);
    }
    // A crease angle of 3 radians would round the edge, but the file gives one normal per face,
    // and those have to win.
    WriteFile("c.wrl", R"(#VRML V2.0 utf8
        Shape { geometry IndexedFaceSet { creaseAngle 3 normalPerVertex FALSE normal Normal { vector [-1 0 0, -1 1 0] }
        coord Coordinate { point [0 0 0, 0 0 1, 0 1 1, 0 1 0, 1 2 1, 1 2 0] } coordIndex [0 1 2 3 -1 3 2 4 5 -1] } })");
    expectFlat(TSRN_READ_VRML, "c.wrl");
    // The two sides use the same four points, split along different diagonals. Even with a crease
    // angle of 180 degrees, front and back must not be averaged, as their normals are opposite.
    WriteFile("sheet.wrl", R"(#VRML V2.0 utf8
        Shape { geometry IndexedFaceSet { creaseAngle 3.1416 coordIndex [0 1 2 -1 0 2 3 -1 1 0 3 -1 1 3 2 -1]
        coord Coordinate { point [0 0 0, 1 .3 0, 1 1.3 .7, 0 1 .7] } } })");
    expectFlat(TSRN_READ_VRML, "sheet.wrl");
}

TEST_F(Smoothing, FlatAndSmoothLayersOfOneMaterialMerge) {
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    for (const int mode : {TSRN_MERGE_ALL, TSRN_MERGE_SAME_MATERIAL}) {
        // Layer A is a single flat triangle and B holds the strips with the smooth edge, so the
        // merged layer, which keeps the name A, has to take its smoothing from B.
        Read(std::string("usemtl A\nf 1//1 2//1 4//1\nusemtl B\n") + kSmoothFirstEdge);
        EXPECT_FALSE(IsSmooth("A"));
        Tsrn_MergeObjects(mode);
        EXPECT_EQ(Tsrn_LayerCount(), 1);
        EXPECT_TRUE(IsSmooth("A"));
    }
}

TEST_F(Smoothing, ABallWithoutNormalsStaysRoundInAMergeWithAMeshThatHasThem) {
    // Each corner is at distance 1 from the origin and has its position as normal, as in .36 + .64
    // = 1, so the check for the ball holds for this triangle as well.
    const std::string scrap = R"(Shape { geometry IndexedFaceSet { coordIndex [0 1 2]
        coord Coordinate { point [.6 .8 0, .8 0 .6, 0 .6 .8] } normal Normal { vector [.6 .8 0, .8 0 .6, 0 .6 .8] } } })";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_VRML, WriteFile("a.wrl", kBallInBox + scrap).c_str(), 1));
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Tsrn_LayerCount(), 1);
    ExpectRoundBallInFlatBox();
}

}  // namespace
}  // namespace tsrn::test
