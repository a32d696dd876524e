/*
 * Cleans, drops and flips texture coordinates in place. DropUniformTexCoords first lets
 * CleanAndDropIfUniform work on the records of layers without a texture, then derives each layer's
 * flag from the faces that remain. FlipTexCoordV is independent of this and mirrors v about the
 * height from TopOfTextureTiles.
 */
#include "io/textures/tex_coords.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "core/model.h"
#include "core/numbers.h"

namespace tsrn {
namespace {

bool IsNear(const Uv& a, const Uv& b) {
    constexpr float kTolerance = 1e-4f;
    return std::abs(a.u - b.u) <= kTolerance && std::abs(a.v - b.v) <= kTolerance;
}

void CleanAndDropIfUniform(Geometry& mesh) {
    std::optional<Uv> reference;
    bool uniform = true;
    for (tag_CONNECT& face : mesh.faces) {
        if (!face.hasUV) continue;
        for (Uv& uv : face.uv) {
            uv = CleanTexCoord(uv);
            if (!reference) reference = uv;
            // Compared with the first corner, not the previous one, so small steps cannot add up
            // unnoticed. The loop runs on after a mismatch because the remaining corners still
            // need cleaning.
            uniform = uniform && IsNear(uv, *reference);
        }
    }
    if (!reference || !uniform) return;
    for (tag_CONNECT& face : mesh.faces) {
        face.uv = {};
        face.hasUV = false;
    }
}

}  // namespace

Uv CleanTexCoord(const Uv& uv) {
    constexpr float kSmallest = 1e-6f;
    const auto clean = [](float value) { return std::isfinite(value) && std::abs(value) >= kSmallest ? value : 0.0f; };
    return {clean(uv.u), clean(uv.v)};
}

void DropUniformTexCoords(tag_OBJECT_DATA& model) {
    for (tag_LAYER_DATA& layer : model.layers) {
        layer.hasUV = false;
        for (tag_DXF_DATA& record : layer.records()) {
            if (layer.material.texture.empty()) CleanAndDropIfUniform(record);
            layer.hasUV = layer.hasUV || record.HasTexturedFace();
        }
    }
}

void FlipTexCoordV(Geometry& mesh) {
    if (!mesh.HasTexturedFace()) return;
    float maxV = mesh.faces[0].uv[0].v;
    for (const tag_CONNECT& face : mesh.faces) {
        for (const Uv& uv : face.uv) maxV = std::max(maxV, uv.v);
    }
    // One height serves the whole mesh, so its faces stay aligned with each other. With a largest
    // v of 1.5 it is 2, and a v of 0.25 becomes 1.75.
    const double top = TopOfTextureTiles(maxV);
    for (tag_CONNECT& face : mesh.faces) {
        for (Uv& uv : face.uv) uv.v = DoubleToFloat(top - uv.v);
    }
}

double TopOfTextureTiles(double maxV) {
    // A v that overshoots its tile by a rounding error does not open the next.
    constexpr double kNearlyOneTile = 0.9999;
    // 1.00005 gives floor(1.99995) = 1, while 1.2 gives floor(2.1999) = 2.
    return std::floor(maxV + kNearlyOneTile);
}

}  // namespace tsrn
