/*
 * Checks layers from their names up to the tree that orders them, on the shared library state. The
 * name tests need only a LayerList, while the fixture's tests write a tree as text, run one
 * operation and compare the tree's text with the expected one. Records, layers and tree nodes are
 * tied together, so several tests change one of them and look at the others. Two large tests guard
 * exact storage and deep nesting.
 */
#include <fmt/format.h>

#include "core/avatar_tags.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "support/library_test.h"
#include "support/sample_models.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

std::vector<std::string> Names(const LayerList& layers) {
    std::vector<std::string> names;
    for (const tag_LAYER_DATA& layer : layers) names.push_back(layer.name());
    return names;
}

std::vector<std::string> MadeUnique(const std::vector<std::string>& names) {
    LayerList layers;
    for (const std::string& name : names) layers.Add(name);
    MakeLayerNamesUnique(layers);
    return Names(layers);
}

TEST(LayerNames, NamesakesAreNumbered) {
    // Case is ignored when names are compared, and the first holder keeps its name as written, so
    // "a" becomes A_1 after "A".
    EXPECT_THAT(MadeUnique({"A", "b", "a", "A"}), ElementsAre("A", "b", "A_1", "A_2"));
    // The second A cannot become A_1 because a later layer already holds that name, so it is
    // numbered once more.
    EXPECT_THAT(MadeUnique({"A", "A", "A_1"}), ElementsAre("A", "A_1_1", "A_1"));
    EXPECT_EQ(MadeUnique(std::vector<std::string>(12, "A"))[1], "A_01");

    // The stem and its two letters make 79 characters. A suffix must not lengthen that, so "yy"
    // gives way to "_1"; where the name already ends in "_1", the next number replaces it.
    const std::string stem(77, 'x');
    EXPECT_THAT(MadeUnique({stem + "yy", stem + "yy"}), ElementsAre(stem + "yy", stem + "_1"));
    EXPECT_THAT(MadeUnique({stem + "_1", stem + "_1"}), ElementsAre(stem + "_1", stem + "_2"));
}

TEST(LayerNames, AreAssembledFromExportNames) {
    LayerList layers;
    // The first layer would be Box_1 by its number, but the third already has that as its export
    // name, so the first ends as Box_2. Number 0 adds no suffix.
    for (const auto& [name, number] : {std::pair("Box", 1), {"Box", 0}, {"Box_1", 2}}) {
        tag_LAYER_DATA& layer = layers.Add("Object");
        layer.exportName = name;
        layer.layerNumber = number;
    }
    NameLayersAfterExportNames(layers);
    EXPECT_THAT(Names(layers), ElementsAre("Box_2", "Box", "Box_1"));

    // An export name on one layer alone must not rename it, yet the call still empties the field.
    layers.first()->exportName = "Alone";
    NameLayersAfterExportNames(layers);
    EXPECT_THAT(Names(layers), ElementsAre("Box_2", "Box", "Box_1"));
    EXPECT_EQ(layers.first()->exportName, "");
}

// Fixture that reads the global state anew on each call and converts between trees and their
// outlines.
class LayersTest : public LibraryTest {
protected:
    TTsrnBase& state() const { return *g_TsrnBase; }
    tag_OBJECT_DATA& model() const { return state().model(); }
    LayerTree& tree() const { return model().layerTree; }

    /// Builds "G(A B(C))". Names that begin with G are groups, and those with E layers without geometry.
    void BuildTree(std::string_view outline) const {
        // `last` is the newest node and `parent` the one whose children are being read. An opening
        // bracket makes `last` the parent, and a closing one steps back up, reaching null at the
        // root. Brackets must balance, because a closing one dereferences `parent`.
        LayerTreeNode *parent = nullptr, *last = nullptr;
        while (!outline.empty()) {
            // The name is empty when a bracket or space comes next, which leads to the branches
            // below.
            const std::string_view name = outline.substr(0, outline.find_first_of("( )"));
            if (name.starts_with('G')) {
                last = &tree().AddLayerTreeChildNode(parent, name);
            } else if (!name.empty()) {
                tag_LAYER_DATA& layer = state().AddLayer(name, LayerReuse::AlwaysNew);
                if (!name.starts_with('E')) state().AddGeometryRecord(&layer);
                last = &tree().AddChildLayerNode(parent, layer);
            } else if (outline.front() != ' ') {
                parent = outline.front() == '(' ? last : parent->parent();
            }
            // Takes off the name just read, or a single delimiter, so each round makes progress
            // and the loop ends.
            outline.remove_prefix(std::max<std::size_t>(name.size(), 1));
        }
    }

