/*
 * Tests reading and writing of trueSpace files in their text and binary forms. Small builders put
 * together chunks that carry an id, a parent id and a size; the tests join them behind a file
 * header, read the result and compare layer names, parents and geometry. The fixture uses in.cob
 * for input and out.cob for output, so what Write returns can be passed straight to Read. Writer
 * tests do this to make a round trip, or search the text itself.
 */
#include <regex>

#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// The A after the version marks text, where the binary file further down has a B. There is no line
// end here because Header starts with one.
const std::string kAsciiHeader = "Caligari V00.01ALH             ";

// Most callers leave the size at 0 although text follows, so the reader has to find the end of
// such chunks from their content.
std::string Header(const std::string& typeAndVersion, int id, int parent, std::size_t size = 0) {
    return "\n" + typeAndVersion + " Id " + std::to_string(id) + " Parent " + std::to_string(parent) + " Size " +
           std::to_string(size);
}

std::string Group(int id, int parent) {
    return Header("Grou V0.01", id, parent) + "\nName G";
}

/// A pentagon of area 5 that faces down, doubled in x and lifted to z = id; then a triangle of material 1 and a hole.
std::string House(int id, int parent, const std::string& name) {
    // The faces differ on purpose in the order of their keys and in where the corner list starts.
    // In <5,1> the first number picks a vertex and the second a texture vertex.
    return Header("PolH V0.08", id, parent) + "\nName " + name + "\nTransform\n2 0 0 0\n0 1 0 0\n0 0 1 " +
           std::to_string(id) +
           "\n0 0 0 1\nWorld Vertices 6\n0 0 0\n2 0 0\n2 2 0\n1 3 0\n0 2 0\n1 -1 0\nTexture Vertices 2\n-1.5 0\n0 1"
           "\nFaces 3\nFace verts 5 flags 0 mat 0\n<0,0> <1,0> <2,1> <3,1> <4,1>"
           "\nFace mat 1 verts 3 flags 0\n<0,0> <5,1> <1,0>\nFace verts 3 flags 8 mat 0\n<0,0> <2,0> <5,0>";
}

std::string Material(int owner, int number, const std::string& rgb, const std::string& more = "") {
    // The parent id names the mesh that the material belongs to, and the number after mat# is what
    // that mesh's faces refer to.
    return Header("Mat1 V0.05", 99, owner) + "\nmat# " + std::to_string(number) + "\nshader: phong\nrgb " + rgb +
           "\nalpha 1 ka 0.1" + more;
}

std::string Chunk(const std::string& type, short minor, int id, int parent, const std::string& data) {
    // The size counts only the data after this 20-byte head. Data with extra bytes at its end
    // therefore tests whether the reader moves on by the size.
    return type + LittleEndian<short>({0, minor}) + LittleEndian<int>({id, parent, static_cast<int>(data.size())}) +
           data;
}

class TrueSpace : public LibraryTest {
protected:
    int Read(const std::string& bytes) { return Tsrn_Read(TSRN_READ_TRUESPACE, WriteFile("in.cob", bytes).c_str(), 1); }
    std::string Write(int format) {
        Tsrn_Write(format, Path("out.cob").c_str(), 1);
        return ReadFile("out.cob");
    }
    // Puts the layer tree in one string: "A< B<A " means that A has no parent and B hangs under A.
    static std::string Parents() {
        std::string parents;
        for (const LayerSnapshot& layer : Snapshot().layers) parents += layer.name + "<" + layer.parent + " ";
        return parents;
    }
};

TEST_F(TrueSpace, ReadsAGroupInWorldPosition) {
    const std::string decoy = House(9, 0, "Skipped");
    // The light's size covers a whole mesh chunk, which must be skipped with it and not appear as
    // a layer. It is one more than the text, the same rule that the writer follows.
    ASSERT_TRUE(Read(kAsciiHeader + Header("Lght V0.01", 8, 0, decoy.size() + 1) + decoy + Group(1, 0) +
                     House(2, 1, "A") + House(3, 1, "B") + House(4, 1, "C,D, 2")));
    // The group itself leaves no layer: its first member becomes the parent of the others.
    EXPECT_EQ(Parents(), "A< B<A C_D_002<A ");
    EXPECT_TRUE(HasBounds(SnapshotLayer("B"), {0, -1, 3}, {4, 3, 3}));
    // Doubling x turns the pentagon's area 5 into 10 and the small triangle's 1 into 2. The hole
    // adds nothing, which gives -12.
    EXPECT_TRUE(Near(SnapshotLayer("B").facing(), {0, 0, -12}));
}

