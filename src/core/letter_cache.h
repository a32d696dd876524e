// Setting text from ready-made letters, since turning a font's outlines into meshes is costly.
#pragma once

#include <array>
#include <string_view>

#include "core/geometry_record.h"

namespace tsrn {

/// One character's mesh and measures, all in the units of the font.
struct tag_TTF_LETTER {
    Geometry geometry;  ///< Empty for a blank.
    double cellHeight = 0;
    double advance = 0;
};

/// A font's letters by character code. A reader keeps one for each font that its file uses.
using LetterTable = std::array<tag_TTF_LETTER, 256>;

enum class TextDirection { Down = -1, Across = 0, Up = 1 };

/// Fills a record that has no vertices yet with `text`, along x or in a column along y, scaled so that a letter's cell
/// is `height` high (0 counts as 1). The record's `text` is set unless there are only blanks.
void BuildTtfText(const LetterTable& letters, std::string_view text, tag_DXF_DATA& record, double height,
                  TextDirection direction);

}  // namespace tsrn
