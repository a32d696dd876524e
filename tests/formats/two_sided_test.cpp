/*
 * Reads or builds models, writes them out again and searches the written text for the words that
 * say whether a face is seen from behind. ExpectTwoSided does this through a VRML2 scene, while
 * some tests also look at other formats or at the material flag that IsDoubleSided reads. The
 * library holds one current model, so the latest read, clear, build or merge decides what the next
 * write or query sees.
 */
#include <functional>

#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

class TwoSided : public LibraryTest {
protected:
    TwoSided() { Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0); }

    void ReadSample(int format, std::string_view name) {
        // ASSERT_TRUE leaves only this helper, so the calling test goes on with its next line
        // after a failed read.
        ASSERT_TRUE(Tsrn_Read(format, SourcePath(fmt::format("fuzz/corpus/{}", name)).c_str(), 1)) << name;
    }

    static bool IsDoubleSided(const char* layer) {
        // A call that fails gives the same answer as a flag of 0, which is false.
        int value = -1;
        return Tsrn_GetMaterial_I1(layer, TSRN_MATERIAL_DOUBLE_SIDED, &value) && value == 1;
    }

    /// A browser shows only the front of a face that is solid.
    void ExpectTwoSided(bool twoSided, std::string_view name) {
        Tsrn_Write(TSRN_WRITE_VRML2, Path("out.wrl").c_str(), 1);
        const std::string scene = ReadFile("out.wrl");
        // Both checks are needed: the first fails on a scene that names no side, the second on one
        // in which the shapes disagree.
        EXPECT_THAT(scene, testing::HasSubstr(twoSided ? "solid FALSE" : "solid TRUE")) << name;
        EXPECT_THAT(scene, testing::Not(testing::HasSubstr(twoSided ? "solid TRUE" : "solid FALSE"))) << name;
    }
};

TEST_F(TwoSided, FacesWithoutAFrontAreWrittenToBeSeenFromBothSides) {
    // The last member says whether the scene must be two-sided. The OBJ row is the
    // counter-example, and as it comes last it also shows that a read leaves no two-sided faces of
    // the earlier samples behind.
    const std::tuple<int, const char*, bool> files[] = {
        {TSRN_READ_DXF, "dxf/entities.dxf", true},
        {TSRN_READ_IMAGINE, "imagine/objects.iob", true},
        {TSRN_READ_SCULPT, "sculpt/tetrahedron.scene", true},
        {TSRN_READ_NASTRAN, "nastran/commas.bdf", true},
        {TSRN_READ_TECPLOT, "tecplot/zones.dat", true},
        {TSRN_READ_WAVEFRONT, "obj/some_normals.obj", false},
    };
    for (const auto& [format, name, twoSided] : files) {
        ReadSample(format, name);
        ExpectTwoSided(twoSided, name);
    }
}

TEST_F(TwoSided, OtherProgramsAndTheViewGoByTheHostsOptions) {
    ReadSample(TSRN_READ_DXF, "dxf/entities.dxf");
    char layer[TSRN_LAYER_NAME_SIZE];
    Tsrn_GetNextLayer(0, layer);
    // The same sample is written as solid FALSE in the test above, so the missing front is not
    // held in this material flag.
    EXPECT_FALSE(IsDoubleSided(layer));
    for (const int option : {0, 1}) {
        // Nothing but this option changes between the two writes: 0 gives Yes and 1 gives No for
        // the same faces.
        Tsrn_WriteFlag(TSRN_OPTION_DOUBLE_SIDED_FACES, option);
        Tsrn_Write(TSRN_WRITE_STK, Path("a.mdl").c_str(), 1);
        EXPECT_THAT(ReadFile("a.mdl"), testing::HasSubstr(option ? "BackfaceCullable No" : "BackfaceCullable Yes"));
    }
}

TEST_F(TwoSided, FacesWithoutAFrontStaySoWhereverTheyGo) {
    // One 3DFACE, the unit square, which is held as two triangles. That is why the divided case
    // moves faces 0 and 1.
    const std::string sheet = WriteFile("sheet.dxf",
                                        "0\nSECTION\n2\nENTITIES\n0\n3DFACE\n8\nSheet\n10\n0\n20\n0\n11\n1\n"
                                        "21\n0\n12\n1\n22\n1\n13\n0\n23\n1\n0\nENDSEC\n0\nEOF\n");
    const std::string box = SourcePath("fuzz/corpus/obj/some_normals.obj");
    const std::pair<const char*, std::function<void()>> uses[] = {
        {"renamed", [] { Tsrn_ChangeLayerName("Sheet", "Roof"); }},
        {"divided",
         [] {
             const TsrnLayer part = Tsrn_CreateLayer("Part");
             Tsrn_SetFaceLayerPointer(0, "Sheet", part);
             Tsrn_SetFaceLayerPointer(1, "Sheet", part);
             Tsrn_DivideFaceLayerPointers("Sheet");
         }},
        {"merged",
         [&] {
             // The call takes writable char pointers, so the paths are copied into strings that
             // outlive it.
             std::string names[] = {box, sheet};
             char* paths[] = {names[0].data(), names[1].data()};
             ASSERT_TRUE(Tsrn_Multi_Read(TSRN_READ_DXF, 2, TSRN_PATH_SIZE, paths, 1));
             Tsrn_MergeObjects(TSRN_MERGE_ALL);
         }},
    };
    for (const auto& [name, use] : uses) {
        // Each use needs a fresh sheet, since the one before has renamed, divided or merged the
        // layers.
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_DXF, sheet.c_str(), 1));
        use();
        ExpectTwoSided(true, name);
        Tsrn_Write(TSRN_WRITE_X3D, Path("a.x3d").c_str(), 1);
        EXPECT_THAT(ReadFile("a.x3d"), testing::HasSubstr("solid='false'")) << name;
        Tsrn_Write(TSRN_WRITE_XAML, Path("a.xaml").c_str(), 1);
        EXPECT_THAT(ReadFile("a.xaml"), testing::HasSubstr("BackMaterial")) << name;
    }
    // A cube built after the clear must not inherit the two sides of the sheet.
    Tsrn_Clear();
    BuildCube();
    ExpectTwoSided(false, "new model");
}