TEST_F(TrueSpace, GroupsDissolveFromTheInside) {
    // The third case names a parent that comes later in the file. In the fourth, meshes 2 and 3
    // are each other's parent and a group is its own, so the reader has to break the loop: B
    // becomes a root and C stays below it.
    const std::pair<std::string, std::string> cases[] = {
        {Group(1, 0) + Group(2, 1) + House(3, 2, "A") + Group(4, 1) + House(5, 4, "B"), "A< B< "},
        {Group(1, 0) + House(2, 1, "N") + Group(3, 1) + Group(4, 3) + House(5, 4, "M"), "M<N N< "},
        {House(1, 0, "A") + House(2, 3, "B") + House(3, 1, "C"), "A< B<C C<A "},
        {House(1, 0, "A") + House(2, 3, "B") + House(3, 2, "C") + Group(4, 4), "A< B< C<B "},
    };
    for (const auto& [chunks, parents] : cases) {
        ASSERT_TRUE(Read(kAsciiHeader + chunks));
        EXPECT_EQ(Parents(), parents);
    }
}

TEST_F(TrueSpace, EqualMaterialsShareALayer) {
    const std::string file =
        kAsciiHeader + House(1, 0, "A") + Material(1, 0, "0.5,0,0") + Material(1, 1, "0.5000005,0,0");
    ASSERT_TRUE(Read(file));
    EXPECT_THAT(Snapshot().names(), ElementsAre("A"));
    Tsrn_WriteFlag(TSRN_OPTION_TRUESPACE_MERGE_MATERIALS, 0);
    ASSERT_TRUE(Read(file));
    EXPECT_THAT(Snapshot().names(), ElementsAre("A", "A-1"));
}

TEST_F(TrueSpace, ReadsTextMaterialsOfLaterVersions) {
    for (const std::string version : {"V0.06", "V0.07", "V0.08"}) {
        ASSERT_TRUE(Read(kAsciiHeader + House(1, 0, "A") + Header("Mat1 " + version, 2, 1) +
                         "\nmat# 0\nshader: phong facet: auto32\nrgb 1,0,0\nalpha 1 ka 0.1 ks 0.1 exp 0 ior 1 kd 1"));
        EXPECT_TRUE(Near(SnapshotLayer("A").diffuse, {1, 0, 0})) << version;
    }
}

TEST_F(TrueSpace, TexturesAndNamesakesStayApart) {
    ASSERT_TRUE(
        Read(kAsciiHeader + House(1, 0, "A") + Material(1, 0, "1,0,0") +
             Material(1, 1, "1,0,0",
                      "\nenvironment: sky.png\ntexture: old wood.png\noffset 0.25,-0.25  repeats 2,1  flags 0") +
             House(2, 0, "A") + Material(2, 0, "0,0,1")));
    EXPECT_TRUE(Near(SnapshotLayer("A").diffuse, {1, 0, 0}));
    EXPECT_TRUE(Near(SnapshotLayer("A_1").diffuse, {0, 0, 1}));
    const LayerSnapshot textured = SnapshotLayer("A-1");
    EXPECT_THAT(textured.texture, HasSubstr("old wood"));
    for (const Corner& corner : textured.triangles.at(0)) {
        // The corner below y = 0 uses texture vertex (0, 1), the others (-1.5, 0). Two repeats
        // stretch the distance of 1.5 in u to 3, from 1.75 to 4.75, while v keeps its distance of
        // 1.
        EXPECT_TRUE(Near(corner.uv, corner.position[1] < 0 ? Uv{4.75f, 1.75f} : Uv{1.75f, 0.75f}));
    }
}

