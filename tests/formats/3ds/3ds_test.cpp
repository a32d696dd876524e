/*
 * Checks the reading and writing of 3D Studio files in their binary and ASCII forms. Small
 * functions build a binary file from the inside out: numbers and names go into chunks, chunks into
 * materials, meshes and nodes, and these into a whole file, which the library reads from the
 * test's folder. The tests then compare a snapshot of the model with positions worked out by hand.
 * Written files are read back or searched for the bytes that the same functions make, so a mistake
 * in the functions could affect both directions.
 */
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::UnorderedElementsAre;

constexpr auto Words = LittleEndian<std::uint16_t>;
constexpr auto Floats = LittleEndian<float>;

// Names end with a zero byte, which is part of the data and counts towards the size of the chunk.
std::string Name(const std::string& name) {
    return name + '\0';
}

// A chunk is a two-byte id, a four-byte size and the data. The size includes these 6 bytes: three
// floats take 12 bytes, so their chunk states 18.
std::string Chunk(std::uint16_t id, const std::string& data) {
    return Words({id}) + LittleEndian<std::uint32_t>({static_cast<std::uint32_t>(data.size() + 6)}) + data;
}

// Further chunks go between the name and the diffuse color, so a reader that loses its place in
// them misses the color.
std::string Material(const std::string& name, const Color& color, const std::string& more = "") {
    return Chunk(0xAFFF, Chunk(0xA000, Name(name)) + more +
                             Chunk(0xA020, Chunk(0x0010, Floats({color[0], color[1], color[2]}))));
}

// Gives one face to a material: the name, a count of 1 and the number of the face. It belongs
// inside the chunk of the faces.
std::string Group(const std::string& material, std::uint16_t face) {
    return Chunk(0x4130, Name(material) + Words({1, face}));
}

/// The tetrahedron on the origin and (1, 0, 0), (0, 2, 0), (0, 0, 3): its volume is 1.
std::string Tetrahedron(const std::string& name, const std::string& beforeFaces = "", const std::string& groups = "") {
    // Each face is three corners and a word of flags. Faces 0, 1 and 2 lie on the planes Z = 0, Y
    // = 0 and X = 0, and face 3 is the slanted one, which alone touches the three outer corners.
    // Several tests give a single face to a second material and recognize it by its bounds.
    return Chunk(
        0x4000,
        Name(name) +
            Chunk(0x4100, Chunk(0x4110, Words({4}) + Floats({0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 3})) + beforeFaces +
                              Chunk(0x4120, Words({4, 0, 2, 1, 0, 0, 1, 3, 0, 0, 3, 2, 0, 1, 2, 3, 0}) + groups)));
}

/// A track of one key that has a tension value.
std::string Track(std::uint16_t id, std::initializer_list<float> key) {
    // After the flags and four unused words come the number of keys, 1, and the frame, 0, as two
    // words each. The last word has the bit for the tension set, so 0.5 precedes the key. A reader
    // that ignored it would take 0.5 for the first coordinate.
    return Chunk(id, Words({0, 0, 0, 0, 0, 1, 0, 0, 0, 1}) + Floats({0.5}) + Floats(key));
}
std::string Position(float x, float y, float z) {
    return Track(0xB020, {x, y, z});
}

// The parent number of a node that has no parent.
constexpr std::uint16_t kTop = 0xFFFF;

// The number of the node comes first, then the name of its object, two words of flags and the
// number of the parent. Tracks, pivots and the names of instances follow as further chunks.
std::string Node(std::uint16_t id, std::uint16_t parent, const std::string& object, const std::string& more) {
    return Chunk(0xB002, Chunk(0xB030, Words({id})) + Chunk(0xB010, Name(object) + Words({0, 0, parent})) + more);
}

// The chunk for the nodes is there even if it is empty.
std::string File(const std::string& editor, const std::string& nodes = "") {
    return Chunk(0x4D4D, Chunk(0x3D3D, editor) + Chunk(0xB000, nodes));
}

