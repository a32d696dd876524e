/*
 * Looks up the commands that change the material state and carries them out. A word is matched
 * against a table, and the function found there reads the rest of the line and writes to the
 * material. Numbers lose their sign, and a line without operands mostly leaves the material alone.
 * Colour and diffuse also record that the script has set them, which the texture command consults
 * before it puts in values of its own.
 */
#include "formats/rwx/read/rwx_material_commands.h"

#include "core/path.h"
#include "core/text.h"
#include "formats/rwx/read/rwx_operands.h"

namespace tsrn::rwx {
namespace {

float Magnitude(double value) {
    return DoubleToFloat(std::abs(value));
}

bool SetThree(WordScanner& operands, float& first, float& second, float& third) {
    // All three are read before any is stored, so a line with only two numbers changes nothing.
    const auto numbers = TakeNumbers<3>(operands);
    if (!numbers) return false;
    first = Magnitude((*numbers)[0]);
    second = Magnitude((*numbers)[1]);
    third = Magnitude((*numbers)[2]);
    return true;
}

void SetColor(tag_RWX_MATERIAL& material, WordScanner& operands) {
    if (SetThree(operands, material.color.r, material.color.g, material.color.b)) material.colorGiven = true;
}

void SetSurface(tag_RWX_MATERIAL& material, WordScanner& operands) {
    if (SetThree(operands, material.ambient, material.diffuse, material.specular)) material.diffuseGiven = true;
}

// Separate from SetValue because it must also raise the flag that keeps a later texture from
// replacing the value.
void SetDiffuse(tag_RWX_MATERIAL& material, WordScanner& operands) {
    if (operands.atEnd()) return;
    material.diffuse = Magnitude(operands.Double());
    material.diffuseGiven = true;
}

// The field is a template argument, so each use is a plain function that fits the command table.
template <float tag_RWX_MATERIAL::* Value>
void SetValue(tag_RWX_MATERIAL& material, WordScanner& operands) {
    if (!operands.atEnd()) material.*Value = Magnitude(operands.Double());
}

void SetLightSampling(tag_RWX_MATERIAL& material, WordScanner& operands) {
    // Any word other than Facet means smooth, even an unknown one.
    if (!operands.atEnd()) material.smooth = !EqualsNoCase(operands.Word(), "Facet");
}

void SetGeometrySampling(tag_RWX_MATERIAL& material, WordScanner& operands) {
    if (operands.atEnd()) return;
    const std::string_view word = operands.Word();
    material.geometrySampling = EqualsNoCase(word, "PointCloud")  ? kPointCloud
                                : EqualsNoCase(word, "Wireframe") ? kWireframe
                                                                  : kSolid;
}

// Serves both the setting and the adding commands, so nothing is reset first: words other than
// Double and Null leave the state as it was, and of those two the last one counts.
void SetMaterialModes(tag_RWX_MATERIAL& material, WordScanner& operands) {
    while (!operands.atEnd()) {
        const std::string_view word = operands.Word();
        if (EqualsNoCase(word, "Double")) material.doubleSided = true;
        if (EqualsNoCase(word, "Null")) material.doubleSided = false;
    }
}

void RemoveMaterialModes(tag_RWX_MATERIAL& material, WordScanner& operands) {
    while (!operands.atEnd()) {
        if (EqualsNoCase(operands.Word(), "Double")) material.doubleSided = false;
    }
}

int TextureModeBit(std::string_view word) {
    for (const TextureModeWord& mode : kTextureModeWords) {
        if (EqualsNoCase(word, mode.word)) return mode.bit;
    }
    // No bit for an unknown word, which makes adding or removing it do nothing.
    return 0;
}

void AddTextureModes(tag_RWX_MATERIAL& material, WordScanner& operands) {
    while (!operands.atEnd() && !operands.rest().starts_with('#'))
        material.textureModes |= TextureModeBit(operands.Word());
}

void SetTextureModes(tag_RWX_MATERIAL& material, WordScanner& operands) {
    // Cleared as soon as anything follows the command, so a line with only unknown words or a
    // comment ends with no modes, while a bare command keeps them.
    if (!operands.atEnd()) material.textureModes = 0;
    AddTextureModes(material, operands);
}

void RemoveTextureMode(tag_RWX_MATERIAL& material, WordScanner& operands) {
    material.textureModes &= ~TextureModeBit(operands.Word());
}

/// In the model the surface tints its texture, so the black that a script starts with would hide it.
void LightUpTexture(tag_RWX_MATERIAL& material) {
    // Goes by the texture as stored, so it has to be set before this is called. Without a texture
    // the level is 0 again, which undoes what an earlier texture brought in.
    const float level = material.texture.empty() ? 0 : 1;
    if (!material.colorGiven) material.color = {level, level, level};
    if (!material.diffuseGiven) material.diffuse = level;
}

void SetTexture(tag_RWX_MATERIAL& material, WordScanner& operands) {
    if (operands.atEnd()) return;
    const std::string_view name = operands.Word();
    AssignIfFits(material.texture, EqualsNoCase(name, "null") ? "" : name, kMaxPathLength);
    LightUpTexture(material);
    // A mask holds only for the texture on its own line, so the one from before must not carry
    // over.
    material.mask.clear();
    while (!operands.atEnd()) {
        // Words are taken in pairs, so an unknown keyword takes its value with it and a later mask
        // is still found.
        const std::string_view keyword = operands.Word();
        const std::string_view value = operands.Word();
        if (EqualsNoCase(keyword, "mask")) AssignIfFits(material.mask, value, kMaxPathLength);
    }
}

// Searched from top to bottom, so the order has no meaning and several words may share a function.
constexpr std::pair<std::string_view, MaterialCommand> kMaterialCommands[] = {
    {"AddMaterialMode", SetMaterialModes},
    {"AddTextureMode", AddTextureModes},
    {"Ambient", SetValue<&tag_RWX_MATERIAL::ambient>},
    {"Color", SetColor},
    {"Diffuse", SetDiffuse},
    {"GeometrySampling", SetGeometrySampling},
    {"LightSampling", SetLightSampling},
    {"MaterialMode", SetMaterialModes},
    {"MaterialModes", SetMaterialModes},
    {"Opacity", SetValue<&tag_RWX_MATERIAL::opacity>},
    {"RemoveMaterialMode", RemoveMaterialModes},
    {"RemoveTextureMode", RemoveTextureMode},
    {"Specular", SetValue<&tag_RWX_MATERIAL::specular>},
    {"Surface", SetSurface},
    {"Texture", SetTexture},
    {"TextureMode", SetTextureModes},
    {"TextureModes", SetTextureModes},
};

}  // namespace

MaterialCommand FindMaterialCommand(std::string_view word) {
    for (const auto& [name, command] : kMaterialCommands) {
        if (EqualsNoCase(word, name)) return command;
    }
    return nullptr;
}

}  // namespace tsrn::rwx
