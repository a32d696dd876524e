// A call changes what it is for and nothing else, and no read steers the next.
#include <cmath>
#include <set>

#include "core/state.h"
#include "io/images/bmp_writer.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

// The pieces are joined without separators and a group code follows each of them directly, so both
// arguments must end in a newline. The tables come first because a DXF file declares its layers
// before the entities that use them.
std::string Drawing(std::string_view entities, std::string_view tables = {}) {
    return fmt::format("{}0\nSECTION\n2\nENTITIES\n{}0\nENDSEC\n0\nEOF\n", tables, entities);
}

/// A triangle of area 1 at the height z.
std::string Face(std::string_view layer, int z) {
    // The fourth corner repeats the third, which is how a 3DFACE stores a triangle. The layer text
    // goes in as it is, so a caller can add further groups after the name: "Off\n62\n3" also gives
    // the face color 3.
    return fmt::format(
        "0\n3DFACE\n8\n{0}\n10\n0\n20\n0\n30\n{1}\n11\n2\n21\n0\n31\n{1}\n12\n0\n22\n1\n32\n{1}\n13\n0\n23\n1\n33\n{1}"
        "\n",
        layer, z);
}

// A negative color number in the layer table marks the layer as switched off.
constexpr std::string_view kOffTable =
    "0\nSECTION\n2\nTABLES\n0\nTABLE\n2\nLAYER\n0\nLAYER\n2\nOff\n70\n0\n62\n-1\n0\nENDTAB\n0\nENDSEC\n";

class UnaskedChangesTest : public LibraryTest {
protected:
    // Takes the paths by value because the call wants an array of writable char pointers. These
    // point into the local copies, which stay in place until the call has returned.
    static int ReadAll(std::vector<std::string> paths, double scale = 1) {
        constexpr int kLongestPath = 1000;
        std::vector<char*> names;
        for (std::string& path : paths) names.push_back(path.data());
        return Tsrn_Multi_Read(TSRN_READ_DXF, static_cast<int>(names.size()), kLongestPath, names.data(), scale);
    }

    // Writes the current model at scale 1 and returns the content of the file. A second call with
    // the same name replaces the file.
    std::string Written(int format, std::string_view name) {
        Tsrn_Write(format, Path(name).c_str(), 1);
        return ReadFile(name);
    }

    // Sets the flag of every layer, so flags that a test has set before are lost.
    static void ShowOnly(std::string_view shown) {
        for (const std::string& name : Snapshot().names()) Tsrn_SetLayerOutputFlag(name.c_str(), name == shown);
    }

    /// A quad counts as one.
    int WrittenPolygonCount() {
        // The option stays on after the count. It does not pair triangles itself: a box counts as
        // 12 until Tsrn_MakeQuads has run, and as 6 afterwards.
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_QUADS, 1);
        const std::string text = Written(TSRN_WRITE_WAVEFRONT, "polygons.obj");
        int count = 0;
        // Each match is a line that starts a face in the OBJ text. Moving one character past it
        // lets the next search find the following face.
        for (std::size_t at = 0; (at = text.find("\nf ", at)) != std::string::npos; ++at) ++count;
        return count;
    }

    /// Two by two pixels, of which one is drawn.
    std::string WritePicture() {
        TMy_Bitmap picture(2, 2, BitmapFormat::pf8bit);
        picture.colorTable()[1] = {255, 0, 0};
        picture.ScanLine(0)[0] = 1;
        return WriteFile("p.bmp", EncodeBmp(picture));
    }
};

/// All that a host can ask of a layer, but for its geometry.
auto SettingsOf(const char* name) {
    // The geometry enters only as a number of triangles, so a call that adds points or lines to
    // one of these layers still compares equal.
    const LayerSnapshot layer = SnapshotLayer(name);
    Point pivot{};
    Tsrn_GetLayerPivotPoint(name, pivot.data());
    return std::tuple(Tsrn_GetLayerOutputFlag(name), layer.parent, layer.pen, layer.diffuse, layer.transparency,
                      layer.texture, layer.hasUvs, layer.hasColors, pivot, layer.triangles.size());
}

/// The three layers that are to stay as they are, and "Work" below them with a mesh, an outline and a cloud.
void BuildFamily(const std::string& texture) {
    // The parents form a chain from "Hidden" to "Glass", with "Textured" and "Work" both below
    // "Glass". A call that deletes or renames "Work" therefore works on a layer that has siblings
    // and ancestors but no children.
    AddMesh("Hidden", BoxMesh());
    AddMesh("Glass", BoxMesh({2, 0, 0}, {3, 1, 1}));
    AddMesh("Textured", WithUvs(BoxMesh({4, 0, 0}, {5, 1, 1})));
    AddMesh("Work", WithNormals(GridMesh(3, 3)));
    AddPolyline("Work", {{0, 0, 0}, {1, 2, 3}});
    AddCloud("Work", {{1, 1, 1}});
    Tsrn_TransferDone();
    SetDiffuse("Hidden", {1, 0, 0});
    Tsrn_SetLayerOutputFlag("Hidden", 0);
    Tsrn_SetMaterial_F1("Glass", TSRN_MATERIAL_TRANSPARENCY, 0.5);
    Tsrn_SetTextureName("Textured", texture.c_str());
    Tsrn_SetLayerParent("Glass", "Hidden");
    Tsrn_SetLayerParent("Textured", "Glass");
    Tsrn_SetLayerParent("Work", "Glass");
}

