// Placing a model's components: the root, and all that it reaches through its refers.
#include <algorithm>
#include <unordered_map>

#include "core/layer_names.h"
#include "core/matrix.h"
#include "core/name_index.h"
#include "core/state.h"
#include "core/text.h"
#include "core/vector_maths.h"
#include "formats/stk/stk_engine.h"
#include "formats/stk/stk_parser.h"
#include "io/line_reader.h"
#include "processing/drawing/block_inserter.h"
#include "processing/primitives/record_placement.h"
#include "processing/vertex_normals.h"

namespace tsrn {
namespace {

/// The name alone for the only one of its kind; otherwise numbered, all with the same number of digits.
std::string MakeInstanceName(std::string_view base, int number, int total) {
    return SanitizeName(total < 2 ? std::string(base) : NumberedLayerName(base, number, DecimalDigits(total)));
}

// Turns parsed components into layers and tree nodes in two passes. ListPlacements first records
// every use of every component; only then is anything built, because the numbered names and the
// choice between copying and moving a mesh both need the final number of uses.
class StkPlacer {
public:
    StkPlacer(TTsrnBase& state, std::vector<tag_MDL_COMPONENT> components, std::size_t fileSize)
        : state_(state), components_(std::move(components)), budget_(fileSize) {
        // The index holds pointers into components_, so that vector must not grow or be replaced
        // afterwards.
        for (tag_MDL_COMPONENT& component : components_) byName_.Add(component.name, &component);
    }

    void Place() {
        // With several roots, the first in the file is used.
        const auto root = std::ranges::find_if(components_, &tag_MDL_COMPONENT::isRoot);
        if (root == components_.end()) return BuildUnrootedComponents();
        ListPlacements(*root);
        // A placement is listed before those it refers to, so the parent's tree node exists by the
        // time a child asks for it.
        for (Placement& placement : placements_) {
            if (!state_.Failed()) BuildComponentInstance(placement);
        }
    }

private:
    static constexpr std::size_t kNoParent = SIZE_MAX;

    // The parent is an index and not a pointer, since placements_ moves its elements when it
    // grows. nextRefer is where the walk resumes after coming back from a child.
    struct Placement {
        tag_MDL_COMPONENT& component;
        Matrix4 matrix;
        std::size_t parent;
        int number;  ///< Among the placements of its component, from 0.
        std::size_t nextRefer = 0;
        LayerTreeNode* node = nullptr;
    };

    // count is the number of placements so far; onPath holds while the component lies between the
    // root and the placement being walked.
    struct Use {
        int count = 0;
        bool onPath = false;
    };

    /// Depth first, and without recursion since refers nest to any depth. One that closes a cycle is passed over.
    void ListPlacements(tag_MDL_COMPONENT& root) {
        // If A refers to B and C, and B to C, the list becomes A, B, C number 0, C number 1. A
        // finished placement hands control back to its parent, and the root's missing parent ends
        // the walk.
        for (std::size_t current = AddPlacement(root, {}, kNoParent); current != kNoParent && !state_.Failed();) {
            Placement& placement = placements_[current];
            if (placement.nextRefer == placement.component.refers.size()) {
                // Off the path again, so that another branch may still place the same component.
                uses_[&placement.component].onPath = false;
                current = placement.parent;
                continue;
            }
            // Steps on before the checks below, so that a refer which is passed over is not met
            // again.
            const tag_MDL_REFER& refer = placement.component.refers[placement.nextRefer++];
            tag_MDL_COMPONENT* target = byName_.FindOrNull(refer.componentName);
            if (!target || uses_[target].onPath) continue;
            // Adding may move the elements of placements_, so `placement` must not be used after
            // this call.
            current = AddPlacement(*target, placement.matrix * refer.matrix, current);
        }
    }

    // Each placement is charged to the budget before it is stored, because refers multiply: ten
    // levels that each refer twice to the next give 2^10 = 1024 placements of the last component
    // from a few lines of text. The walk stops once the read has failed.
    std::size_t AddPlacement(tag_MDL_COMPONENT& component, const Matrix4& matrix, std::size_t parent) {
        std::uint64_t cost = ExpansionBudget::kLayerCost + component.refers.size() + component.primitiveCount;
        for (const tag_MDL_PRIMITIVE& primitive : component.meshes) {
            cost += ExpansionBudget::kLayerCost + ExpansionCostOf(primitive.mesh);
        }
        SpendOnCopies(state_, budget_, cost);
        Use& use = uses_[&component];
        use.onPath = true;
        // The number is the count before this use, so the first is 0 and the count ends as the
        // total.
        placements_.push_back({component, matrix, parent, use.count++});
        return placements_.size() - 1;
    }

    void BuildComponentInstance(Placement& placement) {
        const int useCount = uses_[&placement.component].count;
        placement.node = &tree_.AddLayerTreeChildNode(
            placement.parent == kNoParent ? nullptr : placements_[placement.parent].node,
            MakeInstanceName("C_" + CutName(placement.component.name), placement.number + 1, useCount));
        BuildPrimitives(placement, useCount);
    }

