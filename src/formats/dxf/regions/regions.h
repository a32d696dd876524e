// Regions: anonymous blocks that hold nothing but the outlines of a surface and of its holes.
#pragma once

#include <optional>
#include <vector>

#include "formats/dxf/entity.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Two points on the axis of a circle, the first its centre.
struct CircleAxis {
    Vec3 center;
    Vec3 above;
};

/// The outline that one entity of a region has become.
struct RegionPiece {
    Geometry outline;
    bool isPolyline = false;
    std::optional<CircleAxis> arcAxis;

    bool IsClosed() const { return outline.edgeCount() > 1 && outline.edgeCount() >= outline.vertexCount(); }
};

RegionPiece RegionPieceOf(const Entity& entity, const Geometry& outline);

struct RegionBlock {
    tag_DXF_DATA* record;  ///< The block's only one.
    std::vector<RegionPiece> pieces;
};

/// Gives each record the surface that its outlines bound, once tidied. Where none is found they stay as drawn.
void BuildRegions(TTsrnBase& state, std::vector<RegionBlock> regions);

}  // namespace tsrn::dxf
