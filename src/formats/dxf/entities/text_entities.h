// Texts as the letters of a TrueType font.
#pragma once

#include <memory>

#include "core/expansion_budget.h"
#include "formats/dxf/entity.h"
#include "processing/letter_cache.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::dxf {

/// Lives for one read, and loads the font at the first text. Every text starts at its insertion point, whatever its
/// justification.
class TextConverter {
public:
    TextConverter(TTsrnBase& state, ExpansionBudget& budget) : state_(state), budget_(budget) {}

    /// Whether the host wants texts and dimensions.
    bool enabled() const;

    /// A TEXT, ATTDEF or ATTRIB.
    void ConvertText(const Entity& text, tag_DXF_DATA& record);
    /// Formatting codes are drawn as the characters that they consist of.
    void ConvertMText(const Entity& text, tag_DXF_DATA& record);

private:
    bool BuildTextGeometry(std::string_view written, double height, tag_DXF_DATA& record);
    const LetterTable& letters();
    double CellPerCapital();

    TTsrnBase& state_;
    ExpansionBudget& budget_;
    std::unique_ptr<LetterTable> letters_;
};

}  // namespace tsrn::dxf
