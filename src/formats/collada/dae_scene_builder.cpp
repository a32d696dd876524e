/*
 * Walks the node tree of the visual scene and adds a layer with its records for each effect of
 * each geometry instance. The tree is walked twice: the first pass counts instances and spends the
 * budget, the second builds, so a scene that is too large fails while the model is still
 * untouched. Matrices are multiplied on the way down, starting with the turn to Z up. Failure is a
 * state that the walk asks for at each step, and after it nothing more is built.
 */
#include "formats/collada/dae_scene_builder.h"

#include <unordered_map>
#include <unordered_set>

#include "core/expansion_budget.h"
#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "core/state.h"
#include "formats/collada/dae_materials.h"
#include "formats/collada/dae_record_builder.h"
#include "io/xml/xml_scanner.h"
#include "processing/face_normals.h"
#include "processing/primitives/record_placement.h"

namespace tsrn {
namespace {

Matrix4 TurnToZUp(ColladaOptions::UpAxis upAxis) {
    // X up sends (x, y, z) to (y, z, x), and Y up sends it to (x, -z, y). Both are pure rotations,
    // so neither changes the winding of the faces.
    if (upAxis == ColladaOptions::UpAxis::X) return {{{{0, 1, 0, 0}, {0, 0, 1, 0}, {1, 0, 0, 0}, {0, 0, 0, 1}}}};
    if (upAxis == ColladaOptions::UpAxis::Y) return {{{{1, 0, 0, 0}, {0, 0, -1, 0}, {0, 1, 0, 0}, {0, 0, 0, 1}}}};
    return {};
}

/// Whether the faces of a mesh mostly turn their backs to where its normals point.
bool OpposesItsNormals(const tag_DXF_DATA& mesh) {
    // Summed over all corners, so a few stray normals do not decide for the whole mesh. A sum of
    // exactly 0 counts as agreement.
    double agreement = 0;
    for (const tag_CONNECT& face : mesh.faces) {
        const Vec3 front = ToVec3(FaceNormalF(mesh, face));
        for (const Vec3f& normal : face.normal) agreement += DotProduct(front, ToVec3(normal));
    }
    return mesh.normalsMode != 0 && agreement < 0;
}

/// At most what one instance takes from the budget.
std::uint64_t InstanceCost(const tag_DAE_MESH& mesh) {
    // Each group is charged as a layer of its own, which is the most that GroupByEffect can make
    // of them.
    std::uint64_t cost = 0;
    for (const DaePrimitiveGroup& group : mesh.groups) {
        const bool isPolylist = group.kind == DaePrimitiveGroup::Kind::Polylist;
        // The count is the document's claim; more primitives than indices cannot be built, so no
        // more are charged.
        const auto elements = std::clamp<std::int64_t>(group.count, 0, std::ssize(group.indices));
        cost += ExpansionBudget::kLayerCost + group.inputs.size();
        if (!isPolylist) {
            cost += elements;
            continue;
        }
        for (const int corners : group.vcount) cost += std::clamp<std::int64_t>(corners - 2LL, 1, group.indices.size());
    }
    return cost;
}

/// The groups of a mesh that make one layer.
struct EffectGroups {
    const tag_DAE_EFFECT* effect = nullptr;
    std::vector<DaeBoundGroup> groups = {};
};

std::vector<EffectGroups> GroupByEffect(const DaeDocument& document, const tag_DAE_MESH& mesh,
                                        const tag_DAE_BIND_MATERIAL& bindMaterial) {
    std::vector<EffectGroups> layers;
    std::unordered_map<const tag_DAE_EFFECT*, std::size_t> places;
    for (const DaePrimitiveGroup& group : mesh.groups) {
        const tag_DAE_EFFECT* effect = FindBoundEffect(document, group.material, bindMaterial);
        // The size is read before the push, so it is the place that the new layer will get.
        // Materials red, blue, red give two layers, the first with groups 0 and 2. Groups without
        // an effect share the null key and so one layer.
        if (places.try_emplace(effect, layers.size()).second) layers.push_back({effect});
        const auto texcoordSet = effect ? FindTexcoordSet(*effect, group.material, bindMaterial) : std::nullopt;
        layers[places[effect]].groups.push_back({&group, texcoordSet});
    }
    return layers;
}

class SceneBuilder {
public:
    SceneBuilder(TTsrnBase& state, const DaeDocument& document, DaeContainer container)
        : state_(state), document_(document), container_(container), budget_(document.textSize) {
        // Same order as the document's geometries, so one number serves for both lists.
        for (const tag_DAE_GEOMETRY& geometry : document.geometries) uses_.push_back({InstanceCost(geometry.mesh)});
    }

    RecordsByInstance Build() {
        state_.ShowStatusText("Building Geometry", StatusMode::OncePerSecond);
        const Matrix4 root = TurnToZUp(document_.upAxis);
        if (const tag_DAE_NODE* scene = document_.visualScenes.Find(document_.sceneUrl)) {
            // Has to be complete before the second walk, which needs the final instance counts for
            // its names. If it fails, the second walk returns at its first node.
            BuildNode(*scene, root, Pass::Count);
            BuildNode(*scene, root, Pass::Build);
        }
        if (state_.model().dxfDataList.empty()) {
            // Reached with a missing scene as well as with an empty one. A failed read also leaves
            // the list empty, hence the test in the loop.
            for (std::size_t i = 0; i < uses_.size() && !state_.Failed(); ++i) BuildGeometry(i, root, {});
        }
        return std::move(records_);
    }

private:
    /// Layer names need the number of a geometry's instances, and the budget that of all, before any is built.
    enum class Pass { Count, Build };

