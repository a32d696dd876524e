#pragma once

#include "core/material.h"
#include "formats/3dmf/3dmf_output.h"
#include "io/mesh/joined_meshes.h"
#include "io/mesh/landscape_output.h"

namespace tsrn::metafile {

/// What a layer's vertices carry beside their positions.
struct VertexAttributes {
    bool uvs = false;
    bool normals = false;

    bool any() const { return uvs || normals; }
};

/// Writes the geometry objects of one layer, each in a Container with the layer's attribute set.
class GeometryWriter {
public:
    GeometryWriter(TTsrnBase& state, ObjectOutput& out, const tag_LAYER_DATA& layer, VertexAttributes attributes = {});

    void WriteMesh(const OutputLayer& layer);
    void WriteMesh(const LandscapeOutput& grid);
    /// A Triangle for each face; with quads, a Polygon for each of those first.
    void WriteFaceObjects(const OutputLayer& layer, QuadMode quads);
    /// Its texture, if it has texture coordinates, goes inside its attribute set.
    void WriteTriMesh(const OutputLayer& layer, int textureNumber);
    void WriteLines(const OutputLayer& layer);

private:
    JoinedMeshes Joined(const OutputLayer& layer) const { return {layer, attributes_.any()}; }

    Triple Point(const Vec3& position) const;
    Triple Normal(const Vec3& direction) const;

    void WriteMeshVertices(const OutputLayer& layer);
    void WriteFaceObject(const WrittenPolygon& polygon);
    void WriteTriMeshObject(const OutputLayer& layer);
    void WriteAttributeArrays(const OutputLayer& layer);
    template <class WriteSets>
    void WriteVertexAttributeList(int count, WriteSets writeSets);
    void WriteVertexAttributeSet(const Uv& uv, const Vec3f& normal);
    void WriteAttributeSet(int textureNumber = 0);

    TTsrnBase& state_;
    ObjectOutput& out_;
    const tag_LAYER_DATA& layer_;
    VertexAttributes attributes_;
    NumberFormat coordFormat_;
    NumberFormat normalFormat_;
    NumberFormat colorFormat_;
    NumberFormat uvFormat_;
};

}  // namespace tsrn::metafile
