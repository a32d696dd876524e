// Reading the meshes of either form into the model.
#pragma once

#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/geometry_record.h"
#include "core/name_index.h"
#include "formats/3ds/3ds_materials.h"
#include "formats/3ds/3ds_nodes.h"
#include "io/input_file.h"

namespace tsrn::studio3d {

/// What a file holds beside its meshes, for the length of one read.
struct Scene {
    MaterialList materials;
    bool hasMaterialChunks = false;
    std::vector<tag_3DS_NODE> nodes;
    NameIndex<tag_LAYER_DATA*> objects{CutAndCleanName};  ///< And the named instances.
    /// Vertices are stored in world coordinates; this is the frame that each object had when they were.
    std::unordered_map<const tag_LAYER_DATA*, Matrix4> localMatrix;
    bool countsFromMiddles = false;  ///< In early files, pivots count from an object's middle unless it has a frame.
};

void ReadBinary(TTsrnBase& state, const InputFile& file, Scene& scene);
void ReadAscii(TTsrnBase& state, const InputFile& file, Scene& scene);

/// An empty mesh on a new layer.
tag_DXF_DATA& AddMesh(TTsrnBase& state, std::string_view name, NameOrigin origin);
/// The same for an object that the nodes know by that name.
tag_DXF_DATA& AddObject(TTsrnBase& state, Scene& scene, std::string_view name);

/// Adds a face whose corners run anticlockwise, as the file has them.
inline tag_CONNECT& AddFace(Geometry& mesh, int a, int b, int c) {
    return mesh.AddTriangle(c, b, a);
}

/// Gives each corner the coordinates of its vertex; zero where the list has none.
void SetFaceUvs(tag_DXF_DATA& mesh, std::span<const Uv> vertexUvs);

}  // namespace tsrn::studio3d
