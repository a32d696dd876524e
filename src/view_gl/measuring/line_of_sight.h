// Where a segment, or the ray through a pixel, meets the model's faces.
#pragma once

#include <functional>
#include <optional>

#include "core/geometry_record.h"
#include "platform/screen_types.h"
#include "view_gl/picks.h"

namespace tsrn {

class TTsrnBase;

struct FaceHit {
    Vec3 point;
    FacePick face;
};

/// The hit nearest to `from` that lies between the ends and more than `minimumDistance` along, among the model's faces
/// that `counts` accepts. Of equally near ones, the first. A landscape's faces are those of its cells, two to each row
/// by row, on the record that holds its outline.
std::optional<FaceHit> IntersectLineWithMesh(TTsrnBase& state, const Vec3& from, const Vec3& to, double minimumDistance,
                                             const std::function<bool(const FacePick&)>& counts);

/// The point of the face under a pixel, free of the depth buffer's coarseness. `pick` is that pixel's layer pick.
std::optional<FaceHit> PickPointOnFace(TTsrnBase& state, PixelPoint pixel, const LayerPick& pick);

}  // namespace tsrn
