#pragma once

#include "api/call.h"
#include "support/file_pieces.h"
#include "support/library_test.h"
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/sample_models.h"

namespace tsrn::test {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

class FormatTest : public LibraryTest {
protected:
    FormatTest() { Tsrn_WriteFlag(TSRN_OPTION_TEXTURE_ASK_FOR_MISSING, 0); }

    std::string Written(int format, std::string_view name, double scale = 1) const {
        Tsrn_Write(format, Path(name).c_str(), scale);
        return ReadFile(name);
    }

    int Read(int format, std::string_view name, std::string_view bytes) const {
        return Tsrn_Read(format, WriteFile(name, bytes).c_str(), 1);
    }

    /// The unit cubes "Top", "Middle" and "Leaf" at x = 0, 10 and 20, each the parent of the next, with its pivot at
    /// its lowest corner.
    static void BuildChain() {
        const char* const names[] = {"Top", "Middle", "Leaf"};
        for (int i = 0; i < 3; ++i) AddMesh(names[i], BoxMesh({10.0 * i, 2, 4}, {10.0 * i + 1, 3, 5}));
        Tsrn_TransferDone();
        for (int i = 0; i < 3; ++i) {
            if (i > 0) Tsrn_SetLayerParent(names[i], names[i - 1]);
            Tsrn_SetLayerPivotPoint(names[i], Point{10.0 * i, 2, 4}.data());
        }
    }

    /// The chain as an avatar whose pelvis is "Top".
    static void BuildAvatar() {
        BuildChain();
        Tsrn_SetMaterial_I1("Top", TSRN_MATERIAL_AVATAR_TAG, 1);
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_AVATAR, 1);
    }

    /// The chain below a group, which is the first node of the tree.
    static void BuildGroupedChain() {
        BuildChain();
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_HIERARCHY_GROUPS, 1);
        api::Call([](TTsrnBase& state) {
            LayerTree& tree = state.model().layerTree;
            LayerTreeNode& top = *tree.first();
            tree.MoveTreeNode(top, &tree.AddLayerTreeChildNode(nullptr, "Group"));
        });
    }

    /// A textured layer of two boxes, each a record of its own, of which one has UVs and normals. Returns the boxes.
    static ModelSnapshot BuildLayerOfTwoRecords() {
        AddMesh("Box", WithNormals(WithUvs(BoxMesh({1, 2, 3}, {3, 6, 11}))));
        AddMesh("Plain", BoxMesh());
        Tsrn_TransferDone();
        Tsrn_SetTextureName("Box", "wood.png");
        Tsrn_WriteFlag(TSRN_OPTION_WRITE_VERTEX_NORMALS, 1);
        ModelSnapshot boxes = Snapshot();
        api::Call([](TTsrnBase& state) {
            LayerList& layers = state.model().layers;
            layers.Find("Plain")->firstRecord()->SetLayer(layers.Find("Box"));
        });
        return boxes;
    }
};

}  // namespace tsrn::test
