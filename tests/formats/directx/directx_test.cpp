/*
 * Writes models as DirectX files in text and in binary, reads both back into trees of nodes and
 * checks that the trees agree. ParseText and ParseBinary split a file in their own ways but feed
 * the same TreeBuilder. The tree is then turned into triangles: World goes down the frames and
 * adds up their offsets, while AddTriangles and CornersOf unpack each mesh and swap y and z back
 * to the model's axes. The tests compare the result with a snapshot of the model, or look up
 * names, materials and textures in the tree.
 */
#include <cstring>
#include <sstream>

#include "support/format_test.h"

namespace tsrn::test {
namespace {

/// A template, as either encoding gives it.
struct Node {
    std::vector<std::string> words;  ///< Its type, its name if it has one, and its strings.
    std::vector<double> numbers;
    std::vector<Node> children;

    // The pointers lead into children, so they last only as long as this node and its list of
    // children stay as they are. First throws if the type does not occur.
    std::vector<const Node*> All(std::string_view type) const {
        std::vector<const Node*> found;
        for (const Node& child : children) {
            if (child.words[0] == type) found.push_back(&child);
        }
        return found;
    }
    const Node& First(std::string_view type) const { return *All(type).at(0); }
};

// open is the stack of nodes not yet closed, with a nameless root at the bottom. names collects
// the words before a brace, which Open hands to the new node.
struct TreeBuilder {
    std::vector<Node> open{1};
    std::vector<std::string> names;