TEST_F(TrueSpace, ReadsBinaryChunksToTheirStatedEnds) {
    // The name is stored with its length before it, then come twelve floats for the axes and a 3
    // by 4 matrix that moves x by 10.
    const std::string head = LittleEndian<short>({0, 1}) + "Q" +
                             LittleEndian<float>({0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1}) +
                             LittleEndian<float>({1, 0, 0, 10, 0, 1, 0, 0, 0, 0, 1, 0});
    // After five vertices come the counts: no texture vertices and two faces. The first face has
    // four corners and material 7; the second, with flag 8, has a corner count but no material
    // number.
    const std::string mesh =
        head + LittleEndian<int>({5}) + LittleEndian<float>({0, 0, 0, 1, 0, 0, 1, 1, 0, 0, 1, 0, 0, 0, 1}) +
        LittleEndian<int>({0, 2}) + '\0' + LittleEndian<short>({4, 7}) + LittleEndian<int>({0, 0, 1, 0, 2, 0, 3, 0}) +
        '\x08' + LittleEndian<short>({3}) + LittleEndian<int>({0, 0, 1, 0, 4, 0});
    // The leading 7 matches the face's material. The fourth float, 0.75, is the opacity, hence the
    // transparency of 0.25 below. An environment image comes before the texture and must not be
    // taken for it.
    const std::string material =
        LittleEndian<short>({7}) + "paZ" + LittleEndian<float>({0, 1, 0, 0.75, 0, 0, 0, 1, 0}) + "e:x" +
        LittleEndian<short>({1}) + "et:x" + LittleEndian<short>({5}) + "a.png" + LittleEndian<float>({0, 0, 1, 1});
    // The word "more" lies within the stated sizes of the group and the mesh. A reader that
    // stopped after the last known field would look for the next chunk in it.
    const std::string file = "Caligari V00.01BLH             \n" + Chunk("Grou", 1, 1, 0, head + "more") +
                             Chunk("PolH", 6, 2, 1, mesh + "more") + Chunk("Mat1", 8, 3, 2, material);
    ASSERT_TRUE(Read(file));
    const LayerSnapshot layer = SnapshotLayer("Q");
    EXPECT_EQ(layer.triangles.size(), 3u);
    EXPECT_TRUE(HasBounds(layer, {10, 0, 0}, {11, 1, 1}));
    EXPECT_TRUE(Near(layer.diffuse, {0, 1, 0}));
    EXPECT_NEAR(layer.transparency, 0.25, kTolerance);
    EXPECT_THAT(layer.texture, HasSubstr("a.png"));

    // The same without the four bytes that version 0.08 has added.
    const std::string shorter = std::string(material).erase(material.find("e:") - 4, 4);
    // The chunk still says version 8, so the version number alone cannot tell the reader whether
    // the four bytes are there.
    ASSERT_TRUE(Read(file.substr(0, file.find("Mat1")) + Chunk("Mat1", 8, 3, 2, shorter)));
    EXPECT_THAT(SnapshotLayer("Q").texture, HasSubstr("a.png"));

    // The cut falls inside the mesh chunk, after its vertices, so the announced faces are missing.
    EXPECT_FALSE(Read(file.substr(0, 350)));
    // The huge count still fits an int, but a single vertex follows it; the read has to fail.
    EXPECT_FALSE(Read(kAsciiHeader + Header("PolH V0.02", 1, 0) + "\nWorld Vertices 2000000000\n1 2 3"));
}

