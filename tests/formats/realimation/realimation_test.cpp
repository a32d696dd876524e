/*
 * Tests reading and writing of RealiMation databases. For most reading tests the bytes are built
 * by hand: small functions return one record each as a string, and a test joins them behind the
 * file header and loads the result. Objects list instances as their children and instances list
 * objects, so the ids link the records into a tree. The file's y points up, so its point (x, y, z)
 * arrives in the model as (x, z, y).
 */
#include "support/file_pieces.h"
#include "support/format_test.h"

namespace tsrn::test {
namespace {

constexpr auto Ints = LittleEndian<int>;
constexpr auto Reals = LittleEndian<float>;

std::string Zeros(std::size_t count) {
    return std::string(count, '\0');
}
std::string IdList(const std::vector<int>& ids) {
    return Ints({static_cast<int>(ids.size())}) + Ints(ids);
}
// The stored number is one more than the length of the text, though two quotes surround it: M
// becomes 2 and then three bytes. An empty text is a bare 0 without quotes.
std::string Counted(const std::string& text) {
    return text.empty() ? Ints({0}) : Ints({static_cast<int>(text.size()) + 1}) + '"' + text + '"';
}
// The quotes inside the name make it look like a VIEW record to a reader that searches for
// keywords instead of stepping over the name by its length.
std::string Head(const std::string& keyword, int id) {
    return '"' + keyword + '"' + Ints({id}) + Counted("a\"VIEW\"b");
}

std::string Material(int id, const std::string& name, float red = 1) {
    return "\"MATERIAL\"" + Ints({id}) + Reals({red, 0.5, 0, 0, 0, 0, 0, 0.5, 0, 5, 0}) + IdList({7, 7}) + Ints({0}) +
           Counted(name);
}

std::string Polygon(int material, const std::vector<int>& corners) {
    std::string bytes = Ints({material, static_cast<int>(corners.size())});
    for (const int corner : corners) bytes += Ints({corner}) + Zeros(20);
    return bytes + Ints({0});
}

/// On the corners of the unit square in the file's ground plane.
std::string Square(int id, const std::vector<std::string>& polygons, const std::vector<int>& children = {}) {
    std::string bytes = Head("OBJECT", id) + Ints({4}) + Reals({0, 0, 0, 0, 0, 1, 1, 0, 1, 1, 0, 0}) +
                        Ints({static_cast<int>(polygons.size())});
    for (const std::string& polygon : polygons) bytes += polygon;
    // What follows the count of 1 takes 44 bytes here, with four vertices, but only the 4 bytes of
    // one id in Group, which has no vertices.
    return bytes + Ints({1}) + std::string(44, '"') + IdList(children);
}

std::string Group(int id, const std::vector<int>& children) {
    return Head("OBJECT", id) + Ints({0, 0}) + IdList({999}) + IdList(children);
}

std::string Instance(int id, const std::vector<int>& objects, float scale = 1, const Direction& move = {}) {
    std::string bytes = Head("INSTANCE", id) + Ints({1, static_cast<int>(objects.size())});
    for (const int object : objects) bytes += Ints({object}) + Zeros(16);
    // The matrix is written row by row, with the move in the last column.
    return bytes + Reals({scale, 0, 0, move[0], 0, scale, 0, move[1], 0, 0, scale, move[2]}) + Zeros(36);
}

std::string View(const std::vector<int>& instances) {
    return Head("VIEW", 1) + Zeros(56) + IdList(instances);
}

/// Their data is all quotes, so that a wrong length derails the search for keywords.
std::string SkippedRecords() {
    const auto data = [](std::size_t count) { return std::string(count, '"'); };
    return Head("IMAGE", 1) + Counted("a.bmp") + data(76) + Head("IMAGE", 2) + Ints({0, 3, 9, 5, 9}) + data(31 + 76) +
           Head("PATH", 1) + Ints({9, 9, 2, 9}) + data(128) + Head("LIGHT", 1) + data(56) + Ints({1}) + data(16) +
           Head("LIGHTING", 1) + data(44) + IdList({}) + Head("CAMERA", 1) + data(76) + "\"PROPERTIES\"" +
           Ints({0, 2, 5, 9, 1002}) + Counted("\"") + "\"UNHEARD_OF\"1234";
}

std::string Database(const std::string& records, int version = 1812) {
    return R"("Reality_Database""B"II)" + Ints({version, 17}) + Counted("by hand") + records;
}

/// The square under a scale of 2, and that under a move. The group also has children that lead nowhere.
std::string Nested() {
    // Instances 1 and 2 come before the objects they name, so a link cannot be followed at the
    // moment it is read. Object 77 and instance 88 do not exist, and instance 3 is empty.
    return Material(5, "") + SkippedRecords() + Instance(1, {11}, 1, {1, 2, 3}) + Instance(2, {10, 77}, 2) +
           Instance(3, {}) + Group(11, {2, 3, 88}) + Square(10, {Polygon(5, {0, 1, 2, 3})});
}

class RealiMation : public FormatTest {
protected:
    int Load(const std::string& bytes) const { return Read(TSRN_READ_REALIMATION, "in.rbs", bytes); }
    std::string Save() const { return Written(TSRN_WRITE_REALIMATION, "out.rbs"); }
};

TEST_F(RealiMation, NestedInstancesComposeInnerFirst) {
    // The empty view is passed over and the one after it decides. The square's corner (1, 0, 1) is
    // scaled to (2, 0, 2) and then moved to (3, 2, 5), which is (3, 5, 2) in the model. Moving
    // first would give (4, 4, 8) in the file's axes.
    ASSERT_EQ(Load(Database(Nested() + View({}) + View({1}) + View({2}))), 1);
    const LayerSnapshot layer = SnapshotLayer("Object_005");
    EXPECT_TRUE(HasBounds(layer, {1, 3, 2}, {3, 5, 2}));
    EXPECT_TRUE(Near(layer.facing(), {0, 0, 4}));
    EXPECT_TRUE(Near(layer.diffuse, {0.5, 0.25, 0}));

    // Without a view both filled instances are placed: instance 1 brings a square of area 4
    // through the group, and instance 2 brings another directly.
    ASSERT_EQ(Load(Database(Nested())), 1);
    EXPECT_NEAR(Snapshot().area(), 8, kTolerance);
}

TEST_F(RealiMation, MaterialsOfOneNameShareALayerOnlyIfTheyLookAlike) {
    ASSERT_EQ(Load(Database(Material(1, "M") + Material(2, "M") + Material(3, "M", 0) + Instance(1, {1}) +
                            Square(1, {Polygon(1, {0, 1, 2}), Polygon(2, {0, 2, 3}), Polygon(3, {1, 2, 3})}))),
              1);
    EXPECT_EQ(Tsrn_FaceCount("M"), 2);
    EXPECT_TRUE(Near(SnapshotLayer("M").diffuse, {0.5, 0.25, 0}));
    EXPECT_TRUE(Near(SnapshotLayer("M_1").diffuse, {0, 0.25, 0}));
}

TEST_F(RealiMation, PolygonsGoToTheLayersOfTheirMaterials) {
    // Two corners make a line. The polygon with corner 4, beyond the four vertices, and the one
    // with a single corner are dropped, while the one of unknown material 9 ends up in Last.
    ASSERT_EQ(Load(Database(Material(1, "Wire") + Material(2, "First") + Material(3, "Last") + Instance(1, {1}) +
                            Square(1, {Polygon(3, {0, 1, 2}), Polygon(9, {0, 2, 3}), Polygon(1, {0, 1}),
                                       Polygon(2, {1, 2, 3}), Polygon(2, {0, 1, 4}), Polygon(2, {0})}))),
              1);
    const ModelSnapshot model = Snapshot();
    EXPECT_EQ(model.layer("Wire").lines.size(), 1u);
    EXPECT_EQ(model.layer("First").triangles.size(), 1u);
    EXPECT_EQ(model.layer("Last").triangles.size(), 2u);
}

TEST_F(RealiMation, BadFiles) {
    const std::string square = Square(1, {Polygon(1, {0, 1, 2}), Polygon(1, {0, 2, 3})}, {1});
    std::string bomb = square;
    // Each level holds the one below it twice, so level 39 would stand for 2^38 squares although
    // the file is small.
    for (int level = 2; level < 40; ++level) bomb += Instance(level, {level - 1, level - 1}) + Group(level, {level});

    EXPECT_EQ(Load(Database(Nested(), 1813)), 0);
    EXPECT_EQ(Load(Database(Nested() + Head("OBJECT", 1) + Ints({-1}))), 0);
    EXPECT_EQ(Load(Database(Instance(1, {1}) + Head("OBJECT", 1) + Ints({0x7FFFFFFF}))), 0);
    EXPECT_EQ(Load(Database(bomb)), 0);

    ASSERT_EQ(Load(Database(Instance(1, {1}) + square)), 1) << "an object that owns itself";
    EXPECT_EQ(SnapshotLayer("UNKNOWN").triangles.size(), 2u);
    // The last 56 bytes follow the polygons, so cutting 70 takes 14 from the second polygon and
    // only the first remains.
    ASSERT_EQ(Load(Database(Instance(1, {1}) + square.substr(0, square.size() - 70))), 1) << "cut short";
    EXPECT_EQ(Snapshot().triangles.size(), 1u);
}

TEST_F(RealiMation, MeshesAndLinesComeBackInPlace) {
    BuildTexturedPair("");
    BuildLines();
    const ModelSnapshot before = Snapshot();
    const std::string file = Save();
    // The name out comes from out.rbs. Instance 19 places object 23, whose children are instances
    // 16 to 18, and the list that ends the file names only instance 19.
    EXPECT_THAT(file, HasSubstr("\"INSTANCE\"" + Ints({19}) + Counted("PLA_out") + Ints({1, 1, 23})));
    EXPECT_THAT(file, HasSubstr("\"OBJECT\"" + Ints({23}) + Counted("out") + Ints({0, 0, 0, 3, 16, 17, 18})));
    EXPECT_THAT(file, testing::EndsWith(Ints({400, 300, 0, 0, 593, 44, 25, 26, 0, 0, 0, 1, 19})));

    ASSERT_EQ(Load(file), 1);
    const ModelSnapshot after = Snapshot();
    EXPECT_THAT(after.names(), ElementsAre("MAT_Box", "MAT_Cube", "MAT_Lines"));
    EXPECT_TRUE(SameGeometry(after, before));
    EXPECT_TRUE(Near(after.layer("MAT_Box").diffuse, {254.0f / 255, 0, 0}));
}

TEST_F(RealiMation, LandscapeIsSandColouredOnlyInTheFile) {
    BuildSlope();
    SetDiffuse("Landscape", {0, 0.5, 0});
    const std::string file = Save();
    EXPECT_TRUE(Near(SnapshotLayer("Landscape").diffuse, {0, 0.5, 0}));
    EXPECT_THAT(file, testing::EndsWith(Ints({17, 18, 0, 0, 0, 1, 14})));

    ASSERT_EQ(Load(file), 1);
    const LayerSnapshot terrain = SnapshotLayer("MAT_Landscape");
    EXPECT_TRUE(Near(terrain.facing(), {-120, -300, 1200}));
    EXPECT_TRUE(Near(terrain.diffuse, {208.0f / 255, 192.0f / 255, 176.0f / 255}));
}

}  // namespace
}  // namespace tsrn::test
