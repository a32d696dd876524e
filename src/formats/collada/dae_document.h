// What the reader keeps of a COLLADA document. Records name each other by id, without a leading "#" and, where none
// matches exactly, in any letter case; of several with one id the first counts.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/large_vector.h"
#include "core/name_index.h"
#include "core/options.h"
#include "core/vector.h"

namespace tsrn {

template <class Record>
class DaeLibrary : private NameIndex<Record> {
public:
    using NameIndex<Record>::empty;
    using NameIndex<Record>::Find;
    using NameIndex<Record>::ForEachValue;

    void Add(std::string_view id, Record record) {
        if (!id.empty()) NameIndex<Record>::Add(id, std::move(record));
    }
};

struct tag_DAE_SHADER_ELEMENT {
    /// In the order of preference.
    enum class Kind { Phong, Blinn, Lambert, Constant };

    Kind kind = Kind::Phong;
    std::optional<Rgba> ambient, diffuse, emission, reflective, specular, transparent;
    std::optional<float> indexOfRefraction, reflectivity, shininess, transparency;
    bool rgbZero = false;         ///< `transparent` counts by its colour, not by its alpha.
    std::string diffuseTexture;   ///< The sid of a sampler, or an image's id.
    std::string diffuseTexcoord;  ///< Stands for a set of texture coordinates.
};

/// The "newparam" elements that lead from a texture to its image.
struct DaeTextureParams {
    DaeLibrary<std::string> samplerSurfaces;  ///< By the sid of a parameter: the sid of the surface that it samples.
    DaeLibrary<std::string> surfaceImages;    ///< By the sid of a 2D surface: the id of its image.
};

struct tag_DAE_PROFILE_COMMON {
    std::optional<tag_DAE_SHADER_ELEMENT> shader;
    DaeTextureParams params;
    bool doubleSided = false;
};

struct tag_DAE_EFFECT {
    std::string name;         ///< Its id, when it has no name.
    DaeTextureParams params;  ///< Those of all profiles.
    std::optional<tag_DAE_PROFILE_COMMON> profile;
};

struct tag_DAE_SOURCE {
    LargeVector<float> values;
    int first = 0;  ///< Where the entries begin among the values.
    int count = 0;
    int stride = 1;
    std::array<int, 3> places{0, 1, 2};  ///< Of x, y and z, or s, t and p, within an entry; -1 for what it lacks.
};

struct tag_DAE_INPUT {
    std::string semantic;
    std::string source;
    int offset = 0;
    int set = 0;
};

/// The "vertices" of a mesh: the sources that hold for every corner at a vertex.
struct tag_DAE_VERTICES {
    std::string id;
    std::string position, normal, texcoord;
};

/// A "triangles", "polylist" or "lines" element.
struct DaePrimitiveGroup {
    enum class Kind { Triangles, Polylist, Lines };

    Kind kind = Kind::Triangles;
    int count = 0;
    std::string material;  ///< A symbol.
    std::vector<tag_DAE_INPUT> inputs;
    LargeVector<int> vcount;
    LargeVector<int> indices;
};

struct tag_DAE_MESH {
    DaeLibrary<tag_DAE_SOURCE> sources;  ///< Those that have values.
    tag_DAE_VERTICES vertices;
    std::vector<DaePrimitiveGroup> groups;  ///< Those that have indices.
};

struct tag_DAE_GEOMETRY {
    std::string name;  ///< Its id, when it has no name; empty when it has no id.
    tag_DAE_MESH mesh;
};

struct tag_DAE_INSTANCE_MATERIAL {
    std::string target;            ///< The id of a material.
    DaeLibrary<int> texcoordSets;  ///< By the name that its effect has for each.
};

/// By the symbol that stands for the material.
using tag_DAE_BIND_MATERIAL = DaeLibrary<tag_DAE_INSTANCE_MATERIAL>;

struct tag_DAE_INSTANCE_GEOMETRY {
    std::string url;
    tag_DAE_BIND_MATERIAL bindMaterial;
};

struct tag_DAE_NODE {
    Matrix4 matrix;
    std::vector<tag_DAE_INSTANCE_GEOMETRY> instanceGeometries;
    std::vector<std::string> instanceNodes;  ///< Ids of nodes.
    std::vector<std::shared_ptr<const tag_DAE_NODE>> children;
};

struct DaeDocument {
    std::size_t textSize = 0;  ///< Bounds how far its instances may expand.
    ColladaOptions::UpAxis upAxis = ColladaOptions::UpAxis::Y;
    double unitScale = 1;  ///< Metres to a unit.

    DaeLibrary<std::string> imagePaths;
    DaeLibrary<std::string> materialEffects;
    DaeLibrary<tag_DAE_EFFECT> effects;
    std::vector<tag_DAE_GEOMETRY> geometries;
    DaeLibrary<std::size_t> geometryNumbers;  ///< Places in `geometries`.
    /// Those at the top, which have first claim to an id.
    DaeLibrary<std::shared_ptr<const tag_DAE_NODE>> libraryNodes;
    DaeLibrary<std::shared_ptr<const tag_DAE_NODE>> nodes;  ///< All, wherever they stand.
    DaeLibrary<tag_DAE_NODE> visualScenes;                  ///< Those that have nodes, each as the parent of its own.
    std::string sceneUrl;
};

}  // namespace tsrn