    void Open() { open.push_back({std::exchange(names, {}), {}, {}}); }
    void Close() {
        // With nothing open but the root, size() - 2 wraps round and at() throws, so a closing
        // brace too many cannot pass.
        open.at(open.size() - 2).children.push_back(open.back());
        open.pop_back();
    }
    Node Root() const {
        EXPECT_EQ(open.size(), 1u);
        return open[0];
    }
};

Node ParseText(std::string text) {
    EXPECT_THAT(text, StartsWith("xof 0303txt 0032\r\n\r\nHeader {\r\n  1;\r\n  0;\r\n  1;\r\n}\r\n"));
    std::ranges::replace_if(text, [](char c) { return c == ',' || c == ';'; }, ' ');
    std::istringstream words(text.substr(16));
    TreeBuilder tree;
    for (std::string word; words >> word;) {
        if (word == "{") {
            tree.Open();
        } else if (word == "}") {
            tree.Close();
        } else if (word[0] == '"') {
            tree.open.back().words.push_back(word.substr(1, word.size() - 2));
        } else if (std::isdigit(word[0]) || word[0] == '-') {
            // A name that starts with a digit would land here, among the numbers.
            tree.open.back().numbers.push_back(std::stod(word));
        } else {
            tree.names.push_back(word);
        }
    }
    return tree.Root();
}

Node ParseBinary(const std::string& bytes) {
    EXPECT_THAT(bytes, StartsWith("xof 0303bin 0032"));
    std::size_t at = 16;
    const auto take = [&](std::size_t count) { return bytes.substr(std::exchange(at, at + count), count); };
    // The type of the argument sets how many bytes are taken: two for a token, four for a count or
    // a number. memcpy copes with bytes that are not aligned.
    const auto read = [&](auto value) { return std::memcpy(&value, take(sizeof value).data(), sizeof value), value; };
    TreeBuilder tree;
    while (at < bytes.size()) {
        // 1 is a name, 2 a string, 6 and 7 are lists of integers and floats, and 10 and 11 the
        // braces. Of other tokens only 20, the semicolon, is accepted.
        switch (const int token = read(short{})) {
            case 1: tree.names.push_back(take(read(0))); break;
            case 2: tree.open.back().words.push_back(take(read(0))); break;
            case 6:
            case 7:
                for (int left = read(0); left > 0; --left)
                    tree.open.back().numbers.push_back(token == 6 ? read(0) : read(0.f));
                break;
            case 10: tree.Open(); break;
            case 11: tree.Close(); break;
            default: EXPECT_EQ(token, 20);
        }
    }
    return tree.Root();
}

void ExpectSame(const Node& text, const Node& binary) {
    EXPECT_EQ(text.words, binary.words);
    EXPECT_THAT(text.numbers, testing::Pointwise(testing::DoubleNear(kTolerance), binary.numbers));
    ASSERT_EQ(text.children.size(), binary.children.size());
    for (std::size_t i = 0; i < text.children.size(); ++i) ExpectSame(text.children[i], binary.children[i]);
}

/// The vectors that a Mesh or MeshNormals gives the corners of each face, in the model's axes.
std::vector<std::vector<std::pair<int, Point>>> CornersOf(const Node& node) {
    const std::vector<double>& n = node.numbers;
    // The numbers are a count, three for each vertex, the number of faces, then a corner count and
    // indices for each face. After three vertices the number of faces is at 1 + 3 × 3 = 10.
    std::size_t at = 1 + 3 * static_cast<std::size_t>(n[0]);
    std::vector<std::vector<std::pair<int, Point>>> faces(static_cast<std::size_t>(n.at(at++)));
    for (auto& face : faces) {
        for (double left = n.at(at++); left > 0; --left) {
            const int i = static_cast<int>(n.at(at++));
            face.push_back({i, {n.at(3 * i + 1), n.at(3 * i + 3), n.at(3 * i + 2)}});
        }
    }
    EXPECT_EQ(at, n.size());
    return faces;
}

void AddTriangles(const Node& mesh, const Point& origin, Geometry& world) {
    const auto faces = CornersOf(mesh);
    // Without MeshNormals the positions are used in their place so that the loop has something to
    // index; such a result has to be compared without normals.
    const auto normals = mesh.All("MeshNormals").empty() ? faces : CornersOf(mesh.First("MeshNormals"));
    for (std::size_t f = 0; f < faces.size(); ++f) {
        std::vector<Corner> corners;
        for (const auto& [index, position] : faces[f]) {
            // corners.size() is the number of this corner only until emplace_back adds it, so the
            // normal is looked up first.
            const Point& normal = normals.at(f).at(corners.size()).second;
            Corner& corner = corners.emplace_back();
            for (int axis = 0; axis < 3; ++axis) {
                corner.position[axis] = origin[axis] + position[axis];
                corner.normal[axis] = float(normal[axis]);
            }
            for (const Node* uvs : mesh.All("MeshTextureCoords")) {
                // Texture coordinates go by the index of the vertex, not of the normal, and v runs
                // the other way in the file.
                corner.uv = {float(uvs->numbers.at(2 * index + 1)), float(1 - uvs->numbers.at(2 * index + 2))};
            }
        }
        // A fan from the first corner: a quad gives 0 1 2 and 0 2 3.
        for (std::size_t k = 2; k < corners.size(); ++k)
            world.triangles.push_back({corners[0], corners[k - 1], corners[k]});
    }
}

// origin is passed by value, so the offset of a frame reaches its own subframes but not the frames
// beside it. Only the shift in elements 12 to 14 is used; a rotation or scale in the matrix would
// be ignored.
Geometry World(const Node& node, Point origin = {}, Geometry world = {}) {
    for (const Node* matrix : node.All("FrameTransformMatrix")) {
        origin = {origin[0] + matrix->numbers[12], origin[1] + matrix->numbers[14], origin[2] + matrix->numbers[13]};
    }
    for (const Node* mesh : node.All("Mesh")) AddTriangles(*mesh, origin, world);
    for (const Node* frame : node.All("Frame")) world = World(*frame, origin, world);
    return world;
}

class DirectX : public FormatTest {
protected:
    /// Writes both encodings, which must agree.
    Node Write() const {
        const Node text = ParseText(Written(TSRN_WRITE_DIRECTX_ASCII, "my file.x"));
        ExpectSame(text, ParseBinary(Written(TSRN_WRITE_DIRECTX_BINARY, "my file.x")));
        return text;
    }
};

TEST_F(DirectX, FramesHoldMeshesNormalsUvsAndMaterials) {
    AddMesh("Box", WithNormals(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11}))));
    AddMesh("7up", WithNormals(BoxMesh()));
    Tsrn_TransferDone();
    Tsrn_SetTextureName("Box", "wood.png");
    SetDiffuse("Box", {1, 0, 0});
    SetDiffuse("7up", {0, 0, 1});
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
    Tsrn_Set_DirectX_Frame_Prefix(1, "F_");
    Tsrn_Set_DirectX_Material_Prefix(0, "null");

    const Node file = Write();
    EXPECT_TRUE(SameGeometry(World(file), Snapshot(), {.uvs = true, .normals = true}));
    EXPECT_EQ(file.First("Frame").words[1], "F_my_file");
    for (const Node* frame : file.First("Frame").All("Frame")) {
        const Node& material = frame->First("Mesh").First("MeshMaterialList").First("Material");
        const bool isBox = frame->words[1] == "F_Box";
        // The prefix "null" gives no prefix, and a name that starts with a digit gets an
        // underscore.
        EXPECT_EQ(material.words[1], isBox ? "Box" : "_7up");
        // Box was given red but is written white, as it has a texture; 7up keeps its blue.
        EXPECT_THAT(material.numbers, ElementsAre(isBox, isBox, 1, 1, 0, 0, 0, 0, 0, 0, 0));
        EXPECT_EQ(material.All("TextureFilename").size(), isBox);
    }
    EXPECT_EQ(Tsrn_Read(TSRN_READ_DIRECTX, Path("my file.x").c_str(), 1), 0);
}