class Studio3d : public LibraryTest {
protected:
    Studio3d() { Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0); }

    int Read(const std::string& bytes) { return Tsrn_Read(TSRN_READ_3D_STUDIO, WriteFile("in.3ds", bytes).c_str(), 1); }

    // Returns whatever is in the file afterwards. If the library refuses to write, that is the
    // earlier content, on which the test of large layers relies.
    std::string Write(int format) {
        Tsrn_Write(format, Path("out.3ds").c_str(), 1);
        return ReadFile("out.3ds");
    }
};

TEST_F(Studio3d, SplitsAMeshByItsMaterials) {
    // The bytes after the percentage must not make the reader lose its place.
    const std::string transparency = Chunk(0xA050, Chunk(0x0030, Words({25})) + "junk");
    // Face 0 is blue, found without regard to case, face 1 is green, and faces 2 and 3 have no
    // group. These stay in Body and take the first material, red. The parts are numbered in the
    // order of the materials, not of the groups, so green is Body_1 and blue Body_2.
    ASSERT_TRUE(
        Read(File(Material("red", {1, 0, 0}, transparency) + Material("green", {0, 1, 0}) +
                  Material("blue", {0, 0, 1}) + Tetrahedron("Body", "", Group("BLUE", 0) + Group("green", 1)))));

    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), UnorderedElementsAre("Body", "Body_1", "Body_2"));
    EXPECT_NEAR(model.volume(), 1, kTolerance);
    EXPECT_EQ(model.layer("Body").triangles.size(), 2u);
    EXPECT_TRUE(Near(model.layer("Body").diffuse, {1, 0, 0}));
    EXPECT_FLOAT_EQ(model.layer("Body").transparency, 0.25f);
    EXPECT_TRUE(Near(model.layer("Body_1").diffuse, {0, 1, 0}));
    EXPECT_TRUE(HasBounds(model.layer("Body_2"), {0, 0, 0}, {1, 2, 0}));
    EXPECT_EQ(model.layer("Body_1").parent, "Body");
    EXPECT_EQ(model.layer("Body_2").parent, "Body");
}

TEST_F(Studio3d, ReadsChunksInAnyOrder) {
    const std::string vertices = Chunk(0x4110, Words({3}) + Floats({0, 0, 0, 1, 0, 0, 0, 1, 0}));
    const std::string uvs = Chunk(0x4140, Words({3}) + Floats({0, 0, 1, 0, 0, 1}));
    const std::string faces = Chunk(0x4120, Words({1, 0, 1, 2, 0}) + Group("Red", 0));
    // The groups are inside the chunk of the faces, and the coordinates may come before or after
    // it, so the reader cannot build the mesh until it has seen the last chunk.
    for (const std::string& mesh : {vertices + uvs + faces, vertices + faces + uvs, faces + uvs + vertices}) {
        const std::string object = Chunk(0x4000, Name("Sail") + Chunk(0x4100, mesh));
        for (const std::string& editor : {Material("Red", {1, 0, 0}) + object, object + Material("Red", {1, 0, 0})}) {
            ASSERT_TRUE(Read(File(editor)));
            Geometry expected;
            // The corners 0, 1, 2 are expected as 0, 2, 1, since the model winds its faces the
            // other way round.
            expected.triangles = {{{{{0, 0, 0}, {0, 0}}, {{0, 1, 0}, {0, 1}}, {{1, 0, 0}, {1, 0}}}}};
            EXPECT_TRUE(SameGeometry(Snapshot(), expected, {.uvs = true}));
            EXPECT_EQ(Snapshot().layer("Sail").diffuse, (Color{1, 0, 0}));
        }
    }
}

