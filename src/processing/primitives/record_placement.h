// Taking geometry from the frame in which a file describes it to its place in the model.
#pragma once

#include "core/geometry_record.h"
#include "core/options.h"

namespace tsrn {

/// The rotation about an axis of any length. Without an axis there is none.
Matrix4 AxisAngleMatrix(const Vec3& axis, double radians);

/// Whether the matrix turns a right hand into a left one. One that flattens space does not, however it is rounded.
bool Mirrors(const Matrix4& matrix);

/// What keeps normals square to a surface under the matrix: the inverse transposed, or the matrix if it has no inverse.
Matrix4 MatrixForNormals(const Matrix4& matrix);

/// Where the piece begins that was last appended to a geometry.
struct PieceStart {
    int vertex = 0;
    int face = 0;
};

/// Puts geometry where a file's matrix says; every reader does so through here. A mirror also reverses the faces, so
/// that the outside of a solid stays outside. A coordinate that overflows becomes 0.
void TransformGeometry(Geometry& geometry, const Matrix4& matrix, PieceStart start = {});

/// The same with what only a record has: its text frame, and its normals, which stay square to the surface.
void TransformRecord(tag_DXF_DATA& record, const Matrix4& matrix);

/// What `TransformGeometry` does to the faces, for those that are made after their vertices were placed.
void KeepFronts(Geometry& mesh, const Matrix4& matrix, int firstFace = 0);

/// Makes the faces run the other way round, and leaves their normals pointing as they did.
void ReverseWinding(Geometry& mesh, int firstFace = 0);

/// From a file's axes to the model's. That only renames the axes, so the corners keep their order.
void ToModelAxes(tag_DXF_DATA& record, AxisOrder order);

/// From Y up with anticlockwise faces to the model's frame: (x, y, z) becomes (x, -z, y), and the faces are reversed.
void SwapRecordAxes(tag_DXF_DATA& record);

}  // namespace tsrn
