/*
 * Checks two converters against small models: the reader of RTG files and the writer of Maya ASCII
 * scenes. The reading tests alter or compose RTG text, load it and compare the layers with known
 * bounds, colours and texture coordinates. The writing tests build a model, set options and call
 * Scene(), then look for exact pieces of the text or hand it to MayaMesh, which turns the arrays
 * back into triangles to compare with a snapshot. Height is the second coordinate in both kinds of
 * file and the third in the model, so a model point (1, 2, 3) stands in a scene as 1 3 -2.
 */
#include <map>
#include <sstream>

#include "support/format_test.h"

namespace tsrn::test {
namespace {

/// The one mesh of a scene, rebuilt from its arrays. Counts, ranges and edge loops are checked on the way.
class MayaMesh {
public:
    // Works in two passes, because a face can be built only when the vertices, edges, normals and
    // texture coordinates it points into have been read. Statements are cut at each semicolon,
    // quoted or not.
    explicit MayaMesh(const std::string& scene) {
        std::istringstream statements(scene);
        for (std::string statement; std::getline(statements, statement, ';');) ReadStatement(statement);
        // Both maps make an empty entry for a name they lack, so an array that the scene leaves
        // out passes as 0 equal to 0.
        for (const char* name : {".vt", ".ed", ".n", ".fc", ".uvst[0].uvsp"})
            EXPECT_EQ(declared_[name], Count(name)) << name;
        for (const Face& face : faces_) AddFace(face);
        // AddFace has counted a normal for each corner by now. A scene either has no normals at
        // all or exactly three numbers for each corner.
        EXPECT_TRUE(numbers_[".n"].empty() || 3 * normalCount_ == numbers_[".n"].size());
    }

    // Gives elements, not numbers: a texture coordinate takes two numbers, and a vertex, a normal
    // or an edge takes three. Faces are counted from their own list, since their words never reach
    // numbers_.
    int Count(const std::string& name) {
        if (name == ".fc") return static_cast<int>(faces_.size());
        return static_cast<int>(numbers_[name].size()) / (name == ".uvst[0].uvsp" ? 2 : 3);
    }

    Geometry geometry;

private:
    struct Face {
        std::vector<int> edges, uvs;
    };

    void ReadStatement(const std::string& statement) {
        // The width of 39 in the format below leaves one place for the terminating zero.
        char name[40];
        int first = 0, last = 0, used = 0;
        if (std::sscanf(statement.c_str(), " setAttr -s %d \"%39[^\"]", &first, name) == 2) declared_[name] = first;
        // The last bracket is the one wanted, as a name may hold an index of its own: in
        // ".uvst[0].uvsp[0:3]" the array is ".uvst[0].uvsp" and the range is 0 to 3.
        const std::size_t range = statement.rfind('[');
        // A statement without a range of the form [first:last] holds no array data and is left
        // here. %n stores how many characters were taken up to the closing quote and does not add
        // to the result, so two conversions are a full match.
        if (range == statement.npos || std::sscanf(&statement[range], "[%d:%d]\"%n", &first, &last, &used) != 2) return;

        const std::size_t start = statement.find('"') + 1;
        const std::string array = statement.substr(start, range - start);
        // Ranges must follow each other without gap or overlap. After ".fc[0:499]" the count is
        // 500, so the next one has to begin at 500.
        EXPECT_EQ(first, Count(array));
        std::istringstream words(statement.substr(range + used));
        // Numbers are the fallback: std::stod throws on a word that is neither a number nor known
        // here, which fails the test.
        for (std::string word; words >> word;) {
            if (word == "-type") {
                words >> word;
            } else if (word == "f") {
                faces_.push_back({ReadList(words), {}});
            } else if (word == "mu") {
                // The word after "mu" is skipped, and the counted list comes next. The list
                // belongs to the face read last, so an "f" has to come before it.
                words >> word;
                faces_.back().uvs = ReadList(words);
            } else {
                numbers_[array].push_back(std::stod(word));
            }
        }
        EXPECT_EQ(last + 1, Count(array));
    }

