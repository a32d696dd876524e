// What an RTG file says of one object, and how that becomes geometry.
#pragma once

#include <string_view>

#include "core/geometry.h"
#include "core/large_vector.h"
#include "core/material.h"
#include "core/named_layers.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::maya {

struct tag_RTG_MATERIAL {
    std::string_view name;
    Rgb ambient;
    Rgb diffuse{1, 1, 1};
    Rgb specular;
    Rgb emission;
    float shininess = 0;
    float transparency = 0;
    std::string_view textureFile;
    std::string_view textureName;  ///< That of a node, where there is a file; otherwise it is the file.
};

struct tag_RTG_NODE {
    Matrix4 matrix;  ///< Its own together with those of the nodes above it.
};

struct RtgObject {
    /// How many of the vertex indices, and of the texture indices, belong to one polygon.
    struct Runs {
        std::size_t vertices = 0;
        std::size_t uvs = 0;
    };

    std::string_view name;
    std::string_view materialName;
    bool local = false;  ///< Its node's matrix places the vertices.

    // As declared. Each is the number of lines in a block.
    int vertexCount = 0;
    int normalCount = 0;
    int uvCount = 0;
    int polygonCount = 0;

    tag_FVECTORS vertices;
    LargeVector<Uv> uvs;
    LargeVector<int> vertexIndices;
    LargeVector<int> uvIndices;
    LargeVector<Runs> polygons;
    bool hasUvSections = false;  ///< Without any, texture coordinates are numbered like the vertices.
};

/// Adds the object to the layer of its name, in the model's axes. `material` and `node` may be null.
void BuildRtgObject(TTsrnBase& state, NamedLayers& layers, RtgObject object, const tag_RTG_MATERIAL* material,
                    const tag_RTG_NODE* node);

}  // namespace tsrn::maya
