/*
 * Applies the keyframer's nodes to meshes that are already in the model. CopyInstances gives named
 * instances their own layers and notes them in `node.copy`; PoseObjects then arranges the layer
 * tree, works out each node's placement from its ancestors, and moves the vertices. It finds
 * layers through LayerOf, which prefers the copy, so the copies have to be made first. Both use
 * `scene.objects`, `scene.localMatrix` and the `savedParent` links that tie the layers of one
 * object together.
 */
#include "formats/3ds/3ds_pose.h"

#include "core/geometry_measures.h"
#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/rotation.h"
#include "core/state.h"
#include "core/text.h"
#include "core/vector_maths.h"
#include "processing/material_setters.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::studio3d {
namespace {

/// For each object of several materials, the layers that were split off it.
using MaterialLayers = std::unordered_map<const tag_LAYER_DATA*, std::vector<tag_LAYER_DATA*>>;

// An object that was not split has no entry.
MaterialLayers FindMaterialLayers(const LayerList& layers) {
    MaterialLayers found;
    for (tag_LAYER_DATA& layer : layers) {
        if (layer.savedParent) found[layer.savedParent].push_back(&layer);
    }
    return found;
}

// Takes over only the fields named here. The rest, such as `studio`, start from their defaults.
tag_MATERIAL InstanceMaterial(const tag_MATERIAL& source) {
    tag_MATERIAL material;
    SetMaterialColor(material, source.baseColor);
    SetMaterialSecondColor(material, source.secondColor);
    SetMaterialSpecularColor(material, source.specularColor);
    SetMaterialAmbientFraction(material, source.ambientFraction);
    SetMaterialTransparency(material, source.transparency);
    material.shininess = source.shininess;
    material.doubleSided = source.doubleSided;
    material.texture = source.texture;
    material.mask = source.mask;
    return material;
}

// Makes the copies for one run over the nodes. The material layers are looked up once, when it is
// built, and Copy adds those it makes.
class Instancer {
public:
    Instancer(TTsrnBase& state, Scene& scene, ExpansionBudget& budget)
        : state_(state), scene_(scene), budget_(budget), materialLayers_(FindMaterialLayers(state.model().layers)) {}

    void Copy(tag_3DS_NODE& node) {
        const tag_LAYER_DATA* source = scene_.objects.FindOrNull(node.objectName);
        const std::string name = SanitizeName(node.instanceName.substr(0, kMaxObjectNameLength));
        // Given holds only if neither the cut nor the cleaning changed the name.
        const NameOrigin origin = name == node.instanceName ? NameOrigin::Given : NameOrigin::Cleaned;
        tag_LAYER_DATA* copy = source ? CopyInstanceLayer(name, origin, *source) : nullptr;
        // Without a copy, `node.copy` stays null and LayerOf falls back on the object itself.
        if (!copy) return;
        node.copy = copy;
        // Filed under the instance's uncut name, so that later nodes can name this copy as their
        // object.
        scene_.objects.Add(node.instanceName, copy);
        // The loop body adds an entry for `copy` to the same map. That is sound because an
        // unordered_map keeps references to its values when it grows, and `copy` is a different
        // key from `source`.
        for (const tag_LAYER_DATA* part : materialLayers_[source]) {
            if (tag_LAYER_DATA* partCopy = CopyInstanceLayer(name, NameOrigin::MadeUp, *part)) {
                partCopy->savedParent = copy;
                // Lets an instance of this instance find its parts as well.
                materialLayers_[copy].push_back(partCopy);
            }
        }
    }

private:
    tag_LAYER_DATA* CopyInstanceLayer(const std::string& name, NameOrigin origin, const tag_LAYER_DATA& source) {
        const tag_DXF_DATA* mesh = source.firstRecord();
        if (!mesh || !mesh->IsMesh() || state_.Failed()) return nullptr;
        // Charged before anything is made. A mesh of 12 faces and 8 vertices costs kLayerCost +
        // 12.
        if (!budget_.Spend(ExpansionBudget::kLayerCost + std::max(mesh->faceCount(), mesh->vertexCount()))) {
            state_.RaiseError();
            return nullptr;
        }
        // A name that may not be claimed is replaced by a numbered one, which counts as made up.
        // `source` and `mesh` are still used after this, so adding a layer must not move the
        // existing ones.
        tag_DXF_DATA& copy = MayClaimName(state_.model().layers, name, origin)
                                 ? AddMesh(state_, name, origin)
                                 : AddMesh(state_, FreeName(name), NameOrigin::MadeUp);
        copy.geometry() = mesh->geometry();
        tag_LAYER_DATA& layer = *copy.layer();
        layer.material = InstanceMaterial(source.material);
        layer.hasUV = source.hasUV;
        // The copied vertices are in the same world coordinates as the source's, so PoseObjects
        // needs the same frame to undo them.
        scene_.localMatrix[&layer] = scene_.localMatrix[&source];
        return &layer;
    }

