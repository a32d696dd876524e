// What a file tells apart by name stays apart, in every reader that has names.
#include <fmt/format.h>

#include <algorithm>

#include "core/text.h"
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

// Two names that a file tells apart but that become alike, or nearly so, when cleaned for use as
// layer names.
struct NamePair {
    std::string first;
    std::string second;
    std::string cleaned;  ///< What a layer keeps of the first.
};

// Binary files are made with these in the place of the names, so most pairs have their length.
const NamePair kStandIns{"QXJAAA", "QXJBBB", ""};
// Three letters of two bytes each in UTF-8: six bytes, so six underscores, the same for both
// names.
const NamePair kCyrillic{"кра", "син", "______"};
const NamePair kPunctuation{"ab+cde", "ab@cde", "ab_cde"};
const NamePair kLetterCase{"planks", "PLANKS", "planks"};
const NamePair kLong{std::string(79, 'n') + "a", std::string(79, 'n') + "b", std::string(79, 'n')};

constexpr Color kRed{1, 0, 0};
constexpr Color kBlue{0, 0, 1};

std::string Replaced(std::string text, std::string_view standIn, std::string_view name) {
    for (std::size_t at; (at = FindNoCase(text, standIn)) != text.npos;) text.replace(at, standIn.size(), name);
    return text;
}

std::string WithNames(const std::string& file, const NamePair& names) {
    return Replaced(Replaced(file, kStandIns.first, names.first), kStandIns.second, names.second);
}

// Group 11 is the x of the second corner, and 22 and 23 are the y of the third and the fourth.
// Corners three and four coincide, so the face is a triangle with two sides of the given length.
// The coordinates left out are 0.
std::string DxfFace(std::string_view layer, int side, int pen = 256) {
    return fmt::format("0\n3DFACE\n8\n{0}\n62\n{2}\n11\n{1}\n22\n{1}\n23\n{1}\n", layer, side, pen);
}

// Blocks are the last argument as few tests need them, but they come before the entities in the
// file. Each part must end with a line break or be empty.
std::string Dxf(std::string_view tables, std::string_view entities, std::string_view blocks = "") {
    return fmt::format(
        "0\nSECTION\n2\nTABLES\n{}0\nENDSEC\n0\nSECTION\n2\nBLOCKS\n{}0\nENDSEC\n"
        "0\nSECTION\n2\nENTITIES\n{}0\nENDSEC\n0\nEOF\n",
        tables, blocks, entities);
}

/// A triangle for each material, with sides of 1, 2 and so on. An empty name gives no "usemtl".
std::string Obj(const std::vector<std::string>& materials) {
    std::string file = "mtllib in.mtl\n";
    int side = 0;
    for (const std::string& name : materials) {
        if (!name.empty()) file += "usemtl " + name + '\n';
        // Negative indices count back from the newest vertex, so each face uses the three just
        // written. The side grows for empty names too, which makes the areas 0.5, 2, 4.5 and so on
        // in the order of the list.
        file += fmt::format("v 0 0 0\nv {0} 0 0\nv 0 {0} 0\nf -3 -2 -1\n", ++side);
    }
    return file;
}

/// The names of the layers from the smallest to the largest, each as it is reached by its name.
std::vector<std::string> NamesBySize() {
    // Size tells the layers apart where their names can't be foreseen. The sort is stable, so
    // layers of equal area keep the order of the model.
    ModelSnapshot model = Snapshot();
    std::ranges::stable_sort(model.layers, {}, &LayerSnapshot::area);
    return model.names();
}

