/*
 * Writes the image clips and then the surfaces that refer to them by number. A first pass over the
 * layers gives each usable texture a clip index, and a second pass writes one surface per layer
 * with its material values, its colour map and, if it has a UV map, an image block. The sub-chunks
 * are built from nested scopes, so the braces in the code decide which chunk contains which. Names
 * of maps and surfaces have to match those written elsewhere in the file.
 */
#include "formats/lightwave/lwo/surface_writer.h"

#include "core/state.h"
#include "formats/lightwave/image_paths.h"
#include "formats/lightwave/lwo/vertex_map_writer.h"
#include "formats/lightwave/surface.h"
#include "processing/vertex_normals.h"

namespace tsrn::lightwave {
namespace {

// Envelope indices start at 1, so 0 says that the value is constant.
constexpr int kNoEnvelope = 0;

/// A sub-chunk of values that could be animated: a word for some, then floats, then the envelope.
void WriteSteady(OutputFile& out, std::string_view id, std::initializer_list<float> values,
                 std::optional<std::uint16_t> mode = {}) {
    const SubChunkScope chunk(out, id);
    if (mode) out.Be<std::uint16_t>(*mode);
    for (const float value : values) out.Be<float>(value);
    WriteVx(out, kNoEnvelope);
}

void WriteImageHeader(OutputFile& out) {
    // Ordinals sort the blocks of a surface. WriteSurface writes at most one block, so a single
    // fixed ordinal will do.
    constexpr std::string_view kFirstOrdinal = "\x80";
    constexpr std::uint16_t kNormalBlending = 0;
    const SubChunkScope chunk(out, "IMAP");
    WritePaddedString(out, kFirstOrdinal);
    WriteSubChunk<std::uint32_t>(out, "CHAN", FourCc("COLR"));
    WriteSteady(out, "OPAC", {1}, kNormalBlending);
    WriteSubChunk<std::uint16_t>(out, "ENAB", true);
    WriteSubChunk<std::uint16_t>(out, "NEGA", false);
}

// These are neutral values: centre 0, size 1, no rotation and no falloff.
void WriteTexturePlacement(OutputFile& out) {
    constexpr std::uint16_t kCubicFalloff = 0;
    constexpr int kObjectCoordinates = 0;
    const SubChunkScope chunk(out, "TMAP");
    WriteSteady(out, "CNTR", {0, 0, 0});
    WriteSteady(out, "SIZE", {1, 1, 1});
    WriteSteady(out, "ROTA", {0, 0, 0});
    WriteSteady(out, "FALL", {0, 0, 0}, kCubicFalloff);
    WriteStringSubChunk(out, "OREF", "(none)");
    WriteSubChunk<std::uint16_t>(out, "CSYS", kObjectCoordinates);
}

/// Written also without an image, since it is what ties a surface to its UV map.
void WriteImageBlock(OutputFile& out, int clipIndex, std::string_view uvMap) {
    constexpr int kUvProjection = 5;
    constexpr int kAxisZ = 2;
    constexpr int kRepeat = 1;
    const SubChunkScope block(out, "BLOK");
    WriteImageHeader(out);
    WriteTexturePlacement(out);
    WriteSubChunk<std::uint16_t>(out, "PROJ", kUvProjection);
    WriteSubChunk<std::uint16_t>(out, "AXIS", kAxisZ);
    {
        // The inner braces end the IMAG sub-chunk before WRAP begins; without them the rest would
        // be nested in it.
        const SubChunkScope image(out, "IMAG");
        // The index is 0 if the layer has no clip, which means no image.
        WriteVx(out, clipIndex);
    }
    WriteSubChunk<std::uint16_t>(out, "WRAP", kRepeat, kRepeat);
    WriteSteady(out, "WRPW", {1});
    WriteSteady(out, "WRPH", {1});
    WriteStringSubChunk(out, "VMAP", uvMap);
    {
        const SubChunkScope antialiasing(out, "AAST");
        out.Be<std::uint16_t>(true);
        out.Be<float>(1);
    }
    WriteSubChunk<std::uint16_t>(out, "PIXB", true);
}

void WriteSurfaceValues(OutputFile& out, const tag_LAYER_DATA& layer, bool allDoubleSided) {
    const tag_MATERIAL& material = layer.material;
    const Rgb& glow = material.secondColor;
    // Zero and negative values are left out.
    const auto ifAny = [&](std::string_view id, float value) {
        if (value > 0) WriteSteady(out, id, {value});
    };
    WriteSteady(out, "COLR", {material.baseColor.r, material.baseColor.g, material.baseColor.b});
    WriteSteady(out, "DIFF", {material.diffuseFraction});
    // The format has one number for luminosity, so the strongest channel stands for all: a glow of
    // (0.2, 0.5, 0.1) is written as 0.5 and its hue is lost.
    ifAny("LUMI", std::max({glow.r, glow.g, glow.b}));
    ifAny("REFL", material.reflectFraction);
    ifAny("SPEC", material.specularFraction);
    // Glossiness has no effect without a highlight, so it depends on the specular fraction and not
    // on its own value.
    if (material.specularFraction > 0) WriteSteady(out, "GLOS", {material.shininess});
    ifAny("TRAN", material.transparency);
    // SMAN is a bare float without an envelope index, so WriteSteady would add two bytes too many.
    if (material.smoothing) WriteSubChunk<float>(out, "SMAN", CreaseAngle(layer, kUsualSmoothingAngle));
    if (material.doubleSided || allDoubleSided) WriteSubChunk<std::uint16_t>(out, "SIDE", kBothSides);
    if (material.refraction != 1) WriteSteady(out, "RIND", {material.refraction});
}

void WriteSurface(OutputFile& out, const Options& options, const tag_LW_WRITE_LAYER& entry, int clipIndex) {
    const IffChunkScope chunk(out, "SURF");
    WritePaddedString(out, entry.layer.exportName);
    WritePaddedString(out, "");  // It is derived from no other surface.
    WriteSurfaceValues(out, entry.layer, options.doubleSidedFaces);
    // The order is intensity, envelope, map type and map name, just as ReadVertexColorUse takes
    // them.
    if (!entry.colorMap.empty()) {
        const SubChunkScope colors(out, "VCOL");
        out.Be<float>(1);
        WriteVx(out, kNoEnvelope);
        // The type comes from the same function that chooses the format of colour maps, so the
        // reference and the map agree.
        out.Put(ColorMapFormat(options).type);
        WritePaddedString(out, entry.colorMap);
    }
    if (!entry.uvMap.empty()) WriteImageBlock(out, clipIndex, entry.uvMap);
}

}  // namespace

void WriteClipsAndSurfaces(const TTsrnBase& state, OutputFile& out, const WritePlan& plan) {
    // Entries start at 0, which stays the mark for a layer without a clip. The layers' numbers are
    // used as indices, so they must be below the number of layers.
    std::vector<int> clipIndices(plan.layers.size());
    int clips = 0;
    for (const tag_LW_WRITE_LAYER& entry : plan.layers) {
        const ImageFile& texture = entry.layer.material.texture;
        if (entry.uvMap.empty() || texture.empty() || texture.ext.empty()) continue;
        // Clip numbers start at 1 and skip layers without a texture: if the first and third of
        // three layers have one, the indices are 1, 0, 2. Two layers that share an image get a
        // clip each.
        clipIndices[entry.number] = ++clips;
        const IffChunkScope chunk(out, "CLIP");
        out.Be<std::uint32_t>(clips);
        WriteStringSubChunk(out, "STIL", MakeClipPath(state, plan.path, texture));
    }
    // A second loop is needed so that all clips come before the first surface.
    for (const tag_LW_WRITE_LAYER& entry : plan.layers)
        WriteSurface(out, state.options, entry, clipIndices[entry.number]);
}

}  // namespace tsrn::lightwave
