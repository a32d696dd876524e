/*
 * Runs the chosen projection over the meshes of a layer, then puts the raw coordinates through the
 * layer's UV transform and marks faces and layer as having them. Records that are no meshes are
 * passed over. The counts returned let a caller tell whether there is anything to redraw.
 */
#include "tools/uv/uv_mapping.h"

#include "core/geometry_record.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "tools/uv/projections.h"

namespace tsrn {
namespace {

Matrix4 BuildUvTransformMatrix(const UvTransform& transform) {
    const Vec3 center{transform.center.u, transform.center.v, 0};
    // Scale and rotation stand between the moves by -center and center, so they work about that
    // centre instead of the origin.
    return Mat4Translate(-center) * Mat4Scale({transform.scale.u, transform.scale.v, 1}) *
           Mat4RotateZ(transform.rotation) * Mat4Translate(center) *
           Mat4Translate({transform.translation.u, transform.translation.v, 0});
}

/// A mesh without extent along an axis is projected to values that are not numbers. They end here, as 0.
void TransformUvs(Geometry& mesh, const UvTransform& transform) {
    constexpr double kLimitPerScale = 4;
    constexpr double kLargestLimit = 1e6;
    constexpr double kNoise = 1e-7;
    // The limit grows with the larger scale: scales of 2 and 3 allow values from -12 to 12.
    const double limit =
        std::min(kLargestLimit, kLimitPerScale * std::max(std::abs(transform.scale.u), std::abs(transform.scale.v)));
    const auto store = [&](double value) {
        // The test for a number comes first because `std::clamp` lets NaN through. Infinite values
        // end at the limit.
        return std::isnan(value) ? 0 : DoubleToFloat(std::clamp(ZeroIfBelow(value, kNoise), -limit, limit));
    };
    const Matrix4 matrix = BuildUvTransformMatrix(transform);
    for (tag_CONNECT& face : mesh.faces) {
        face.hasUV = true;
        for (Uv& uv : face.uv) {
            const Vec3 moved = matrix * Vec3{uv.u, uv.v, 0};
            uv = {store(moved.x), store(moved.y)};
        }
    }
}

}  // namespace

int CreateUV(tag_LAYER_DATA& layer, UvKind kind, const Options& options) {
    int meshes = 0;
    for (tag_DXF_DATA& record : layer.records()) {
        if (!record.IsMesh()) continue;
        switch (kind) {
            case UvKind::Planar:
                // Without a direction no side could claim a face. As this is inside the loop, a
                // layer without meshes keeps its flags.
                EnsurePlanarDirection(layer);
                CreatePlanarUV(record, layer.uvProjections);
                break;
            case UvKind::Cylindrical: CreateCylindricalUV(record, options.hardNormalAngle); break;
            case UvKind::Spherical: CreateSphericalUV(record, options.softNormalAngle); break;
            // The kind is the same for each record, so this leaves at the first mesh, before
            // anything has changed.
            default: return 0;
        }
        TransformUvs(record, layer.uvTransform);
        layer.hasUV = true;
        ++meshes;
    }
    return kind == UvKind::Planar ? std::min(meshes, 1) : meshes;
}

int EraseUV(tag_LAYER_DATA& layer) {
    int meshes = 0;
    for (tag_DXF_DATA& record : layer.records()) {
        if (!record.IsMesh()) continue;
        for (tag_CONNECT& face : record.faces) {
            face.hasUV = false;
            face.uv = {};
        }
        // Cleared only along with a mesh, so a layer without one keeps its mark and gives 0.
        layer.hasUV = false;
        ++meshes;
    }
    return meshes;
}

void EnsurePlanarDirection(tag_LAYER_DATA& layer) {
    // `kPlanarZero` alone is no direction. It is kept, and the front is added to it.
    if (layer.uvProjections == 0 || layer.uvProjections == kPlanarZero) layer.uvProjections |= kPlanarFront;
}

}  // namespace tsrn
