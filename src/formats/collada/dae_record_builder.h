#pragma once

#include <span>
#include <vector>

#include "core/geometry_record.h"
#include "formats/collada/dae_document.h"

namespace tsrn {

/// A group of primitives as one instance shows it.
struct DaeBoundGroup {
    const DaePrimitiveGroup* group;
    std::optional<int> texcoordSet;  ///< Of its texture. Without one, the first texture coordinates count.
};

class PolygonIntake;
class TTsrnBase;

/// Turns the primitive groups of a mesh into geometry records, in the document's own coordinates. The `part` of a face
/// is the place of its group in the mesh.
class DaeRecordBuilder {
public:
    using Groups = std::span<const DaeBoundGroup>;

    explicit DaeRecordBuilder(TTsrnBase& state);

    /// Adds to the layer one record for each sort of primitive that the groups hold, and returns them.
    std::vector<tag_DXF_DATA*> BuildRecords(const tag_DAE_MESH& mesh, Groups groups, tag_LAYER_DATA& layer);

private:
    class Primitive;

    void AddPolygon(const Primitive& primitive, int part, PolygonIntake& intake, Geometry& mesh);
    void Fill(const tag_DAE_MESH& mesh, Groups groups, DaePrimitiveGroup::Kind kind, tag_DXF_DATA& record);
    int VertexOf(const Primitive& primitive, int corner, Geometry& geometry);

    TTsrnBase& state_;
    /// Corners that name one position get one vertex where the clean-up would merge theirs anyway.
    const bool shareVertices_;
    LargeVector<int> vertexOfPosition_;  ///< An entry holds only where `positionOfVertex_` agrees, so none is reset.
    LargeVector<int> positionOfVertex_;  ///< For the record being built.
    std::vector<int> corners_;
    std::vector<Uv> uvs_;
    std::vector<Vec3f> normals_;
};

}  // namespace tsrn
