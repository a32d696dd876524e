// From a glyph's curves to flat geometry.
#pragma once

#include <optional>
#include <vector>

#include "core/geometry.h"
#include "core/options.h"

namespace tsrn {

class TrueTypeFont;
class TTsrnBase;

/// Closed outlines at z = 0, each of them filled or not.
using TextShapes = std::vector<Geometry>;

/// The shapes of a character whose pen stands at the origin, in font units; none for a space or a missing character.
/// Nothing for a glyph that is damaged or has more points than any real one.
std::optional<TextShapes> ShapeCharacter(TTsrnBase& state, const TrueTypeFont& font, char16_t code,
                                         const TextOptions& options);

/// How far a character moves the pen; 0 for a missing one.
int AdvanceOf(const TrueTypeFont& font, char16_t code);

/// Joins the holes among the outlines of letters to the outer ones and fills the result, as far as the options ask.
/// With a plate, the letters are cut out of it.
void FillGlyphOutlines(TTsrnBase& state, TextShapes& shapes, const TextOptions& options,
                       const Geometry* plate = nullptr);

/// Moves every vertex by `shiftX` and then scales it about the origin.
void ShiftAndScale(TextShapes& shapes, double shiftX, double scale = 1);

}  // namespace tsrn