TEST_F(DirectX, TextListsEndWithSemicolonsAndNamesCannotBreakOut) {
    AddMesh("T", {{{0, 0, 0}, {0, 1, 0}, {1, 0, 2}}, {{0, 1, 2}}, {{0, 0}, {0, 1}, {1, 0}}, {}, {}});
    Tsrn_TransferDone();
    Tsrn_SetTextureName("T", "a\"\nb.png");
    Tsrn_WriteFlag(TSRN_OPTION_NO_INDENT, 1);
    const std::string text = Written(TSRN_WRITE_DIRECTX_ASCII, "a.x");
    // Compared as text, since ParseText turns the punctuation into blanks: entries end in ;, and
    // the last of a list in ;;. The vertex 1, 0, 2 is written as 1, 2, 0, and v = 0 as 1.
    EXPECT_THAT(text,
                HasSubstr("Mesh T {\r\n3;\r\n0; 0; 0;,\r\n0; 0; 1.0;,\r\n1.0; 2.0; 0;;\r\n1;\r\n3;0,1,2;;\r\n\r\n"
                          "MeshTextureCoords  {\r\n3;\r\n0; 1.0;,\r\n0; 0;,\r\n1.0; 1.0;;\r\n}\r\n\r\n"
                          "MeshMaterialList {\r\n1;\r\n1;\r\n0;\r\n\r\nMaterial Mat_T {\r\n1.0;1.0;1.0;1.0;;\r\n"));
    EXPECT_THAT(text, HasSubstr("a__b.png\";\r\n}"));
}

TEST_F(DirectX, NestedFramesRestoreWorldPositions) {
    BuildChain();
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    const Node all = Write();
    EXPECT_EQ(all.First("Frame").First("Frame").First("Frame").First("Frame").words[1], "Frame_Leaf");
    EXPECT_TRUE(SameGeometry(World(all), Snapshot()));

    // Leaf moves up one level when Middle is left out, so its frame has to make up for Middle's
    // offset.
    Tsrn_SetLayerOutputFlag("Middle", 0);
    const Node some = Write();
    EXPECT_EQ(some.First("Frame").First("Frame").First("Frame").words[1], "Frame_Leaf");
    EXPECT_TRUE(HasBounds(World(some), {0, 2, 4}, {21, 3, 5}));
}

TEST_F(DirectX, ATreeMayStartWithAGroup) {
    BuildGroupedChain();
    EXPECT_TRUE(SameGeometry(World(Write()), Snapshot()));
}

TEST_F(DirectX, AnAvatarStandsBelowItsPelvis) {
    BuildAvatar();
    Tsrn_WriteFlag(TSRN_OPTION_ORIGIN_AT_MODEL_BASE, 1);
    EXPECT_TRUE(HasBounds(World(Write()), {-0.5, -0.5, 0}, {20.5, 0.5, 1}));
}

TEST_F(DirectX, ARecordWithoutUvsKeepsItsVerticesInATexturedLayer) {
    const ModelSnapshot boxes = BuildLayerOfTwoRecords();
    EXPECT_TRUE(SameGeometry(World(Write()), boxes));
}

TEST_F(DirectX, CombinedMeshHasAMaterialIndexForEachFace) {
    BuildLines();
    BuildTexturedPair("wood.png");
    Tsrn_MakeQuads();
    Tsrn_WriteFlag(TSRN_OPTION_COMBINE_LAYERS, 1);
    const Node file = Write();
    const Node& mesh = file.First("Frame").First("Mesh");
    EXPECT_EQ(mesh.words[1], "my_file");
    EXPECT_NEAR(World(file).volume(), 65, kTolerance);

    const Node& list = mesh.First("MeshMaterialList");
    // Two materials, twelve faces, then a material for each face: six with the first and six with
    // the second.
    EXPECT_THAT(list.numbers, ElementsAre(2, 12, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 1, 1));
    EXPECT_EQ(list.children.at(0).children.size() + list.children.at(1).children.size(), 1u);
}

TEST_F(DirectX, LandscapeIsOneClosedFrameWhateverTheOptions) {
    const Geometry folds = BuildFolds();
    Tsrn_SetTextureName("Landscape", "map.png");
    Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
    const Node file = Write();
    EXPECT_EQ(file.First("Frame").words[1], "Frame_Landscape");
    EXPECT_TRUE(SameGeometry(World(file), folds));
    EXPECT_TRUE(Near(World(file).triangles[0][0].uv, {0, 0.5}));
}

}  // namespace
}  // namespace tsrn::test