TEST_F(UnaskedChangesTest, OtherLayersKeepTheirNamesFlagsMaterialsAndParents) {
    // The arrays are static so that the lambdas can use them without a capture. A lambda with a
    // capture would not convert to the plain function pointers in the table.
    constexpr static float kRed[] = {1, 0, 0};
    constexpr static double kOutline[] = {0, 0, 0, 1, 0, 0};
    // clang-format off
    const std::pair<const char*, void (*)()> calls[] = {
        {"create", [] { Tsrn_CreateLayer("New"), Tsrn_CreateLayer("hidden"); }},
        {"rename", [] { Tsrn_ChangeLayerName("Work", "Play"); }},
        {"delete", [] { Tsrn_DeleteLayer("Work"); }},
        {"delete several", [] { BuildCube(), BuildBox(), Tsrn_DeleteLayer("Box"), Tsrn_DeleteLayer("Cube"); }},
        {"parent", [] { Tsrn_SetLayerParent("Work", ""); }},
        {"finish", Tsrn_TransferDone},
        {"more points", [] { AddCloud("Hidden", {{0, 0, 0}}), Tsrn_TransferDone(); }},
        {"more lines", [] { Tsrn_Set_2D_Outline("Hidden", 2, kOutline, 0); }},
        {"erase lines", [] { Tsrn_Erase_Lines("Work"); }},
        {"erase clouds", [] { Tsrn_Erase_Clouds("Work"); }},
        {"erase all lines", Tsrn_Erase_All_Lines},
        {"erase all clouds", Tsrn_Erase_All_Clouds},
        {"erase empty", [] { Tsrn_CreateLayer("Empty"), Tsrn_Erase_Empty_Layers(); }},
        {"weld", [] { Tsrn_MergeVertices(0, nullptr); }},
        {"merge alike", [] { BuildCube(), Tsrn_MergeObjects(TSRN_MERGE_SAME_MATERIAL); }},
        {"quads", [] { Tsrn_MakeQuads(), Tsrn_DeleteQuads(); }},
        {"divide", [] { Tsrn_DivideTriangles("Work", TSRN_DIVIDE_IN_4); }},
        {"by colour", [] { Tsrn_SetFaceColor(0, "Work", kRed), Tsrn_DivideFaceColors("Work"); }},
        {"by pointer", [] { Tsrn_SetFaceLayerPointer(0, "Work", Tsrn_CreateLayer("New")),
                            Tsrn_DivideFaceLayerPointers("Work"); }},
        {"mark colours", [] { Tsrn_MarkFaceColor("Work"); }},
        {"flip", [] { Tsrn_AlignDoLayerFlip("Work"); }},
        {"align", [] { Tsrn_AlignActivate(), Tsrn_AlignSelectLayer("Work"), Tsrn_AlignShowAll(), Tsrn_AlignActivate(); }},
        {"holes", Tsrn_Make_Edges_For_Holes_Layer},
        {"normals", [] { Tsrn_VertNormErase("Work"), Tsrn_VertNormCalculate("Work"); }},
        {"all normals", [] { Tsrn_VertNormAllCalculate(), Tsrn_VertNormAllErase(); }},
        {"uvs", [] { Tsrn_Create_UV_Coordinates("Work", 1), Tsrn_Remove_UV_Coordinates("Work"); }},
        {"material", [] { SetDiffuse("Work", {0, 1, 0}), Tsrn_SetTextureName("Work", "other.bmp"); }},
        {"edit", [] { Tsrn_Start_Edit_Vertices(), Tsrn_Edit_Select_Layer("Work"), Tsrn_Stop_Edit_Vertices(); }},
        {"pseudo 2D", [] { Tsrn_ExtrudePseudo2D_Start(), Tsrn_ExtrudePseudo2D_SetLayer("Work"),
                           Tsrn_ExtrudePseudo2D_Stop(); }},
        {"read out", [] { Tsrn_TransferFrom_Start(TSRN_TRANSFER_UVS), Tsrn_TransferFrom_Stop(); }},
    };
    // clang-format on
    const auto settings = [] { return std::array{SettingsOf("Hidden"), SettingsOf("Glass"), SettingsOf("Textured")}; };
    const std::string texture = WritePicture();
    // Lets the merge rows run without a question to the host.
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    for (const auto& [name, call] : calls) {
        SCOPED_TRACE(name);
        // Every row starts from a family that is built anew, so the effect of one call cannot hide
        // or cause a difference in the next.
        Tsrn_Clear();
        BuildFamily(texture);
        const auto before = settings();
        call();
        // "Work" is left out of the comparison because it is the layer that most rows change on
        // purpose.
        EXPECT_EQ(settings(), before);
    }
}

