/*
 * Sets a text by appending a stored mesh for each character and moving it to the pen. Pen and
 * letters stay in the units of the font until the scale is applied to their sum.
 */
#include "processing/letter_cache.h"

#include "core/utf8.h"
#include "processing/geometry_append.h"

namespace tsrn {

const tag_TTF_LETTER& LetterTable::operator[](char32_t code) const {
    // Blanks are stored as well, so the maker is asked at most once for a code. References handed
    // out stay valid while the table grows.
    const auto [letter, isNew] = letters_.try_emplace(code);
    if (isNew && make_ && code != 0 && code <= 0xFFFF) letter->second = make_(static_cast<char16_t>(code));
    return letter->second;
}

void BuildTtfText(const LetterTable& letters, std::string_view text, tag_DXF_DATA& record, double height,
                  TextDirection direction) {
    constexpr double kLineSpacing = 1.1;
    if (!record.vertices.empty()) return;
    if (height == 0) height = 1;

    Vec3 pen;
    double scale = 1;
    double lineStep = 1;
    for (const char32_t code : CharactersOf(text)) {
        const tag_TTF_LETTER& letter = letters[code];
        const int firstVertex = record.vertexCount();
        // The first letter with a shape sets the scale for the whole text: height 5 and a cell of
        // 20 give 0.25, so an advance of 12 becomes 3.
        if (firstVertex == 0 && !letter.geometry.vertices.empty() && letter.cellHeight != 0) {
            scale = height / letter.cellHeight;
            lineStep = letter.cellHeight * (direction == TextDirection::Up ? kLineSpacing : -kLineSpacing);
            // A downward column begins one step below the origin, at -22 for a cell of 20.
            if (direction == TextDirection::Down) pen.y = lineStep;
        }
        AppendGeometry(record, letter.geometry);
        for (int i = firstVertex; i < record.vertexCount(); ++i) {
            record.vertices[i].position = (record.vertices[i].position + pen) * scale;
        }
        pen += direction == TextDirection::Across ? Vec3{letter.advance, 0, 0} : Vec3{0, lineStep, 0};
    }
    if (record.vertices.empty()) return;
    if (!record.text) record.text = std::make_unique<tag_DXF_TEXT>();
    record.text->text = text;
    record.text->height = height;
}

}  // namespace tsrn
