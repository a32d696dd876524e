// Setting text from ready-made letters, since turning a font's outlines into meshes is costly.
#pragma once

#include <functional>
#include <string_view>
#include <unordered_map>

#include "core/geometry_record.h"

namespace tsrn {

/// One character's mesh and measures, all in the units of the font.
struct tag_TTF_LETTER {
    Geometry geometry;  ///< Empty for a blank.
    double cellHeight = 0;
    double advance = 0;
};

/// A font's letters by character, each made when it is first asked for. A reader keeps one table for each font that its
/// file uses.
class LetterTable {
public:
    using Maker = std::function<tag_TTF_LETTER(char16_t code)>;

    /// Without a maker every letter is blank.
    LetterTable() = default;
    explicit LetterTable(Maker make) : make_(std::move(make)) {}

    /// Blank for one above U+FFFF.
    const tag_TTF_LETTER& operator[](char32_t code) const;

private:
    Maker make_;
    mutable std::unordered_map<char32_t, tag_TTF_LETTER> letters_;
};

enum class TextDirection { Down = -1, Across = 0, Up = 1 };

/// Fills a record that has no vertices yet with the `CharactersOf` a text, along x or in a column along y, scaled so
/// that a letter's cell is `height` high (0 counts as 1). The record's `text` is set unless there are only blanks.
void BuildTtfText(const LetterTable& letters, std::string_view text, tag_DXF_DATA& record, double height,
                  TextDirection direction);

}  // namespace tsrn
