/*
 * Works out where the pieces of a scene go and adds them to the model as records. The resolver
 * first folds child instances into the objects that own them, from the leaves upwards, and then
 * places the instances of the view, or all of them if no view lists any. Placements merely point
 * at pieces; geometry is copied or moved in a last step, after the budget shared by both stages
 * has been charged for the copies. The scene must therefore stay in place until the end.
 */
#include "formats/realimation/rbs_scene.h"

#include <algorithm>
#include <unordered_map>

#include "core/matrix.h"
#include "core/state.h"
#include "formats/realimation/rbs_layout.h"
#include "processing/primitives/record_placement.h"

namespace tsrn::realimation {
namespace {

// Objects and instances with this id are left out of the lookup tables, so nothing can refer to
// them.
constexpr int kNoId = 0;
constexpr int kMaxFoldingPasses = 100;

struct Placement {
    Piece* piece;
    Matrix4 transform;
};

/// An object with what has been folded into it. It is a leaf once no child is left.
struct Assembly {
    std::vector<Placement> placements;
    std::vector<int> children;
};

/// Works out where the pieces go without copying any, so that a scene too large is refused before it takes memory.
class InstanceResolver {
public:
    // Instances that share an id are all kept under it, whereas of objects that share one the
    // first is found.
    InstanceResolver(Scene& scene, ExpansionBudget& budget) : scene_(scene), budget_(budget) {
        for (const Instance& instance : scene.instances) {
            if (instance.id != kNoId) instancesById_[instance.id].push_back(&instance);
        }
        // The table of ids holds the addresses of the elements, so the vector must not grow beyond
        // what is reserved here.
        assemblies_.reserve(scene.objects.size());
        for (Object& object : scene.objects) {
            Assembly& assembly = assemblies_.emplace_back(Assembly{{}, std::move(object.childInstances)});
            for (Piece& piece : object.pieces) assembly.placements.push_back({&piece, {}});
            if (object.id != kNoId) assembliesById_.try_emplace(object.id, &assembly);
        }
    }

    /// Incomplete once the budget is used up.
    std::vector<Placement> Resolve() {
        FoldChildren();
        std::vector<Placement> placed;
        if (scene_.viewInstances.empty()) {
            for (const Instance& instance : scene_.instances) Place(instance, placed);
        }
        for (const int id : scene_.viewInstances) {
            if (const auto found = instancesById_.find(id); found != instancesById_.end()) {
                Place(*found->second.front(), placed);
            }
        }
        return placed;
    }

private:
    /// An object in a cycle never becomes a leaf, and keeps what it has.
    void FoldChildren() {
        // If A owns B and B owns C, in that file order, pass 1 folds C into B, pass 2 folds B into
        // A, and pass 3 finds nothing and ends the loop. With children first in the file, one pass
        // does the folding.
        bool folded = true;
        for (int pass = 0; pass < kMaxFoldingPasses && folded; ++pass) {
            folded = false;
            for (Assembly& parent : assemblies_) {
                if (std::erase_if(parent.children, [&](int id) { return FoldChild(id, parent); }) != 0) folded = true;
            }
        }
    }

    /// Whether the parent is done with this child.
    bool FoldChild(int id, Assembly& parent) {
        const auto found = instancesById_.find(id);
        // An id without an instance is struck off; otherwise the parent could not become a leaf.
        if (found == instancesById_.end()) return true;
        bool done = false;
        for (const Instance* instance : found->second) {
            if (!budget_.Spend(1 + instance->objects.size())) return true;
            if (!NamesOnlyLeaves(*instance)) continue;
            Place(*instance, parent.placements);
            done = true;
        }
        return done;
    }

    const Assembly* FindAssembly(int id) const {
        const auto found = assembliesById_.find(id);
        return found == assembliesById_.end() ? nullptr : found->second;
    }

    bool NamesOnlyLeaves(const Instance& instance) const {
        return std::ranges::all_of(instance.objects, [&](int id) {
            const Assembly* assembly = FindAssembly(id);
            return !assembly || assembly->children.empty();
        });
    }

    // `target` must not belong to an object placed here, or the loop would grow the list it walks.
    // FoldChild keeps to this: its parent still has children, while the objects it places have
    // none.
    void Place(const Instance& instance, std::vector<Placement>& target) {
        for (const int id : instance.objects) {
            const Assembly* source = FindAssembly(id);
            // Charged before anything is appended, so that the list cannot outgrow the budget.
            if (!budget_.Spend(1 + (source ? source->placements.size() * ExpansionBudget::kLayerCost : 0))) return;
            if (!source) continue;
            for (const Placement& inner : source->placements) {
                // The outer transform stands on the left: a piece that c places in an object,
                // which b places in turn, gets b * c.
                target.push_back({inner.piece, instance.transform * inner.transform});
            }
        }
    }

    const Scene& scene_;
    ExpansionBudget& budget_;
    std::vector<Assembly> assemblies_;
    std::unordered_map<int, const Assembly*> assembliesById_;
    std::unordered_map<int, std::vector<const Instance*>> instancesById_;
};

// A mesh of 8 vertices and 12 faces costs 12; an outline of 5 vertices and 4 edges, without faces,
// costs 9.
std::uint64_t CostOfCopy(const Geometry& geometry) {
    return std::max(geometry.faceCount(), geometry.vertexCount()) + (geometry.IsOutline() ? geometry.edgeCount() : 0);
}

// Takes the geometry by value, so that the caller chooses between copying and moving. The
// transform is meant for the file's axes and has to come before the change to the model's.
void AddPlacedRecord(TTsrnBase& state, const Placement& placement, Geometry geometry) {
    tag_LAYER_DATA* layer = placement.piece->layer;
    if (layer) layer->hasData = layer->output = true;
    const RecordKind kind = geometry.IsMesh() ? RecordKind::Mesh : RecordKind::Outline;
    tag_DXF_DATA& record = state.AddGeometryRecord(layer, kind);
    record.geometry() = std::move(geometry);
    TransformRecord(record, placement.transform);
    ToModelAxes(record, kAxes);
}

}  // namespace

void PlaceInstances(TTsrnBase& state, Scene scene, ExpansionBudget budget) {
    const std::vector<Placement> placements = InstanceResolver(scene, budget).Resolve();
    std::unordered_map<const Piece*, int> usesLeft;
    std::uint64_t cost = 0;
    for (const Placement& placement : placements) {
        // Uses after the first are charged, since one use can take the geometry itself: a piece
        // placed 3 times costs 2 copies.
        if (usesLeft[placement.piece]++ > 0) cost += CostOfCopy(placement.piece->geometry);
    }
    if (!budget.Spend(cost)) return state.RaiseError();

    // For a piece placed 3 times the counter falls to 2 and 1, which copy, and then to 0, which
    // moves. Moving sooner would rob the placements still to come.
    for (const Placement& placement : placements) {
        Geometry& geometry = placement.piece->geometry;
        AddPlacedRecord(state, placement, --usesLeft[placement.piece] == 0 ? std::move(geometry) : Geometry(geometry));
        state.CheckForUserAbort();
        if (state.Failed()) return;
    }
}

}  // namespace tsrn::realimation
