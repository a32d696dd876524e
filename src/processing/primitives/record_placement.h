// Taking geometry from the frame in which a file describes it to its place in the model.
#pragma once

#include "core/geometry_record.h"

namespace tsrn {

/// The rotation about an axis of any length. Without an axis it only scales, by the angle's cosine.
Matrix4 AxisAngleMatrix(const Vec3& axis, double radians);
/// The same formula on the axis as it is given, which also stretches unless that has length 1.
Matrix4 RawAxisAngleMatrix(const Vec3& axis, double radians);

/// Moves the vertices and the text frame through the matrix, and the normals so that they stay square to the surface.
/// A coordinate that overflows becomes 0. The faces keep their corner order, also under a mirror.
void TransformRecord(tag_DXF_DATA& record, const Matrix4& matrix);

/// The same, but a mirror also reverses the faces, so that the outside of a solid stays outside.
void TransformRecordKeepingFronts(tag_DXF_DATA& record, const Matrix4& matrix);

/// Makes the faces run the other way round, and leaves their normals pointing as they did.
void ReverseWinding(Geometry& mesh);

/// From Y up with anticlockwise faces to the model's frame: (x, y, z) becomes (x, -z, y), and the faces are reversed.
void SwapRecordAxes(tag_DXF_DATA& record);

}  // namespace tsrn
