#pragma once

#include <vector>

#include "core/geometry.h"
#include "core/model.h"

namespace tsrn {

/// A point under the matrix, with what rounding has left of a zero made exactly 0.
Vec3 TransformPointCleanly(const Matrix4& matrix, const Vec3& point);

/// Where a geometry's vertices belong while a tool holds them in another frame.
class PositionBackup {
public:
    explicit PositionBackup(const Geometry& geometry);

    /// Moves the vertices on from where they are, and turns the normals with them. The matrix must only turn and move.
    void Transform(Geometry& geometry, const Matrix4& matrix);

    /// Puts the vertices back: exactly, unless their number has changed meanwhile. The normals, which may be new ones,
    /// are turned back.
    void Restore(Geometry& geometry);

private:
    std::vector<Vec3> positions_;
    Matrix4 back_;
};

/// Puts back what the Create-UV window has turned. False when there is nothing.
bool RestoreUnadjusted(tag_OBJECT_DATA& model);

}  // namespace tsrn