    std::string TreeOutline() const {
        std::string outline;
        // The first callback writes a node on the way down, the second closes its bracket and adds
        // the space before a sibling on the way up. Both use the syntax that BuildTree reads, so
        // outlines can be compared directly.
        tree().Walk([&](const LayerTreeNode& node, int) { outline += node.text() + (node.HasChildren() ? "(" : ""); },
                    [&](const LayerTreeNode& node, int) {
                        if (node.HasChildren()) outline += ')';
                        if (node.nextSibling()) outline += ' ';
                    });
        return outline;
    }
};

TEST_F(LayersTest, AreSanitisedAndReusedInAnyCase) {
    tag_LAYER_DATA& layer = state().AddLayer("a.b c", LayerReuse::ReuseExisting);
    EXPECT_EQ(layer.name(), "a-b_c");
    // The literal is split because a C straight after \xe9 would be read as another hex digit. The
    // byte must become an underscore, just as the space did, for the existing layer to be found.
    EXPECT_EQ(&state().AddLayer("A.B\xe9"
                                "C",
                                LayerReuse::ReuseExisting),
              &layer);
    EXPECT_NE(&state().AddLayer("a-b_c", LayerReuse::AlwaysNew), &layer);
    EXPECT_EQ(layer.material.pen, 7);
    EXPECT_EQ(layer.material.baseColor, ToRgb(state().colorMap[layer.material.pen]));
}

TEST_F(LayersTest, HoldAMeshOfManyPagesExactly) {
    constexpr int kCount = 100'001;
    // The second vector copies the first while it is still all zeros, so a getter that writes
    // nothing cannot pass.
    std::vector<double> positions(3 * kCount), positionsBack(positions);
    std::vector<int> corners(3 * kCount), cornersBack(corners);
    for (int i = 0; i < 3 * kCount; ++i) {
        // Sevenths have mostly no exact binary form, so a detour through float would show in the
        // exact comparison. The remainder below keeps each corner a valid vertex index.
        positions[i] = i / 7.0;
        corners[i] = i * 7 % kCount;
    }
    Tsrn_CreateLayer("Large");
    Tsrn_AllocVertexs("Large", kCount);
    Tsrn_SetAllVertices("Large", kCount, positions.data());
    Tsrn_AllocFaces("Large", kCount);
    Tsrn_SetAllFaces("Large", kCount, corners.data());

    Tsrn_GetAllVertices("Large", kCount, positionsBack.data());
    Tsrn_GetAllFaces("Large", kCount, cornersBack.data());
    EXPECT_TRUE(positionsBack == positions);
    EXPECT_TRUE(cornersBack == corners);
}

TEST_F(LayersTest, GroupsAreRemovedAndFolded) {
    // A group gives way to its first layer, which takes the rest as children: G(A B) becomes A(B).
    // Groups and layers without geometry vanish when nothing is left below them. A child that
    // outlives its empty parent moves to the end of the root, hence C before A(B).
    const std::pair<const char*, const char*> cleaned[] = {
        {"G(A B)", "A(B)"}, {"G1(G2(E1 G3) E2) A", "A"}, {"E(A(B)) C", "C A(B)"}, {"G1(G2(A)) B", "B A"}};
    for (const auto& [before, after] : cleaned) {
        state().ClearObject();
        BuildTree(before);
        tree().CleanUpLayerTree();
        EXPECT_EQ(TreeOutline(), after) << before;
    }
    state().ClearObject();
    // Members of a group go to the end of the list that held the group: D lands behind F below C,
    // while A and B land behind C at the root.
    BuildTree("G1(A G2(B)) C(G3(D) F)");
    tree().RemoveLayerGroups();
    EXPECT_EQ(TreeOutline(), "C(F D) A B");
}