TEST_F(UnaskedChangesTest, FirstGeometryShowsALayerButThePartsOfAHiddenOneStayHidden) {
    constexpr float kRed[] = {1, 0, 0};
    BuildCube();
    Tsrn_SetLayerOutputFlag("Cube", 0);
    Tsrn_SetFaceColor(0, "Cube", kRed);
    Tsrn_DivideFaceColors("Cube");
    // The part that is split off takes over the hidden state of the layer it came from.
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Cube_1"), 0);

    Tsrn_SetFaceLayerPointer(0, "Cube", Tsrn_CreateLayer("New"));
    Tsrn_DivideFaceLayerPointers("Cube");
    // "New" existed as an empty layer, so the face that moves there is its first geometry and
    // shows it, even though the face comes from a hidden layer.
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("New"), 1);

    Tsrn_Clear();
    // The merge puts its result into the layer "All". Created empty beforehand, that layer must be
    // shown once it receives the cube.
    Tsrn_CreateLayer("All");
    AddMesh("Cube", BoxMesh());
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    Tsrn_MergeObjects(TSRN_MERGE_ALL);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("All"), 1);
}

TEST_F(UnaskedChangesTest, ALayerThatIsOffInItsFileIsNotWritten) {
    const std::string path = WriteFile("a.dxf", Drawing(Face("Off", 0) + Face("On", 1), kOffTable));
    ASSERT_EQ(ReadAll({path}), 1);
    Tsrn_TransferDone();
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Off"), 0);

    // Writing by pen groups the faces by color and not by layer, which must not let the hidden
    // face slip in. Of the two triangles, one comes back.
    Tsrn_WriteFlag(TSRN_OPTION_IMAGINE_WRITE_BY_PEN, 1);
    Written(TSRN_WRITE_IMAGINE2, "pens.iob");
    ASSERT_EQ(ReadAll({Path("pens.iob")}), 1);
    EXPECT_EQ(Snapshot().triangles.size(), 1u);
}

TEST_F(UnaskedChangesTest, TransparenciesAreInvertedOnlyWhenALayerWouldBeInvisible) {
    const std::string path =
        WriteFile("a.obj", "mtllib a.mtl\nv 0 0 0\nv 1 0 0\nv 0 1 0\nv 0 0 1\nusemtl A\nf 1 2 3\nusemtl B\nf 1 2 4\n");
    // Each row gives two opacities and the transparencies expected from them. Normally the result
    // is 1 minus the opacity, so 0.95 gives 0.05. In the second row that would make A invisible,
    // so both numbers are taken as transparencies. The third row holds only 0 and 1 and is read
    // the normal way, although A does become invisible.
    const std::array<float, 4> cases[] = {{0.95, 0.9, 0.05, 0.1}, {0, 0.9, 0, 0.9}, {0, 1, 1, 0}};
    for (const auto& [opacityA, opacityB, expectedA, expectedB] : cases) {
        WriteFile("a.mtl", fmt::format("newmtl A\nd {}\nnewmtl B\nd {}\n", opacityA, opacityB));
        ASSERT_EQ(Tsrn_Read(TSRN_READ_WAVEFRONT, path.c_str(), 1), 1);
        EXPECT_NEAR(SnapshotLayer("A").transparency, expectedA, kTolerance);
        EXPECT_NEAR(SnapshotLayer("B").transparency, expectedB, kTolerance);
    }
}

TEST_F(UnaskedChangesTest, APictureDoesNotSteerTheFilesAfterIt) {
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG, 1);
    // The picture comes first and turns on extrusion for the model. The two identical faces in the
    // drawing after it must still be handled as in an ordinary read, which leaves one of them.
    ASSERT_EQ(ReadAll({WritePicture(), WriteFile("a.dxf", Drawing(Face("Sheet", 5) + Face("Sheet", 5)))}), 1);
    EXPECT_EQ(Tsrn_LayerCount(), 2);
    EXPECT_EQ(Tsrn_FaceCount("Sheet"), 1);
    // The picture's own extrusion data has to survive the second file, or it could not be extruded
    // again.
    EXPECT_TRUE(g_TsrnBase->model().extrusionMode);
    EXPECT_FALSE(g_TsrnBase->model().outlineDataList.empty());
}

