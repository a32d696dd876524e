#include "core/geometry.h"

#include "core/value_gap.h"

namespace tsrn {
namespace {

/// Whether the halves of a quad differ at either end of the diagonal, which leads from corner 2 of each to corner 0.
template <class T>
bool Differ(const std::array<T, 3>& half, const std::array<T, 3>& other, float tolerance) {
    return tolerance < CornerTolerance::kAny &&
           (Gap(half[0], other[2]) > tolerance || Gap(half[2], other[0]) > tolerance);
}

}  // namespace

const tag_CONNECT* Geometry::Partner(const tag_CONNECT& face, const CornerTolerance& tolerance) const {
    const tag_CONNECT* other = faces.Get(face.partner - 1);
    if (!other || other->quadHead == face.quadHead || faces.Get(other->partner - 1) != &face) return nullptr;
    if (face.c[0] != other->c[2] || face.c[2] != other->c[0]) return nullptr;
    if (Differ(face.uv, other->uv, tolerance.uv)) return nullptr;
    const bool hasOwnNormals = face.hasOwnNormals || other->hasOwnNormals;
    if (hasOwnNormals && Differ(face.normal, other->normal, tolerance.normal)) return nullptr;
    const bool oneIsPlain = tolerance.color < CornerTolerance::kAny && face.hasColors != other->hasColors;
    if (oneIsPlain || Differ(face.color, other->color, tolerance.color)) return nullptr;
    return other;
}

}  // namespace tsrn
