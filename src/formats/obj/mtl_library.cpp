/*
 * Turns the text of an MTL file into material records and those into a layer's material, and
 * writes a layer's material back as text. ParseMtl cuts the text into statements and hands each to
 * ReadStatement, which fills the newest record; what a file leaves out keeps the record's
 * defaults. ApplyMtlMaterial and WriteMtlMaterial convert in opposite directions, so their scales
 * for shininess and opacity must stay in step.
 */
#include "formats/obj/mtl_library.h"

#include <algorithm>

#include "core/layer.h"
#include "core/name_index.h"
#include "core/numbers.h"
#include "core/path.h"
#include "core/text.h"
#include "io/line_reader.h"
#include "io/output_file.h"
#include "io/word_scanner.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

/// Shininess 0..1 stands for the specular exponents 1..128.
constexpr double kLowestExponent = 1;
// Shininess 0.5 is written as 0.5 * 127 + 1 = 64.5 and read back as (64.5 - 1) / 127 = 0.5.
constexpr double kExponentRange = 127;

/// One number is a grey.
void ReadColor(std::string_view numbers, Rgb& color) {
    WordScanner words(numbers.substr(0, numbers.find('#')));
    if (words.atEnd()) return;
    color.r = words.Float();
    // "0.5" alone gives 0.5 0.5 0.5, while a second number without a third leaves blue as it was.
    if (words.atEnd()) {
        color.g = color.b = color.r;
        return;
    }
    color.g = words.Float();
    if (!words.atEnd()) color.b = words.Float();
}

/// What follows the options of a map, such as "-s 2 2 1 -clamp on".
std::string_view WithoutMapOptions(std::string_view text) {
    static constexpr std::string_view kNumberOptions[] = {"-o", "-s", "-t", "-mm"};
    static constexpr std::string_view kWordOptions[] = {"-blendu", "-blendv", "-bm",      "-boost", "-cc",
                                                        "-clamp",  "-texres", "-imfchan", "-type"};
    // The whole word must be a number, so a file name such as "2wood.png" does not pass for one
    // more value of the option.
    const auto isNumber = [](std::string_view word) { return TakeDouble(word) && word.empty(); };
    // The text moves on only after a complete option. The break skips that step, so the first word
    // that is no option stays in the result, with any blanks of the path after it.
    for (WordScanner words(text); !words.atEnd(); text = words.rest()) {
        const std::string_view option = words.Word();
        if (std::ranges::count(kNumberOptions, option) != 0) {
            while (isNumber(words.PeekWord())) words.Word();
        } else if (std::ranges::count(kWordOptions, option) != 0) {
            words.Word();
        } else {
            break;
        }
    }
    return text;
}

/// A remark or a comma ends the path where it is whole before them.
std::string_view TexturePath(std::string_view text) {
    text = WithoutMapOptions(text);
    // "wood.png # old" is cut to "wood.png", but "a # b.png" stays whole because "a" has no
    // extension. The comma works alike: "oak,dark.png" is kept.
    if (const std::string_view path = WithoutRemark(text); !PathExtension(path).empty()) text = path;
    if (const std::string_view path = text.substr(0, text.find(',')); !PathExtension(path).empty()) text = path;
    text = Trim(text);
    if (text.starts_with('"')) text.remove_prefix(1);
    if (text.ends_with('"')) text.remove_suffix(1);
    return text.substr(0, kMaxPathLength);
}

