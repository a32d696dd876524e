// Where a geometry's points lie, and what they span.
#pragma once

#include <array>
#include <optional>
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

/// The indices of three of the points that lie well apart: the first, and a triangle about as large as any with it.
std::array<std::size_t, 3> ChooseAnchors(std::span<const Vec3> points);

/// The volume between a face and a point: positive when the face, running clockwise, looks away from the point.
double ConeVolume(const Geometry& mesh, const tag_CONNECT& face, const Vec3& apex);

/// Points to the side from which the face runs clockwise, and is as long as the face is large.
Vec3 AreaVector(const Geometry& mesh, const tag_CONNECT& face);

/// What faces add up to, whether or not they share their vertices or a mesh.
class SurfaceSums {
public:
    /// Passes over a face that names a vertex that is not there.
    void Add(const Geometry& mesh, const tag_CONNECT& face);
    void Add(const Geometry& mesh);

    double area() const { return area_; }
    /// The sum of the area vectors: where an open surface looks on the whole.
    const Vec3& facing() const { return facing_; }
    /// Whether they cancel, as those of a closed surface or a straight tube do.
    bool IsBalanced() const;
    /// The sum of every face's cone from the centre of the surface. For a closed surface it is the volume inside,
    /// negative when the faces look inward.
    double volume() const;
    /// Whether that is a number, and more than the rounding leaves of a flat surface.
    bool HasVolume() const;

private:
    std::optional<Vec3> origin_;  ///< A point of the surface, which keeps the sums small.
    double area_ = 0;
    double volume_ = 0;
    Vec3 facing_;
    Vec3 moment_;
};

}  // namespace tsrn
