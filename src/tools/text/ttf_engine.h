#pragma once

#include <string>
#include <string_view>

#include "core/engine.h"
#include "processing/letter_cache.h"

namespace tsrn {

class TrueTypeFont;

/// The font of the text in a file that is being read.
struct LetterStyle {
    std::string faceName;  ///< Empty for Times New Roman.
    bool bold = false;
    bool italic = false;
    bool extruded = false;  ///< The letters are solids, a hundredth of their cell deep.
};

/// Makes geometry of TrueType text. It holds no font between calls.
class TRttf final : public Engine {
public:
    static constexpr EngineId kId = EngineId::TrueType;
    using Engine::Engine;

    /// Finds the font that the text options name and does `BuildTextLayers`. Nothing is built when there is none.
    void ReadFontAndBuild(std::u16string_view text);

    /// Adds the text to the empty model, as the text options ask. A damaged glyph raises the error counter.
    void BuildTextLayers(const TrueTypeFont& font, std::u16string_view text);

    /// The filled letters, with a cell height of 1, into which the codes 1 to 255 fit. A damaged one is blank, and so
    /// are all when the font is missing. The model and the text options are left alone.
    LetterTable LoadTtfLetters(const LetterStyle& style);
};

}  // namespace tsrn
