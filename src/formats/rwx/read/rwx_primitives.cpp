/*
 * Reads the measures of a solid, tells how many faces it will take, and builds it from a unit
 * solid. Reading rejects what has no extent or too few segments and gathers all reversals of sign
 * in one flag. Building scales the unit solid and turns its faces at the very end if that flag is
 * set. The face count has to be checked in between, as building takes the number of segments as it
 * is.
 */
#include "formats/rwx/read/rwx_primitives.h"

#include <algorithm>

#include "core/matrix.h"
#include "formats/rwx/read/rwx_operands.h"
#include "processing/face_orientation.h"
#include "processing/primitives/unit_solids.h"
#include "processing/vertex_weld.h"

namespace tsrn::rwx {
namespace {

constexpr int kFewestSides = 3;
// Two triangles on each of the six sides.
constexpr int kBlockFaces = 12;
constexpr int kHemisphereQuadrants = 4;
/// Far more than can be built, and small enough to be squared.
constexpr std::int64_t kMostSegments = 1 << 30;

/// A negative radius turns the solid inside out.
double TakeRadius(Primitive& primitive, WordScanner& operands) {
    const double radius = operands.Double();
    // Two negative radii do not cancel out: once set, the flag stays.
    primitive.insideOut = primitive.insideOut || radius < 0;
    return std::abs(radius);
}

std::optional<Primitive> BlockOf(const Vec3& size) {
    // A flat block is no solid. The signs of the others are dropped and do not turn it inside out.
    if (size.x == 0 || size.y == 0 || size.z == 0) return std::nullopt;
    return Primitive{PrimitiveKind::Block, {std::abs(size.x), std::abs(size.y), std::abs(size.z)}};
}

std::optional<Primitive> ReadRound(Primitive solid, WordScanner& operands) {
    solid.size.y = operands.Double();
    solid.radius = TakeRadius(solid, operands);
    if (solid.kind == PrimitiveKind::Cylinder) {
        solid.topRadius = TakeRadius(solid, operands);
        // A top of no width would give triangles without area, so the solid becomes a cone, with
        // one face for each side instead of two.
        if (solid.topRadius == 0) solid.kind = PrimitiveKind::Cone;
    }
    solid.segments = TakeCount(operands);
    // A negative height mirrors the solid.
    if (solid.kind != PrimitiveKind::Disc && solid.size.y < 0) solid.insideOut = !solid.insideOut;
    // Unlike a second negative radius, a negative height undoes an earlier reversal: height -2
    // with radius -1 ends up facing outward.
    if (solid.radius == 0 || solid.segments < kFewestSides) return std::nullopt;
    return solid;
}

std::optional<Primitive> ReadSpherical(Primitive solid, WordScanner& operands) {
    solid.radius = TakeRadius(solid, operands);
    solid.segments = TakeCount(operands);
    // A sphere of density 0 becomes a block with the radius as its edge: radius 2 gives 2 by 2 by
    // 2.
    if (solid.kind == PrimitiveKind::Sphere && solid.segments == 0)
        return BlockOf({solid.radius, solid.radius, solid.radius});
    if (solid.radius == 0 || solid.segments == 0) return std::nullopt;
    return solid;
}

Geometry Scaled(Geometry unit, const Vec3& factors) {
    const Matrix4 scale = Mat4Scale(factors);
    for (tag_FVECTOR& vertex : unit.vertices) vertex.position = scale * vertex.position;
    return unit;
}

/// Stands a cone or cylinder on y = 0.
Geometry Upright(Geometry unit, const Primitive& solid) {
    for (tag_FVECTOR& vertex : unit.vertices) {
        const Vec3& p = vertex.position;
        // Points above 0 belong to the top. For a cone the top radius is 0, which draws them onto
        // the axis.
        const double radius = p.y > 0 ? solid.topRadius : solid.radius;
        vertex.position = {p.x * radius, p.y > 0 ? solid.size.y : 0, p.z * radius};
    }
    return unit;
}

Geometry OutwardSolid(const Primitive& solid) {
    const int segments = static_cast<int>(solid.segments);
    const double r = solid.radius;
    switch (solid.kind) {
        case PrimitiveKind::Block: return Scaled(UnitBox(), solid.size * 0.5);
        case PrimitiveKind::Cone: return Upright(UnitConeSide(segments), solid);
        case PrimitiveKind::Cylinder: return Upright(UnitCylinderSide(segments), solid);
        case PrimitiveKind::Disc: return Scaled(UnitCap(SolidEnd::Top, segments), {r, solid.size.y, r});
        case PrimitiveKind::Hemisphere:
            // Two negative factors make a half turn about z, not a mirror image, so the dome
            // points down with its winding unchanged and BuildPrimitive still has to flip the
            // faces.
            return Scaled(UnitHemisphere(SolidEnd::Top, segments), solid.insideOut ? Vec3{-r, -r, r} : Vec3{r, r, r});
        case PrimitiveKind::Sphere: break;
    }
    return Scaled(UnitSphere(segments), {r, r, r});
}

}  // namespace

std::uint64_t Primitive::FaceCount() const {
    // With the limit of 2^30 the square is 2^60, and the largest result, 8 times that for a
    // sphere, is 2^63 and still fits. A density of 3 gives 36 faces for a hemisphere and 72 for a
    // sphere.
    const auto n = static_cast<std::uint64_t>(std::min(segments, kMostSegments));
    switch (kind) {
        case PrimitiveKind::Block: return kBlockFaces;
        case PrimitiveKind::Cone:
        case PrimitiveKind::Disc: return n;
        case PrimitiveKind::Cylinder: return 2 * n;
        case PrimitiveKind::Hemisphere: return kHemisphereQuadrants * n * n;
        case PrimitiveKind::Sphere: break;
    }
    return 2 * kHemisphereQuadrants * n * n;
}

std::optional<Primitive> ReadPrimitive(PrimitiveKind kind, WordScanner& operands) {
    if (kind == PrimitiveKind::Block) {
        const auto [x, y, z] = operands.Doubles<3>();
        return BlockOf({x, y, z});
    }
    const bool spherical = kind == PrimitiveKind::Hemisphere || kind == PrimitiveKind::Sphere;
    return spherical ? ReadSpherical({kind}, operands) : ReadRound({kind}, operands);
}

Geometry BuildPrimitive(const Primitive& primitive) {
    Geometry solid = OutwardSolid(primitive);
    // The halves of a sphere come with an equator each.
    if (primitive.kind == PrimitiveKind::Sphere)
        WeldVertices(solid, {kCoincidentWithin, kCoincidentWithin, kCoincidentWithin});
    if (primitive.insideOut) FlipRecordFaces(solid);
    // Solids take no texture coordinates from the script, so any that the unit solid brought along
    // are cleared.
    for (tag_CONNECT& face : solid.faces) face.uv = {};
    return solid;
}

}  // namespace tsrn::rwx