TEST_F(Studio3d, PosesTheObjectThatANodeNames) {
    const std::string materials = Material("a", {1, 0, 0}) + Material("b", {0, 1, 0});
    // The second part of Box would be called Box_1, but an object has that name. The nodes must
    // still find their objects by the names in the file, not by those the layers end up with.
    ASSERT_TRUE(Read(File(materials + Tetrahedron("Box", "", Group("b", 3)) + Tetrahedron("Box_1") +
                              Tetrahedron("кра") + Tetrahedron("син"),
                          Node(0, kTop, "Box", "") + Node(1, kTop, "син", Position(20, 0, 0)) +
                              Node(2, 1, "Box_1", Position(10, 0, 0)) + Node(3, kTop, "кра", Position(40, 0, 0)))));
    const ModelSnapshot model = Snapshot();
    // Each Cyrillic name is three letters of two bytes, which become six underscores. The two
    // names then collide, and the second gets _1 at its end.
    ASSERT_THAT(model.names(), UnorderedElementsAre("Box", "Box_1", "Box_1_1", "______", "_______1"));
    // Box_1 is at 20 + 10 = 30, below a node that comes earlier in the file.
    EXPECT_TRUE(HasBounds(model.layer("Box_1"), {30, 0, 0}, {31, 2, 3}));
    EXPECT_EQ(model.layer("Box_1").parent, "_______1");
    EXPECT_EQ(model.layer("Box_1_1").parent, "Box");
    EXPECT_TRUE(HasBounds(model.layer("______"), {40, 0, 0}, {41, 2, 3}));
}

TEST_F(Studio3d, TellsMaterialsApartByTheEndsOfLongNames) {
    const std::string red = "Polished granite, red", blue = "Polished granite, blue";
    ASSERT_TRUE(Read(File(Material(red, {1, 0, 0}) + Material(blue, {0, 0, 1}) +
                          Tetrahedron("Body", "", Group(blue, 0) + Group("polished granite", 1)))));
    // The two names share their first 16 characters. The full name finds blue for face 0, while
    // the name cut to 16 finds red for face 1. With the two faces that have no group, Body keeps
    // three.
    EXPECT_EQ(SnapshotLayer("Body").triangles.size(), 3u);
    EXPECT_TRUE(Near(SnapshotLayer("Body_1").diffuse, {0, 0, 1}));
}

// A scene with a turned parent and its child, a mirrored object of two materials, and two
// instances of the child, one with a pivot. It also serves as the file that is cut short in a
// later test.
std::string PosedScene() {
    const std::string uvs = Chunk(0x4140, Words({4}) + Floats({-1.5, 0, 0, 0, 0, 1, 1, 1}));
    const std::string mirrored = Chunk(0x4160, Floats({-1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}));
    const std::string instance = Chunk(0xB011, Name("Copy"));
    return File(Material("a", {1, 0, 0}) + Material("b", {0, 1, 0}) + Tetrahedron("Parent") +
                    Tetrahedron("Child", uvs) + Tetrahedron("Mirror", mirrored, Group("b", 3)),
                Node(0, kTop, "Parent", Position(10, 0, 0) + Track(0xB021, {std::numbers::pi_v<float> / 2, 0, 0, 1})) +
                    Node(1, 0, "Child", Position(0, 5, 0)) + Node(2, kTop, "Mirror", Track(0xB022, {-1, 1, 1})) +
                    Node(3, kTop, "Child", instance + Position(0, 0, 20)) +
                    Node(4, kTop, "Child", instance + Position(0, 0, 30) + Chunk(0xB013, Floats({1, 0, 0}))));
}