class Names : public LibraryTest {
protected:
    // Keeps the library from asking for textures that the files name but that do not exist.
    Names() { Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0); }

    int Read(int format, std::string_view name, std::string_view file) const {
        return Tsrn_Read(format, WriteFile(name, file).c_str(), 1);
    }

    /// A red box with an area of 6, and a blue one of 24.
    static void BuildStandIns() {
        Tsrn_Clear();
        AddMesh(kStandIns.first, BoxMesh());
        AddMesh(kStandIns.second, BoxMesh({2, 0, 0}, {4, 2, 2}));
        SetDiffuse(kStandIns.first, kRed);
        SetDiffuse(kStandIns.second, kBlue);
        Tsrn_TransferDone();
    }

    // Finds out which layer is which by size, as the names may have been altered: the second shape
    // has twice the side of the first and so four times its area. Names are searched without
    // regard to case, and the colours need only be mostly red and mostly blue, which leaves room
    // for rounding in a format.
    static void ExpectApart(const NamePair& names, double smallArea, bool colored) {
        const std::vector<std::string> found = NamesBySize();
        // ASSERT leaves only this helper, but it does so before the two names are used.
        ASSERT_EQ(found.size(), 2u);
        const LayerSnapshot first = SnapshotLayer(found[0]);
        const LayerSnapshot second = SnapshotLayer(found[1]);
        EXPECT_NEAR(first.area(), smallArea, kTolerance);
        EXPECT_NEAR(second.area(), 4 * smallArea, kTolerance);
        // Some writers put a prefix before it, and a number takes the end of a long name.
        constexpr std::size_t kSurelyKept = 70;
        for (const std::string& name : found)
            EXPECT_NE(FindNoCase(name, names.cleaned.substr(0, kSurelyKept)), name.npos) << name;
        if (!colored) return;
        EXPECT_GT(first.diffuse[0], first.diffuse[2]);
        EXPECT_GT(second.diffuse[2], second.diffuse[0]);
    }
};

TEST_F(Names, ThatCleanAlikeStayApartInEveryFormat) {
    // kText marks files in which a name may change its length, kColors those whose colours are
    // checked, and kNoCase those where names that differ in case are the same name.
    enum Trait { kText = 1, kColors = 2, kNoCase = 4 };
    const struct {
        int write, read;
        std::string file;
        int traits;
    } formats[] = {
        {TSRN_WRITE_DXF, TSRN_READ_DXF, "in.dxf", kText | kNoCase},
        {TSRN_WRITE_IMAGINE2, TSRN_READ_IMAGINE, "in.iob", kColors},
        {TSRN_WRITE_LIGHTWAVE1, TSRN_READ_LIGHTWAVE, "in.lwo", kColors},
        {TSRN_WRITE_LIGHTWAVE2, TSRN_READ_LIGHTWAVE, "in.lwo", kColors},
        {TSRN_WRITE_MODO, TSRN_READ_MODO, "in.lxo", kColors},
        {TSRN_WRITE_3D_STUDIO_BINARY, TSRN_READ_3D_STUDIO, "in.3ds", kColors},
        {TSRN_WRITE_3D_STUDIO_ASCII, TSRN_READ_3D_STUDIO, "in.3ds", kText},
        {TSRN_WRITE_TRUESPACE_BINARY, TSRN_READ_TRUESPACE, "in.cob", kColors},
        {TSRN_WRITE_TRUESPACE_ASCII, TSRN_READ_TRUESPACE, "in.cob", kColors},
        {TSRN_WRITE_WAVEFRONT, TSRN_READ_WAVEFRONT, "in.obj", kText | kColors},
        {TSRN_WRITE_STL_ASCII, TSRN_READ_STL, "in.stl", kText},
        {TSRN_WRITE_VRML1, TSRN_READ_VRML, "in.wrl", kText | kColors},
        {TSRN_WRITE_VRML2, TSRN_READ_VRML, "in.wrl", kText | kColors},
        {TSRN_WRITE_REALIMATION, TSRN_READ_REALIMATION, "in.rbs", kColors},
        {TSRN_WRITE_LIGHTSCAPE, TSRN_READ_LIGHTSCAPE, "in.lp", kText | kColors},
        {TSRN_WRITE_RENDERWARE, TSRN_READ_RENDERWARE, "in.rwx", kText | kColors},
        {TSRN_WRITE_XGL, TSRN_READ_XGL, "in.xgl", kText | kColors},
        {TSRN_WRITE_COLLADA, TSRN_READ_COLLADA, "in.dae", kText | kColors},
        {TSRN_WRITE_STK, TSRN_READ_STK, "in.mdl", kText | kColors},
        {TSRN_WRITE_CABLEMOD, TSRN_READ_CABLEMOD, "in.xml", kText},
    };
    for (const auto& [write, read, name, traits] : formats) {
        // The model is written once for each format, and each pair of names is then put into a
        // copy of that file. So the reader gets names that the writer itself might have cleaned.
        BuildStandIns();
        Tsrn_Write(write, Path(name).c_str(), 1);
        const std::string file = ReadFile(name);
        const std::string library = ReadFile("in.mtl");
        for (const NamePair* names : {&kCyrillic, &kPunctuation, &kLetterCase, &kLong}) {
            // The long names would upset the lengths in a file without kText, and a format that
            // ignores case can't keep "planks" and "PLANKS" apart.
            if ((names == &kLong && !(traits & kText)) || (names == &kLetterCase && (traits & kNoCase))) continue;
            SCOPED_TRACE(fmt::format("format {}: {}", write, names->first));
            // The material library must get the same names as the file that refers to it.
            WriteFile("in.mtl", WithNames(library, *names));
            EXPECT_EQ(Read(read, name, WithNames(file, *names)), 1);
            // The smaller box has an area of 6 and the larger one 24, four times as much.
            ExpectApart(*names, 6, traits & kColors);
        }
    }
}

