/*
 * Computes unit normals from corner positions for flat shading, and adapts a normal to a scaled
 * surface.
 */
#include "processing/face_normals.h"

#include "core/numbers.h"
#include "core/vector_maths.h"

namespace tsrn {

Vec3 NormalizeXYZ(const Vec3& v) {
    constexpr double kSmallestComponent = 0.0001;
    const double length = VectorLength(v);
    // The negated test also catches a NaN length, which `length <= 0` would let through to the
    // division.
    if (!(length > 0) || std::isinf(length)) return {};
    const auto unit = [&](double component) { return ZeroIfBelow(component / length, kSmallestComponent); };
    return {unit(v.x), unit(v.y), unit(v.z)};
}

Vec3f FaceNormalF(const Vec3& p1, const Vec3& p2, const Vec3& p3) {
    return ToVec3f(FaceNormal(p1, p2, p3));
}

Vec3f FaceNormalF(const Geometry& mesh, const tag_CONNECT& face) {
    if (!mesh.HasCorners(face)) return {0, -1, 0};
    return FaceNormalF(mesh.CornerPosition(face, 0), mesh.CornerPosition(face, 1), mesh.CornerPosition(face, 2));
}

Vec3f StretchedNormal(const Vec3f& normal, const Vec3& factors) {
    const auto [x, y, z] = Vec3{std::abs(factors.x), std::abs(factors.y), std::abs(factors.z)};
    // Normals scale by the inverse factors; multiplying by the other two instead avoids dividing
    // by a factor of 0. Factors (2, 1, 1) take (0.6, 0.8, 0) to (0.6, 1.6, 0) before the division
    // by the length.
    const Vec3 stretched{normal.x * y * z, normal.y * x * z, normal.z * x * y};
    const double length = VectorLength(stretched);
    return (x == y && y == z) || !std::isnormal(length) ? normal : ToVec3f(stretched / length);
}

void SetFaceNormals(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) {
        face.normal.fill(FaceNormalF(mesh, face));
        face.hasOwnNormals = false;
    }
}

}  // namespace tsrn
