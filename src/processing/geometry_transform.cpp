/*
 * Applies a matrix to a record in place. Vertices go through the matrix itself, corner normals
 * through the inverse transpose of its 3 x 3 block and then back to unit length.
 */
#include "processing/geometry_transform.h"

#include "core/matrix.h"
#include "core/numbers.h"
#include "processing/face_normals.h"

namespace tsrn {
namespace {

Vec3 WithFiniteCoordinates(const Vec3& v) {
    return {SanitizeDouble(v.x), SanitizeDouble(v.y), SanitizeDouble(v.z)};
}

/// The inverse transpose of the 3 x 3 block; the matrix itself when that is singular.
Matrix4 MatrixForNormals(const Matrix4& matrix) {
    const std::optional<Matrix4> inverse = Mat4InvertAffine(matrix);
    if (!inverse) return matrix;
    Matrix4 transposed;
    // When x is doubled, a normal along (1, 1, 0) must become one along (0.5, 1, 0), which this
    // gives; the matrix itself would tilt it to (2, 1, 0).
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) transposed[row][column] = (*inverse)[column][row];
    }
    return transposed;
}

}  // namespace

void TransformGeometry(tag_DXF_DATA& record, const Matrix4& matrix) {
    for (tag_FVECTOR& vertex : record.vertices) vertex.position = WithFiniteCoordinates(matrix * vertex.position);
    // Without normals there is no need to invert the matrix.
    if (record.normalsMode == 0) return;
    const Matrix4 turn = MatrixForNormals(matrix);
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) {
            normal = ToVec3f(WithFiniteCoordinates(NormalizeXYZ(TransformDirection(turn, ToVec3(normal)))));
        }
    }
}

}  // namespace tsrn
