/*
 * Holds a geometry's original positions while it is worked on in another frame. `back_` gathers
 * the inverse of each transform, for what the saved positions can't cover: the normals, and
 * vertices whose number has changed. `Restore` then leaves the backup ready for another round.
 */
#include "tools/position_backup.h"

#include "core/geometry_measures.h"
#include "core/matrix.h"
#include "core/numbers.h"

namespace tsrn {
namespace {

// The matrix comes by value, so its translation can be cleared here; a direction must not take it
// on.
void TurnNormals(Geometry& geometry, Matrix4 turn) {
    for (int axis = 0; axis < 3; ++axis) turn[axis][3] = 0;
    for (tag_CONNECT& face : geometry.faces) {
        for (Vec3f& normal : face.normal) normal = ToVec3f(TransformPointCleanly(turn, ToVec3(normal)));
    }
}

}  // namespace

Vec3 TransformPointCleanly(const Matrix4& matrix, const Vec3& point) {
    constexpr double kNoise = 1e-6;
    const Vec3 moved = matrix * point;
    return {ZeroIfBelow(moved.x, kNoise), ZeroIfBelow(moved.y, kNoise), ZeroIfBelow(moved.z, kNoise)};
}

PositionBackup::PositionBackup(const Geometry& geometry) : positions_(PositionsOf(geometry)) {}

void PositionBackup::Transform(Geometry& geometry, const Matrix4& matrix) {
    for (tag_FVECTOR& vertex : geometry.vertices) vertex.position = TransformPointCleanly(matrix, vertex.position);
    TurnNormals(geometry, matrix);
    // After moves A and B this is inverse A times inverse B, which undoes B first.
    back_ = back_ * Mat4InvertAffine(matrix).value_or(Matrix4());
}

void PositionBackup::Restore(Geometry& geometry) {
    TurnNormals(geometry, back_);
    if (std::ssize(positions_) == geometry.vertexCount()) {
        for (int vertex = 0; vertex < geometry.vertexCount(); ++vertex) {
            geometry.vertices[vertex].position = positions_[vertex];
        }
        back_ = {};
    } else {
        for (tag_FVECTOR& vertex : geometry.vertices) vertex.position = back_ * vertex.position;
        *this = PositionBackup(geometry);
    }
}

bool RestoreUnadjusted(tag_OBJECT_DATA& model) {
    bool restored = false;
    for (tag_DXF_DATA& record : model.dxfDataList) {
        // Taken out of the record, so that a second call finds nothing to put back.
        const auto backup = std::exchange(record.unadjusted, nullptr);
        if (!backup) continue;
        backup->Restore(record);
        restored = true;
    }
    return restored;
}

}  // namespace tsrn
