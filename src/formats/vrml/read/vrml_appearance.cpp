/*
 * Turns the fields of material and texture nodes into the program's own materials, texture
 * coordinates and embedded images. Material fields go through a Surface, which also supplies the
 * defaults, before MaterialOf hands them to the material setters. A texture transform is read
 * first and applied later, to a finished mesh. An inline image is charged to the read's budget,
 * unpacked into a bitmap and stored in the model under a free name, which then serves as the
 * texture name.
 */
#include "formats/vrml/read/vrml_appearance.h"

#include "core/angles.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "core/state.h"
#include "processing/material_setters.h"

namespace tsrn::vrml {
namespace {

// Each value is the number of components in a pixel. StorePixel relies on both grey kinds being
// less than kRgb.
enum Components { kGrey = 1, kGreyAlpha = 2, kRgb = 3, kRgba = 4 };

/// A pixel's first component is its most significant byte. Grey with alpha loses the alpha.
void StorePixel(std::uint32_t pixel, int components, std::uint8_t* bgra) {
    constexpr int kByteBits = 8;
    const bool hasAlpha = components == kGreyAlpha || components == kRgba;
    // The alpha is the lowest byte, so the shift leaves just the color. From the RGBA pixel
    // 0x11223344 comes 0x112233, stored as blue 0x33, green 0x22 and red 0x11, with alpha 0x44.
    const std::uint32_t color = hasAlpha ? pixel >> kByteBits : pixel;
    for (int i = 0; i < 3; ++i) bgra[i] = static_cast<std::uint8_t>(components < kRgb ? color : color >> i * kByteBits);
    if (components == kRgba) bgra[3] = static_cast<std::uint8_t>(pixel);
}

/// The pixels come row by row from the bottom.
void FillBitmap(TMy_Bitmap& bitmap, int components, std::span<const int> pixels) {
    if (components < kGrey || components > kRgba) return;
    for (int i = 0; i < std::ssize(pixels); ++i) {
        std::uint8_t* row = bitmap.ScanLine(bitmap.Height() - 1 - i / bitmap.Width());
        StorePixel(pixels[i], components, row + i % bitmap.Width() * bitmap.BytesPerPixel());
    }
}

}  // namespace

Surface SurfaceOf(const NodeFields& material) {
    const Surface absent;
    return {.ambientIntensity = DoubleToFloat(material.Real("ambientIntensity", absent.ambientIntensity)),
            .diffuseColor = material.Color("diffuseColor", absent.diffuseColor),
            .emissiveColor = material.Color("emissiveColor", absent.emissiveColor),
            .specularColor = material.Color("specularColor", absent.specularColor),
            .shininess = ClampUnit(DoubleToFloat(material.Real("shininess", absent.shininess))),
            .transparency = DoubleToFloat(material.Real("transparency", absent.transparency))};
}

tag_MATERIAL MaterialOf(const tag_VRML_APPEARANCE& appearance) {
    const Surface& surface = appearance.surface;
    tag_MATERIAL material;
    SetMaterialColor(material, surface.diffuseColor);
    // The emissive color is kept as the second color of the material.
    SetMaterialSecondColor(material, surface.emissiveColor);
    SetMaterialSpecularColor(material, surface.specularColor);
    SetMaterialAmbientFraction(material, surface.ambientIntensity);
    material.shininess = surface.shininess;
    SetMaterialTransparency(material, surface.transparency);
    SetMaterialTextureFile(material, appearance.textureName);
    return material;
}

void ReadTextureTransform(const NodeFields& fields, UvTransform& transform) {
    transform.center = fields.Pair("center", transform.center);
    transform.rotation = DoubleToFloat(fields.Real("rotation", transform.rotation));
    transform.translation = fields.Pair("translation", transform.translation);
    // VRML 1.0 calls this field scaleFactor and VRML 2.0 scale; scale wins if both are given.
    const Uv scale = fields.Pair("scale", fields.Pair("scaleFactor", transform.scale));
    // A factor of 0 would collapse the texture along its axis, so it becomes 1: (0, 2) is stored
    // as (1, 2).
    transform.scale = {scale.u == 0 ? 1 : scale.u, scale.v == 0 ? 1 : scale.v};
}

void ApplyTextureTransform(const UvTransform& transform, Geometry& mesh) {
    const Vec3 center{transform.center.u, transform.center.v, 0};
    const Matrix4 matrix = Mat4Translate(-center) * Mat4Scale({transform.scale.u, transform.scale.v, 1}) *
                           Mat4RotateZ(ToDegrees(transform.rotation)) * Mat4Translate(center) *
                           Mat4Translate({transform.translation.u, transform.translation.v, 0});
    // Without a transform the coordinates stay exactly as they are.
    if (matrix == Matrix4{}) return;
    for (tag_CONNECT& face : mesh.faces) {
        for (Uv& uv : face.uv) {
            const Vec3 moved = matrix * Vec3{uv.u, uv.v, 0};
            uv = {DoubleToFloat(SanitizeDouble(moved.x)), DoubleToFloat(SanitizeDouble(moved.y))};
        }
    }
}

std::string ReadInlineImage(Reading& reading, std::span<const int> image, int& count) {
    constexpr std::uint64_t kPixelsPerBudgetUnit = 32;
    const auto [width, height, components] = std::array{image[0], image[1], image[2]};
    const std::uint64_t area = static_cast<std::uint64_t>(width) * height;
    // An empty image costs nothing. One of 64 by 64 pixels costs 4096 / 32 = 128 units on top of
    // the fixed layer cost.
    if (area == 0 || !reading.Spend(ExpansionBudget::kLayerCost + area / kPixelsPerBudgetUnit)) return {};
    TMy_Bitmap bitmap = NewEmbeddedImageBitmap(width, height, components == kRgba);
    // A bitmap that could not be made in the requested size shows it by its width.
    if (bitmap.Width() != width) return {};
    FillBitmap(bitmap, components, image.subspan(3));

    // An earlier file of the same model may have taken the first numbers.
    EmbeddedImageList& images = reading.state.model().embeddedImages;
    std::string name;
    do {
        // The count is raised before each try and belongs to the caller, so the next image goes on
        // searching behind the last number used.
        name = fmt::format("uv_image_{}", ++count);
    } while (images.FindEmbeddedImage(name, ".png"));
    images.NewEmbeddedImage(name + ".png").bitmap = std::move(bitmap);
    return fmt::format("{}{}.png", kEmbeddedImageFolder, name);
}

}  // namespace tsrn::vrml
