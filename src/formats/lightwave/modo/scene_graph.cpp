/*
 * Moves the layers of a MODO file from their items' spaces into the model. SceneBuilder ties
 * layers to items, adds layers for groups, works out an item's placement by following its parents,
 * and uses it for pivots, copies and records. The steps in BuildModoScene depend on their order:
 * group layers have to exist before the first placement is worked out, because placements are
 * kept, and copies have to be taken before the records themselves are moved.
 */
#include "formats/lightwave/modo/scene_graph.h"

#include "core/axes.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "formats/lightwave/modo/item_transforms.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::lightwave {
namespace {

/// Moves a record from its item's space in the file to its place in the model.
void PlaceRecord(tag_DXF_DATA& record, const Matrix4& world) {
    // A file's normals have z the other way round from its points.
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) normal.z = -normal.z;
    }
    // The matrix works in the file's axes, so the change to the model's axes has to come after it.
    TransformRecord(record, world);
    ToModelAxes(record, AxisOrder::Xzy);
}

/// What an item inherits from those above it.
struct Placement {
    Matrix4 world;
    bool hidden = false;
    tag_LAYER_DATA* parentLayer = nullptr;  ///< That of the nearest item above it that has one.
};

class SceneBuilder {
public:
    SceneBuilder(TTsrnBase& state, const Items& items, const std::vector<ItemLayer>& layers)
        : state_(state), items_(items), transforms_(items) {
        for (const ItemLayer& layer : layers) {
            // A layer without records is deleted and not noted, so LayersOf finds nothing for its
            // item, which then causes neither a group layer nor copies.
            layer.layer->records().empty() ? state.DeleteLayer(*layer.layer) : AddItemLayer(layer);
        }
    }

    void BuildModoHierarchy() {
        for (const tag_LW_ITEM& mesh : items_.OfType(ItemType::Mesh)) {
            const tag_LW_ITEM* group = items_.Find(ItemType::GroupLocator, mesh.Parent());
            // A group gets a layer when a mesh directly inside it has one. The last test keeps a
            // second mesh of the same group from adding another.
            if (!group || LayersOf(mesh.reference).empty() || !LayersOf(group->reference).empty()) continue;
            tag_LAYER_DATA& layer =
                state_.AddLayer(fmt::format("modo_GroupLocator_{}", group->reference), NameOrigin::MadeUp);
            layer.hasData = layer.output = true;
            AddItemLayer({&layer, group->reference});
        }
        // This loop has to wait until the group layers are listed. PlacementOf keeps its first
        // result, so a placement worked out earlier would miss a parentLayer that was added later.
        for (const auto& [layer, reference] : layers_) {
            const Placement& placement = PlacementOf(reference);
            layer->savedParent = placement.parentLayer;
            layer->hidden = placement.hidden;
            // The pivot is the point where the item's own origin ends up, in the same axes that
            // PlaceRecord gives the geometry.
            layer->pivot = ToModelAxes(SanitizeVector(TranslationOf(placement.world)), AxisOrder::Xzy);
        }
    }

    /// The copies are placed already, and on no list of the model yet.
    RecordList BuildModoMeshInstances(ExpansionBudget budget) {
        if (items_.OfType(ItemType::MeshInst).empty()) return RecordList();
        state_.ShowStatusText("Build MODO mesh instances.", StatusMode::OncePerSecond);
        // The copies are listed and charged to the budget before the first is made, so that an
        // excess shows up before geometry is duplicated.
        std::vector<WantedCopy> wanted;
        for (const tag_LW_ITEM& mesh : items_.OfType(ItemType::Mesh)) {
            for (const auto& [graph, instance] : mesh.links) {
                // A mesh names its instances by links of this graph. Reference 0 and references to
                // something other than a mesh instance are passed over.
                if (graph != "meshInst" || instance == 0 || !items_.Find(ItemType::MeshInst, instance)) continue;
                ListCopies(mesh.reference, instance, budget, wanted);
            }
        }
        RecordList copies;
        for (const auto& [record, instance] : wanted) {
            if (state_.Failed()) break;
            InstanceGeometryRecord(*record, PlacementOf(instance).world, copies.PushFront());
        }
        return copies;
    }

    // Changes the records in place, so a second run would move them twice.
    void DoModoTransforms() {
        for (const auto& [layer, reference] : layers_) {
            for (tag_DXF_DATA& record : layer->records()) PlaceRecord(record, PlacementOf(reference).world);
        }
    }

private:
    struct WantedCopy {
        const tag_DXF_DATA* record;
        int instance;
    };