    static std::vector<int> ReadList(std::istream& words) {
        std::size_t size = 0;
        words >> size;
        std::vector<int> list(size);
        for (int& index : list) words >> index;
        return list;
    }

    // Gives the vertex at the start (end 0) or the finish (end 1) of an edge, whose three numbers
    // begin with these two. A negative edge is walked backwards, and ~edge is its index: -5 means
    // edge 4, so end 0 reads number 3 * 4 + 1 = 13, the second vertex, and end 1 reads number 12,
    // the first.
    int EdgeEnd(int edge, int end) {
        return static_cast<int>(numbers_[".ed"].at(edge < 0 ? 3 * ~edge + 1 - end : 3 * edge + end));
    }

    void AddFace(const Face& face) {
        // References into a std::map stay valid when other entries are added, so EdgeEnd may look
        // up its own array while these are in use.
        const std::vector<double>&xyz = numbers_[".vt"], &uv = numbers_[".uvst[0].uvsp"], &normals = numbers_[".n"];
        std::vector<Corner> corners;
        for (std::size_t k = 0; k < face.edges.size(); ++k) {
            // The edges must form a closed loop: each one finishes where the next starts, and the
            // last finishes where the first starts.
            EXPECT_EQ(EdgeEnd(face.edges[k], 1), EdgeEnd(face.edges[(k + 1) % face.edges.size()], 0));
            const int at = 3 * EdgeEnd(face.edges[k], 0);
            // Turns the height from the second place back to the third: 1 3 -2 in the file becomes
            // (1, 2, 3).
            corners.push_back({.position = {xyz.at(at), -xyz.at(at + 2), xyz.at(at + 1)}});
            // Normals have no indices of their own; they are taken in the order of the corners
            // over all faces. The count therefore goes up even when there are none, and faces must
            // be added in file order.
            if (const std::size_t n = 3 * normalCount_++; !normals.empty()) {
                corners.back().normal = {float(normals.at(n)), float(-normals.at(n + 2)), float(normals.at(n + 1))};
            }
            if (face.uvs.empty()) continue;
            corners.back().uv = {float(uv.at(2 * face.uvs[k])), float(uv.at(2 * face.uvs[k] + 1))};
        }
        // Cuts the polygon into a fan about its first corner, each triangle running against the
        // order of the loop: a quad 0 1 2 3 gives 2 1 0 and 3 2 0. Fewer than three corners give
        // nothing.
        for (std::size_t k = 2; k < corners.size(); ++k) {
            geometry.triangles.push_back({corners[k], corners[k - 1], corners[0]});
        }
    }

    // Sizes announced by "setAttr -s", by array name.
    std::map<std::string, int> declared_;
    // The plain numbers of each array, joined over all its ranges.
    std::map<std::string, std::vector<double>> numbers_;
    std::vector<Face> faces_;
    std::size_t normalCount_ = 0;  ///< Of the corners so far: each has one.
};

class Maya : public FormatTest {
protected:
    // The file name has a hyphen and capitals, so the tests also see how the root node is named
    // after it: "My_scene".
    std::string Scene(double scale = 1) const { return Written(TSRN_WRITE_MAYA_ASCII, "my-SCENE.ma", scale); }
    const std::string rtg_ = ReadFile(SourcePath("fuzz/corpus/rtg/scene.rtg"));
};

// Takes the first corner found at the position, even if others there differ. Without a match it
// gives (-1, -1), which no test here expects, so a missing corner fails the comparison.
Uv UvAt(const Geometry& geometry, const Point& position) {
    for (const Triangle& triangle : geometry.triangles) {
        for (const Corner& corner : triangle) {
            if (Near(corner.position, position)) return corner.uv;
        }
    }
    return {-1, -1};
}

TEST_F(Maya, ReadsRtgObjectsWithMaterialsUvsAndPlacement) {
    ASSERT_EQ(Read(TSRN_READ_MAYA_RTG, "a.rtg", rtg_), 1);
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.names(), ElementsAre("Moved", "Wall"));