TEST_F(UnaskedChangesTest, ExtrudingAgainKeepsWhatWasNotExtruded) {
    Tsrn_WriteFlag(TSRN_OPTION_BITMAP_TO_3D_NO_DIALOG, 1);
    ASSERT_EQ(ReadAll({WritePicture(), WriteFile("a.dxf", Drawing(Face("Sheet", 5)))}), 1);
    AddMesh("Box", BoxMesh());
    Tsrn_TransferDone();
    // "Sheet" and "Box" have no outline behind them, so an extrusion that rebuilt the model from
    // outlines alone would lose them. As no extrusion setting changes, the names and the total
    // area must come out the same.
    const ModelSnapshot before = Snapshot();
    ASSERT_EQ(Tsrn_Extrude_Mouse(), 1);
    ASSERT_EQ(Tsrn_Edit_Extrude_Now(), 1);
    EXPECT_EQ(Snapshot().names(), before.names());
    EXPECT_NEAR(Snapshot().area(), before.area(), kTolerance);

    Tsrn_Stop_Edit_Vertices();
    ShowOnly("Box");
    // The box was never paired into quads, so its 12 triangles are written one by one.
    EXPECT_EQ(WrittenPolygonCount(), 12);
}

TEST_F(UnaskedChangesTest, ExtrudingAgainShowsTheHostEverySolidOfAHiddenLayer) {
    // A triangular prism has two caps of one triangle and three sides of two triangles, 2 + 3 * 2
    // = 8.
    constexpr int kPrismFaces = 8;
    Tsrn_CreateLayer("Two");
    // The two outlines lie 5 apart and share a layer, so they give two separate solids under one
    // name.
    for (const double x : {0.0, 5.0}) {
        const double corners[] = {x, 0, 0, x + 1, 0, 0, x, 1, 0};
        Tsrn_Set_2D_Outline("Two", 3, corners, 1);
    }
    ASSERT_EQ(Tsrn_Transfer_2D_Outline_Done(1), 1);
    Tsrn_SetLayerOutputFlag("Two", 0);
    ASSERT_EQ(Tsrn_Extrude_Mouse(), 1);
    ASSERT_EQ(Tsrn_Edit_Extrude_Now(), 1);
    // Both solids must be counted, 16 faces, and not just the one that was extruded last. The
    // layer stays hidden all the same.
    EXPECT_EQ(Tsrn_FaceCount("Two"), 2 * kPrismFaces);
    EXPECT_EQ(Tsrn_GetLayerOutputFlag("Two"), 0);
}

TEST_F(UnaskedChangesTest, AMultiReadShowsTheFacesOfEveryPenAndKeepsLayersOff) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN, 0);
    // Both faces name the layer "Off", but the second carries a color of its own and ends up in
    // "2_Off". With the same file read twice, each of the two layers holds two faces, and the part
    // made for the other pen must be off as well.
    const std::string path = WriteFile("a.dxf", Drawing(Face("Off", 1) + Face("Off\n62\n3", 2), kOffTable));
    ASSERT_EQ(ReadAll({path, path}), 1);
    for (const char* name : {"Off", "2_Off"}) {
        EXPECT_EQ(Tsrn_FaceCount(name), 2);
        EXPECT_EQ(Tsrn_GetLayerOutputFlag(name), 0);
    }
}

TEST_F(UnaskedChangesTest, AnXyzHeaderShowsInTheOptionsAndServesAGridOfNoSize) {
    const std::string points = "0 0 0\n0 1 0\n1 0 0\n1 1 1\n";
    const std::string plain = WriteFile("plain.xyz", points);
    const std::string own =
        WriteFile("own.xyz", "TSRN_XYZ V01.00 Mesh A\nRows 2\nColumns 2\nOrder By_Column\nData\n" + points);
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST, 1);
    ASSERT_EQ(Tsrn_Read(TSRN_READ_XYZ, own.c_str(), 1), 1);
    // The order by column comes from the header, as the test did not write this option.
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_XYZ_IMPORT_BY_COLUMN), 1);
    // Neither this file nor the test gives a number of rows or columns. The read still has to
    // succeed after the header before it has brought a grid of 2 by 2.
    EXPECT_EQ(Tsrn_Read(TSRN_READ_XYZ, plain.c_str(), 1), 1);

    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER, 1);
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER), 1);
    ASSERT_EQ(Tsrn_Read(TSRN_READ_XYZ_NO_MESH, plain.c_str(), 1), 1);
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER), 1);
    // The order by column that came from the header is gone again, while the axis order that the
    // host wrote itself has outlasted the read.
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_XYZ_IMPORT_BY_COLUMN), 0);
}

