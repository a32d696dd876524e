/*
 * Translates between the bytes of the material chunks and tag_MATERIAL. FindSurfaceReader turns a
 * chunk id into the function that takes the chunk's bytes in file order and sets the material. On
 * the way out, Imagine's properties go into one chunk and Turbo Silver's into three, with levels
 * scaled to bytes. Each reader and its writer have to keep the same order of levels and switches.
 */
#include "formats/imagine/imagine_surface.h"

#include "core/color_maps.h"
#include "io/iff_chunk.h"
#include "processing/material_setters.h"

namespace tsrn::imagine {
namespace {

/// Of air, water, glass and crystal. Any other index is stated in hundredths above 1.
constexpr std::array kStandardRefractions{1.0f, 1.33f, 1.67f, 2.0f};
constexpr double kHundredths = 100;

/// Turbo Silver's one specular byte stands for the 24-bit colour that is this many times as large.
constexpr int kSpecularStep = 0x111;
constexpr int kRedShift = 16;
constexpr int kGreenShift = 8;

// A byte of 50 gives 1.5, and 0 gives 1.
void SetRefractionByte(tag_MATERIAL& material, int hundredths) {
    SetMaterialRefraction(material, static_cast<float>(1 + hundredths / kHundredths));
}

// The setter is a template argument, so that each instance is a plain function that fits
// SurfaceReader.
template <void (*set)(tag_MATERIAL&, const Rgb&)>
void ReadColor(ByteReader& data, tag_MATERIAL& material) {
    // The first byte is padding, which WriteColor fills with 0.
    const auto [pad, r, g, b] = data.Read<std::uint8_t, 4>();
    set(material, ToRgb({r, g, b}));
}

void ReadImagineProperties(ByteReader& data, tag_MATERIAL& material) {
    ImagineSettings& own = material.imagine;
    // The order of the pointers is the order of the bytes in the chunk: four levels, then the
    // refraction, then three switches.
    for (float* level : {&own.tdddLevel0, &own.tdddLevel1, &own.tdddLevel2, &material.shininess}) {
        *level = ByteToUnit(data.U8());
    }
    SetRefractionByte(material, data.U8());
    for (bool* on : {&own.tdddSwitch5, &own.tdddSwitch6, &own.tdddSwitch7}) *on = data.U8() != 0;
}

void ReadTurboSilverProperties(ByteReader& data, tag_MATERIAL& material) {
    // Level 1 is missing here because it comes with "SPEC". Switch 6 is stated the other way
    // round, with 0 for on, and shininess is only on or off.
    const auto [level0, level2, unused, switch6Off, shiny, switch5] = data.Read<std::uint8_t, 6>();
    material.imagine.tdddLevel0 = ByteToUnit(level0);
    material.imagine.tdddLevel2 = ByteToUnit(level2);
    material.imagine.tdddSwitch6 = switch6Off == 0;
    material.shininess = shiny != 0 ? 1 : 0;
    material.imagine.tdddSwitch5 = switch5 != 0;
}

void ReadSpecular(ByteReader& data, tag_MATERIAL& material) {
    // A byte of 128 gives 34944, which is 0x008880: red 0, green 136, blue 128.
    const int packed = data.U8() * kSpecularStep;
    const auto channel = [&](int shift) { return static_cast<std::uint8_t>(packed >> shift); };
    SetMaterialSpecularColor(material, ToRgb({channel(kRedShift), channel(kGreenShift), channel(0)}));
    material.imagine.tdddLevel1 = ByteToUnit(data.U8());
}

void ReadMatter(ByteReader& data, tag_MATERIAL& material) {
    const auto [type, hundredths] = data.Read<std::uint8_t, 2>();
    // Types 0 to 3 name a standard index, and the second byte is then ignored. Type 4 with a
    // second byte of 50 gives 1.5.
    if (type < kStandardRefractions.size()) return SetMaterialRefraction(material, kStandardRefractions[type]);
    SetRefractionByte(material, hundredths);
}

template <class... Bytes>
void WriteByteChunk(OutputFile& out, std::string_view id, Bytes... bytes) {
    // Every argument goes out as one byte, be it a bool or an int. The chunk ends with the scope.
    const IffChunkScope chunk(out, id);
    out.Be<std::uint8_t>(bytes...);
}

}  // namespace

SurfaceReader FindSurfaceReader(std::uint32_t id) {
    switch (id) {
        case FourCc("COLR"): return ReadColor<SetMaterialColor>;
        case FourCc("REFL"): return ReadColor<SetMaterialReflectColor>;
        case FourCc("TRAN"): return ReadColor<SetMaterialTransparencyColor>;
        case FourCc("SPC1"): return ReadColor<SetMaterialSpecularColor>;
        case FourCc("PRP1"): return ReadImagineProperties;
        case FourCc("PRP0"): return ReadTurboSilverProperties;
        case FourCc("SPEC"): return ReadSpecular;
        case FourCc("MTTR"): return ReadMatter;
        default: return nullptr;
    }
}

void WriteColor(OutputFile& out, std::string_view id, const Rgb8& color) {
    WriteByteChunk(out, id, 0, color.r, color.g, color.b);
}

void WriteImagineProperties(OutputFile& out, const tag_MATERIAL& material) {
    // Just under 100, so that an index a hair below its hundredth is not cut to the one before.
    constexpr double kRefractionBase = 99.99;
    const ImagineSettings& own = material.imagine;
    // An index of 1.32995 gives 132.995 - 99.99 = 33.005 and so 33, where taking off a full 100
    // would leave 32.
    WriteByteChunk(out, "PRP1", UnitToByte(own.tdddLevel0), UnitToByte(own.tdddLevel1), UnitToByte(own.tdddLevel2),
                   UnitToByte(material.shininess), FloorToInt(material.refraction * kHundredths - kRefractionBase),
                   own.tdddSwitch5, own.tdddSwitch6, own.tdddSwitch7);
}

void WriteTurboSilverProperties(OutputFile& out, const tag_MATERIAL& material) {
    constexpr double kSameRefraction = 1e-6;
    constexpr std::uint8_t kHighestLevel1 = 31;
    const ImagineSettings& own = material.imagine;

    // Compared with a tolerance, since an index that was worked out may miss the standard one by a
    // hair.
    const auto isOwn = [&](float index) { return std::abs(material.refraction - index) < kSameRefraction; };
    // Without a match the search stops at the end and the type is 4, which tells ReadMatter to use
    // the second byte. An index of 1.5 goes out as 4 and 50.
    const auto type = std::ranges::find_if(kStandardRefractions, isOwn) - kStandardRefractions.begin();
    WriteByteChunk(out, "MTTR", type, FloorToInt((material.refraction - 1) * kHundredths));

    const auto [r, g, b] = ToRgb8(material.specularColor);
    WriteByteChunk(out, "SPEC", (r << kRedShift | g << kGreenShift | b) / kSpecularStep,
                   std::min(UnitToByte(own.tdddLevel1), kHighestLevel1));

    // Shininess is reduced to a switch that is on above half of the highest byte. Switch 6 is
    // inverted, as in ReadTurboSilverProperties.
    WriteByteChunk(out, "PRP0", UnitToByte(own.tdddLevel0), UnitToByte(own.tdddLevel2), 0, !own.tdddSwitch6,
                   UnitToByte(material.shininess) > kMaxColorByte / 2, own.tdddSwitch5);
}

}  // namespace tsrn::imagine
