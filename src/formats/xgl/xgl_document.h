// What an XGL document says, before any reference is followed. Its frame has Y up, and its faces run anticlockwise.
#pragma once

#include <array>
#include <climits>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "core/large_vector.h"
#include "core/vector.h"

namespace tsrn {

class ExpansionBudget;
class TTsrnBase;

/// The id of an element without an ID, and the index of no node.
inline constexpr int kXglNone = -1;

struct tag_XGL_MATERIAL {
    using Color = std::array<float, 3>;

    Color ambient{}, diffuse{1, 1, 1}, specular{}, emissive{};
    float alpha = 1;
    float shine = 0;

    friend auto operator<=>(const tag_XGL_MATERIAL&, const tag_XGL_MATERIAL&) = default;
};

/// RGB and RGBA images are numbered apart.
struct XglImageId {
    bool hasAlpha = false;
    int id = kXglNone;

    friend auto operator<=>(const XglImageId&, const XglImageId&) = default;
};

/// It has an image of its own, or refers to one.
struct tag_XGL_TEXTURE {
    std::string imagePath;
    XglImageId reference;
};

/// A P or an N.
struct XglVector {
    int id;
    Vec3 value;
};

/// An F, an L or a PT, which use three, two or one of the corners.
struct XglPrimitive {
    static constexpr int kNoTexture = INT_MIN;

    std::array<int, 3> positions{};
    std::array<int, 3> normals{};
    std::array<Uv, 3> uvs{};
    int material = 0;
    int texture = kNoTexture;
    bool hasUvs = false;
    bool hasNormals = false;
};

struct tag_XGL_MESH_DATA {
    LargeVector<XglVector> positions, normals;
    LargeVector<XglPrimitive> faces, lines, points;
};

struct tag_XGL_TRANSFORM {
    Matrix4 matrix;
    Vec3 scale{1, 1, 1};  ///< Applies before the matrix, and not to normals.
};

/// A WORLD, an OBJECT or a MESH. What it defines holds for all that it encloses.
struct tag_XGL_NODE {
    int parent = kXglNone;  ///< Always an earlier node.
    std::string name;
    tag_XGL_TRANSFORM transform;
    std::map<int, tag_XGL_MATERIAL> materials;
    std::map<int, tag_XGL_TEXTURE> textures;
    std::map<XglImageId, std::string> imagePaths;
    tag_XGL_MESH_DATA mesh;
    bool isSurface = false;  ///< The faces of the mesh are seen from both sides.
};

/// A MESH or a MESHREF, and where it stands.
struct XglMeshUse {
    int parent;
    int mesh;  ///< Its node; for a MESHREF, the id that it names.
    bool byReference;
    bool insideObject;
};

struct XglDocument {
    std::vector<tag_XGL_NODE> nodes;
    std::map<int, int> meshById;  ///< The node of the first MESH with each id.
    std::vector<XglMeshUse> uses;
};

/// Inline pixels go straight to the model's embedded images.
XglDocument ParseXgl(TTsrnBase& state, std::string_view text, ExpansionBudget& budget);

}  // namespace tsrn