TEST_F(TrueSpace, BothFormsComeBack) {
    for (const int format : {TSRN_WRITE_TRUESPACE_BINARY, TSRN_WRITE_TRUESPACE_ASCII}) {
        Tsrn_Clear();
        BuildTexturedPair(Path("old wood.png"));
        const ModelSnapshot before = Snapshot();
        const std::string file = Write(format);
        // The buffer must have the size that Tsrn_PreBufferWrite reports for this format before
        // Tsrn_BufferWrite fills it. Its bytes then have to read back just like the file's.
        std::string buffer(Tsrn_PreBufferWrite(format), '\0');
        Tsrn_BufferWrite(format, 1, buffer.data(), static_cast<int>(buffer.size()));
        for (const std::string& bytes : {file, buffer}) {
            ASSERT_TRUE(Read(bytes));
            ASSERT_THAT(Snapshot().names(), ElementsAre("box", "cube"));
            EXPECT_TRUE(SameGeometry(Snapshot(), before, {.uvs = true}));
            EXPECT_TRUE(Near(SnapshotLayer("box").diffuse, before.layer("Box").diffuse));
            EXPECT_THAT(SnapshotLayer("box").texture, HasSubstr("old wood"));
        }

        Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
        ASSERT_TRUE(Read(Write(format)));
        Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 0);
        // The combined mesh is named after out.cob, and its second material comes back as a layer
        // with the number added.
        EXPECT_THAT(Snapshot().names(), ElementsAre("out", "out-1"));
        EXPECT_TRUE(SameGeometry(Snapshot(), before));

        BuildSlope();
        ASSERT_TRUE(Read(Write(format)));
        // The z part is the ground area, 30 * 40 = 1200. The other parts belong to a rise of 0.1
        // along x and 0.25 along y.
        EXPECT_TRUE(Near(Snapshot().facing(), {-120, -300, 1200}));
    }
}

TEST_F(TrueSpace, PlainMeshesShareOneTextureVertex) {
    for (const auto build : {&BuildCube, &BuildSlope}) {
        build();
        const std::string file = Write(TSRN_WRITE_TRUESPACE_ASCII);
        EXPECT_THAT(file, HasSubstr("\nTexture Vertices 1\n0.000000 0.000000\nFaces "));
        const std::string faces = file.substr(file.find("\nFaces "));
        EXPECT_THAT(faces, HasSubstr(",0> <"));
        // With one texture vertex in the list, an index other than 0 would point outside it.
        EXPECT_FALSE(std::regex_search(faces, std::regex(",[1-9][0-9]*>")));
    }
}

TEST_F(TrueSpace, AnAsciiSizeIsOneMoreThanItsText) {
    BuildCube();
    const std::string file = Write(TSRN_WRITE_TRUESPACE_ASCII);
    const std::string start = kAsciiHeader + "\nPolH V0.02 Id 1 Parent 0 Size ";
    ASSERT_TRUE(file.starts_with(start));
    // The size field is 8 characters wide. The text after it, up to the line end before the next
    // chunk, is one character shorter than the number says, hence the -1.
    EXPECT_EQ(start.size() + 8 + std::stoi(file.substr(start.size())) - 1, file.find("\nMat1 V0.05 Id 2 Parent 1"));
    EXPECT_TRUE(file.ends_with("\nEND  V1.00 Id 0 Parent 0 Size        0\n"));
}

TEST_F(TrueSpace, WritesTheChildrenOfALayerThatIsNotOutput) {
    ASSERT_TRUE(Read(kAsciiHeader + House(1, 0, "A") + House(2, 1, "B") + House(3, 2, "C") + House(4, 3, "D")));
    Tsrn_SetLayerOutputFlag("B", 0);
    ASSERT_TRUE(Read(Write(TSRN_WRITE_TRUESPACE_BINARY)));
    // B is left out, so its child C moves up to A, while D stays under C.
    EXPECT_EQ(Parents(), "a< c<a d<c ");
}

TEST_F(TrueSpace, AnAvatarKeepsItsPartsAndPivots) {
    // The reader turns these body part names into Pelvis and Torso, and the writer has to turn
    // them back.
    ASSERT_TRUE(Read(kAsciiHeader + House(1, 0, "AW_PELVIS") + House(2, 1, "aw_back")));
    const Point joint{1, 2, 3};
    Tsrn_SetLayerPivotPoint("Torso", joint.data());
    const ModelSnapshot before = Snapshot();
    const std::string file = Write(TSRN_WRITE_TRUESPACE_BINARY);
    for (const char* text : {"aw_avatar", "aw_back", "hidden", "Hidn"}) EXPECT_THAT(file, HasSubstr(text));

    ASSERT_TRUE(Read(file));
    EXPECT_EQ(Parents(), "Pelvis< Torso<Pelvis ");
    EXPECT_TRUE(SameGeometry(Snapshot(), before));
    Point pivot{};
    Tsrn_GetLayerPivotPoint("Torso", pivot.data());
    EXPECT_TRUE(Near(pivot, joint));
}

}  // namespace
}  // namespace tsrn::test
