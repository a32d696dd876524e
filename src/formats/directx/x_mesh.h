// The Mesh template, with its normals, texture coordinates and materials.
#pragma once

#include <string>

#include "formats/directx/x_encoding.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"

namespace tsrn::directx {

inline constexpr AxisOrder kAxes = AxisOrder::Xzy;

/// A frame's or material's name: behind its prefix, or else behind a '_' where it could not start a name.
std::string PrefixedName(std::string_view name, bool usePrefix, std::string_view prefix);

/// Whether a layer of meshes is written with texture coordinates and an image.
bool IsTextured(const Options& options, const tag_LAYER_DATA& layer);

class MeshWriter {
public:
    MeshWriter(TTsrnBase& state, XEncoding& out, const std::string& path);

    void WriteLayerMesh(const MeshLists& lists, const OutputLayer& layer);
    /// The combined records, whose faces name their materials by their places in `parts`.
    void WriteCombinedMesh(std::string_view name, const MeshLists& lists, const OutputLayer& whole,
                           std::span<const tag_LAYER_DATA* const> parts);
    void WriteLandscapeMesh(const LandscapeOutput& grid);

private:
    struct Materials {
        std::span<const tag_LAYER_DATA* const> layers;
        bool byPart = false;  ///< Otherwise every face has the first.
    };

    void WriteMesh(std::string_view name, const MeshLists& lists, const OutputLayer& layer, const Materials& materials);
    void OpenMesh(std::string_view name, int vertexCount);
    void WriteVector(const Vec3& vector, const NumberFormat& format);
    void WriteFaces(const MeshLists& lists, const OutputLayer& layer, int ListIndices::* index);
    void WriteMeshNormals(const MeshLists& lists, const OutputLayer& layer);
    void WriteMeshTextureCoords(const MeshLists& lists, const OutputLayer& layer);
    void WriteMeshMaterialList(const MeshLists& lists, const OutputLayer& layer, const Materials& materials);
    void OpenMeshTextureCoords(int vertexCount);
    void OpenMeshMaterialList(int faceCount, int materialCount);
    void WriteMaterial(const tag_LAYER_DATA& layer, bool textured);

    TTsrnBase& state_;
    XEncoding& out_;
    const std::string& path_;
    const NumberFormat coord_;
    const NumberFormat uv_;
};

}  // namespace tsrn::directx