TEST_F(Studio3d, PosesObjectsByTheirFirstKeys) {
    ASSERT_TRUE(Read(PosedScene()));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), UnorderedElementsAre("Parent", "Child", "Mirror", "Mirror_1", "Copy", "Copy_001"));
    // Five objects of volume 1. A mirrored one whose faces were not turned round would count as
    // -1.
    EXPECT_NEAR(model.volume(), 5, kTolerance);
    // The quarter turn takes (x, y) to (y, -x), so the extent of 1 by 2 becomes 2 by 1 below the X
    // axis, and the position adds 10.
    EXPECT_TRUE(HasBounds(model.layer("Parent"), {10, -1, 0}, {12, 0, 3}));
    // The offset (0, 5, 0) is turned along with the parent into (5, 0, 0), which puts the child
    // and its pivot at 15.
    EXPECT_TRUE(HasBounds(model.layer("Child"), {15, -1, 0}, {17, 0, 3}));
    // The object has a mirrored matrix and a mirroring scale, yet it ends up mirrored once.
    EXPECT_TRUE(HasBounds(model.layer("Mirror_1"), {-1, 0, 0}, {0, 2, 3}));
    EXPECT_TRUE(HasBounds(model.layer("Copy"), {0, 0, 20}, {1, 2, 23}));
    // The pivot at X = 1 is subtracted first, which moves the extent from 0..1 to -1..0.
    EXPECT_TRUE(HasBounds(model.layer("Copy_001"), {-1, 0, 30}, {0, 2, 33}));
    EXPECT_EQ(model.layer("Child").parent, "Parent");
    Point pivot{};
    Tsrn_GetLayerPivotPoint("Child", pivot.data());
    EXPECT_TRUE(Near(pivot, {15, 0, 0}));
    ASSERT_TRUE(model.layer("Copy").hasUvs);
    // The corner with a U of -1.5 is expected at -1.5 + 2 = 0.5, moved by a whole number so that
    // the image looks the same. Being the first corner of its face, it comes last in the model.
    EXPECT_TRUE(Near(model.layer("Copy").triangles[0][2].uv, {0.5, 0}));

    Tsrn_WriteFlag(TSRN_OPTION_3DS_USE_KEYFRAMER, 0);
    ASSERT_TRUE(Read(PosedScene()));
    // Without the nodes, the objects stay where their vertices are stored, on top of each other.
    EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 3}));
}

TEST_F(Studio3d, AnEarlyFileCountsPivotsFromTheMiddlesOfItsObjects) {
    const std::string early = Chunk(0x0001, Words({3, 0}));
    const std::string materials = Material("a", {1, 0, 0}) + Material("b", {0, 1, 0});
    const std::string nodes = Node(0, kTop, "Body", Chunk(0xB013, Floats({0, 0, -1.5})) + Position(0.5, 1, 0)) +
                              Node(1, 0, "Arm", Position(10, 0, 1.5)) +
                              Node(2, kTop, "Arm", Chunk(0xB011, Name("Copy")) + Position(0, 0, 20)) +
                              Node(3, kTop, "Still", "");
    const std::string arm = Tetrahedron("Arm", "", Group("b", 0)) + Tetrahedron("Still");
    ASSERT_TRUE(Read(File(early + materials + Tetrahedron("Body") + arm, nodes)));
    const ModelSnapshot model = Snapshot();
    // The middle of the object is (0.5, 1, 1.5), and the pivot adds -1.5 in Z. That gives (0.5, 1,
    // 0), the very position of the node, so nothing moves.
    EXPECT_TRUE(HasBounds(model.layer("Body"), {0, 0, 0}, {1, 2, 3}));
    // The node is at (0.5, 1, 0) + (10, 0, 1.5) and the middle of the arm at (0.5, 1, 1.5), which
    // leaves a shift of 10 along X.
    EXPECT_TRUE(HasBounds(model.layer("Arm"), {10, 0, 0}, {11, 2, 3}));
    // This part is flat, but it moves with the middle of the whole object. Its own middle would
    // put it 1.5 higher.
    EXPECT_TRUE(HasBounds(model.layer("Arm_1"), {10, 0, 0}, {11, 2, 0}));
    // The middle goes to (0, 0, 20), so a height of 3 reaches from 18.5 to 21.5.
    EXPECT_TRUE(HasBounds(model.layer("Copy"), {-0.5, -1, 18.5}, {0.5, 1, 21.5}));
    // A node without a position leaves its object in place instead of taking its middle to the
    // origin.
    EXPECT_TRUE(HasBounds(model.layer("Still"), {0, 0, 0}, {1, 2, 3}));

    // A matrix that leaves everything in place changes nothing for Body. Arm has its origin at X =
    // 4 and counts from there: its extent starts at 0 - 4 + 10.5 = 6.5, and Y and Z start at the
    // node's 1 and 1.5.
    const auto frame = [](float x) { return Chunk(0x4160, Floats({1, 0, 0, 0, 1, 0, 0, 0, 1, x, 0, 0})); };
    ASSERT_TRUE(Read(File(early + Tetrahedron("Body", frame(0)) + Tetrahedron("Arm", frame(4)), nodes)));
    EXPECT_TRUE(HasBounds(SnapshotLayer("Body"), {0, 0, 0}, {1, 2, 3}));
    EXPECT_TRUE(HasBounds(SnapshotLayer("Arm"), {6.5, 1, 1.5}, {7.5, 3, 4.5}));
}

