// Setting a line of text, as flat shapes.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/box.h"
#include "tools/text/glyph_outlines.h"

namespace tsrn {

/// What goes on one layer.
struct TextLayer {
    std::string name;
    int pen = 0;
    TextShapes shapes;
};

/// The text from x = 0 along the baseline y = 0, scaled and, where the options ask for it, cut out of a plate. A
/// damaged glyph raises the error counter.
std::vector<TextLayer> LayOutText(TTsrnBase& state, const TrueTypeFont& font, std::u16string_view text,
                                  const TextOptions& options);

/// The box around the vertices of all shapes.
Box BoxAround(std::span<const TextLayer> layers);

/// 1 in place of a height that is too small to divide by.
double UsableHeight(double height);

}  // namespace tsrn
