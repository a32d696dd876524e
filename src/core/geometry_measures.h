// Where a geometry's points lie, and what they span.
#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/box.h"
#include "core/geometry.h"

namespace tsrn {

std::vector<Vec3> PositionsOf(const Geometry& geometry);

inline std::array<Vec3, 3> CornerPositions(const Geometry& mesh, const tag_CONNECT& face) {
    return {mesh.CornerPosition(face, 0), mesh.CornerPosition(face, 1), mesh.CornerPosition(face, 2)};
}

/// Shows a box builder every vertex of a geometry.
void AddVertices(BoxBuilder& builder, const Geometry& geometry);

Box BoxAround(std::span<const Vec3> points);
Box BoxAround(const Geometry& geometry);

/// The volume between a face and a point: positive when the face, running clockwise, looks away from the point.
double ConeVolume(const Geometry& mesh, const tag_CONNECT& face, const Vec3& apex);

/// The sum of every face's cone. For a closed mesh it is the volume inside, negative when the faces look inward, and
/// the apex matters only to the rounding.
double EnclosedVolume(const Geometry& mesh, const Vec3& apex);

}  // namespace tsrn