/// The clean-up leaves one of two faces that lie on each other.
TEST_F(TwoSided, SheetsOfWhichBothSidesWereModelledAreSeenFromBoth) {
    const std::string points = "v 0 0 0\nv 2 0 0\nv 3 1 0\nv 3 2 0\nv 1 3 0\nv 0 2 0\n";
    // The area counts each place once: the triangle pair has 1, not 2, so one face of the pair is
    // gone. The quad cut otherwise starts its reversed outline at another corner, which must not
    // matter. With one of two leaves, face 4 5 6 has no partner, and that is enough to keep the
    // layer one-sided. The repeat runs the same way round as the first hexagon, so it adds no
    // back.
    const std::tuple<const char*, const char*, double, bool> models[] = {
        {"triangle", "f 1 2 3\nf 3 2 1\n", 1, true},
        {"quad", "f 1 2 4 6\nf 6 4 2 1\n", 5, true},
        {"quad cut otherwise", "f 1 2 4 6\nf 4 2 1 6\n", 5, true},
        {"hexagon", "f 1 2 3 4 5 6\nf 5 4 3 2 1 6\n", 7, true},
        {"two leaves", "f 1 2 3\nf 3 2 1\nf 4 5 6\nf 6 5 4\n", 2.5, true},
        {"one of two leaves", "f 1 2 3\nf 3 2 1\nf 4 5 6\n", 2.5, false},
        {"repeat", "f 1 2 3 4 5 6\nf 3 4 5 6 1 2\n", 7, false},
    };
    for (const auto& [name, faces, area, twoSided] : models) {
        ASSERT_TRUE(Tsrn_Read(TSRN_READ_WAVEFRONT, WriteFile("a.obj", points + faces).c_str(), 1)) << name;
        EXPECT_DOUBLE_EQ(Snapshot().area(), area) << name;
        ExpectTwoSided(twoSided, name);
    }

    std::string script = "ModelBegin\nClumpBegin\n" + points;
    // Vertex holds no lower-case v, so searching again from the same place moves on to the next
    // line and the loop ends.
    for (std::size_t at = 0; (at = script.find("v ", at)) != std::string::npos;) script.replace(at, 1, "Vertex");
    script += "Polygon 6 1 2 3 4 5 6\nPolygon 6 5 4 3 2 1 6\nClumpEnd\nModelEnd\n";
    ASSERT_TRUE(Tsrn_Read(TSRN_READ_RENDERWARE, WriteFile("a.rwx", script).c_str(), 1));
    // A hexagon is cut into 6 - 2 = 4 triangles, so one of the two polygons is left.
    EXPECT_THAT(Snapshot().triangles, testing::SizeIs(4));
    ExpectTwoSided(true, "RenderWare");
}

TEST_F(TwoSided, SidesThatTheHostBringsTogetherStaySeen) {
    Mesh front = GridMesh(1, 1), back = front;
    // Swapping two corners turns a face round without moving it.
    for (auto& face : back.faces) std::swap(face[0], face[1]);
    AddMesh("Leaf", front);
    AddMesh("LeafBack", back);
    Tsrn_TransferDone();
    // As long as its back lies in another layer, Leaf stays one-sided.
    EXPECT_FALSE(IsDoubleSided("Leaf"));
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Tsrn_FaceCount("Leaf"), 2);
    // Here the material flag itself is set, unlike for a sheet that was read from DXF.
    EXPECT_TRUE(IsDoubleSided("Leaf"));
    // The host has the last word: a further Tsrn_TransferDone must not set the flag again.
    Tsrn_SetMaterial_I1("Leaf", TSRN_MATERIAL_DOUBLE_SIDED, 0);
    Tsrn_TransferDone();
    EXPECT_FALSE(IsDoubleSided("Leaf"));
}

TEST_F(TwoSided, LayersStayAsTheyAreInFormatsThatTellTheSides) {
    const std::tuple<int, int, const char*> formats[] = {
        {TSRN_WRITE_LIGHTWAVE1, TSRN_READ_LIGHTWAVE, "a.lwo"},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "b.lwo"},
        {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "c.3ds"},
        {TSRN_WRITE_VRML2, TSRN_READ_VRML, "d.wrl"},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "e.lp"},
        {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "f.rwx"},
        {TSRN_WRITE_XGL, TSRN_READ_XGL, "g.xgl"},
        {TSRN_WRITE_STK, TSRN_READ_STK, "h.mdl"},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "i.lxo"},
        {TSRN_WRITE_KMZ, TSRN_READ_KMZ, "j.kmz"},
    };
    for (const auto& [writeFormat, readFormat, name] : formats) {
        // The false round keeps a reader that marks every layer as double-sided from passing.
        for (const bool twoSided : {true, false}) {
            Tsrn_Clear();
            BuildCube();
            Tsrn_SetMaterial_I1("Cube", TSRN_MATERIAL_DOUBLE_SIDED, twoSided);
            Tsrn_Write(writeFormat, Path(name).c_str(), 1);
            ASSERT_TRUE(Tsrn_Read(readFormat, Path(name).c_str(), 1)) << name;
            // This writes out.wrl from the model just read, so the flag has gone through the
            // format and back.
            ExpectTwoSided(twoSided, name);
        }
    }
}

}  // namespace
}  // namespace tsrn::test
