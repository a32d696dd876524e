#include "processing/primitives/record_placement.h"

#include "core/axes.h"
#include "core/matrix.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/face_orientation.h"

namespace tsrn {
namespace {

/// The inverse transposed; the matrix itself when it has no inverse.
Matrix4 MatrixForNormals(const Matrix4& matrix) {
    const std::optional<Matrix4> inverse = Mat4InvertAffine(matrix);
    if (!inverse) return matrix;
    Matrix4 transposed;
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) transposed[row][column] = (*inverse)[column][row];
    }
    return transposed;
}

template <class T>
Vector3<T> FromYUp(const Vector3<T>& v) {
    return ToModelAxes(v, AxisOrder::XzMinusY);
}

}  // namespace

Matrix4 AxisAngleMatrix(const Vec3& axis, double radians) {
    return RawAxisAngleMatrix(NormalizeXYZ(axis), radians);
}

Matrix4 RawAxisAngleMatrix(const Vec3& axis, double radians) {
    const auto [x, y, z] = axis;
    const double c = std::cos(radians);
    const double s = std::sin(radians);
    const double t = 1 - c;
    Matrix4 rotation;
    rotation[0] = {t * x * x + c, t * x * y - s * z, t * x * z + s * y, 0};
    rotation[1] = {t * x * y + s * z, t * y * y + c, t * y * z - s * x, 0};
    rotation[2] = {t * x * z - s * y, t * y * z + s * x, t * z * z + c, 0};
    return rotation;
}

void TransformRecord(tag_DXF_DATA& record, const Matrix4& matrix) {
    for (tag_FVECTOR& vertex : record.vertices) vertex.position = SanitizeVector(matrix * vertex.position);
    if (record.text) {
        record.text->insertion = SanitizeVector(matrix * record.text->insertion);
        for (Vec3& axis : record.text->axes) axis = SanitizeVector(TransformDirection(matrix, axis));
    }
    if (record.normalsMode == 0) return;
    const Matrix4 forNormals = MatrixForNormals(matrix);
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) {
            normal = ToVec3f(SanitizeVector(NormalizeXYZ(TransformDirection(forNormals, ToVec3(normal)))));
        }
    }
}

void TransformRecordKeepingFronts(tag_DXF_DATA& record, const Matrix4& matrix) {
    TransformRecord(record, matrix);
    if (Mat4Determinant(matrix) < 0) ReverseWinding(record);
}

void ReverseWinding(Geometry& mesh) {
    FlipRecordFaces(mesh);
    for (tag_CONNECT& face : mesh.faces) {
        for (Vec3f& normal : face.normal) normal = -normal;
    }
}

void SwapRecordAxes(tag_DXF_DATA& record) {
    for (tag_FVECTOR& vertex : record.vertices) vertex.position = FromYUp(vertex.position);
    if (record.text) {
        record.text->insertion = FromYUp(record.text->insertion);
        for (Vec3& axis : record.text->axes) axis = FromYUp(axis);
    }
    FlipRecordFaces(record);
    if (record.normalsMode == 0) return;
    // Turning the faces over has negated them.
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) normal = FromYUp(-normal);
    }
}

}  // namespace tsrn