    /// Raises the error counter when the copies would exceed the budget.
    void ListCopies(int mesh, int instance, ExpansionBudget& budget, std::vector<WantedCopy>& wanted) {
        for (const tag_LAYER_DATA* layer : LayersOf(mesh)) {
            for (const tag_DXF_DATA& record : layer->records()) {
                // The largest count stands for the record's size, with edges weighing a third: 100
                // faces, 60 vertices and 450 edges count as 150. kLayerCost comes on top for each
                // record copied.
                const int size = std::max({record.faceCount(), record.vertexCount(), record.edgeCount() / 3});
                if (!budget.Spend(ExpansionBudget::kLayerCost + size)) return state_.RaiseError();
                wanted.push_back({&record, instance});
            }
        }
    }

    void AddItemLayer(const ItemLayer& layer) {
        layers_.push_back(layer);
        byReference_[layer.reference].push_back(layer.layer);
    }

    // An item may have several layers, and one without a layer gives an empty span. The span views
    // the stored list, so it should not be held across an AddItemLayer for the same reference.
    std::span<tag_LAYER_DATA* const> LayersOf(int reference) const {
        const auto found = byReference_.find(reference);
        if (found == byReference_.end()) return {};
        return found->second;
    }

    // The source has to be in file space still, because the copy goes through the same
    // PlaceRecord, with the instance's matrix in place of the mesh's.
    void InstanceGeometryRecord(const tag_DXF_DATA& source, const Matrix4& world, tag_DXF_DATA& copy) {
        copy.SetLayer(source.layer());
        copy.kind = source.kind;
        copy.normalsMode = source.normalsMode;
        copy.geometry() = source.geometry();
        PlaceRecord(copy, world);
        state_.CheckForUserAbort();
    }

    // The types are tried in this order, so a reference that both a mesh and a locator carry means
    // the mesh.
    const tag_LW_ITEM* FindPlacedItem(std::optional<int> reference) const {
        for (const ItemType type : {ItemType::Mesh, ItemType::GroupLocator, ItemType::MeshInst, ItemType::Locator}) {
            if (const tag_LW_ITEM* item = items_.Find(type, reference)) return item;
        }
        return nullptr;
    }

    /// Each item is worked out once. Where parents run in a circle, the last that is reached has none.
    const Placement& PlacementOf(int reference) {
        const tag_LW_ITEM* const item = FindPlacedItem(reference);
        std::vector<const tag_LW_ITEM*> chain;
        const tag_LW_ITEM* above = item;
        // Climbs until there is no parent, or until an item that has an entry already. try_emplace
        // leaves a blank entry for each item passed, and this is also what stops a circle: back at
        // such an item, nothing is inserted.
        for (; above && placements_.try_emplace(above).second; above = FindPlacedItem(above->Parent())) {
            chain.push_back(above);
        }
        // The item where the climb stopped was either finished earlier, and serves as the start,
        // or is in the chain itself, which means a circle. If A lies in B and B in A, a climb from
        // A gives the chain A, B, and B is then treated as having no parent.
        if (std::ranges::count(chain, above) != 0) above = nullptr;

        // Works down from the topmost item, so that a parent's placement is complete when its
        // child copies it. At the top the parent is null, and the lookup creates the scene's entry
        // if it is not there yet.
        for (auto next = chain.rbegin(); next != chain.rend(); above = *next++) {
            Placement placement = placements_[above];
            placement.world = placement.world * transforms_.BuildItemMatrix((*next)->reference);
            placement.hidden |= (*next)->Text("visible") == "off";
            // A layer of the parent itself replaces the one copied from the parent's placement. A
            // parent without a layer hands down what it inherited.
            if (above && !LayersOf(above->reference).empty())
                placement.parentLayer = LayersOf(above->reference).front();
            placements_[*next] = placement;
        }
        // A reference that no placed item carries leads to null here, and so to the scene's own
        // placement.
        return placements_[item];
    }

    TTsrnBase& state_;
    const Items& items_;
    const ItemTransforms transforms_;
    std::vector<ItemLayer> layers_;
    std::unordered_map<int, std::vector<tag_LAYER_DATA*>> byReference_;
    std::unordered_map<const tag_LW_ITEM*, Placement> placements_;  ///< Under null, that of the scene itself.
};

}  // namespace

void BuildModoScene(TTsrnBase& state, const Items& items, const std::vector<ItemLayer>& layers,
                    ExpansionBudget budget) {
    state.ShowStatusText("Update MODO transform components.", StatusMode::OncePerSecond);
    SceneBuilder scene(state, items, layers);
    state.ShowStatusText("Build MODO hierarchy.", StatusMode::OncePerSecond);
    scene.BuildModoHierarchy();
    // The copies stay outside the model until the records have been moved; otherwise
    // DoModoTransforms could reach them and place them a second time.
    RecordList instances = scene.BuildModoMeshInstances(budget);
    state.ShowStatusText("Do MODO transforms.", StatusMode::OncePerSecond);
    scene.DoModoTransforms();
    while (!instances.empty()) state.model().dxfDataList.PushFront(instances.Extract(*instances.last()));
}

}  // namespace tsrn::lightwave
