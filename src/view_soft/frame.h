// What the wireframe and the solid paint share.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "core/geometry_record.h"
#include "core/state_facet.h"
#include "view_soft/wire_canvas.h"

namespace tsrn {

/// One picture in the making.
struct Frame {
    TTsrnBase& state;
    WireCanvas canvas;

    /// Lets the user stop a long paint with Escape.
    bool Cancelled() const;
};

/// Whether the record has vertices and a layer that is switched on.
bool IsShown(const tag_DXF_DATA& record);

/// The record's own pen, or its layer's when it has none. Always 1..255.
std::uint8_t RecordPen(const tag_DXF_DATA& record);
std::uint8_t LayerPen(const tag_LAYER_DATA& layer);

/// The pen that the layer-compare mode gives a layer; empty outside that mode.
std::optional<std::uint8_t> LayerComparePen(const TTsrnBase& state, const tag_LAYER_DATA* layer);

/// A record's vertices, each projected once.
class ProjectedVertices {
public:
    ProjectedVertices(const Geometry& geometry, const Projection& projection);

    /// Null for an index that the record does not have.
    const tag_PROJECTED_POINT* Get(int index) const {
        return static_cast<std::size_t>(index) < points_.size() ? &points_[index] : nullptr;
    }
    auto begin() const { return points_.begin(); }
    auto end() const { return points_.end(); }

private:
    std::vector<tag_PROJECTED_POINT> points_;
};

using ProjectedFace = std::array<tag_PROJECTED_POINT, 3>;

/// The face's corners when they are three different vertices, all before the eye, whose box reaches into the view.
std::optional<ProjectedFace> VisibleCorners(const tag_CONNECT& face, const ProjectedVertices& vertices,
                                            const Viewport& viewport);

/// Whether the outside of the face is turned to the eye.
bool FacesViewer(const ProjectedFace& face, const Projection& projection);

}  // namespace tsrn