TEST_F(LayersTest, NodesAreFoundInTreeOrderAndNeverFormACycle) {
    BuildTree("A(B(C)) D");
    tag_LAYER_DATA& twice = *model().layers.Find("C");
    // Layer C now has two nodes, one deep below A and one at the end of the root. The search must
    // return the one that comes first in tree order, which is the deep one for now.
    const LayerTreeNode& second = tree().AddChildLayerNode(nullptr, twice);
    LayerTreeNode &a = *tree().first(), &c = *tree().FindLayerTreeNode(twice);
    EXPECT_EQ(c.ParentLayer(), model().layers.Find("B"));
    // C lies below A, so this move would close a cycle and must be refused, as must a move of a
    // node below itself.
    EXPECT_FALSE(tree().MoveTreeNode(a, &c));
    EXPECT_FALSE(tree().MoveTreeNode(c, &c));
    // Moving A to the end of the root puts the second node of C ahead of the deep one, so the same
    // search must now return the other node.
    EXPECT_TRUE(tree().MoveTreeNode(a, nullptr));
    EXPECT_EQ(TreeOutline(), "D C A(B(C))");
    EXPECT_EQ(tree().FindLayerTreeNode(twice), &second);
}

TEST_F(LayersTest, DeletingALayerLeavesItsChildrenBelowAGroup) {
    BuildTree("A(B C)");
    // A leaf goes together with its layer, but A still has a child, so its node stays as a group
    // with the old text and no layer.
    state().DeleteLayer(*model().layers.Find("C"));
    state().DeleteLayer(*model().layers.Find("A"));
    EXPECT_EQ(TreeOutline(), "A(B)");
    EXPECT_EQ(tree().first()->layer(), nullptr);
}

TEST_F(LayersTest, SavedParentsRebuildTheTree) {
    BuildTree("A(B(C)) G(D)");
    tree().SaveLayerParents(model().layers);
    // A below C, C below B and B below A form a loop, which the restore must break; C ends at the
    // root with A(B) below it. D also lands there, because its parent was a group and not a layer.
    model().layers.Find("A")->savedParent = model().layers.Find("C");
    tree() = {};
    tree().RestoreLayerParents(model().layers);
    EXPECT_EQ(TreeOutline(), "C(A(B)) D");
}

TEST_F(LayersTest, AvatarLayersAreNamedAfterTheirParents) {
    BuildTree("Arm(X Y) Arm_1");
    model().layers.Find("Arm")->material.avatarTag = kAvatarRootTag;
    tree().AddLayerTreeChildNode(nullptr, "rwx_Body");
    // The children take the name of their tagged parent, and numbering starts at 2 because another
    // layer already holds Arm_1.
    tree().NameLayersAfterGroups(model().layers);
    tree().RefreshLayerTreeTexts(3);
    EXPECT_EQ(TreeOutline(), "Arm(Arm_2 Arm_3) Arm_1 3_rwx_Body");
}

// One chain this deep would exhaust the stack in a recursive walk, and scanning the list for each
// name would cost about five billion comparisons.
TEST_F(LayersTest, HundredThousandLayersInOneChainNeedNoScanAndNoRecursion) {
    constexpr int kCount = 100'000;
    for (int i = 0; i < kCount; ++i) {
        state().AddGeometryRecord(&state().AddLayer(fmt::format("L{}", i), LayerReuse::ReuseExisting));
    }
    // The tree must come out empty here, so that the size checked later counts just the nodes of
    // the loop below.
    tree().BuildLayerTree(model().layers);
    EXPECT_TRUE(tree().empty());
    LayerTreeNode* node = nullptr;
    for (int i = 0; i < kCount; ++i) {
        // The lower-case l makes the lookup ignore case at full size too.
        tag_LAYER_DATA& layer = *model().layers.Find(fmt::format("l{}", i));
        ASSERT_EQ(layer.records().size(), 1);
        node = &tree().AddChildLayerNode(node, layer);
    }
    tree().CleanUpLayerTree();
    EXPECT_EQ(tree().size(), kCount);
    Tsrn_Clear();
    EXPECT_TRUE(model().layers.empty() && tree().empty());
}

TEST_F(LayersTest, ErasingRecordsDropsEmptyLayersAndAtLastTheModel) {
    BuildLines();
    BuildPoints();
    // Erasing the last records of a kind must take their layers along, while the layer of points
    // survives until its own records go.
    state().EraseLineRecords();
    EXPECT_THAT(Names(model().layers), ElementsAre("Points"));
    state().EraseCloudRecords();
    EXPECT_TRUE(model().layers.empty());
    EXPECT_FALSE(model().viewReady);
}

}  // namespace
}  // namespace tsrn::test