TEST_F(Names, ThatCleanAlikeStayApartInHandMadeFiles) {
    // The object and its material share a name, but the material is given by number. The colour
    // thus shows whether the numbers still lead to the right one.
    const auto rtgObject = [](std::string_view name, int side) {
        return fmt::format(
            "OBJECT_START {0} v3 p1\nUSES_MATERIAL 0 {0}\nVERTEX world\n0 0 0\n{1} 0 0\n0 {1} 0\n"
            "POLYGON\nv 0 1 2\nOBJECT_END\n",
            name, side);
    };
    const auto zone = [](std::string_view name, int side) {
        return fmt::format(
            "ZONE T=\"{0}\"\n Nodes=3, Elements=1, ZONETYPE=FETriangle\n DATAPACKING=POINT\n"
            "0 0 0\n{1} 0 0\n0 {1} 0\n1 2 3\n",
            name, side);
    };
    const std::string &a = kStandIns.first, &b = kStandIns.second;
    const struct {
        int read;
        std::string name, file;
        bool colored;
    } formats[] = {
        {TSRN_READ_WAVEFRONT, "in.obj", Obj({a, b}), true},
        {TSRN_READ_MAYA_RTG, "in.rtg",
         "HEADER_TITLE Alias Rtg Output\nMATERIAL_LIST 2\nMATERIAL 0\nNAME " + a +
             "\nDIFFUSE 1 0 0\nMATERIAL 1\nNAME " + b + "\nDIFFUSE 0 0 1\nEND_MATERIAL_LIST\n" + rtgObject(a, 1) +
             rtgObject(b, 2),
         true},
        {TSRN_READ_TECPLOT, "in.dat", "TITLE     = \"t\"\nVARIABLES = \"X\"\n\"Y\"\n\"Z\"\n" + zone(a, 1) + zone(b, 2),
         false},
    };
    // Here the text is composed by hand, so each pair can be used, the long one included. The
    // triangles have sides of 1 and 2, with areas of 0.5 and 2.
    for (const NamePair& names : {kCyrillic, kPunctuation, kLetterCase, kLong}) {
        WriteFile("in.mtl", fmt::format("newmtl {}\nKd 1 0 0\nnewmtl {}\nKd 0 0 1\n", names.first, names.second));
        for (const auto& [read, name, file, colored] : formats) {
            SCOPED_TRACE(name + ": " + names.first);
            EXPECT_EQ(Read(read, name, WithNames(file, names)), 1);
            ExpectApart(names, 0.5, colored);
        }

        if (EqualsNoCase(names.first, names.second)) continue;  // The IDs of points have no case.
        Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST, 1);
        Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES, 1);
        Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_ID_AS_LAYER_NAME, 1);
        // The first name returns on the third line. Its point must join the first layer and not
        // open another, so two layers are expected, the first with two points.
        Read(TSRN_READ_XYZ_NO_MESH, "in.xyz",
             fmt::format("1 2 3 {0}\n4 5 6 {1}\n7 8 9 {0}\n", names.first, names.second));
        EXPECT_EQ(Snapshot().layers.size(), 2u);
        EXPECT_EQ(SnapshotLayer(names.cleaned).points.size(), 2u);
    }
}