TEST_F(Studio3d, AMeshBelowACameraOrLightStaysWhereItIsStored) {
    for (const std::uint16_t kind : {0xB003, 0xB004, 0xB005, 0xB006, 0xB007}) {
        const std::string parent = Chunk(kind, Chunk(0xB030, Words({7})) + Position(-50, 0, 0));
        // The parent has the number 7 and follows its child in the file, so numbers must be
        // resolved after the last node. Applying just one of the offsets 50 and -50 would move the
        // mesh, and so would the 5 of the grandchild.
        ASSERT_TRUE(
            Read(File(Tetrahedron("Child") + Tetrahedron("Grandchild"),
                      Node(1, 7, "Child", Position(50, 0, 0)) + parent + Node(2, 1, "Grandchild", Position(0, 5, 0)))));
        EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 0}, {1, 2, 3}));
        EXPECT_EQ(SnapshotLayer("Grandchild").parent, "Child");
    }
}

TEST_F(Studio3d, AGammaCorrectedColorIsPassedOver) {
    const std::string corrected = Chunk(0x0012, {0, '\xFF', 0});
    // Alone, the corrected color leaves the material black. After a plain one it must not replace
    // it, so red stays.
    const std::pair<std::string, Color> cases[] = {{corrected, {0, 0, 0}},
                                                   {Chunk(0x0011, {'\xFF', 0, 0}) + corrected, {1, 0, 0}}};
    for (const auto& [colors, expected] : cases) {
        ASSERT_TRUE(Read(File(Chunk(0xAFFF, Chunk(0xA000, Name("m")) + Chunk(0xA020, colors)) + Tetrahedron("A"))));
        EXPECT_TRUE(Near(SnapshotLayer("A").diffuse, expected));
    }
}

TEST_F(Studio3d, TheStrengthOfTheShineDimsItsColor) {
    const std::string color = Chunk(0xA030, Chunk(0x0010, Floats({0.8, 0.4, 0.2})));
    // The strength comes as a whole percentage or as a fraction, before or after the color. A
    // fraction of 0.25 turns 0.8 into 0.2, and without any strength the color stays as it is.
    const auto strength = [](const std::string& percent) { return Chunk(0xA041, percent); };
    const std::pair<std::string, Color> cases[] = {
        {color, {0.8, 0.4, 0.2}},
        {color + strength(Chunk(0x0030, Words({50}))), {0.4, 0.2, 0.1}},
        {strength(Chunk(0x0031, Floats({0.25}))) + color, {0.2, 0.1, 0.05}},
        {color + strength(Chunk(0x0030, Words({0}))), {0, 0, 0}},
    };
    for (const auto& [chunks, expected] : cases) {
        ASSERT_TRUE(Read(File(Material("m", {1, 1, 1}, chunks) + Tetrahedron("A"))));
        Color specular;
        Tsrn_GetMaterial_F3("A", TSRN_MATERIAL_SPECULAR_COLOR, specular.data());
        EXPECT_TRUE(Near(specular, expected));
    }
}

