// The lists of values and indices inside a shape. VRML, Open Inventor and X3D spell them alike: entries that end in a
// comma, on lines of their own at the output's level.
#pragma once

#include "core/layer.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn::scene {

/// The meshes of a layer, or the landscape, and what their corners carry.
struct FaceShape {
    const tag_LAYER_DATA& layer;
    const OutputLayer* source = nullptr;    ///< Null for the landscape.
    const LandscapeOutput* grid = nullptr;  ///< Null for meshes.
    bool hasUvs = false;
    bool hasNormals = false;
    bool hasColors = false;

    bool IsTextured() const { return hasUvs && !layer.material.texture.empty(); }
};

FaceShape FaceShapeOf(const OutputLayer& layer);
FaceShape FaceShapeOf(const LandscapeOutput& grid);

/// Where only some records of a shape have texture coordinates or colours, the others get (0, 0) or the layer's
/// diffuse colour, so that every list covers the whole shape.
class ShapeLists {
public:
    ShapeLists(TTsrnBase& state, OutputFile& out, const MeshLists& meshes);

    void WritePoints(std::span<const OutputRecord> records) const;
    void WritePoints(const FaceShape& shape) const;
    void WriteNormals(const FaceShape& shape) const;
    void WriteColors(const FaceShape& shape) const;
    void WriteUvs(const FaceShape& shape) const;
    void WritePointColors(const OutputLayer& layer) const;

    void WriteFaces(const FaceShape& shape) const;
    void WriteNormalIndices(const FaceShape& shape) const;
    void WriteColorIndices(const FaceShape& shape) const;
    void WriteUvIndices(const FaceShape& shape) const;
    void WriteEdges(const OutputLayer& layer) const;

    /// For an elevation grid, whose rows run from the north.
    void WriteHeights(const LandscapeOutput& grid) const;
    /// Several to a line.
    void WriteGridUvs(const LandscapeOutput& grid, RowOrder order) const;

private:
    template <class Entry>
    void WriteIndices(const OutputLayer& layer, CornerWeld<Entry> OutputRecord::* weld, int ListIndices::* index) const;
    void WriteTriangle(int a, int b, int c) const;
    void WriteCells(const LandscapeOutput& grid) const;
    void WriteTriple(const NumberFormat& number, const Vec3& v) const;
    void WriteColor(const Rgb& color) const;
    void WriteUv(const Uv& uv) const;
    void WritePacked(const LandscapeOutput& grid, RowOrder order, int perLine,
                     const std::function<void(const GridVertex&, bool startsLine)>& put) const;

    OutputFile& out_;
    const MeshLists& meshes_;
    const NumberFormat coord_;
    const NumberFormat normal_;
    const NumberFormat uv_;
};

}  // namespace tsrn::scene