void ReadStatement(std::string_view keyword, std::string_view rest, tag_WFT_MTL_MATERIAL& material) {
    if (EqualsNoCase(keyword, "Kd")) {
        // The optional is filled before the numbers are read, so ApplyMtlMaterial can tell a given
        // black from a missing Kd.
        ReadColor(rest, material.diffuse ? *material.diffuse : material.diffuse.emplace());
    } else if (EqualsNoCase(keyword, "Ka")) {
        ReadColor(rest, material.ambient);
    } else if (EqualsNoCase(keyword, "Ks")) {
        ReadColor(rest, material.specular);
    } else if (EqualsNoCase(keyword, "Ns")) {
        material.exponent = TextToFloat(rest);
    } else if (EqualsNoCase(keyword, "d")) {
        // Without a readable number the opacity stays as it was; "d 1.7" becomes 1.
        material.opacity = ClampUnit(DoubleToFloat(TakeDouble(rest).value_or(material.opacity)));
    } else if (EqualsNoCase(keyword, "map_Kd") || EqualsNoCase(keyword, "mapKd")) {
        material.texturePath = TexturePath(rest);
    }
}

}  // namespace

std::string MaterialName(std::string_view text) {
    text = text.substr(0, kMaxLayerNameLength);
    // A '_' goes whatever follows it, but only one, and a name that is just "_" keeps it.
    if (text.size() > 1 && text.front() == '_') text.remove_prefix(1);
    return CutAndCleanName(text);
}

std::string LooseMaterialName(std::string_view text) {
    // The blanks go first, so that they use up none of the length limit and a '_' behind them is
    // at the front.
    return MaterialName(TrimLeft(text));
}

std::string_view WithoutRemark(std::string_view text) {
    for (WordScanner words(text); !words.atEnd();) {
        const std::string_view word = words.Word();
        // The word points into the text itself, so the result runs from the start of the text up
        // to the mark. A mark at the very start gives an empty text.
        if (word == "#") return TrimRight({text.data(), word.data()});
    }
    return text;
}

// ObjParser keeps pointers to these records while further libraries are appended. A deque leaves
// its elements in place when it grows at the end; a vector would not.
void ParseMtl(std::string_view text, std::deque<tag_WFT_MTL_MATERIAL>& materials) {
    bool inMaterial = false;
    LineReader lines(WithoutByteOrderMark(text));
    while (auto rest = lines.ReadFilledLine()) {
        const std::string_view keyword = NextToken(*rest);
        if (EqualsNoCase(keyword, "newmtl")) {
            // A "newmtl" without a name closes the material before it, and the statements up to
            // the next named one are skipped.
            inMaterial = !rest->empty();
            if (inMaterial) materials.emplace_back().name = *rest;
        } else if (inMaterial) {
            ReadStatement(keyword, *rest, materials.back());
        }
    }
}

void ApplyMtlMaterial(const tag_WFT_MTL_MATERIAL& source, tag_MATERIAL& material) {
    // A texture is multiplied by the colour, so black would hide it.
    SetMaterialColor(material, source.diffuse.value_or(source.texturePath.empty() ? Rgb{} : Rgb{1, 1, 1}));
    SetMaterialAmbientColor(material, source.ambient);
    SetMaterialSpecularColor(material, source.specular);
    // The default exponent 0 would give -1/127, hence the lower limit.
    material.shininess = std::max(DoubleToFloat((source.exponent - kLowestExponent) / kExponentRange), 0.0f);
    SetMaterialTransparency(material, 1 - source.opacity);
    SetMaterialTextureFile(material, source.texturePath);
}

// The name and path go out exactly as passed, so the caller must bring them into the form that the
// file needs.
void WriteMtlMaterial(OutputFile& out, const NumberFormat& number, std::string_view name, const tag_MATERIAL& material,
                      std::string_view texturePath) {
    const auto writeColor = [&](std::string_view keyword, const Rgb& color) {
        out.LineAt(1, "{} {} {} {}", keyword, number(color.r), number(color.g), number(color.b));
    };
    out.Line("newmtl {}", name);
    out.LineAt(1, "Ns {}", number(material.shininess * kExponentRange + kLowestExponent));
    out.LineAt(1, "d {}", number(1.0 - material.transparency));
    out.LineAt(1, "illum 2");
    writeColor("Kd", material.diffuseColor);
    writeColor("Ka", material.ambientColor);
    writeColor("Ks", material.specularColor);
    if (!texturePath.empty()) out.LineAt(1, "map_Kd {}", texturePath);
}

}  // namespace tsrn
