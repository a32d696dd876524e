#pragma once

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/material.h"
#include "core/text.h"
#include "io/mesh/mesh_lists.h"
#include "io/number_format.h"

namespace tsrn {

class LandscapeOutput;
class OutputFile;

/// The ids of the TEXTURE elements that were written, by the paths of their images.
using XglTextureIds = std::unordered_map<std::string, int>;  ///< By `ImageKey`.

/// An element with three numbers between commas.
void WriteXglTriple(OutputFile& out, std::string_view element, const NumberFormat& number, const Vec3& values);
void WriteXglColor(OutputFile& out, std::string_view element, const NumberFormat& number, const Rgb& color);

/// Writes MESH elements.
class XglMeshWriter {
public:
    XglMeshWriter(TTsrnBase& state, OutputFile& out, const MeshLists& lists, XglTextureIds textureIds);

    void WriteLayerMesh(const tag_LAYER_DATA& layer);
    /// The combined records, whose elements name their layers by their places in `sources`.
    void WriteCombinedMesh(const OutputLayer& combined, std::span<const OutputLayer> sources);
    void WriteLandscapeMesh(const LandscapeOutput& grid);

private:
    /// What a face says beside its corners.
    struct Look {
        int material = 0;
        bool hasUvs = false;
        std::optional<int> texture = {};
    };

    struct Corner {
        int position = 0;
        Uv uv = {};
        std::optional<int> normal = {};
    };

    using LookOfPart = std::function<Look(int part)>;

    Look LookOf(const tag_LAYER_DATA& layer, int material, bool hasUvs) const;
    void WriteMaterial(const tag_MATERIAL& material, int id);
    void WriteSurface(bool doubleSided);
    void WriteGeometry(const OutputLayer& layer, const LookOfPart& lookOf);
    void WriteFaces(const OutputLayer& layer, const LookOfPart& lookOf);
    void WriteVector(char element, int id, const NumberFormat& number, const Vec3& v);
    void WriteFace(const Look& look, const std::array<Corner, 3>& corners);
    void WritePrimitive(std::string_view element, std::string_view cornerElement, const Look& look,
                        std::span<const Corner> corners);

    TTsrnBase& state_;
    OutputFile& out_;
    const MeshLists& lists_;
    XglTextureIds textureIds_;
    NumberFormat coord_, normal_, color_, uv_;
};

}  // namespace tsrn