    const LayerSnapshot& wall = model.layer("Wall");
    EXPECT_EQ(wall.triangles.size(), 4u);
    EXPECT_TRUE(HasBounds(wall, {0, 0, 0}, {5, 0, 3}));
    // Moved covers 2 by 1 and is expected to face (0, 0, 2) below, so this vector carries the area
    // as well as the direction.
    EXPECT_TRUE(Near(wall.facing(), {0, -8, 0}));
    EXPECT_TRUE(Near(wall.diffuse, {1, 0.5, 0}));
    EXPECT_EQ(wall.transparency, 0.25);
    EXPECT_THAT(wall.texture, testing::EndsWith("wood.png"));
    EXPECT_TRUE(Near(UvAt(wall, {5, 0, 0}), {0.5, 0.25}));
    EXPECT_TRUE(Near(UvAt(wall, {5, 0, 2}), {0.5, 0.75}));
    EXPECT_TRUE(Near(UvAt(wall, {0, 0, 0}), {0, 0}));

    const LayerSnapshot& moved = model.layer("Moved");
    EXPECT_TRUE(HasBounds(moved, {10, -30, 20}, {12, -29, 20}));
    EXPECT_TRUE(Near(moved.facing(), {0, 0, 2}));
    EXPECT_TRUE(Near(UvAt(moved, {10, -29, 20}), {0, 1}));
}

// A path with blanks and a comma has to arrive whole, with or without quotes. The slash in the
// expected ending shows that no quote is left in front of the name.
TEST_F(Maya, TheTexturePathOfAnRtgMayHoldBlanks) {
    for (const std::string path : {"old wood, red.png", "\"old wood, red.png\""}) {
        std::string rtg = rtg_;
        // The 8 is the length of "wood.png". The text is copied anew for each path, because
        // replace changes it.
        ASSERT_EQ(Read(TSRN_READ_MAYA_RTG, "a.rtg", rtg.replace(rtg.find("wood.png"), 8, path)), 1);
        EXPECT_THAT(Snapshot().layer("Wall").texture, testing::EndsWith("/old wood, red.png"));
    }
}

// The file name wins over the texture name whichever comes first, and it is enough alone.
TEST_F(Maya, TheTextureNameOfAnRtgIsANodeWhereThereIsAFile) {
    const std::string name = "TEXTURE_NAME wood.png\n", file = "TEXTURE_FILENAME maps/oak.png\n";
    for (const std::string& lines : {name + file, file + name, file}) {
        std::string rtg = rtg_;
        ASSERT_EQ(Read(TSRN_READ_MAYA_RTG, "a.rtg", rtg.replace(rtg.find(name), name.size(), lines)), 1);
        EXPECT_THAT(Snapshot().layer("Wall").texture, testing::EndsWith("/maps/oak.png")) << lines;
    }
}

TEST_F(Maya, AnRtgNodeIsPlacedByThoseAboveIt) {
    const std::string path = SourcePath("fuzz/corpus/rtg/hierarchy.rtg");
    ASSERT_EQ(Tsrn_Read(TSRN_READ_MAYA_RTG, path.c_str(), 1), 1);
    EXPECT_TRUE(HasBounds(SnapshotLayer("a"), {10, 0, 0}, {11, 0, 1}));
    EXPECT_TRUE(HasBounds(SnapshotLayer("b"), {60, 0, 0}, {61, 0, 1}));
    EXPECT_TRUE(HasBounds(SnapshotLayer("c"), {6, 0, 0}, {8, 0, 1}));
    EXPECT_TRUE(Near(SnapshotLayer("a").diffuse, {1, 1, 1}));
}

// Traced for a, in file coordinates: scaling turns the corner (0, 1, 0) into (0, 2, 0), the
// quarter turn about x into (0, 0, 2), and the one about z leaves it there. The corner (1, 0, 0)
// goes to (0, 1, 0). Moved by 10 and with the height put third, the bounds are (10, -2, 0) to (10,
// 0, 1). Turning about z first would spread the triangle along x instead.
TEST_F(Maya, ARtgNodeWithoutMatrixStandsByItsTranslationRotationAndScale) {
    const auto object = [](const std::string& name) {
        return "OBJECT_START " + name + " v3 p1\nVERTEX local\n0 0 0\n1 0 0\n0 1 0\nPOLYGON\nv 0 1 2\nOBJECT_END\n";
    };
    // The same quarter turns, in radians without a header line and in degrees with it.
    for (const auto& [header, angles] : {std::pair{"", "1.5707963 0 1.5707963"}, {"OUTPUT_DEGREES on\n", "90 0 90"}}) {
        ASSERT_EQ(Read(TSRN_READ_MAYA_RTG, "a.rtg",
                       "HEADER_TITLE Alias Rtg Output\n" + std::string(header) +
                           "HIERARCHY_LIST\n0 P a\n tran: 10 0 0\n rot: " + angles +
                           "\n scal: 1 2 1\n1 P b\n tran: 0 0 1\nEND_HIERARCHY_LIST\n" + object("a") + object("b")),
                  1);
        EXPECT_TRUE(HasBounds(SnapshotLayer("a"), {10, -2, 0}, {10, 0, 1}));
        // The offset of b, (0, 0, 1), is turned by its parent: about x to (0, -1, 0), then about z
        // to (1, 0, 0). So b stands at 11.
        EXPECT_TRUE(HasBounds(SnapshotLayer("b"), {11, -2, 0}, {11, 0, 1}));
    }
}

// Both files hold the same scene, so the bounds must equal those of one copy. Placing the first
// file's layers a second time would push them outside.
TEST_F(Maya, AnAddedRtgLeavesEarlierGeometryAlone) {
    std::string first = WriteFile("a.rtg", rtg_), second = WriteFile("b.rtg", rtg_);
    char* paths[] = {first.data(), second.data()};
    ASSERT_TRUE(Tsrn_Multi_Read(TSRN_READ_MAYA_RTG, 2, TSRN_PATH_SIZE, paths, 1));
    EXPECT_TRUE(HasBounds(Snapshot(), {0, -30, 0}, {12, 0, 20}));
}

TEST_F(Maya, RtgCountsAreNotTrusted) {
    // The counts fit an int, yet three coordinates for each vertex would not. The polygon also
    // comes before the few vertex numbers that exist, and the read has to end with 0.
    EXPECT_EQ(Read(TSRN_READ_MAYA_RTG, "a.rtg",
                   "header_title alias rtg output 2\nNUMBER_OF_OBJECTS 2000000000\nHIERARCHY_LIST\nEND_HIERARCHY_LIST\n"
                   "OBJECT_START a v2000000000 p1\nPOLYGON\nv 0 1 1999999999\nVERTEX\n1\n2\n"),
              0);
}

// The grid has 2 * 17 * 16 = 544 triangles and 18 * 17 = 306 vertices, hence the last indices 543
// and 305. MayaMesh checks that the ranges join up and agree with the sizes declared.
TEST_F(Maya, LongArraysAreSplitIntoRangesThatDescribeTheMesh) {
    AddMesh("Grid", WithUvs(GridMesh(17, 16)));
    Tsrn_TransferDone();
    const std::string scene = Scene();
    EXPECT_THAT(scene, HasSubstr("\tsetAttr \".fc[0:499]\" -type \"polyFaces\"\r\n\t\tf 3 "));
    EXPECT_THAT(scene, HasSubstr(";\r\n\tsetAttr \".fc[500:543]\"\r\n"));
    EXPECT_THAT(scene, HasSubstr(";\r\n\tsetAttr \".vt[166:305]\"  "));
    EXPECT_TRUE(SameGeometry(MayaMesh(scene).geometry, Snapshot(), {.uvs = true, .tolerance = 1e-3}));
}

TEST_F(Maya, QuadsLoseTheirDiagonals) {
    BuildBox();
    Tsrn_MakeQuads();
    const std::string scene = Scene();
    MayaMesh mesh(scene);
    // A box of triangles has 18 edges; without the 6 diagonals 12 are left.
    EXPECT_EQ(mesh.Count(".ed"), 12);
    EXPECT_EQ(CountOf(scene, "\tf 4 "), 6);
    EXPECT_TRUE(SameSurface(mesh.geometry, Snapshot()));
}

TEST_F(Maya, EachCornerHasItsOwnNormal) {
    Mesh box = WithNormals(BoxMesh({1, 2, 3}, {3, 6, 11}));
    // The first triangle now has other normals than its partner in the same side. Joining the two
    // would lose one set, so 5 quads are expected and that side stays as triangles.
    std::fill_n(box.normals.begin(), 3, Direction{0, 0, 1});
    AddMesh("Box", box);
    Tsrn_TransferDone();
    Tsrn_MakeQuads();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    const std::string scene = Scene();
    EXPECT_EQ(CountOf(scene, "\tf 4 "), 5);
    EXPECT_LT(scene.find("\".n["), scene.find("\".fc["));
    EXPECT_TRUE(SameGeometry(MayaMesh(scene).geometry, Snapshot(), {.normals = true}));
}

TEST_F(Maya, LandscapeBecomesQuads) {
    const Geometry folds = BuildFolds();
    Tsrn_SetTextureName("Landscape", "map.png");
    const Geometry terrain = MayaMesh(Scene()).geometry;
    EXPECT_TRUE(SameGeometry(terrain, folds));
    EXPECT_TRUE(Near(UvAt(terrain, {30, 0, 109}), {1, 0}));
}

TEST_F(Maya, HeaderMaterialsAndNormals) {
    // The path tests three things at once: backslashes become slashes, the quote is escaped, and
    // the semicolon stays in the string.
    BuildTexturedPair("c:\\maps\\a\";b.png");
    Tsrn_Set_Maya_Version("2008");
    Tsrn_WriteFlag(TSRN_OPTION_MAYA_LINEAR_UNIT, 4);
    Tsrn_WriteFlag(TSRN_OPTION_MAYA_ANGULAR_UNIT, 1);
    Tsrn_WriteFlag(TSRN_OPTION_MAYA_TIME_UNIT, 99);
    Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_AS_DIFFUSE, 0);
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    // A node name may not begin with a digit or hold a hyphen, so this one is expected as "_7_up".
    // No quads are made, so the box has 12 * 3 = 36 normals.
    AddMesh("7-up", WithNormals(BoxMesh()));
    Tsrn_TransferDone();

