#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/text.h"
#include "formats/vrml_x3d/vrml/read/vrml_scene.h"

namespace tsrn::vrml {

/// Gives the nodes their meaning as they start and end. Property nodes change what is in force; a geometry node is
/// built with that at its end, or in VRML 2.0 at the end of its Shape.
class SceneBuilder {
public:
    explicit SceneBuilder(Reading& reading) : reading_(reading), solids_(reading) {}

    void StartNode(NodeKind kind, std::string_view defName);
    /// Of a node that is not `closed`, because the text ended in it, only a group counts.
    void EndNode(NodeFields fields, bool closed);

    void Use(std::string_view name);
    /// The name now stands for something that cannot be used again.
    void Undefine(std::string_view name);

    /// The nodes that `read` adds count as one child of their group.
    void Bundle(const std::function<void()>& read);
    /// The same, and what they put in force ends with them.
    void Isolate(const std::function<void()>& read);

    Scene TakeScene() { return std::move(scene_); }

private:
    struct InForce {
        tag_VRML_APPEARANCE appearance;
        bool textureNameSet = false;  ///< The last texture node named one; otherwise the name before it soon lapses.
        GeometryLists lists;
    };

    /// What a DEF name stands for.
    struct Definition {
        NodeKind kind = NodeKind::Inert;
        bool complete = false;
        std::optional<int> node{};  ///< The scene node that USE copies, with all below it.
        InForce left{};             ///< What was in force at its end.
    };

    /// A geometry node, or the USE of one, that waits for the end of its Shape.
    struct PendingGeometry {
        NodeKind kind = NodeKind::Inert;
        std::string name;
        std::shared_ptr<Definition> definition;
        bool isUse = false;
        NodeFields fields{};
        GeometryLists lists{};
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
    void EndProperty(NodeKind kind, NodeFields& fields);
    void EndTexture(const NodeFields& fields);
    void EndBackground(const NodeFields& fields);
    void SetSurface(const Surface& surface);
    void SetTextureName(std::string_view name);
    /// Nothing for a matrix that is as good as the identity.
    std::optional<std::size_t> AddMatrix(const NodeFields& fields);

    void OfferGeometry(PendingGeometry geometry);
    void BuildGeometry(const PendingGeometry& geometry);
    std::string ExportName(const PendingGeometry& geometry);
    void CopyNodes(int first, const std::string& useName);
    Piece CopyOfPiece(const Piece& source, int first, int shift) const;

    Reading& reading_;
    SolidBuilder solids_;
    Scene scene_;
    std::vector<OpenNode> open_;
    InForce current_;
    std::unordered_map<std::string, std::shared_ptr<Definition>, NoCaseHash, NoCaseEqual> definitions_;
    int embeddedImageCount_ = 0;
    bool hasBackground_ = false;
};

}  // namespace tsrn::vrml