TEST_F(UnaskedChangesTest, AnXyzHeaderHoldsForItsOwnFileOnly) {
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST, 1);
    for (const auto& file : std::filesystem::directory_iterator(SourcePath("fuzz/corpus/xyz"))) {
        SCOPED_TRACE(file.path());
        // The result is not checked, because what matters is the read after it, whether or not
        // this file was accepted.
        Tsrn_Read(TSRN_READ_XYZ, file.path().c_str(), 1);
        ASSERT_EQ(Tsrn_Read(TSRN_READ_XYZ_NO_MESH, WriteFile("point.xyz", "1 2 3\n").c_str(), 1), 1);
        // The three coordinates differ, so an axis order or a scale left over from the file before
        // would show in this point.
        EXPECT_THAT(Snapshot().points, ElementsAre(Point{1, 2, 3}));
    }
}

TEST_F(UnaskedChangesTest, TexturesStayApartWhereTheDiskHoldsAFileForEach) {
    const auto writeImage = [&](const std::string& name, PixelColor color) {
        TMy_Bitmap image(1, 1, BitmapFormat::pf8bit);
        image.colorTable()[0] = color;
        WriteFile(name, EncodeBmp(image));
    };
    // Collects the names in a set, so layers that share a texture count once.
    const auto textureCount = [] {
        std::set<std::string> textures;
        for (const LayerSnapshot& layer : Snapshot().layers) textures.insert(layer.texture);
        return textures.size();
    };
    // The first two names differ only in case and need a file system that keeps them apart. On one
    // that does not, the second write would replace the first picture.
    writeImage("T.bmp", {255, 0, 0});
    writeImage("t.bmp", {0, 0, 255});
    writeImage("b/t.bmp", {0, 255, 0});
    writeImage("one.bmp", {9, 9, 9});
    Tsrn_WriteFlag(TSRN_OPTION_ASK_BEFORE_MERGE, 0);
    // Each row holds the two names used in the script and the number of pictures they stand for.
    // No file is called ONE.BMP, so that name has to lead to one.bmp and the pair counts as one.
    const std::tuple<const char*, const char*, std::size_t> cases[] = {
        {"T.bmp", "t.bmp", 2}, {"t.bmp", "b/t.bmp", 2}, {"one.bmp", "ONE.BMP", 1}};
    const std::pair<int, const char*> formats[] = {
        {TSRN_WRITE_KMZ, "out.kmz"}, {TSRN_WRITE_XGL, "out.xgl"}, {TSRN_WRITE_TRUESPACE_BINARY, "out.cob"}};
    for (const auto& [first, second, images] : cases) {
        const std::string script = WriteFile(
            "in.rwx",
            fmt::format(
                "ModelBegin\nClumpBegin\nVertex 0 0 0 UV 0 0\nVertex 1 0 0 UV 1 0\nVertex 0 1 0 UV 0 1\n"
                "Vertex 0 0 1 UV 1 1\nTexture {}\nTriangle 1 2 3\nTexture {}\nTriangle 1 2 4\nClumpEnd\nModelEnd\n",
                first, second));
        for (const auto& [format, name] : formats) {
            SCOPED_TRACE(fmt::format("{} {}", second, name));
            ASSERT_EQ(ReadAll({script}), 1);
            // Two layers merge only if their textures are the same picture, so two layers are left
            // in the first two rows and one in the last.
            Tsrn_MergeObjects(TSRN_MERGE_SAME_MATERIAL);
            EXPECT_EQ(Snapshot().layers.size(), images);
            EXPECT_EQ(g_TsrnBase->model().textures.size(), images);
            // The text format shows the path as the model holds it, which must have the spelling
            // of the file on disk.
            EXPECT_THAT(Written(TSRN_WRITE_LIGHTSCAPE, "out.lp"),
                        testing::HasSubstr(fmt::format("\n\tTexture: {}", Path(first))));
            Written(format, name);
            ASSERT_EQ(ReadAll({Path(name)}), 1);
            // After a round trip through a format that carries its pictures or their names, two
            // pictures must not have become one, for instance because "t.bmp" and "b/t.bmp" end in
            // the same file name.
            EXPECT_EQ(textureCount(), images);
        }
    }
}

TEST_F(UnaskedChangesTest, AFaceDoesNotMoveToTheSuccessorOfADeletedLayer) {
    BuildCube();
    // Face 0 is marked for a layer that has no geometry. That layer is deleted when the transfer
    // is finished, while the mark on the face remains.
    Tsrn_SetFaceLayerPointer(0, "Cube", Tsrn_CreateLayer("Gone"));
    Tsrn_TransferDone();
    // The new layer may take the place in memory that "Gone" had, so the old mark could seem to
    // point to it. All 12 faces have to stay in "Cube".
    Tsrn_CreateLayer("Unrelated");
    Tsrn_DivideFaceLayerPointers("Cube");
    EXPECT_EQ(Tsrn_FaceCount("Cube"), 12);
}

