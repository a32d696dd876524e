/*
 * Shows the DXF options of a state in a modal dialog and changes them in place. Layout ties the
 * check boxes and radio buttons straight to the option fields, while the number of decimals and
 * the two font names are edited in string copies. Accept alone carries those copies back, so
 * leaving without it keeps the old texts but not the old boxes and buttons.
 */
#include "core/numbers.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/dxf/dxf_out_dialog.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

/// Its check boxes and radio buttons act at once; OK takes the texts.
class TDxfOutDialog final : public Dialog {
public:
    // Members are initialised in the order of their declaration, so decimals_ and options_ must
    // stay declared above the strings that are filled from them.
    explicit TDxfOutDialog(Options& options)
        : Dialog("DXF Output"),
          decimals_(options.numbers.coordinateDecimals),
          options_(options.dxf),
          precision_(fmt::to_string(decimals_)),
          primaryFont_(options_.styleFontName),
          bigFont_(options_.styleBigFontName) {}

private:
    ui::Control Layout() override {
        using namespace ui;
        const Control precision = Field("Decimal Places of Accuracy ( 0 to 15)", Edit(precision_).Name("Precision"));
        return Column(
            {Row({Column({precision, EntityKinds(), Fonts()}), Column({LineEnds(), Sections(), Faces()})}), OkRow()});
    }

    ui::Control EntityKinds() {
        // Each box shows and sets one bit of the same entityKinds field and leaves the other bits
        // to their own boxes.
        const auto kind = [this](const char* caption, int bit) {
            return ui::Check(caption, ui::Bit(options_.entityKinds, bit));
        };
        return ui::Group(
            "", {kind("Output Entity: SHAPE", DxfOptions::kShape), kind("Output Entity: TEXT", DxfOptions::kText),
                 kind("Output Entity: ATTDEF", DxfOptions::kAttdef), kind("Output Entity: ATTRIB", DxfOptions::kAttrib),
                 kind("Output Entity: DIMENSION", DxfOptions::kDimension)});
    }

    ui::Control Fonts() {
        using namespace ui;
        return Group("", {Check("Replace Font File Names", options_.replaceFontNames),
                          Grid({Field("Primary Font", Edit(primaryFont_)), Field("Big Font", Edit(bigFont_))})});
    }

    ui::Control LineEnds() {
        using LineEnd = DxfOptions::LineEnd;
        // The getter brings a number outside the enumeration to the last button, Cr, so that one
        // button is always lit. This changes only what is shown: the stored value stays until a
        // button is picked, and the setter then writes to the option itself.
        const ui::Value shown(
            [this] {
                return static_cast<int>(options_.lineEnd < LineEnd::CrLf ? LineEnd::Cr
                                                                         : std::min(options_.lineEnd, LineEnd::Cr));
            },
            ui::Value(options_.lineEnd).set);
        return ui::Group("", ui::Radios(shown, {"Carriage Return and Line Feed (MS-DOS)",
                                                "Line Feed                                          (Amiga)",
                                                "Carriage Return                              (Macintosh)"}));
    }

    ui::Control Sections() {
        return ui::Group(
            "", ui::Radios(options_.sections, {"Output Entites Section Only", "Output Tables, Blocks and Entites",
                                               "Output Header, Tables, Blocks and Entities"}));
    }

    ui::Control Faces() {
        // Any setting other than zero lights the second button.
        const ui::Value shown([this] { return options_.write3dFaces ? 1 : 0; }, ui::Value(options_.write3dFaces).set);
        return ui::Group("", ui::Radios(shown, {"Output As Polyface", "Output As 3D Face"}));
    }

    bool Accept() override {
        std::string_view typed = precision_;
        const std::optional<int> decimals = TakeInt(typed);
        // The whole text must be a number. After "6" nothing is left and 6 is taken, but "6x"
        // leaves an "x", and then the default of a fresh NumberOptions applies, not the previous
        // setting.
        decimals_ = decimals && typed.empty() ? *decimals : NumberOptions().coordinateDecimals;
        AssignIfFits(options_.styleFontName, primaryFont_, kMaxLayerNameLength);
        AssignIfFits(options_.styleBigFontName, bigFont_, kMaxLayerNameLength);
        return true;
    }

    int& decimals_;
    DxfOptions& options_;
    std::string precision_;
    std::string primaryFont_;
    std::string bigFont_;
};

}  // namespace

bool RunDxfOutDialog(TTsrnBase& state) {
    return TDxfOutDialog(state.options).RunModal();
}

}  // namespace tsrn
