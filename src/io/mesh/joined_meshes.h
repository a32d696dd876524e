#pragma once

#include <algorithm>

#include "io/mesh/mesh_lists.h"

namespace tsrn {

/// A layer's meshes as one list of vertices and one of triangles, for a format whose vertices each carry their own
/// normal and texture coordinates.
class JoinedMeshes {
public:
    /// With `wantsWeld`, the vertices are those of `MeshLists::WeldVerticesNormalUv`, if every mesh has them.
    JoinedMeshes(const OutputLayer& layer, bool wantsWeld)
        : meshes_(layer.meshes),
          welded_(wantsWeld &&
                  std::ranges::none_of(meshes_, [](const auto& mesh) { return mesh.wholeVertices.empty(); })) {
        for (const OutputRecord& mesh : meshes_) {
            vertexCount_ += VertexCount(mesh);
            triangleCount_ += mesh.record.faceCount();
        }
    }

    bool welded() const { return welded_; }
    int vertexCount() const { return vertexCount_; }
    int triangleCount() const { return triangleCount_; }

    /// Visits a `tag_WELD_NORMAL_UV`, in the model's frame. Unless `welded()` it has only its position.
    template <class Visit>
    void ForEachVertex(Visit visit) const {
        for (const OutputRecord& mesh : meshes_) {
            if (welded_) {
                for (const tag_WELD_NORMAL_UV& entry : mesh.wholeVertices.entries) visit(entry);
            } else {
                for (const tag_FVECTOR& vertex : mesh.record.vertices)
                    visit(tag_WELD_NORMAL_UV{.position = vertex.position});
            }
        }
    }

    /// Visits three indices, which run anticlockwise.
    template <class Visit>
    void ForEachTriangle(Visit visit) const {
        int base = 0;
        for (const OutputRecord& mesh : meshes_) {
            for (int face = 0; face < mesh.record.faceCount(); ++face) {
                const int* corners =
                    welded_ ? &mesh.wholeVertices.corners[std::size_t{3} * face] : mesh.record.faces[face].c.data();
                visit(base + corners[2], base + corners[1], base + corners[0]);
            }
            base += VertexCount(mesh);
        }
    }

private:
    int VertexCount(const OutputRecord& mesh) const {
        return welded_ ? mesh.wholeVertices.size() : mesh.record.vertexCount();
    }

    std::span<const OutputRecord> meshes_;
    bool welded_;
    int vertexCount_ = 0;
    int triangleCount_ = 0;
};

}  // namespace tsrn