    const std::string scene = Scene();
    EXPECT_THAT(scene, StartsWith("//Maya ASCII 2008 scene\r\n//Name: My_scene.ma\r\n"));
    for (const char* part :
         {"requires maya \"2008\";\r\ncurrentUnit -l inch -a radian -t film;\r\ncreateNode transform -n \"My_scene\";",
          R"(createNode transform -n "_7_up" -p "My_scene";)", R"(setAttr -s 5 ".lnk";)", R"(setAttr -s 6 ".dsm";)",
          R"(setAttr ".colorGain" -type "float3" 1.0 0 0;)", R"(/maps/a\";b.png";)", R"(setAttr -s 36 ".n";)",
          "// End of My_scene.ma\r\n"}) {
        EXPECT_THAT(scene, HasSubstr(part));
    }
}

TEST_F(Maya, CloudBecomesParticles) {
    BuildPoints();
    const std::string scene = Scene();
    EXPECT_THAT(scene, HasSubstr("\tsetAttr \".pos0\" -type \"vectorArray\" 4 1.0 3.0 -2.0\r\n"
                                 "\t\t -4.0 6.0 -5.0 7.0 9.0 8.0 0.5 -1.0 -0.25;\r\n"));
    EXPECT_THAT(scene, HasSubstr("\tsetAttr \".id0\" -type \"doubleArray\" 4 0 1 2 3;\r\n"));
    EXPECT_THAT(scene, HasSubstr("4 3.402823e+38 3.402823e+38\r\n\t\t3.402823e+38 3.402823e+38;\r\n"));
    EXPECT_THAT(scene, HasSubstr(R"(connectAttr ":time1.o" "Points_particleShape.cti";)"));
}