TEST_F(UnaskedChangesTest, ReadOutArraysIgnoreTheDecimalsOfTextOutput) {
    // At two decimals an edge of 0.005 could not be told apart reliably, and 0.501 would become
    // 0.50.
    Mesh tiny = BoxMesh({0, 0, 0}, {0.005, 0.005, 0.005});
    tiny.uvs.assign(3 * tiny.faces.size(), {0.5, 0.5});
    AddMesh("Same", tiny);
    tiny.uvs[0] = {0.501, 0.5};
    AddMesh("Near", tiny);
    Tsrn_WriteFlag(TSRN_OPTION_COORDINATE_DECIMALS, 2);
    Tsrn_WriteFlag(TSRN_OPTION_UV_DECIMALS, 2);
    ASSERT_TRUE(Tsrn_TransferFrom_Start(TSRN_TRANSFER_POSITIONS_WITH_UVS));
    EXPECT_EQ(Tsrn_XYZ_UV_Array_Count("Same"), 8);
    // One corner of one face has a different UV, while the other faces at that point keep 0.5. The
    // point therefore needs two entries, which makes 9. Rounded to two decimals it would be 8
    // again.
    EXPECT_EQ(Tsrn_XYZ_UV_Array_Count("Near"), 9);
}

TEST_F(UnaskedChangesTest, ReadOutArraysShowTheModelAsItWasAtTheStart) {
    // Collects the shared entries of a layer and the indices of its 12 faces, three for each. Two
    // results can then be compared exactly, without a tolerance.
    const auto readOut = [](const char* layer) {
        std::vector<std::pair<Point, Uv>> entries(Tsrn_XYZ_UV_Array_Count(layer));
        for (int i = 0; auto& [position, uv] : entries) Tsrn_GetXYZ_UV_Array(i++, layer, position.data(), uv.data());
        std::array<int, 36> corners{};
        EXPECT_TRUE(Tsrn_GetXYZ_UV_Array_AllFaces(layer, 12, corners.data()));
        return std::pair(entries, corners);
    };
    BuildTexturedPair("");
    ASSERT_TRUE(Tsrn_TransferFrom_Start(TSRN_TRANSFER_POSITIONS_WITH_UVS));
    const auto before = std::pair(readOut("Cube"), readOut("Box"));
    // Makes sure that the comparison at the end is not one between two empty lists.
    EXPECT_EQ(before.first.first.size(), 8u);
    // These calls change positions, the number of faces and the UVs of the live model. The arrays
    // were taken at the start and must give the old values even for layers whose UVs are gone.
    Tsrn_MirrorObjectX();
    Tsrn_DivideTriangles("Cube", TSRN_DIVIDE_IN_4);
    Tsrn_Create_UV_Coordinates("Cube", 1);
    Tsrn_Remove_UV_Coordinates("Box");
    EXPECT_EQ(std::pair(readOut("Cube"), readOut("Box")), before);
}

TEST_F(UnaskedChangesTest, NoToolOutlastsAReadIntoAnEmptiedModel) {
    BuildCube();
    // The file is written once up front, as each pass below deletes the only layer and reads the
    // cube from here.
    Written(TSRN_WRITE_STL_BINARY, "cube.stl");
    // The unary plus turns each lambda into a function pointer. Without it the two elements would
    // have different types and could not form one list.
    for (void (*startTool)() : {+[] { Tsrn_Start_Edit_Vertices(); }, +[] { Tsrn_AlignActivate(); }}) {
        startTool();
        // Leaves the model empty while the tool is still active, which is the state in which the
        // next read begins.
        Tsrn_DeleteLayer(Snapshot().names().front().c_str());
        ASSERT_EQ(Tsrn_Read(TSRN_READ_STL, Path("cube.stl").c_str(), 1), 1);
        EXPECT_EQ(Tsrn_Check_For_Watertight_Meshes(), TSRN_MESHES_CLOSED);
    }
}

// Gives the first text record of the model. The search result is used directly, so the caller must
// have read a text before.
const tag_DXF_TEXT& OnlyText() {
    const RecordList& records = g_TsrnBase->model().dxfDataList;
    return *std::ranges::find_if(records, [](const tag_DXF_DATA& record) { return record.text != nullptr; })->text;
}

TEST_F(UnaskedChangesTest, ATextGoesWithTheReadScaleAndTheModel) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 1);
    const std::string upright = "0\nTEXT\n8\nT\n10\n100\n20\n40\n30\n6\n40\n10\n50\n90\n1\nHi\n";
    ASSERT_EQ(Tsrn_Read(TSRN_READ_DXF, WriteFile("a.dxf", Drawing(upright)).c_str(), 0.5), 1);
    // The read scale of 0.5 halves the position (100, 40, 6) as well as the height of 10.
    EXPECT_EQ(OnlyText().insertion, (Vec3{50, 20, 3}));
    EXPECT_DOUBLE_EQ(OnlyText().height, 5);

    constexpr double kFactors[] = {3, 2, 1};
    Tsrn_ScaleObject(kFactors);
    // The text is turned by 90 degrees, so its letters rise along the X axis. The height therefore
    // grows by the X factor, 5 * 3 = 15, and not by the Y factor of 2.
    EXPECT_DOUBLE_EQ(OnlyText().height, 15);
    Tsrn_MirrorObjectY();
    // Mirroring turns the writing direction from +Y to -Y and leaves the up direction at -X. The
    // third axis becomes -Z, the cross product of the other two, so the axes stay right-handed.
    EXPECT_THAT(OnlyText().axes, ElementsAre(Vec3{0, -1, 0}, Vec3{-1, 0, 0}, Vec3{0, 0, -1}));
    Tsrn_ZeroAll_Z();
    EXPECT_EQ(OnlyText().insertion.z, 0);
}