// Two definitions have names that are alike when cleaned, and one of them is called for. The area
// tells which was taken. Where the second is wanted, a reader that stops at the first loose match
// is found out; where the first is wanted, one that lets a later definition replace an earlier one
// is.
TEST_F(Names, FindWhatHasExactlyThatNameFirst) {
    const std::string rwxShape = "Vertex 0 0 0\nVertex {0} 0 0\nVertex 0 {0} 0\nTriangle 1 2 3\n";
    const auto proto = [&](const std::string& name, int side) {
        return "ProtoBegin " + name + '\n' + fmt::format(fmt::runtime(rwxShape), side) + "ProtoEnd\n";
    };
    const auto block = [](const std::string& name, int side) {
        return "0\nBLOCK\n8\n0\n2\n" + name + '\n' + DxfFace("A", side) + "0\nENDBLK\n";
    };
    // A Switch without a choice shows nothing, so the boxes are defined but not drawn until USE.
    const auto hidden = [](const std::string& name, int side) {
        return fmt::format("Switch {{ choice DEF {0} Shape {{ geometry Box {{ size {1} {1} {1} }} }} }}\n", name, side);
    };
    for (const NamePair& names : {kCyrillic, kPunctuation, kLetterCase, kLong}) {
        SCOPED_TRACE(names.first);
        ASSERT_EQ(Read(TSRN_READ_RENDERWARE, "in.rwx",
                       "ModelBegin\n" + proto(names.first, 1) + proto(names.second, 2) + "ClumpBegin\nProtoInstance " +
                           names.second + "\nClumpEnd\nModelEnd\n"),
                  1);
        // The second prototype has sides of 2, an area of 2. The first would give 0.5.
        EXPECT_NEAR(Snapshot().area(), 2, kTolerance);

        ASSERT_EQ(Read(TSRN_READ_VRML, "in.wrl",
                       "#VRML V2.0 utf8\n" + hidden(names.first, 1) + hidden(names.second, 2) + "USE " + names.first),
                  1);
        // The first box has sides of 1, an area of 6. The second would give 24.
        EXPECT_NEAR(Snapshot().area(), 6, kTolerance);

        ASSERT_EQ(
            Read(TSRN_READ_DXF, "in.dxf",
                 Dxf("", "0\nINSERT\n8\nA\n2\n" + names.second + '\n', block(names.first, 1) + block(names.second, 2))),
            1);
        // Block names in DXF have no case, so "PLANKS" finds the block "planks", which came first.
        EXPECT_NEAR(Snapshot().area(), EqualsNoCase(names.first, names.second) ? 0.5 : 2, kTolerance);
    }
}

TEST_F(Names, OfObjMaterialsMatchLooselyOnlyWhereNothingMatchesExactly) {
    WriteFile("in.mtl", "newmtl red\nKd 1 0 0\nnewmtl my_blue\nKd 0 0 1\nnewmtl кра\nKd 1 0 0\n");
    // "RED" has no exact match and takes "red"; the second triangle then joins it in the same
    // layer. The areas are 0.5 + 2 = 2.5 for RED, 4.5 for my_blue and 8 for the last, which
    // explains the order below.
    ASSERT_EQ(Read(TSRN_READ_WAVEFRONT, "in.obj", Obj({"RED", "red", "my blue", "син"})), 1);
    ASSERT_THAT(NamesBySize(), ElementsAre("RED", "my_blue", "______"));
    EXPECT_TRUE(Near(SnapshotLayer("RED").diffuse, kRed));
    EXPECT_TRUE(Near(SnapshotLayer("my_blue").diffuse, kBlue));
    // Its name cleans to the same six underscores as the third material's, but that is no match,
    // so it must not become red.
    EXPECT_FALSE(Near(SnapshotLayer("______").diffuse, kRed));
}

