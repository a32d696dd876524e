// The normals of flat shading.
#pragma once

#include "core/geometry.h"

namespace tsrn {

/// The unit vector, with components below 0.0001 made 0 afterwards. Zero stays zero.
[[nodiscard]] Vec3 NormalizeXYZ(const Vec3& v);

/// The unit normal on the side from which the corners run clockwise; zero for a triangle without area.
Vec3f FaceNormalF(const Vec3& p1, const Vec3& p2, const Vec3& p3);

/// The same for a face of a mesh; (0, -1, 0) when it names a vertex that is not there.
Vec3f FaceNormalF(const Geometry& mesh, const tag_CONNECT& face);

/// The unit normal of a surface after a scaling along the axes. A negative factor does not turn it, and one of 0 lays
/// it along that axis.
Vec3f StretchedNormal(const Vec3f& normal, const Vec3& factors);

/// Gives all three corners of every face the face's own normal.
void SetFaceNormals(Geometry& mesh);

}  // namespace tsrn