TEST_F(UnaskedChangesTest, ATextGrowsWithItsTransformNode) {
    constexpr int kOutlines = 1;
    Tsrn_WriteFlag(TSRN_OPTION_VRML_TEXT_MODE, kOutlines);
    const auto heightAt = [&](int scale) {
        const std::string scene = fmt::format(
            "#VRML V2.0 utf8\nTransform {{ scale {0} {0} {0} children Shape {{ geometry Text {{ string \"Hi\" }} }} }}",
            scale);
        // A failed read gives -1. Should both reads fail, the check compares -1 with -3 and does
        // not pass by accident.
        return Tsrn_Read(TSRN_READ_VRML, WriteFile("a.wrl", scene).c_str(), 1) ? OnlyText().height : -1;
    };
    EXPECT_DOUBLE_EQ(heightAt(3), 3 * heightAt(1));
}

TEST_F(UnaskedChangesTest, CamerasAndLightsAreScaledOnceAndMirrored) {
    const std::string path = WriteFile("a.wrl",
                                       "#VRML V2.0 utf8\nViewpoint { position 8 0 0 }\n"
                                       "SpotLight { location 4 0 0 direction 1 0 0 }\nShape { geometry Box {} }\n");
    // The file is read twice so that the camera and light of the first read are already in the
    // model during the second. Position 8 must become 4 for both cameras; scaled again with the
    // second file, the first would be at 2.
    ASSERT_EQ(ReadAll({path, path}, 0.5), 1);
    const tag_OBJECT_DATA& model = g_TsrnBase->model();
    ASSERT_EQ(model.sceneCameras.size(), 2u);
    ASSERT_EQ(model.sceneLights.size(), 2u);
    for (const tag_SCENE_CAMERA& camera : model.sceneCameras) EXPECT_EQ(camera.position.x, 4);
    for (const tag_SCENE_LIGHT& light : model.sceneLights) EXPECT_EQ(light.position.x, 2);

    Tsrn_MirrorObjectX();
    EXPECT_EQ(model.sceneLights[0].direction.x, -1);
    Tsrn_MirrorObjectY();
    // A VRML viewpoint looks along -Z unless told otherwise, which is +Y in this model, and the
    // mirror turns that to -1.
    EXPECT_EQ(model.sceneCameras[0].viewDirection.y, -1);
}

TEST_F(UnaskedChangesTest, NormalsSetOnOneFaceLeaveTheOthersFlat) {
    AddMesh("Cube", BoxMesh());
    Tsrn_TransferDone();
    // The sides of a cube meet at 90 degrees, so a limit of 100 smooths across all its edges.
    // Erasing must remove those normals for good, or they would come back on the other faces as
    // soon as one face is given normals again.
    Tsrn_CalculateVertNorm("Cube", 100);
    Tsrn_VertNormErase("Cube");
    std::array<float, 9> flat{}, after{};
    Tsrn_GetVertNorm_Face(5, "Cube", flat.data(), 0);
    ASSERT_TRUE(Tsrn_SetVertNorm_Face(0, "Cube", flat.data(), 0));
    Tsrn_GetVertNorm_Face(5, "Cube", after.data(), 0);
    EXPECT_EQ(after, flat);
}

TEST_F(UnaskedChangesTest, LongNamesThatDifferInTheirLastLetterStayApart) {
    // With the last letter the names are one shorter than TSRN_LAYER_NAME_SIZE. A writer or reader
    // that drops even one character makes them equal, and the two boxes would no longer be two
    // layers.
    const std::string stem(TSRN_LAYER_NAME_SIZE - 2, 'x');
    const std::pair<int, const char*> formats[] = {{TSRN_WRITE_WAVEFRONT, "out.obj"},
                                                   {TSRN_WRITE_3D_STUDIO_BINARY, "out.3ds"},
                                                   {TSRN_WRITE_TRUESPACE_BINARY, "out.cob"},
                                                   {TSRN_WRITE_IMAGINE2, "out.iob"},
                                                   {TSRN_WRITE_REALIMATION, "out.rbs"},
                                                   {TSRN_WRITE_RENDERWARE, "out.rwx"},
                                                   {TSRN_WRITE_LIGHTSCAPE, "out.lp"},
                                                   {TSRN_WRITE_STK, "out.mdl"},
                                                   {TSRN_WRITE_MODO, "out.lxo"},
                                                   {TSRN_WRITE_COLLADA, "out.dae"}};
    for (const auto& [format, name] : formats) {
        SCOPED_TRACE(name);
        Tsrn_Clear();
        AddMesh(stem + 'a', BoxMesh());
        AddMesh(stem + 'b', BoxMesh({2, 0, 0}, {3, 1, 1}));
        Tsrn_TransferDone();
        Written(format, name);
        ASSERT_EQ(ReadAll({Path(name)}), 1);
        EXPECT_EQ(Tsrn_LayerCount(), 2);
    }
}

