// Asks how a text of heights is laid out.
#include <fmt/format.h>

#include "core/state.h"
#include "formats/dem/dialogs/dem_controls.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "io/input_file.h"
#include "io/number_format.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

class TAsciiDemDialog final : public Dialog {
public:
    TAsciiDemDialog(const TTsrnBase& state, const InputFile& file, AsciiDemSettings& settings)
        : Dialog(CaptionWithFileName("ASCII File To DEM (Landscape \\ Terrain)", file)),
          settings_(settings),
          samples_(settings.samples, state.options.numbers.compact),
          columns_(fmt::to_string(settings.columns)) {}

private:
    ui::Control Layout() override {
        using namespace ui;
        Control size = Group("", {Grid({Field("Total Elevations", Output(FormatIntGrouped(settings_.totalNumbers))),
                                        Field("Columns", Edit(columns_)),
                                        Field("Rows", Output([this] { return FormatIntGrouped(settings_.rows); }))}),
                                  Button("Calculate Rows", [this] { CalculateRows(); })});
        return Column({Row({std::move(size), StartAtGroup(settings_.northFirst),
                            StoredByGroup(settings_.byColumn).OnChange([this] { Transpose(); })}),
                       samples_.Layout(), OkCancelRow()});
    }

    bool Accept() override {
        CalculateRows();
        samples_.TakeValues();
        return true;
    }

    void CalculateRows() {
        settings_.columns = ParseColumnCount(columns_);
        settings_.rows = settings_.totalNumbers / settings_.columns;
        columns_ = fmt::to_string(settings_.columns);
    }

    void Transpose() {
        columns_ = fmt::to_string(settings_.rows);
        CalculateRows();
    }

    AsciiDemSettings& settings_;
    SamplePanel samples_;
    std::string columns_;
};

}  // namespace

bool RunAsciiDemDialog(const TTsrnBase& state, const InputFile& file, AsciiDemSettings& settings) {
    return TAsciiDemDialog(state, file, settings).RunModal();
}

}  // namespace tsrn