TEST_F(Names, OfDxfLayersKeepTheirOwnFlags) {
    // Both names have five letters of two bytes and clean to ten underscores. The negative colour
    // turns the second layer off, which must not touch the first.
    const std::string table = "0\nLAYER\n2\nСтены\n62\n1\n0\nLAYER\n2\nСетка\n62\n-5\n";
    ASSERT_EQ(Read(TSRN_READ_DXF, "in.dxf", Dxf(table, DxfFace("Стены", 1))), 1);
    EXPECT_THAT(NamesBySize(), ElementsAre("__________"));
    Tsrn_Write(TSRN_WRITE_WAVEFRONT, Path("out.obj").c_str(), 1);
    // The one face is written, so its layer is still on.
    EXPECT_EQ(CountOf(ReadFile("out.obj"), "\nf "), 1);

    // Names that differ only in case are one layer in DXF, and the first spelling is kept.
    ASSERT_EQ(Read(TSRN_READ_DXF, "in.dxf", Dxf("", DxfFace("Wall", 1) + DxfFace("WALL", 2))), 1);
    EXPECT_THAT(NamesBySize(), ElementsAre("Wall"));
}

// A name that the reader cleans or invents gives way to one that stands in the file, even if that
// comes later. For "a b", "a_b" and "a_b_1" the first cleans to "a_b", which is taken, and "a_b_1"
// is taken too, so it becomes "a_b_1_1".
TEST_F(Names, ThatAreMadeUpNeverTakeOneThatTheFileGives) {
    const auto solid = [](std::string_view name, int side) {
        return fmt::format(
            "solid {0}\nfacet normal 0 0 1\nouter loop\nvertex 0 0 0\nvertex {1} 0 0\nvertex 0 {1} 0\n"
            "endloop\nendfacet\nendsolid\n",
            name, side);
    };
    const auto box = [](std::string_view def, int side) {
        return fmt::format("{0} Cube {{ width {1} height {1} depth {1} }}\n", def, side);
    };
    // Vertices 1 and 2 are a base of length 1, and the others lie at heights 1 to 4. Triangles 1 2
    // 3 to 1 2 6 thus have areas of 0.5, 1, 1.5 and 2, which sets their order in bySize.
    const std::string points = "Vertex 0 0 0\nVertex 1 0 0\nVertex 0 1 0\nVertex 0 2 0\nVertex 0 3 0\nVertex 0 4 0\n";
    const struct {
        int read;
        std::string name, file;
        std::vector<std::string> bySize;
    } cases[] = {
        {TSRN_READ_WAVEFRONT, "in.obj", Obj({"a b", "a_b", "a_b_1"}), {"a_b_1_1", "a_b", "a_b_1"}},
        {TSRN_READ_WAVEFRONT, "in.obj", Obj({"", "Object"}), {"Object_1", "Object"}},
        {TSRN_READ_DXF, "in.dxf", Dxf("", DxfFace("a b", 1) + DxfFace("a_b", 2)), {"a_b_1", "a_b"}},
        {TSRN_READ_DXF, "in.dxf", Dxf("", DxfFace("", 1) + DxfFace("Object", 2)), {"Object_1", "Object"}},
        {TSRN_READ_DXF,
         "in.dxf",
         Dxf("", DxfFace("A", 1) + DxfFace("A", 2, 3) + DxfFace("A_003", 3)),
         {"A", "A_003_1", "A_003"}},
        {TSRN_READ_DXF,
         "in.dxf",
         Dxf("", "0\n3DFACE\n11\n1\n22\n1\n23\n1\n" + DxfFace("UNKNOWN", 2)),
         {"UNKNOWN_1", "UNKNOWN"}},
        {TSRN_READ_STL, "in.stl", solid("A", 1) + solid("A", 2) + solid("A_1", 3), {"A", "A_1_1", "A_1"}},
        {TSRN_READ_VRML, "in.wrl", "#VRML V1.0 ascii\n" + box("", 1) + box("DEF Object", 2), {"Object_1", "Object"}},
        {TSRN_READ_VRML,
         "in.wrl",
         "#VRML V1.0 ascii\nDEF A Separator {" + box("", 1) + box("", 2) + "}" + box("DEF A-1", 3),
         {"A", "A-1_1", "A-1"}},
        {TSRN_READ_RENDERWARE,
         "in.rwx",
         "ModelBegin\nClumpBegin\n" + points +
             "Triangle 1 2 3\nTriangle 1 2 4 Tag 100\nColor 1 0 0\nTriangle 1 2 5\nColor 0 1 0\nTriangle 1 2 6\n"
             "ClumpEnd\nModelEnd\n",
         {"Object_000", "Object_000_2_1", "Object_000_1", "Object_000_2"}},
        {TSRN_READ_RENDERWARE,
         "in.rwx",
         "ModelBegin\nClumpBegin #Layer: A\n" + points + "Triangle 1 2 3\nColor 1 0 0\nTriangle 1 2 4\n" +
             "ClumpBegin #Layer: A_1\n" + points + "Triangle 1 2 5\nClumpEnd\nClumpEnd\nModelEnd\n",
         {"A", "A_1_1", "A_1"}},
    };
    // Needed for the case with pen 3: that face would go to "A_003", a layer the file has itself,
    // so it ends up in "A_003_1".
    Tsrn_WriteFlag(TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN, 1);
    for (const auto& [read, name, file, bySize] : cases) {
        EXPECT_EQ(Read(read, name, file), 1);
        EXPECT_EQ(NamesBySize(), bySize) << file;
    }
}