TEST_F(Studio3d, AMirroredInstanceFacesOutWithAllItsMaterials) {
    const std::string texture = Chunk(0xA200, Chunk(0xA300, Name("a.png")));
    ASSERT_TRUE(
        Read(File(Material("a", {1, 0, 0}, texture) + Material("b", {0, 1, 0}) + Tetrahedron("Body", "", Group("b", 3)),
                  Node(0, kTop, "Body", Chunk(0xB011, Name("Left")) + Track(0xB022, {-1, 1, 1})))));
    const ModelSnapshot model = Snapshot();
    ASSERT_THAT(model.names(), UnorderedElementsAre("Body", "Body_1", "Left", "Left_001"));
    // Body has no node of its own and stays as it is beside its instance, so there are two volumes
    // of 1. Mirroring must not turn the second into -1.
    EXPECT_NEAR(model.volume(), 2, kTolerance);
    // Holds the slanted face with the second material. Parts of an instance are numbered with
    // three digits, unlike those of an object.
    EXPECT_TRUE(HasBounds(model.layer("Left_001"), {-1, 0, 0}, {0, 2, 3}));
    EXPECT_EQ(model.layer("Left_001").parent, "Left");
    EXPECT_THAT(model.layer("Left").texture, testing::EndsWith("a.png"));
    EXPECT_EQ(model.layer("Body_1").texture, "");
}

TEST_F(Studio3d, AMaterialIsWrittenAsItWasRead) {
    const auto percent = [](std::uint16_t id, int value) {
        // A negative percentage wraps in 16 bits: -20 is stored as 65516, and a reader has to take
        // the word as signed to get -20 back.
        return Chunk(id, Chunk(0x0030, Words({static_cast<std::uint16_t>(value)})));
    };
    const std::string settings =
        percent(0xA052, -20) + percent(0xA053, 50) + Chunk(0xA240, "") + Chunk(0xA250, "") + Chunk(0xA081, "");
    const std::string mask = Chunk(0xA210, Chunk(0x0030, Words({100})) + Chunk(0xA300, Name("holes.png")));
    const std::string uvs = Chunk(0x4140, Words({4}) + Floats({0, 0, 1, 0, 0, 1, 1, 1}));
    ASSERT_TRUE(Read(File(Material("a", {1, 0, 0}, settings + mask + Chunk(0xA040, Chunk(0x0031, Floats({0.5})))) +
                          Tetrahedron("Body", uvs))));
    const std::string written = Write(TSRN_WRITE_3D_STUDIO_BINARY);
    // Each string is one unbroken run, so the order of its chunks counts too. The shininess was
    // read as the fraction 0.5 and is written as 50 percent, and the strength that the file did
    // not give is written as 100.
    for (const std::string& chunks : {percent(0xA040, 50) + percent(0xA041, 100), settings, mask})
        EXPECT_THAT(written, HasSubstr(chunks));
}

TEST_F(Studio3d, SurvivesCutFilesAndCircularParents) {
    const std::string whole = PosedScene();
    // Cuts the file at every fifth byte, within ids, sizes, names and numbers. The results do not
    // matter, as long as the reader returns.
    for (std::size_t size = 1; size < whole.size(); size += 5) Read(whole.substr(0, size));

    // Each node names the other as its parent. Following parents until there is none would never
    // end, and both meshes must still arrive.
    ASSERT_TRUE(Read(File(Tetrahedron("A") + Tetrahedron("B"), Node(0, 1, "A", "") + Node(1, 0, "B", ""))));
    EXPECT_NEAR(Snapshot().volume(), 2, kTolerance);
}

