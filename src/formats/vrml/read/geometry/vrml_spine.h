// Where an Extrusion's cross-section lies at each point of its spine.
#pragma once

#include <span>
#include <vector>

#include "core/vector.h"

namespace tsrn::vrml {

struct tag_SPINE_FRAME {
    Vec3 origin;
    Vec3 x;
    Vec3 y;  ///< Along the spine.
    Vec3 z;
    double tangentLength = 0;

    /// The place of a point that is given along the three axes.
    Vec3 Place(const Vec3& local) const { return origin + x * local.x + y * local.y + z * local.z; }
};

enum class SpineMode {
    Plain,
    Mitred,  ///< Cross-sections lie in the planes that halve the bends, stretched so that the tube keeps its width.
};

/// One frame for each of at least two points. They do not twist along the spine.
std::vector<tag_SPINE_FRAME> ComputeSpineFrames(std::span<const Vec3> spine, SpineMode mode);

/// Whether the ends of a spine or cross-section meet.
bool EndsMeet(std::span<const Vec3> points);

}  // namespace tsrn::vrml
