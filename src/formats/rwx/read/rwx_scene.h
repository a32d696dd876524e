// What a script builds: clumps with their layers and geometry, and prototypes. The layers and their tree nodes are the
// model's from the start; the geometry stays here, in the script's frame, until the script has ended.
#pragma once

#include <deque>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/expansion_budget.h"
#include "core/geometry.h"
#include "core/layer_tree.h"
#include "core/name_index.h"
#include "core/text.h"
#include "formats/rwx/read/rwx_clump_layers.h"
#include "formats/rwx/read/rwx_faces.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::rwx {

struct tag_RWX_CLUMP;

struct Prototype {
    std::string name;
    std::vector<const tag_RWX_CLUMP*> clumps = {};  ///< Each after its parent.
};

struct tag_RWX_CLUMP {
    std::string name;
    NameOrigin nameOrigin = NameOrigin::MadeUp;
    tag_RWX_CLUMP* parent = nullptr;
    LayerTreeNode* treeNode = nullptr;
    bool inPrototype = false;
    Matrix4 matrix;
    Vec3 pivot;
    int tag = 0;
    int layerCount = 0;
    ClumpLayers layers;
    std::unique_ptr<ClumpMesh> mesh;  ///< What vertex and face commands have made.
    std::unique_ptr<ClumpMesh> primitives;
};

class Scene {
public:
    Scene(TTsrnBase& state, std::size_t fileSize) : budget(fileSize), state_(state) {}

    /// A clump without a name gets a numbered one, and so does every clump of a prototype.
    tag_RWX_CLUMP& AddClump(tag_RWX_CLUMP* parent, std::string_view name, const Matrix4& matrix);

    /// The clump's layer for this material, which is made if need be.
    tag_LAYER_DATA& GetMaterialLayer(tag_RWX_CLUMP& clump, const tag_RWX_MATERIAL& material, bool collision);

    /// The clumps that are added between these two belong to the prototype.
    void BeginPrototype(std::string_view name);
    void EndPrototype() { defining_ = nullptr; }

    /// Copies the prototype of that name, if there is one, into `clump`. The copy takes the collision flag of `host`,
    /// and its body part. False when the budget does not allow it.
    [[nodiscard]] bool InstancePrototype(std::string_view name, tag_RWX_CLUMP& clump, const Matrix4& placement,
                                         tag_LAYER_DATA& host);

    /// A layer that is shown and has no tree node yet. Its name counts as made up.
    tag_LAYER_DATA& AddLayer(std::string_view name, const tag_MATERIAL& material, const Vec3& pivot);

    ExpansionBudget budget;
    std::deque<tag_RWX_CLUMP> clumps;
    std::vector<tag_LAYER_DATA*> layers;
    std::vector<Rgb> prelights{Rgb{}};  ///< Number 0 is none.
    Matrix4 modelMatrix;                ///< What the script has set up before its first clump.
    bool avatarComments = false;        ///< Comments name the clumps after body parts.

private:
    using LayerMap = std::unordered_map<const tag_LAYER_DATA*, tag_LAYER_DATA*>;

    tag_RWX_CLUMP& AddNamedClump(tag_RWX_CLUMP* parent, std::string_view name);
    std::string NextLayerName(const tag_RWX_CLUMP& clump) const;
    void AttachLayer(tag_RWX_CLUMP& clump, tag_LAYER_DATA& layer);
    std::string InstanceName(const Prototype& prototype, const tag_RWX_CLUMP& source) const;
    std::unique_ptr<ClumpMesh> CopyMesh(const ClumpMesh& source, tag_RWX_CLUMP& instance, const Matrix4& placement,
                                        LayerMap& layerMap, tag_LAYER_DATA& host);
    tag_LAYER_DATA& MapPrototypeLayer(const tag_LAYER_DATA& source, tag_RWX_CLUMP& instance, LayerMap& layerMap);
    std::string FreeLayerName(const std::string& name, int firstNumber);

    TTsrnBase& state_;
    std::deque<Prototype> prototypes_;
    NameIndex<const Prototype*> prototypesByName_{CutAndCleanName};
    Prototype* defining_ = nullptr;
    int clumpNameCounter_ = 0;
    int protoClumpCounter_ = 0;
    int protoNameCounter_ = 0;
    /// For a name and a first number: all numbers from there to below this one are taken.
    std::map<std::pair<std::string, int>, int> nextNumbers_;
};

}  // namespace tsrn::rwx
