// The dialog that asks for the height between contour lines.
#include "core/state.h"
#include "io/number_format.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

constexpr int kContourDecimals = 6;
constexpr int kIntervalDecimals = 2;

class TDemIntervalDialog final : public Dialog {
public:
    TDemIntervalDialog(double& interval, HeightRange range)
        : Dialog("Save Contour Lines"),
          interval_(interval),
          range_(range),
          text_(FormatFloatGrouped(false, kIntervalDecimals, interval)) {}

private:
    ui::Control Layout() override {
        using namespace ui;
        const auto height = [](double value) { return Output(FormatFloatDigits(false, kContourDecimals, value)); };
        return Column(
            {Group("Height", {Grid({Field("Minimum", height(range_.min)), Field("Maximum", height(range_.max))})}),
             Group("Contour Interval", {Edit(text_).Name("ContourInterval")}), OkRow()});
    }

    bool Accept() override {
        // Unreadable text counts as 0, and 0 or a negative number becomes 1, so the stored
        // interval is above zero: typing -5 stores 1.
        const double typed = ParseGroupedNumber(text_).value_or(0);
        interval_ = typed > 0 ? typed : 1;
        return true;
    }

    // Refers to the landscape's own setting, which only Accept writes; until then the typing stays
    // in text_.
    double& interval_;
    HeightRange range_;
    std::string text_;
};

}  // namespace

// The minimum and maximum shown are those of clipRange, and they serve only as a guide: the typed
// interval is not checked against them.
void Landscapes::RunDemIntervalDialog() {
    TDemIntervalDialog(contourInterval, model().landscape.clipRange).RunModal();
}

}  // namespace tsrn
