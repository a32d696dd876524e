// Asks for the units of an ArcInfo grid, and shows what they make of it in metres.
#include <fmt/format.h>

#include "core/path.h"
#include "core/state.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "io/input_file.h"
#include "io/number_format.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

// Shows the grid as the file states it, lets the user choose the units of cell size and heights,
// and shows both converted to metres. The combos work on the caller's ArcInfoUnits, and the
// converted numbers are computed from that same object whenever they are shown, so no copy has to
// be kept in step. The object holds references to the grid and the units and must not outlive
// them; it exists only for the length of RunModal.
class TArcInfoAsciiDialog final : public Dialog {
public:
    TArcInfoAsciiDialog(const TTsrnBase& state, const InputFile& file, const ArcInfoGrid& grid, ArcInfoUnits& units)
        : Dialog("ArcInfo ASCII Grid File"),
          fileName_(PathFileName(file.path())),
          grid_(grid),
          units_(units),
          compact_(state.options.numbers.compact) {}

private:
    static constexpr int kNoDataDecimals = 4;
    static constexpr int kDecimals = 8;
    static constexpr int kNumberWidth = 18;

    ui::Control Layout() override {
        using namespace ui;
        return Column(
            {Label(fileName_).Bold(),
             Grid({Field("Columns", Output(fmt::to_string(grid_.columns))),
                   Field("Rows", Output(fmt::to_string(grid_.rows))),
                   Field("NoData Value", Output(FormatFloatDigits(compact_, kNoDataDecimals, grid_.noData)))}),
             CellSizeGroup(), HeightGroup(), MetresGroup(),
             Row({Stretch(), ContextHelpButton(), OkButton(), CancelButton()})});
    }

    ui::Control CellSizeGroup() {
        using namespace ui;
        // The texts must keep the order of ArcInfoUnits::CellSize, which is also that of the
        // factors in MetresPerCellUnit. A swap would convert with the wrong factor.
        return Group("Cell Size",
                     {Row({Number("CellSize1", grid_.cellSize),
                           Combo(units_.cellSize, {"Arc Degrees", "Arc Minutes", "Arc Seconds", "Radians", "Meters"})
                               .Name("CellSizeUnits")})});
    }

    ui::Control HeightGroup() {
        using namespace ui;
        // These texts follow ArcInfoUnits::Height in the same way.
        return Group("Height", {Row({Grid({Field("Minimum", Number("MinHeight1", grid_.range.min)),
                                           Field("Maximum", Number("MaxHeight1", grid_.range.max))}),
                                     Combo(units_.height, {"Meters", "Decimeters", "Centimeters", "Feet", "Decifeet"})
                                         .Name("HeightUnits")})});
    }

    ui::Control MetresGroup() {
        using namespace ui;
        // A function rather than a number, so that it reads the current unit at each call: 0.01
        // shows as 1080 under Arc Degrees and as 0.01 under Meters.
        const auto cellSize = [this] { return grid_.cellSize * units_.MetresPerCellUnit(); };
        const auto height = [this](double value) {
            // The inner function holds its own copy of the value, because the parameter is gone by
            // the time the dialog asks for the text.
            return [this, value] { return value * units_.MetresPerHeightUnit(); };
        };
        return Group("Adjusted To Meters", {Grid({Field("Cell Size", Number("CellSize2", cellSize)),
                                                  Field("Minimum", Number("MinHeight2", height(grid_.range.min))),
                                                  Field("Maximum", Number("MaxHeight2", height(grid_.range.max)))})});
    }

    // Takes a fixed number or a function, and calls it anew for each formatting. The value is
    // captured by copy since the controls outlive this call.
    ui::Control Number(std::string name, const ui::Live<double>& value) const {
        return ui::Output([this, value] { return FormatFloatDigits(compact_, kDecimals, value()); })
            .Name(std::move(name))
            .Width(kNumberWidth);
    }

    std::string fileName_;
    const ArcInfoGrid& grid_;
    // The caller's object, changed directly, so a caller that wants to discard the choice on
    // cancel has to pass a copy.
    ArcInfoUnits& units_;
    bool compact_;
};

}  // namespace

bool RunArcInfoAsciiDialog(const TTsrnBase& state, const InputFile& file, const ArcInfoGrid& grid,
                           ArcInfoUnits& units) {
    // ReadArcInfoAscii treats false as a refusal and gives up the import.
    return TArcInfoAsciiDialog(state, file, grid, units).RunModal();
}

}  // namespace tsrn