    /// Without a root, every component appears once and where its vertices say.
    void BuildUnrootedComponents() {
        for (tag_MDL_COMPONENT& component : components_) {
            for (tag_MDL_PRIMITIVE& primitive : component.meshes) primitive.matrix = {};
            // Number 0 of 1 use counts as the last use, so the meshes are moved and not copied. No
            // tree node is set for the component.
            BuildPrimitives({component, {}, kNoParent, 0}, 1);
        }
    }

    /// In the tree, a placement's first layer holds its others.
    void BuildPrimitives(const Placement& placement, int useCount) {
        tag_MDL_COMPONENT& component = placement.component;
        // Placements of a component are built in order of their numbers, so after the last one
        // nobody needs its meshes.
        const bool isLastUse = placement.number == useCount - 1;
        LayerTreeNode* firstNode = nullptr;
        for (tag_MDL_PRIMITIVE& primitive : component.meshes) {
            // Primitives without geometry use up numbers too. With 3 primitives and 2 uses, the
            // third primitive of the second placement is 1 * 3 + 2 + 1 = 6 of 6.
            const int number = placement.number * component.primitiveCount + primitive.place + 1;
            const int total = useCount * component.primitiveCount;
            tag_LAYER_DATA& layer = state_.AddLayer(MakeInstanceName(component.name, number, total),
                                                    total == 1 ? component.nameOrigin : NameOrigin::MadeUp);
            BuildPrimitiveLayer(layer, primitive, placement.matrix, isLastUse);
            LayerTreeNode& node = tree_.AddChildLayerNode(firstNode ? firstNode : placement.node, layer);
            if (!firstNode) firstNode = &node;
        }
        state_.CheckForUserAbort();
    }

    void BuildPrimitiveLayer(tag_LAYER_DATA& layer, tag_MDL_PRIMITIVE& primitive, const Matrix4& matrix,
                             bool isLastUse) {
        layer.hasData = layer.output = true;
        layer.material = primitive.material;
        // The origin of the placement, without the primitive's own transform.
        layer.pivot = SanitizeVector(TranslationOf(matrix));
        tag_DXF_DATA& record = state_.AddGeometryRecord(&layer);
        // Earlier uses must copy, since a later placement still reads the same mesh.
        record.geometry() = isLastUse ? std::move(primitive.mesh) : Geometry(primitive.mesh);
        // The placement's matrix stands on the left, as the parent's does in ListPlacements.
        // Normals are calculated after this, from the final positions.
        TransformRecord(record, matrix * primitive.matrix);
        if (!primitive.smoothShading) return;
        state_.ShowStatusText(fmt::format("Calculate Smoothing Normals (Layer: {})", layer.name()),
                              StatusMode::OncePerSecond);
        CalculateLayerVertexNormals(layer, state_.options.softNormalAngle);
    }

    TTsrnBase& state_;
    LayerTree& tree_ = state_.model().layerTree;
    std::vector<tag_MDL_COMPONENT> components_;
    NameIndex<tag_MDL_COMPONENT*> byName_{CutName};
    std::unordered_map<const tag_MDL_COMPONENT*, Use> uses_;
    std::vector<Placement> placements_;
    ExpansionBudget budget_;
};

}  // namespace

// Needs a "Component" together with an "EndComponent" or a "PolygonMesh", in either order. Only
// statements before the first "Component" count towards the limit: one on the 50th is still
// accepted, and from there the search may run to the end of the text.
bool TRwstk::Identify(const InputFile& file) {
    constexpr int kMostLinesBeforeComponent = 50;
    bool hasComponent = false;
    bool hasContent = false;
    int count = 0;
    for (LineReader lines(file.text()); std::optional<std::string_view> line = lines.ReadStatement("#");) {
        const std::string_view keyword = NextToken(*line);
        hasComponent |= EqualsNoCase(keyword, "Component");
        hasContent |= EqualsNoCase(keyword, "EndComponent") || EqualsNoCase(keyword, "PolygonMesh");
        if (hasComponent && hasContent) return true;
        if (!hasComponent && ++count == kMostLinesBeforeComponent) break;
    }
    return false;
}

void TRwstk::Read(const InputFile& file) {
    state().ShowStatusText("Reading Satellite Tool Kit File");
    // The refers hold views of the file's text, so the file has to stay loaded until placing is
    // done.
    StkPlacer placer(state(), ParseStkComponents(state(), file.text()), file.size());
    if (!state().Failed()) placer.Place();
    if (!state().Failed()) {
        state().AssignLayerDxfPens();
        state().skipCleanup = true;
    }
    // Reached after a failure as well, so the status text does not linger.
    state().ClearStatusText();
}

}  // namespace tsrn
