/*
 * Moves vertices, text frames, normals and face order together when geometry goes into the model.
 * Under a matrix, vertices are placed first, faces are then reversed if the matrix mirrors, and
 * stored normals are transformed last by a matrix of their own. A change of axes takes a separate
 * path that needs no matrix.
 */
#include "processing/primitives/record_placement.h"

#include "core/axes.h"
#include "core/matrix.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/face_orientation.h"
#include "processing/text_frame.h"

namespace tsrn {

// Fills rows 0 to 2 and leaves row 3 as a default Matrix4 has it. A quarter turn about +z has c =
// 0, s = 1 and t = 1, which gives the rows (0, -1, 0), (1, 0, 0) and (0, 0, 1).
Matrix4 AxisAngleMatrix(const Vec3& axis, double radians) {
    const Vec3 unit = NormalizeXYZ(axis);
    if (unit == Vec3{}) return {};
    const auto [x, y, z] = unit;
    const double c = std::cos(radians);
    const double s = std::sin(radians);
    const double t = 1 - c;
    Matrix4 rotation;
    rotation[0] = {t * x * x + c, t * x * y - s * z, t * x * z + s * y, 0};
    rotation[1] = {t * x * y + s * z, t * y * y + c, t * y * z - s * x, 0};
    rotation[2] = {t * x * z - s * y, t * y * z + s * x, t * z * z + c, 0};
    return rotation;
}

// A scale of (-1, 1, 1) has determinant -1 and mirrors; (-1, -1, 1) has +1 and is only a half
// turn.
bool Mirrors(const Matrix4& matrix) {
    return Mat4Determinant(matrix) < 0 && Mat4InvertAffine(matrix);
}

Matrix4 MatrixForNormals(const Matrix4& matrix) {
    const std::optional<Matrix4> inverse = Mat4InvertAffine(matrix);
    if (!inverse) return matrix;
    Matrix4 transposed;
    // Only the upper 3 x 3 part is transposed, so the inverse's translation stays out of the
    // result. A scale of (2, 1, 1) gives (0.5, 1, 1).
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) transposed[row][column] = (*inverse)[column][row];
    }
    return transposed;
}

void TransformGeometry(Geometry& geometry, const Matrix4& matrix, PieceStart start) {
    for (int index = start.vertex; index < geometry.vertexCount(); ++index) {
        Vec3& position = geometry.vertices[index].position;
        position = SanitizeVector(matrix * position);
    }
    KeepFronts(geometry, matrix, start.face);
}

void TransformRecord(tag_DXF_DATA& record, const Matrix4& matrix) {
    TransformGeometry(record, matrix);
    if (record.text) {
        record.text->insertion = SanitizeVector(matrix * record.text->insertion);
        TransformTextFrame(*record.text, matrix);
    }
    if (record.normalsMode == 0) return;
    const Matrix4 forNormals = MatrixForNormals(matrix);
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) {
            // The inverse transposed changes lengths under a scale, so the normal is normalised
            // again.
            normal = ToVec3f(SanitizeVector(NormalizeXYZ(TransformDirection(forNormals, ToVec3(normal)))));
        }
    }
}

void KeepFronts(Geometry& mesh, const Matrix4& matrix, int firstFace) {
    if (firstFace < mesh.faceCount() && Mirrors(matrix)) ReverseWinding(mesh, firstFace);
}

void ReverseWinding(Geometry& mesh, int firstFace) {
    for (int index = firstFace; index < mesh.faceCount(); ++index) {
        tag_CONNECT& face = mesh.faces[index];
        FlipTriangle(face);
        for (Vec3f& normal : face.normal) normal = -normal;
    }
}

void ToModelAxes(tag_DXF_DATA& record, AxisOrder order) {
    for (tag_FVECTOR& vertex : record.vertices) vertex.position = ToModelAxes(vertex.position, order);
    if (record.text) {
        record.text->insertion = ToModelAxes(record.text->insertion, order);
        for (Vec3& axis : record.text->axes) axis = ToModelAxes(axis, order);
    }
    if (record.normalsMode == 0) return;
    for (tag_CONNECT& face : record.faces) {
        for (Vec3f& normal : face.normal) normal = ToModelAxes(normal, order);
    }
}

void SwapRecordAxes(tag_DXF_DATA& record) {
    // This is a quarter turn about x, not a mirror, so it cannot change the winding; the reversal
    // has to be a step of its own.
    ToModelAxes(record, AxisOrder::XzMinusY);
    ReverseWinding(record);
}

}  // namespace tsrn
