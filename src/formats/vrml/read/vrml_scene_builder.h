#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/name_index.h"
#include "core/text.h"
#include "formats/vrml/read/vrml_scene.h"

namespace tsrn::vrml {

/// A geometry node, and what was last built of it.
struct GeometrySource {
    NodeKind kind = NodeKind::Inert;
    NodeFields fields;
    GeometryLists lists;

    std::optional<tag_VRML_APPEARANCE> builtWith{};
    std::shared_ptr<Solid> solid{};
};

/// What a DEF name stands for: the scene nodes from `first` up to `end`, which a USE repeats.
struct Definition {
    int first = 0;
    int end = 0;  ///< 0 until the node ends, so that a USE inside it repeats nothing.
    /// In their place, for VRML 2.0 geometry: a USE gives it to its Shape.
    std::shared_ptr<GeometrySource> geometry{};
};

/// Gives the nodes their meaning as they start and end. Property nodes change what is in force; a geometry node is
/// built with that at its end, or in VRML 2.0 at the end of its Shape.
class SceneBuilder {
public:
    explicit SceneBuilder(Reading& reading) : reading_(reading), solids_(reading) {}

    void StartNode(NodeKind kind, std::string_view defName);
    /// Of a node that is not `closed`, because the text ended in it, only a group counts.
    void EndNode(NodeFields fields, bool closed);

    void Use(std::string_view name);
    /// The name, unless it is empty, now stands for all that `read` adds.
    void Define(std::string_view name, const std::function<void()>& read);

    /// The nodes that `read` adds count as one child of their group.
    void Bundle(const std::function<void()>& read);
    /// The same, and what they put in force ends with them.
    void Isolate(const std::function<void()>& read);
    /// The same again, and their geometry shows only where a USE repeats it.
    void Hide(const std::function<void()>& read);

    Scene TakeScene() { return std::move(scene_); }

private:
    struct InForce {
        tag_VRML_APPEARANCE appearance;
        GeometryLists lists;
    };

    /// What a property node does.
    using Property = std::function<void(InForce&)>;

    /// A geometry node, or the USE of one, that waits for the end of its Shape.
    struct PendingGeometry {
        std::shared_ptr<GeometrySource> source;
        std::string name;
        bool isUse = false;
    };

    struct OpenNode {
        NodeKind kind = NodeKind::Inert;
        std::string name;
        std::shared_ptr<Definition> definition{};
        int node = 0;        ///< Of a group or Shape, its place in the scene.
        int childCount = 0;  ///< The layers that were named after it.
        InForce before{};
        std::optional<PendingGeometry> geometryChild{};
    };

    int nodeCount() const { return static_cast<int>(scene_.nodes.size()); }
    bool IsVersionOne() const { return reading_.version == Version::One; }
    int AddNode(tag_VRML_NODE::Role role, std::size_t item = 0);
    void CloseNode(int node) { scene_.nodes[node].size = nodeCount() - node; }

    void EndGroup(const OpenNode& group, const NodeFields& fields);
    void HideChildren(int group, bool keepsFirst);
    void EndProperty(NodeKind kind, NodeFields& fields);
    void EndShapeHints(const NodeFields& fields);
    void EndTexture(const NodeFields& fields);
    void EndBackground(const NodeFields& fields);
    void EndMaterial(NodeFields& fields);
    void EndList(SharedNumbers GeometryLists::* list, FieldValue* value);
    void PutInForce(Property property);
    /// Nothing for a matrix that is as good as the identity.
    std::optional<std::size_t> AddMatrix(const NodeFields& fields);

    void OfferGeometry(PendingGeometry geometry);
    void BuildGeometry(const PendingGeometry& geometry);
    void UpdateSolid(GeometrySource& source);
    LayerName ExportName(const PendingGeometry& geometry);

    /// Null for an empty name.
    std::shared_ptr<Definition> StartDefinition(const std::string& name);
    void EndDefinition(Definition& definition);
    const Definition* FindDefinition(const std::string& name) const;
    void RepeatNodes(int first, int end, const std::string& useName);
    void RepeatNode(tag_VRML_NODE node, const std::string& useName);

    Reading& reading_;
    SolidBuilder solids_;
    Scene scene_;
    std::vector<OpenNode> open_;
    InForce current_;
    std::vector<Property> properties_;
    /// The latest of each name in any file or instance, for a USE that misses the name's case, end or scope.
    NameIndex<std::shared_ptr<Definition>> anyDefinitions_{CutName};
    int openDefinitionCount_ = 0;
    int embeddedImageCount_ = 0;
    bool hasBackground_ = false;
};

}  // namespace tsrn::vrml