    struct GeometryUse {
        std::uint64_t cost = 0;
        int instanceCount = 0;
        int nextInstance = 0;
    };

    void Spend(std::uint64_t cost) {
        if (!budget_.Spend(cost)) state_.RaiseError();
    }

    const tag_DAE_NODE* FindNode(std::string_view id) const {
        // An id that occurs in both places means the node of the library.
        const auto* node = document_.libraryNodes.Find(id);
        if (!node) node = document_.nodes.Find(id);
        return node ? node->get() : nullptr;
    }

    /// A node that is already being walked is not entered again.
    void BuildNode(const tag_DAE_NODE& node, const Matrix4& parent, Pass pass) {
        // The set holds just the nodes between the root and this one, so its size is the depth of
        // the recursion.
        if (std::ssize(openNodes_) > XmlScanner::kMaxDepth) state_.RaiseError();
        // A node that refers back to itself ends here. The entry belongs to the outer visit, so it
        // is not erased on this way out.
        if (state_.Failed() || !openNodes_.insert(&node).second) return;
        // Charged in one pass only, or each node would count twice. References cost something even
        // if they lead nowhere, as they have to be looked up.
        if (pass == Pass::Count) Spend(1 + node.instanceGeometries.size() + node.instanceNodes.size());

        const Matrix4 world = parent * node.matrix;
        for (const tag_DAE_INSTANCE_GEOMETRY& instance : node.instanceGeometries) {
            // An instance of an unknown geometry is left out, in both passes alike.
            const std::size_t* number = document_.geometryNumbers.Find(instance.url);
            if (!number || state_.Failed()) continue;
            pass == Pass::Count ? CountInstance(uses_[*number]) : BuildGeometry(*number, world, instance.bindMaterial);
        }
        for (const std::string& url : node.instanceNodes) {
            if (const tag_DAE_NODE* instanced = FindNode(url)) BuildNode(*instanced, world, pass);
        }
        for (const auto& child : node.children) BuildNode(*child, world, pass);
        // Lets siblings instance the same node again; only nesting within itself is barred.
        openNodes_.erase(&node);
    }

    void CountInstance(GeometryUse& use) {
        ++use.instanceCount;
        Spend(use.cost);
    }

    void BuildGeometry(std::size_t number, const Matrix4& world, const tag_DAE_BIND_MATERIAL& bindMaterial) {
        const tag_DAE_GEOMETRY& geometry = document_.geometries[number];
        const std::vector<EffectGroups> layers = GroupByEffect(document_, geometry.mesh, bindMaterial);
        // Added even if no record follows, so that each built instance has its entry.
        std::vector<tag_DXF_DATA*>& records = records_.emplace_back();
        for (const auto& [effect, groups] : layers) {
            const std::string name = LayerName(geometry, uses_[number], effect, layers.size());
            tag_LAYER_DATA& layer = state_.AddLayer(name, name == geometry.name ? OriginOf(name) : NameOrigin::MadeUp);
            if (effect) ApplyEffectToLayer(document_, *effect, container_, layer);
            for (tag_DXF_DATA* record : recordBuilder_.BuildRecords(geometry.mesh, groups, layer)) {
                // Comes before the test of the winding, which has to see the faces where they
                // finally are.
                TransformRecord(*record, world);
                // SketchUp writes the faces of a mirrored group in the order that they have after the mirror.
                if (Mirrors(world) && OpposesItsNormals(*record)) ReverseWinding(*record);
                records.push_back(record);
            }
        }
        // Raised only after the last layer, so that all layers of one instance carry the same
        // number.
        ++uses_[number].nextInstance;
        state_.CheckForUserAbort();
    }

    /// "box", then "box_01" and so on for further instances; with several effects "box-red", or "box_00-red".
    std::string LayerName(const tag_DAE_GEOMETRY& geometry, const GeometryUse& use, const tag_DAE_EFFECT* effect,
                          std::size_t layerCount) {
        if (geometry.name.empty()) return fmt::format("{}_{:04}", state_.options.defaultLayerName, unnamedLayers_++);
        const bool severalEffects = layerCount > 1;
        std::string name = geometry.name;
        // A geometry that is built without a scene was never counted; its count of 0 keeps the
        // plain name.
        if (use.instanceCount > 1 && (use.nextInstance > 0 || severalEffects)) {
            name += fmt::format("_{:0{}}", use.nextInstance, DecimalDigits(use.instanceCount));
        }
        // Of three layers, the one without an effect ends in "-2". GroupByEffect makes at most one
        // such layer, so the number need not tell several apart.
        if (severalEffects) name += '-' + (effect ? effect->name : std::to_string(layerCount - 1));
        return name;
    }

    TTsrnBase& state_;
    const DaeDocument& document_;
    const DaeContainer container_;
    ExpansionBudget budget_;
    DaeRecordBuilder recordBuilder_{state_};
    std::vector<GeometryUse> uses_;  ///< One for each geometry.
    std::unordered_set<const tag_DAE_NODE*> openNodes_;
    int unnamedLayers_ = 0;
    RecordsByInstance records_;
};

}  // namespace

RecordsByInstance BuildDaeScene(TTsrnBase& state, const DaeDocument& document, DaeContainer container) {
    return SceneBuilder(state, document, container).Build();
}

}  // namespace tsrn