TEST_F(Studio3d, ReadsTheAsciiFormWithAnyLineEnd) {
    const char* const lines[] = {"",
                                 "Ambient light color: Red=0.3 Green=0.3 Blue=0.3",
                                 "Named object: \"Camera01\"",
                                 "Camera (50mm)",
                                 "Named object: \"Sheet\"",
                                 "Tri-mesh, Vertices: 4     Faces: 2",
                                 "Vertex list:",
                                 "Vertex 0:  X:0 Y:0 Z:1 U:0 V:0",
                                 "Vertex 1:\tX: 2\tY: 0 Z: 1 U: 1 V: 0",
                                 "Vertex 2:  X:2 Y:3 Z:1 U:1 V:1",
                                 "Vertex 3:  X:0 Y:3 Z:1 U:0 V:1",
                                 "Face list:",
                                 "Face 0:    A:0 B:1 C:2 AB:1 BC:1 CA:0",
                                 "Material:\"RED\"",
                                 "Face 1:    A:0 B:2 C:3 AB:0 BC:1 CA:1",
                                 "Material:\"BLUE\"",
                                 "Face 2:    A:1 B:2 C:3"};
    // The header announces two faces, so Face 2 has to be ignored, or the area would exceed the 2
    // * 3 = 6 expected below. The camera has no mesh and must not become a layer.
    for (const char* lineEnd : {"\r", "\n", "\r\n"}) {
        std::string text;
        for (const char* line : lines) text += std::string(line) + lineEnd;
        ASSERT_TRUE(Read(text));
        const ModelSnapshot model = Snapshot();
        ASSERT_THAT(model.names(), ElementsAre("Sheet", "Sheet_1"));
        EXPECT_TRUE(HasBounds(model, {0, 0, 1}, {2, 3, 1}));
        EXPECT_TRUE(Near(model.facing(), {0, 0, 6}));
        // The first corner in the model is vertex 2, the last one in the file, because of the
        // reversed winding.
        EXPECT_TRUE(Near(model.layer("Sheet").triangles[0][0].uv, {1, 1}));
        // This form names materials without describing them, so a layer called RED is still white.
        EXPECT_TRUE(Near(model.layer("Sheet").diffuse, {1, 1, 1}));
    }
}

TEST_F(Studio3d, NamesTheBodyPartsOfAnAvatarAndWritesThemBack) {
    ASSERT_TRUE(Read(File(Tetrahedron("PELVIS") + Tetrahedron("back") + Tetrahedron("torsoBadge"))));
    EXPECT_THAT(Snapshot().names(), UnorderedElementsAre("Pelvis", "Torso", "TorsoBadge"));
    const std::string written = Write(TSRN_WRITE_3D_STUDIO_BINARY);
    // The part that is called Torso in the model goes back under the name it had in the file.
    EXPECT_THAT(written, HasSubstr(Name("back")));
    EXPECT_THAT(written, HasSubstr("MAXSCENE"));
}

TEST_F(Studio3d, BothFormsKeepATexturedModel) {
    for (const int format : {TSRN_WRITE_3D_STUDIO_ASCII, TSRN_WRITE_3D_STUDIO_BINARY}) {
        Tsrn_Clear();
        BuildTexturedPair(WriteFile("wood.png", "image"));
        const ModelSnapshot before = Snapshot();
        ASSERT_TRUE(Read(Write(format)));
        EXPECT_TRUE(SameGeometry(Snapshot(), before, {.uvs = true})) << format;
    }
    // The last round was the binary one, so the texture and the color are checked as that form
    // returns them.
    const ModelSnapshot model = Snapshot();
    EXPECT_THAT(model.layer("Box").texture, testing::EndsWith("wood.png"));
    EXPECT_TRUE(Near(model.layer("Cube").diffuse, {0, 0, 1}));
}

TEST_F(Studio3d, BothFormsKeepALandscape) {
    for (const int format : {TSRN_WRITE_3D_STUDIO_ASCII, TSRN_WRITE_3D_STUDIO_BINARY}) {
        BuildSlope();
        ASSERT_TRUE(Read(Write(format)));
        // The highest corner is at 100 + 30 * 0.1 + 40 * 0.25 = 113.
        EXPECT_TRUE(HasBounds(Snapshot(), {0, 0, 100}, {30, 40, 113}));
        EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
    }
}