// With a scale of 2 Top stands at 0 8 -4, and Leaf is 20 away from Middle. Middle is not put out,
// but Leaf still names it as its parent and keeps to it, and two meshes are left.
TEST_F(Maya, NestedTransformsLieRelativeToTheParentThatTheyName) {
    BuildChain();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    Tsrn_SetLayerOutputFlag("Middle", 0);
    const std::string scene = Scene(2);
    EXPECT_THAT(scene, HasSubstr("\"Top\" -p \"My_scene\";\r\n\tsetAttr \".t\" -type \"double3\" 0 8.0 -4.0;"));
    EXPECT_THAT(scene, HasSubstr("\"Leaf\" -p \"Middle\";\r\n\tsetAttr \".t\" -type \"double3\" 20.0 0 0;"));
    EXPECT_EQ(CountOf(scene, "\".vt[0:7]\"  0 0 0\r\n"), 2);

    // Without Top as well, Leaf names no parent, so its full position is expected: 20 4 -2 at a
    // scale of 1.
    Tsrn_SetLayerOutputFlag("Top", 0);
    EXPECT_THAT(Scene(), HasSubstr("-n \"Leaf\";\r\n\tsetAttr \".t\" -type \"double3\" 20.0 4.0 -2.0;"));
}

// Top is expected at 0 4 -2 under the root, half of what the chain gives at a scale of 2.
TEST_F(Maya, AGroupPassesItsParentOn) {
    BuildGroupedChain();
    EXPECT_THAT(Scene(), HasSubstr("\"Top\" -p \"My_scene\";\r\n\tsetAttr \".t\" -type \"double3\" 0 4.0 -2.0;"));
}

