/*
 * Writes one polygon as a text record: its flags, its points in reverse order, its plane and, if
 * textured, a fixed texture orientation. The normal worked out from the corners serves both the
 * projection flag and the plane equation.
 */
#include "formats/lightscape/lightscape_entity.h"

#include <cmath>
#include <numbers>

#include "core/layer.h"
#include "io/output_file.h"
#include "processing/face_normals.h"

namespace tsrn {
namespace {

// The projection is a number in the two lowest bits, not a bit for each axis; the other flags are
// added to it. A textured, double-sided triangle projected along Z has 0x1816.
enum PolygonFlag : unsigned {
    kProjectAlongX = 0,
    kProjectAlongY = 1,
    kProjectAlongZ = 2,
    kTriangle = 0x4,
};

/// Whether a unit vector with this component lies within 45 degrees of that axis.
bool IsNearAxis(double component) {
    constexpr double kRounding = 1e-12;
    return std::abs(component) >= std::numbers::sqrt2 / 2 - kRounding;
}

// Exact zeros are handled first. With only z at 0 the signs decide: (0.6, 0.8, 0) gives Y, (0.6,
// -0.8, 0) gives X.
PolygonFlag ProjectionOf(const Vec3& normal) {
    if (normal.x == 0) return IsNearAxis(normal.y) ? kProjectAlongY : kProjectAlongZ;
    if (normal.y == 0) return IsNearAxis(normal.x) ? kProjectAlongX : kProjectAlongZ;
    if (normal.z == 0) return (normal.x > 0) == (normal.y > 0) ? kProjectAlongY : kProjectAlongX;
    if (IsNearAxis(normal.z)) return kProjectAlongZ;
    return IsNearAxis(normal.y) ? kProjectAlongY : kProjectAlongX;
}

}  // namespace

void WriteLightscapeEntity(OutputFile& out, std::span<const EntityCorner> corners, const tag_LAYER_DATA& layer,
                           const EntityStyle& style) {
    const Vec3& first = corners.front().point;
    // Last edge times first edge, so that clockwise corners give a normal towards the viewer. At
    // least three corners are needed.
    const Vec3 normal = NormalizeXYZ(CrossProduct(corners.back().point - first, corners[1].point - first));
    unsigned flags = ProjectionOf(normal);
    if (corners.size() == 3) flags |= kTriangle;
    if (style.textured) flags |= kLightscapeTextured;
    if (layer.material.doubleSided) flags |= kLightscapeDoubleSided;

    const NumberFormat& number = style.number;
    const std::string_view indent = style.indented ? "\t\t" : "";
    const auto line = [&](const auto&... pieces) { out.Put(indent, pieces..., "\r\n"); };
    line("Entity:");
    line("\tFlags: 0x4");
    line("\tLayer: ", layer.exportName);
    line("\tAttr: ", layer.exportName);
    line("\tPolygon:");
    line("\t\tFlags: 0x", fmt::format("{:x}", flags));
    line("\t\tSub Factor: 1");
    for (std::size_t place = 1; place <= corners.size(); ++place) {
        // Pnt1 is the last corner, so the points run anticlockwise in the file.
        const auto& [point, uv] = corners[corners.size() - place];
        out.Put(indent, "\t\tPnt", place, ": ", number(point.x), ' ', number(point.y), ' ', number(point.z));
        if (style.textured) out.Put(' ', number(uv.u), ' ', number(uv.v), " 0");
        out.Put("\r\n");
    }
    // The plane is normal * p + distance = 0: facing up at height 5, the distance is -5.
    const double distance = -DotProduct(normal, first);
    line("\t\tPlane EQ: ", number(normal.x), ' ', number(normal.y), ' ', number(normal.z), ' ', number(distance));
    if (style.textured) {
        out.Put(
            "\t\tTexture Orientation:\r\n"
            "\t\t\tFlags: 0x100\r\n"
            "\t\t\tv0: 0 0 0\r\n"
            "\t\t\tv1: 1 0 0\r\n"
            "\t\t\tv2: 0 1 0\r\n");
    }
}

}  // namespace tsrn
