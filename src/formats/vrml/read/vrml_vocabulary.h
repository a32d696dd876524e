// The node types of the two versions, and their fields.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

namespace tsrn::vrml {

enum class Version { One, Two };

/// The version that a file's first line announces.
std::optional<Version> VersionOf(std::string_view text);

struct VrmlFieldType {
    enum class Element { Bool, Integer, Real, String, Word, BitMask, Image, Node };

    std::string_view name;
    Element element = Element::Real;
    int width = 1;  ///< The tokens of one value.
};

/// Null for an unknown name.
const VrmlFieldType* FindFieldType(std::string_view name);

/// What the reader does with a node.
enum class NodeKind {
    Unsupported,  ///< Skipped, with a note if the options ask for one.
    Skipped,      ///< Skipped in silence.
    Inert,        ///< Read and dropped.

    Group,
    Separator,
    TransformSeparator,
    Transform,  ///< The grouping node of VRML 2.0.
    Switch,
    Lod,

    Placement,  ///< The transform nodes of VRML 1.0, which move what follows them.
    Inline,
    Shape,
    ShapeHints,
    Appearance,
    Material,
    Texture,
    TextureTransform,
    FontStyle,
    Coordinates,
    Colors,
    Normals,
    NormalBinding,
    TexCoords,
    Background,
    Viewpoint,
    DirectionalLight,
    PointLight,
    SpotLight,

    Box,
    Cone,
    Cylinder,
    Sphere,
    FaceSet,
    LineSet,
    PointSet,
    ElevationGrid,
    Extrusion,
    Text,
};

constexpr bool IsGroup(NodeKind kind) {
    return kind >= NodeKind::Group && kind <= NodeKind::Lod;
}
constexpr bool IsGeometry(NodeKind kind) {
    return kind >= NodeKind::Box;
}

struct tag_VRML_FIELD_DEF {
    const VrmlFieldType* type = nullptr;
    std::string_view name;
};

struct NodeType {
    std::string_view name;
    NodeKind kind = NodeKind::Unsupported;
    std::vector<tag_VRML_FIELD_DEF> fields;  ///< Events included; none for a node that is skipped.

    const tag_VRML_FIELD_DEF* FindField(std::string_view fieldName) const;
};

/// Null for a word that names no node of that version.
const NodeType* FindNodeType(Version version, std::string_view name);

}  // namespace tsrn::vrml