    std::string FreeName(const std::string& base) {
        constexpr int kDigits = 3;
        // The counter is kept by lower-case name, so "Box" and "BOX" share one.
        return FreeLayerName(state_.model().layers, base, lastNumber_[ToLower(base)], kDigits);
    }

    TTsrnBase& state_;
    Scene& scene_;
    ExpansionBudget& budget_;
    MaterialLayers materialLayers_;
    std::unordered_map<std::string, int> lastNumber_;
};

/// Finds, for an id, the first item filed under it that is not a given one: ids need not be unique, and nothing is
/// its own parent.
template <class T>
class FirstOther {
public:
    void Add(int id, T* item) {
        auto& [first, second] = items_[id];
        // Two different items are enough, because Find excludes only one. With A and B filed under
        // 5, Find(5, A) gives B, and Find with any other item gives A. An item that is added twice
        // counts once.
        if (!first) first = item;
        if (!second && item != first) second = item;
    }

    T* Find(int id, const T* other) const {
        const auto found = items_.find(id);
        if (id == kNoParentNode || found == items_.end()) return nullptr;
        const auto [first, second] = found->second;
        return first != other ? first : second;
    }

private:
    std::unordered_map<int, std::pair<T*, T*>> items_;
};

// Null when the node names no known object, as for a pure grouping node.
tag_LAYER_DATA* LayerOf(const tag_3DS_NODE& node, const Scene& scene) {
    return node.copy ? node.copy : scene.objects.FindOrNull(node.objectName);
}

void ArrangeLayerTree(tag_OBJECT_DATA& model, const Scene& scene) {
    const std::vector<tag_3DS_NODE>& nodes = scene.nodes;
    const auto treeNodeOf = [&](const tag_3DS_NODE& node) {
        const tag_LAYER_DATA* layer = LayerOf(node, scene);
        return layer ? model.layerTree.FindLayerTreeNode(*layer) : nullptr;
    };
    FirstOther<LayerTreeNode> byId;
    // All nodes are filed before any is moved, since a parent may stand after its child in the
    // list.
    for (const tag_3DS_NODE& node : nodes) {
        if (LayerTreeNode* treeNode = treeNodeOf(node)) byId.Add(node.id, treeNode);
    }
    for (const tag_3DS_NODE& node : nodes) {
        LayerTreeNode* child = treeNodeOf(node);
        LayerTreeNode* parent = byId.Find(node.parentId, child);
        if (child && parent) model.layerTree.MoveTreeNode(*child, parent);
    }
}

/// Where a node stands in the world.
struct Placement {
    Matrix4 matrix;        ///< Counts from the node's pivot.
    bool unknown = false;  ///< Its keys count from a camera or a light.
};

Matrix4 KeyMatrix(const tag_3DS_NODE& node) {
    constexpr double kSmallestScale = 1e-7;
    Vec3 scale = node.scale;
    for (int axis = 0; axis < 3; ++axis) {
        // A scale of almost nothing would flatten the object, so that axis is left unscaled: (0,
        // 2, -1) becomes (1, 2, -1). Negative scales stay, as they mirror.
        if (std::abs(scale[axis]) < kSmallestScale) scale[axis] = 1;
    }
    // Negated because the node's angle runs clockwise.
    const Matrix4 rotation = QuaternionToMatrix(AxisAngleToQuaternion(node.rotationAxis, -node.rotationDegrees));
    return Mat4Translate(node.position) * rotation * Mat4Scale(scale);
}

/// A chain of parents that runs in a circle is cut where it closes.
std::vector<Placement> PlaceNodes(std::span<const tag_3DS_NODE> nodes) {
    FirstOther<const tag_3DS_NODE> byId;
    for (const tag_3DS_NODE& node : nodes) byId.Add(node.id, &node);

    std::vector<Placement> placements(nodes.size());
    std::vector<bool> reached(nodes.size());
    const auto indexOf = [&](const tag_3DS_NODE* node) { return node - nodes.data(); };
    std::vector<const tag_3DS_NODE*> unplaced;
    for (const tag_3DS_NODE& start : nodes) {
        const tag_3DS_NODE* node = &start;
        // Climbs from the node towards its root, stacking what it passes, and stops at the top or
        // at a node that was reached before. Each node is stacked once in the whole run.
        for (; node && !reached[indexOf(node)]; node = byId.Find(node->parentId, node)) {
            reached[indexOf(node)] = true;
            unplaced.push_back(node);
        }
        // Where the chain closes on itself, the node it stopped at has no placement yet, so this
        // reads a default one. If A and B are each other's parent, the walk from A stacks A, then
        // B; B is placed as a root and A below it.
        Placement above = node ? placements[indexOf(node)] : Placement();
        // Taken from the back, so that a parent is placed before its child. `unknown` passes down
        // to every descendant.
        for (; !unplaced.empty(); unplaced.pop_back()) {
            const tag_3DS_NODE& next = *unplaced.back();
            above = placements[indexOf(&next)] = {above.matrix * KeyMatrix(next),
                                                  above.unknown || next.parentIsCameraOrLight};
        }
    }
    return placements;
}

/// Makes the frame of a mirrored object right-handed, and says whether it was one.
bool Unmirror(Matrix4& frame) {
    constexpr double kLargestSkewDegrees = 45;
    const auto axis = [&](int column) {
        return NormalizeVector({frame[0][column], frame[1][column], frame[2][column]});
    };
    // In a right-handed frame the x axis points along y × z; in a mirrored one it points the
    // opposite way, near 180 degrees. The margin leaves room for skewed axes.
    if (AngleBetweenVectors(axis(0), NormalizeVector(CrossProduct(axis(1), axis(2)))) <= kLargestSkewDegrees)
        return false;
    // Only the x axis is turned round; the origin in the fourth column stays.
    for (int row = 0; row < 3; ++row) frame[row][0] = -frame[row][0];
    return true;
}

/// Programs disagree on whether they store an object with a mirrored frame inside out. A closed one tells by its
/// volume; any other is so unless its own node mirrors it as well.
bool IsStoredInsideOut(std::span<tag_LAYER_DATA* const> layers, const Matrix4& pose) {
    // Summed over all layers of the object, since a part of one material is seldom closed by
    // itself.
    SurfaceSums sums;
    for (const tag_LAYER_DATA* layer : layers) {
        for (const tag_DXF_DATA& mesh : layer->records()) sums.Add(mesh);
    }
    return sums.IsBalanced() && sums.HasVolume() ? sums.volume() < 0 : !Mirrors(pose);
}

// The centre of the bounding box of all layers together, not the average of their vertices.
Vec3 MiddleOf(std::span<tag_LAYER_DATA* const> layers) {
    BoxBuilder builder;
    for (const tag_LAYER_DATA* layer : layers) {
        for (const tag_DXF_DATA& mesh : layer->records()) AddVertices(builder, mesh);
    }
    return builder.box().Center();
}

void PoseLayer(tag_LAYER_DATA& layer, const Matrix4& pose, const Vec3& pivot, bool insideOut) {
    layer.pivot = pivot;
    for (tag_DXF_DATA& mesh : layer.records()) {
        if (insideOut) ReverseWinding(mesh);
        TransformRecord(mesh, pose);
    }
}

}  // namespace

