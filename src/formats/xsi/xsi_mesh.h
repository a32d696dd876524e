#pragma once

#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn::xsi {

/// Writes "SI_Mesh" templates: a shape with the arrays of values, and lists of faces that index each array apart.
class MeshWriter {
public:
    MeshWriter(TTsrnBase& state, OutputFile& out, const MeshLists& lists);

    /// In a `combined` mesh, each run of faces from one layer is a list with that layer's material.
    void WriteMesh(const std::string& name, const OutputLayer& layer, bool combined);
    void WriteMesh(const std::string& name, const LandscapeOutput& grid);

private:
    /// The lengths of a shape's arrays; 0 for one that it lacks.
    using Counts = ListIndices;

    struct Polygon {
        std::array<ListIndices, WrittenPolygon::kMaxCorners> corners;
        int size;
        const tag_LAYER_DATA* layer;
    };

    void OpenShape(const std::string& name, const Counts& counts);
    void BeginArray(int count, std::string_view component);
    void BeginUvArray(int count);
    void WriteUv(const Uv& uv);
    void WriteColor(const Rgba& color);
    void WriteShape(const std::string& name, const OutputLayer& layer, const Counts& counts);

    LargeVector<Polygon> CollectPolygons(const OutputLayer& layer, const Counts& counts, bool combined) const;
    void OpenFaceList(std::string_view kind, std::size_t count, const Counts& counts, const tag_LAYER_DATA& layer);
    void WriteTriangleList(std::span<const Polygon> polygons, const Counts& counts);
    void WritePolygonList(std::span<const Polygon> polygons, const Counts& counts);
    /// With the indices into each array that the shape has.
    void FinishFaceList(std::span<const Polygon> polygons, const Counts& counts);
    void WriteIndices(std::span<const Polygon> polygons, int ListIndices::* index);
    void WriteGridFaceList(const LandscapeOutput& grid, const Counts& counts);

    OutputFile& out_;
    const MeshLists& lists_;
    const NumberFormat coord_;
    const NumberFormat normal_;
    const NumberFormat uv_;
};

}  // namespace tsrn::xsi