TEST_F(UnaskedChangesTest, AQuadThatIsNotFlatKeepsItsShape) {
    const std::string quad = WriteFile("quad.obj", "v 0 0 0\nv 1 0 0\nv 1 1 3\nv 0 1 0\nf 1 2 3 4\n");
    // Each of the two triangles has half of the square root of 10 as its area, so the sum shows
    // which diagonal was used.
    const double area = std::sqrt(10);  // Cut between corners 1 and 3. Between 2 and 4 it is 2.68.
    const std::pair<int, const char*> formats[] = {
        {TSRN_WRITE_WAVEFRONT, "out.obj"},  {TSRN_WRITE_DXF, "out.dxf"},
        {TSRN_WRITE_COLLADA, "out.dae"},    {TSRN_WRITE_RENDERWARE, "out.rwx"},
        {TSRN_WRITE_STK, "out.mdl"},        {TSRN_WRITE_MODO, "out.lxo"},
        {TSRN_WRITE_LIGHTWAVE2, "out.lwo"}, {TSRN_WRITE_3D_METAFILE_ASCII, "out.3dmf"}};
    for (const auto& [format, name] : formats) {
        SCOPED_TRACE(name);
        ASSERT_EQ(ReadAll({quad}), 1);
        // Checks the first read by itself, so that a wrong area further down can be put down to
        // the format under test.
        EXPECT_NEAR(Snapshot().area(), area, kTolerance);
        Written(format, name);
        ASSERT_EQ(ReadAll({Path(name)}), 1);
        EXPECT_NEAR(Snapshot().area(), area, kTolerance);
    }
}

TEST_F(UnaskedChangesTest, AReductionLeavesHiddenLayersTheirQuadsAndNormals) {
    AddMesh("Shown", BoxMesh());
    AddMesh("Hidden", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    Tsrn_CalculateVertNormAll(100);
    Tsrn_SetLayerOutputFlag("Hidden", 0);
    Tsrn_StartReducePolygons(0);
    Tsrn_StopReducePolygons(1);
    // The reduction takes the normals from the layer it works on, while the hidden one must keep
    // both its normals and its quads.
    EXPECT_FALSE(Tsrn_VertNormPresent("Shown"));
    EXPECT_TRUE(Tsrn_VertNormPresent("Hidden"));

    // Hidden layers are not written, so this one is shown again before counting. "Shown" now gives
    // 12 single triangles and "Hidden" still gives 6 quads.
    Tsrn_SetLayerOutputFlag("Hidden", 1);
    EXPECT_EQ(WrittenPolygonCount(), 12 + 6);
}

TEST_F(UnaskedChangesTest, DividingQuadsPairsNoTrianglesOfOtherLayers) {
    AddMesh("Quads", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    // This box arrives after the pairing, so its triangles are still single when the other layer
    // is divided.
    AddMesh("Triangles", BoxMesh());
    Tsrn_TransferDone();
    Tsrn_DivideTriangles("Quads", TSRN_DIVIDE_IN_4);
    Tsrn_SetLayerOutputFlag("Quads", 0);
    // Only "Triangles" is written now. Had the division paired its faces too, the count would be
    // 6.
    EXPECT_EQ(WrittenPolygonCount(), 12);
}

TEST_F(UnaskedChangesTest, ALayerDividedForAWriterLeavesOthersTheirQuads) {
    AddMesh("Box", BoxMesh());
    AddMesh("Large", BoxMesh());
    Tsrn_TransferDone();
    // To 49,152 triangles, which is more than the format holds.
    for (int step = 0; step < 6; ++step) Tsrn_DivideTriangles("Large", TSRN_DIVIDE_IN_4);
    Tsrn_MakeQuads();
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    Written(TSRN_WRITE_IMAGINE1, "divided.iob");
    // More than two layers show that the writer really has divided "Large". Otherwise the count
    // below would prove nothing.
    ASSERT_GT(Tsrn_LayerCount(), 2);
    ShowOnly("Box");
    EXPECT_EQ(WrittenPolygonCount(), 6);
}

}  // namespace
}  // namespace tsrn::test