TEST_F(Studio3d, WritesTheChunksOfAPlainFile) {
    AddMesh("Long-name_of_a_layer", {.vertices = {{0, 0, 0}, {0, 2, 0}, {1, 0, 0}}, .faces = {{0, 1, 2}}});
    Tsrn_TransferDone();
    const std::string file = Write(TSRN_WRITE_3D_STUDIO_BINARY);
    // The first 12 bytes are the headers of the two outer chunks. The comparison shows that their
    // sizes are right and that no chunk of nodes follows the editor's.
    EXPECT_EQ(file, Chunk(0x4D4D, Chunk(0x3D3D, file.substr(12))));
    EXPECT_THAT(file, HasSubstr(Chunk(0xA020, Chunk(0x0011, "\xFF\xFF\xFF"))));
    // The hyphen becomes an underscore, and the name of the object is cut much shorter than that
    // of the material below, which keeps 16 characters. The id of the mesh follows the final zero
    // at once.
    EXPECT_THAT(file, HasSubstr(Name("Long_name") + Words({0x4100})));
    EXPECT_THAT(file, testing::EndsWith(Group("Long_name_of_a_l", 0)));
}

TEST_F(Studio3d, TheHierarchyOptionKeepsParentsAndPivots) {
    BuildTexturedPair("");
    ASSERT_TRUE(Tsrn_SetLayerParent("Cube", "Box"));
    Tsrn_SetLayerPivotPoint("Box", Point{1, 2, 3}.data());
    Tsrn_SetLayerPivotPoint("Cube", Point{-4, 5, 6}.data());
    const ModelSnapshot before = Snapshot();

    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    ASSERT_TRUE(Read(Write(TSRN_WRITE_3D_STUDIO_BINARY)));
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
    EXPECT_EQ(Snapshot().layer("Cube").parent, "Box");
    Point pivot{};
    Tsrn_GetLayerPivotPoint("Cube", pivot.data());
    EXPECT_TRUE(Near(pivot, {-4, 5, 6}));

    Tsrn_WriteFlag(TSRN_OPTION_3DS_SWAP_NODE_YZ, 1);
    // The pivot (1, 2, 3) of Box is written as (1, 3, 2). The id of the rotation track behind it
    // shows that these floats are a position.
    EXPECT_THAT(Write(TSRN_WRITE_3D_STUDIO_BINARY), HasSubstr(Floats({1, 3, 2}) + Words({0xB021})));
}

TEST_F(Studio3d, TheHierarchyOptionWritesAModelThatIsTooLargeForALayerTree) {
    constexpr std::size_t kLayers = 3000;
    std::string objects;
    // Each object gets a name of its own, from T0 to T2999, so a lost layer shows in the count of
    // names.
    for (std::size_t i = 0; i < kLayers; ++i) objects += Tetrahedron(fmt::format("T{}", i));
    ASSERT_TRUE(Read(File(objects)));
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    ASSERT_TRUE(Read(Write(TSRN_WRITE_3D_STUDIO_BINARY)));
    EXPECT_EQ(Snapshot().names().size(), kLayers);
}

TEST_F(Studio3d, ALayerBeyondSixteenBitsIsRefusedOrDivided) {
    // 66,248 triangles, just above the 65,535 that a 16-bit count can hold.
    constexpr std::size_t kTriangles = 2 * 182 * 182;
    AddMesh("Grid", GridMesh(182, 182));
    Tsrn_TransferDone();
    WriteFile("out.3ds", "earlier");
    // The binary form refuses the layer and leaves the earlier file as it was. The ASCII form has
    // no such limit.
    EXPECT_EQ(Write(TSRN_WRITE_3D_STUDIO_BINARY), "earlier");
    EXPECT_THAT(Write(TSRN_WRITE_3D_STUDIO_ASCII), HasSubstr(fmt::format("Faces: {}\r\n", kTriangles)));

    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    ASSERT_TRUE(Read(Write(TSRN_WRITE_3D_STUDIO_BINARY)));
    // The parts must have all the triangles between them, with none lost or doubled at the cut.
    EXPECT_EQ(Snapshot().triangles.size(), kTriangles);
}

}  // namespace
}  // namespace tsrn::test