TEST_F(Maya, AnAvatarStandsOnItsPelvis) {
    BuildAvatar();
    EXPECT_THAT(Scene(), HasSubstr("\"Top\" -p \"My_scene\";\r\n\tsetAttr \".t\" -type \"double3\" 0 0 0;"));
}

// "box.ma" would give the root the name of the layer Box, so an underscore is added to the root
// and the layer keeps its name. In the second file name the blank and the inner dot become
// underscores.
TEST_F(Maya, TheRootHasALegalNameThatNoLayerHas) {
    BuildTexturedPair("");
    const std::string scene = Written(TSRN_WRITE_MAYA_ASCII, "box.ma");
    EXPECT_THAT(scene, HasSubstr(R"(createNode transform -n "Box" -p "Box_";)"));
    EXPECT_THAT(scene, HasSubstr(R"(createNode transform -n "Box_";)"));
    EXPECT_THAT(Written(TSRN_WRITE_MAYA_ASCII, "my scene v1.2.ma"), HasSubstr(R"(-n "Box" -p "My_scene_v1_2";)"));
}

TEST_F(Maya, RecordsOfOneLayerShareAMesh) {
    const ModelSnapshot boxes = BuildLayerOfTwoRecords();
    MayaMesh mesh(Scene());
    EXPECT_TRUE(SameGeometry(mesh.geometry, boxes, {.uvs = true}));
    // Two boxes of 12 triangles with 3 corners each. A second mesh would start its ranges at 0
    // again and fail in MayaMesh.
    EXPECT_EQ(mesh.Count(".n"), 72);
}

// Rows are 20 apart, so the last of 602 lies at 601 * 20 = 12020. Fewer vertices than 4 * 602 must
// be written, yet the far corner still has to carry the end of the texture.
TEST_F(Maya, LandscapeUvsReachTheLastRowOfAnUnevenWindow) {
    BuildLandscape(4, 602, [](int, int) { return 5; });
    Tsrn_SetTextureName("Landscape", "map.png");
    MayaMesh mesh(Scene());
    EXPECT_LT(mesh.Count(".vt"), 4 * 602);
    EXPECT_TRUE(Near(UvAt(mesh.geometry, {30, 12'020, 5}), {1, 1}));
}

TEST_F(Maya, ColoredCloudBecomesParticlesOfEachPen) {
    BuildPoints();
    api::Call([](TTsrnBase& state) {
        // Gives the four points two pens, so each pen gets a particle object of two points. The
        // model must still have its single layer after writing.
        for (const int pen : {1, 3, 3, 1}) state.model().dxfDataList.first()->cloudColors.Append({.pen = pen});
    });
    EXPECT_EQ(CountOf(Scene(), R"(".pos0" -type "vectorArray" 2 )"), 2);
    EXPECT_EQ(Tsrn_LayerCount(), 1);
}

}  // namespace
}  // namespace tsrn::test
