/*
 * Reads a surface by walking its sub-chunks in file order and filling in a name, a material, and
 * the names of the UV and colour maps it uses. Scalar values go straight into the material, while
 * an image block is collected in full before it is accepted. The vertex maps themselves are only
 * named here and have to be looked up by that name.
 */
#include "formats/lightwave/lwo/surface_reader.h"

#include "formats/lightwave/lwo/vertex_maps.h"
#include "processing/material_setters.h"

namespace tsrn::lightwave {
namespace {

/// False for an image that is switched off, too.
bool IsColorImageHeader(ByteReader in) {
    ReadString(in);  // The block's place among the others.
    bool givesColor = false;
    while (auto chunk = ReadIffChunk(in, IffSize::Short)) {
        if (chunk->id == FourCc("CHAN")) givesColor |= chunk->data.Id() == FourCc("COLR");
        // A disabled image is rejected at once, whatever channel was read before.
        if (chunk->id == FourCc("ENAB") && chunk->data.U16() == 0) return false;
    }
    return givesColor;
}

/// Only an image that gives the colour through a UV map is a texture.
void ReadImageBlock(ByteReader in, tag_LW_SURFACE& surface) {
    bool givesColor = false;
    std::optional<std::uint32_t> clipIndex;
    std::optional<std::string_view> uvMap;
    while (auto chunk = ReadIffChunk(in, IffSize::Short)) {
        if (chunk->id == FourCc("IMAP")) givesColor |= IsColorImageHeader(chunk->data);
        if (chunk->id == FourCc("IMAG")) clipIndex = ReadVx(chunk->data);
        if (chunk->id == FourCc("VMAP") && !chunk->data.atEnd()) uvMap = ReadString(chunk->data);
    }
    // The surface is changed only after the whole block has been judged. A rejected block leaves
    // uvMap unset, so ReadSurface goes on to try the next one.
    if (!givesColor || !uvMap) return;
    surface.clipIndex = clipIndex;
    surface.uvMap = uvMap;
}

void ReadVertexColorUse(ByteReader in, tag_LW_SURFACE& surface) {
    in.Skip(sizeof(float));  // The intensity, and then its envelope.
    ReadVx(in);
    const std::uint32_t type = in.Id();
    // Without a map name after the type, the surface keeps no colour map.
    if (in.atEnd()) return;
    if (type == FourCc(kRgbFormat.type)) surface.rgbMap = ReadString(in);
    if (type == FourCc(kRgbaFormat.type)) surface.rgbaMap = ReadString(in);
}

void ReadSurfaceValue(IffChunk chunk, tag_MATERIAL& material) {
    ByteReader& in = chunk.data;
    switch (chunk.id) {
        // Values in a braced list are evaluated from left to right, so the three reads give red,
        // green and blue in file order. As plain function arguments they would have no fixed
        // order.
        case FourCc("COLR"): material.baseColor = ClampColor({in.F32(), in.F32(), in.F32()}); break;
        case FourCc("DIFF"): material.diffuseFraction = in.F32(); break;
        // One number becomes an equal share of each channel: 0.5 gives (0.5, 0.5, 0.5).
        case FourCc("LUMI"): SetMaterialSecondColor(material, Rgb{1, 1, 1} * in.F32()); break;
        case FourCc("SPEC"): material.specularFraction = in.F32(); break;
        case FourCc("REFL"): material.reflectFraction = in.F32(); break;
        case FourCc("TRAN"): SetMaterialTransparency(material, in.F32()); break;
        case FourCc("GLOS"): material.shininess = ClampUnit(in.F32()); break;
        case FourCc("SMAN"): SetMaterialSmoothingAngle(material, std::max(in.F32(), 0.0f)); break;
        case FourCc("SIDE"): material.doubleSided = in.U16() == kBothSides; break;
        case FourCc("RIND"): material.refraction = in.F32(); break;
    }
}

}  // namespace

tag_LW_SURFACE ReadSurface(ByteReader in) {
    tag_LW_SURFACE surface{.name = ReadString(in), .material = {.shininess = kDefaultGlossiness}};
    ReadString(in);  // The surface that it is derived from.
    while (const auto chunk = ReadIffChunk(in, IffSize::Short)) {
        // The first block that is accepted wins, since it sets uvMap.
        if (chunk->id == FourCc("BLOK") && !surface.uvMap) ReadImageBlock(chunk->data, surface);
        if (chunk->id == FourCc("VCOL")) ReadVertexColorUse(chunk->data, surface);
        // Each sub-chunk comes through here; those without a case, such as BLOK, change nothing.
        ReadSurfaceValue(*chunk, surface.material);
    }
    // This waits for the end of the loop, because the values of the material can come in any
    // order.
    MultiplyBaseColor(surface.material);
    return surface;
}

}  // namespace tsrn::lightwave
