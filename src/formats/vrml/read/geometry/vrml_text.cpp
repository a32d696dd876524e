/*
 * Builds the lines of a VRML text as mesh records, one record for each line. FontStyleOf turns the
 * node's fields into a style. BuildText gets the letter table for that style from Letters, which
 * loads one table for each combination of family, bold and italic, and compares the faces needed
 * with the remaining budget before it adds a record. Each line is set from the origin, measured,
 * shifted into place and only then textured, so its texture coordinates depend on the shift.
 */
#include "core/geometry_measures.h"
#include "core/matrix.h"
#include "core/state.h"
#include "core/text.h"
#include "core/utf8.h"
#include "formats/vrml/read/geometry/vrml_solid.h"
#include "processing/primitives/record_placement.h"
#include "tools/text/ttf_engine.h"

namespace tsrn::vrml {
namespace {

using Family = tag_VRML_FONT_STYLE::Family;
using Justify = tag_VRML_FONT_STYLE::Justify;

const std::string& FaceNameOf(Family family, const VrmlOptions& options) {
    return family == Family::Serif  ? options.serifFont
           : family == Family::Sans ? options.sansFont
                                    : options.typewriterFont;
}

/// Where a line goes that was set from the origin.
Vec3 LineShift(const tag_VRML_FONT_STYLE& style, const Geometry& line, int number) {
    const Vec3 size = BoxAround(line).Size();
    const double offset = number * style.size * style.spacing;
    const double back = style.justify == Justify::Begin ? 0 : style.justify == Justify::Middle ? 0.5 : 1;
    if (style.horizontal)
        return {-size.x * (style.leftToRight ? back : 1 - back), style.topToBottom ? -offset : offset, 0};
    // For vertical text the axes change roles: the offset separates columns along x, and the
    // justification moves a column by its height, for Middle up by half of it when it is read from
    // the top.
    return {style.leftToRight ? offset : -offset, size.y * (style.topToBottom ? back : -back), 0};
}

/// A texture starts at the origin and is as high as a line.
void MapLetters(Geometry& letters, double size) {
    for (tag_CONNECT& face : letters.faces) {
        face.hasUV = true;
        for (int k = 0; k < 3; ++k) {
            // The size must not be 0, which BuildText checks. At size 2 a vertex at (3, 2) gets
            // the texture coordinates (1.5, 1).
            const Vec3 place = letters.vertices[face.c[k]].position / size;
            face.uv[k] = {DoubleToFloat(place.x), DoubleToFloat(place.y)};
        }
    }
}

std::string Backwards(std::string_view line) {
    // Whole characters are reversed, not bytes, because a multi-byte UTF-8 sequence turned round
    // would no longer be valid.
    std::u32string characters = CharactersOf(line);
    std::ranges::reverse(characters);
    std::string backwards;
    for (const char32_t code : characters) AppendUtf8(backwards, code);
    return backwards;
}

std::uint64_t FaceCountOf(const LetterTable& letters, std::span<const std::string> lines) {
    std::uint64_t count = 0;
    for (const std::string& line : lines) {
        for (const char32_t code : CharactersOf(line)) count += letters[code].geometry.faceCount();
    }
    return count;
}

}  // namespace

tag_VRML_FONT_STYLE FontStyleOf(const NodeFields& fields) {
    const auto is = [&](std::string_view field, std::string_view word) {
        return EqualsNoCase(fields.Word(field), word);
    };
    tag_VRML_FONT_STYLE style;
    // A word that matches none of these leaves the default of the style.
    if (is("family", "SANS")) style.family = Family::Sans;
    if (is("family", "TYPEWRITER")) style.family = Family::Typewriter;
    if (is("justify", "MIDDLE")) style.justify = Justify::Middle;
    if (is("justify", "END")) style.justify = Justify::End;
    style.bold = is("style", "BOLD") || is("style", "BOLDITALIC");
    style.italic = is("style", "ITALIC") || is("style", "BOLDITALIC");
    style.horizontal = fields.Bool("horizontal");
    style.leftToRight = fields.Bool("leftToRight");
    style.topToBottom = fields.Bool("topToBottom");
    style.size = std::max(fields.Real("size", 1), 0.0);
    style.spacing = std::max(fields.Real("spacing", 1), 0.0);
    return style;
}

const LetterTable& SolidBuilder::Letters(const tag_VRML_FONT_STYLE& style) {
    const auto [font, isNew] = fonts_.try_emplace({style.family, style.bold, style.italic});
    if (isNew) {
        const VrmlOptions& options = reading_.state.options.vrml;
        font->second = reading_.state.engine<TRttf>().LoadTtfLetters(
            {.faceName = FaceNameOf(style.family, options),
             .bold = style.bold,
             .italic = style.italic,
             .extruded = options.textMode == VrmlOptions::TextMode::Extruded});
    }
    return font->second;
}

void SolidBuilder::BuildText(const GeometryNode& node, Solid& solid) {
    const auto lines = node.fields.Words("string");
    // Leaving before Letters is called keeps a skipped or empty text from loading a font.
    if (reading_.state.options.vrml.textMode == VrmlOptions::TextMode::Skip || lines.empty()) return;
    const tag_VRML_FONT_STYLE& style = node.lists.fontStyle;
    const LetterTable& letters = Letters(style);
    if (FaceCountOf(letters, lines) > reading_.budget.left()) return reading_.FailForMemory();

    const TextDirection column = style.topToBottom ? TextDirection::Down : TextDirection::Up;
    for (int number = 0; const std::string& text : lines) {
        const std::string line = style.horizontal && !style.leftToRight ? Backwards(text) : text;
        tag_DXF_DATA& record = solid.AddRecord(RecordKind::Mesh);
        BuildTtfText(letters, line, record, style.size, style.horizontal ? TextDirection::Across : column);
        // The number also advances for an empty line, which therefore still leaves its gap between
        // the others.
        TransformRecord(record, Mat4Translate(LineShift(style, record, number++)));
        if (record.text) record.text->fromVrml = true;
        if (node.IsTextured() && style.size > 0) {
            MapLetters(record, style.size);
            ApplyTextureTransform(node.appearance.textureTransform, record);
        }
        ReverseWinding(record);
        for (tag_CONNECT& face : record.faces) face.part = 0;
    }
}

}  // namespace tsrn::vrml