TEST_F(Names, OfRwxTexturesKeepTheFoldersThatHoldThem) {
    // The two images share a file name and differ in content, so reading them back through the
    // layers shows which one was really found.
    WriteFile("a/t.png", "red");
    WriteFile("b/t.png", "blue");
    ASSERT_EQ(Read(TSRN_READ_RENDERWARE, "in.rwx",
                   "ModelBegin\nClumpBegin\nVertex 0 0 0 UV 0 0\nVertex 1 0 0 UV 1 0\nVertex 0 1 0 UV 0 1\n"
                   "Vertex 0 2 0 UV 1 1\nTexture a/t.png\nTriangle 1 2 3\nTexture b/t.png\nTriangle 1 2 4\n"
                   "ClumpEnd\nModelEnd\n"),
              1);
    std::vector<std::string> images;
    for (const std::string& name : NamesBySize()) images.push_back(ReadFile(SnapshotLayer(name).texture));
    EXPECT_THAT(images, ElementsAre("red", "blue"));
}

// Layers of several files are told apart by a number in front. It has to go again afterwards, but
// a number that belongs to the file's own name has to stay, as in "01_Floor" or "4x4".
TEST_F(Names, LoseOnlyThePrefixesThatAMultiReadAdded) {
    // As long as a layer name can be, so a prefix must not cost it its end.
    const std::string longName(79, 'n');
    const struct {
        std::vector<std::vector<std::string>> files;
        std::vector<std::string> names;
    } cases[] = {
        {{{"01_Floor", "10mm_Bolt", "3D_Text", "4x4"}}, {"01_Floor", "10mm_Bolt", "3D_Text", "4x4"}},
        {{{"01_Floor"}, {"Floor", "02_Floor", "4x4", longName}}, {"01_Floor", "Floor", "02_Floor", "4x4", longName}},
        {{{"A"}, {"A", "2_A"}}, {"A", "2_A_1", "2_A"}},
    };
    for (const auto& [files, names] : cases) {
        std::vector<std::string> paths;
        for (const auto& materials : files)
            paths.push_back(WriteFile(fmt::format("{}.obj", paths.size()), Obj(materials)));
        // Pointers are collected only after the last path is stored, as a growing vector moves its
        // strings and would leave earlier pointers dangling.
        std::vector<char*> pointers;
        for (std::string& path : paths) pointers.push_back(path.data());
        ASSERT_EQ(Tsrn_Multi_Read(TSRN_READ_WAVEFRONT, static_cast<int>(paths.size()), 260, pointers.data(), 1), 1);
        // The order of the layers is free, but each name must occur as often as it is listed. In
        // the last case the second "A" can't be "2_A", which its file gives to another, so it
        // becomes "2_A_1".
        EXPECT_THAT(Snapshot().names(), testing::UnorderedElementsAreArray(names));
    }
}

}  // namespace
}  // namespace tsrn::test