void CopyInstances(TTsrnBase& state, Scene& scene, ExpansionBudget& budget) {
    Instancer instancer(state, scene, budget);
    // Runs in file order, so an instance can be copied in turn only by nodes that come after it.
    // An abort or failure leaves the remaining nodes without copies.
    for (tag_3DS_NODE& node : scene.nodes) {
        state.CheckForUserAbort();
        if (state.Failed()) return;
        if (!node.instanceName.empty()) instancer.Copy(node);
    }
}

void PoseObjects(tag_OBJECT_DATA& model, Scene& scene) {
    ArrangeLayerTree(model, scene);
    const std::vector<Placement> placements = PlaceNodes(scene.nodes);
    MaterialLayers materialLayers = FindMaterialLayers(model.layers);

    std::unordered_set<const tag_LAYER_DATA*> posed;
    // Kept by original object, as its instances hold the same stored faces.
    std::unordered_map<const tag_LAYER_DATA*, bool> storedInsideOut;
    for (std::size_t i = 0; i < scene.nodes.size(); ++i) {
        const tag_3DS_NODE& node = scene.nodes[i];
        tag_LAYER_DATA* layer = LayerOf(node, scene);
        // Several nodes may show one layer. The first of them poses it; another turn would
        // transform the vertices twice.
        if (!layer || !posed.insert(layer).second) continue;
        if (placements[i].unknown) continue;  // It is stored in its place in the world.

        Matrix4 frame = scene.localMatrix[layer];
        const bool mirrored = Unmirror(frame);
        // Read from the right: the stored frame is undone, the pivot is moved to the origin, and
        // the node's placement is applied. With shifts along x only, a frame at 10, a pivot at 1
        // and a node at 5 take a vertex from 12 to 2, to 1, to 6. A frame that has no inverse
        // counts as none.
        Matrix4 pose = placements[i].matrix * Mat4Translate(-node.pivot) * Mat4InvertAffine(frame).value_or(Matrix4());
        std::vector<tag_LAYER_DATA*>& parts = materialLayers[layer];
        parts.push_back(layer);
        // An identity is no frame, and keys that say nothing leave an object where it is stored.
        if (scene.countsFromMiddles && frame == Matrix4() && pose != Matrix4())
            pose = pose * Mat4Translate(-MiddleOf(parts));
        const auto [stored, isFirstNode] = storedInsideOut.try_emplace(scene.objects.FindOrNull(node.objectName));
        // Settled before PoseLayer changes the vertices that the volume is measured from. Later
        // nodes of the same object reuse the answer, whatever their own pose.
        if (isFirstNode) stored->second = mirrored && IsStoredInsideOut(parts, pose);
        for (tag_LAYER_DATA* part : parts) PoseLayer(*part, pose, TranslationOf(placements[i].matrix), stored->second);
    }
}

}  // namespace tsrn::studio3d
