// Taking apart a pool of geometry in which several layers share vertices.
#pragma once

#include <span>
#include <unordered_map>
#include <vector>

#include "core/geometry.h"
#include "processing/compaction.h"

namespace tsrn {

/// Copies chosen items out of a pool, with just the edges and vertices that they use, all in their old order. A copy
/// costs in proportion to its own size. Indices of items that are missing or unsound are passed over.
class GeometryExtractor {
public:
    /// The pool must outlive the extractor and keep its size.
    explicit GeometryExtractor(const Geometry& pool);

    Geometry Lines(std::span<const int> edgeIndices);

    /// Half of a quad that comes without the other becomes a single triangle.
    Geometry Faces(std::span<const int> faceIndices);

private:
    void Prefetch(std::span<const int> faceIndices) const;
    void Clear();
    void AddEdge(int index);
    Geometry CopyVerticesAndEdges();
    tag_CONNECT CopyFace(int index) const;

    const Geometry& pool_;
    IndexSubset vertices_;
    IndexSubset edges_;
    IndexSubset faces_;
};

/// Hands out the faces of a pool by their `faceLayer`.
class LayerExtractor {
public:
    explicit LayerExtractor(const Geometry& pool);

    /// The layers that faces name, in the order of their first faces.
    const std::vector<tag_LAYER_DATA*>& faceLayers() const { return faceLayers_; }

    Geometry ExtractLayerFaces(const tag_LAYER_DATA* layer) { return extractor_.Faces(faces_[layer]); }

private:
    GeometryExtractor extractor_;
    std::unordered_map<const tag_LAYER_DATA*, std::vector<int>> faces_;
    std::vector<tag_LAYER_DATA*> faceLayers_;
};

}  // namespace tsrn
