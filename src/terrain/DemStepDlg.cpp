// The landscape output dialog: the vertex interval, and what it makes of the grid.
#include <fmt/format.h>

#include "core/numbers.h"
#include "core/state.h"
#include "io/mesh/landscape_output.h"
#include "io/number_format.h"
#include "platform/dialog.h"
#include "terrain/landscape_limits.h"

namespace tsrn {
namespace {

constexpr int kHeightDecimals = 6;

// The file name appears only in the caption of the binary output; the interval mode ignores it.
std::string CaptionOf(DemOutputMode mode, const std::string& fileName) {
    if (mode == DemOutputMode::Interval) return "Write Every ? DEM (Landscape \\ Terrain) Vertex";
    return "Save Elevations to Binary File" + (fileName.empty() ? "" : ": " + fileName);
}

class TDemStepDialog final : public Dialog {
public:
    TDemStepDialog(TTsrnBase& state, DemOutputMode mode)
        : Dialog(CaptionOf(mode, state.model().writeFileName)),
          state_(state),
          landscape_(state.model().landscape),
          interval_(state.vertexInterval),
          mode_(mode),
          pickValue_(fmt::to_string(interval_.pickValue)),
          utmX_(fmt::to_string(landscape_.utmX)),
          utmY_(fmt::to_string(landscape_.utmY)) {
        // The pick value comes from the state and may not suit the present clip, so it is adjusted
        // before the edit first shows it.
        TakePickValue();
    }

private:
    ui::Control Layout() override {
        using namespace ui;
        return Column({Row({WindowStatistics(), OutputStatistics()}), IntervalGroup(),
                       BinaryPanel().VisibleIf(mode_ == DemOutputMode::BinaryElevations), OkRow()});
    }

    ui::Control WindowStatistics() {
        using namespace ui;
        // The clip does not change while the dialog is open, so these counts are formatted once,
        // unlike those of OutputStatistics.
        const GridWindow clip = landscape_.clip;
        const auto height = [](double value) { return Output(FormatFloatDigits(false, kHeightDecimals, value)); };
        return Group("", {Grid({Field("North Count", Output(FormatIntGrouped(clip.rows())).Name("North1")),
                                Field("East Count", Output(FormatIntGrouped(clip.columns())).Name("East1")),
                                Field("Total Count", Output(FormatIntGrouped(clip.rows() * clip.columns()))),
                                Field("Minimum Height", height(landscape_.clipRange.min)),
                                Field("Maximum Height", height(landscape_.clipRange.max)), Field("UTM X", Edit(utmX_)),
                                Field("UTM Y", Edit(utmY_))})});
    }

    ui::Control OutputStatistics() {
        using namespace ui;
        // Each output holds a function instead of a text, so its count is worked out from the
        // interval in force when it is asked for. The invoke lets one helper take both member
        // pointers and lambdas.
        const auto count = [this](auto of) {
            return Output([this, of] { return FormatIntGrouped(std::invoke(of, ComputeOutputCounts())); });
        };
        return Group("Output Statistics",
                     {Grid({Field("North Count", count(&GridTopology::rows).Name("North2")),
                            Field("East Count", count(&GridTopology::columns).Name("East2")),
                            Field("Vertices", count(&GridTopology::vertexCount)),
                            Field("Edges", count([](GridTopology grid) { return grid.edgeCount(); })),
                            Field("Triangles", count(&GridTopology::triangleCount))}),
                      Stretch()});
    }

    ui::Control IntervalGroup() {
        using namespace ui;
        Controls choices = Radios(interval_.choice, {"1", "2", "4", "8", "Pick -->"});
        choices.push_back(Edit(pickValue_).Name("PickValue"));
        // A change to a button or to the edit passes through TakePickValue, so the statistics work
        // with an adjusted pick value.
        return Group("Vertex Interval", {Row(std::move(choices))}).OnChange([this] { TakePickValue(); });
    }

    ui::Control BinaryPanel() {
        using namespace ui;
        // The buttons write straight into the state's layout. Each pair lists the false option
        // first, so Intel stands for bigEndian false and SW Corner for northFirst false; swapping
        // two captions would reverse their meaning.
        BinaryDemLayout& layout = state_.binaryDemLayout;
        return Row({Group("Byte Order", Radios(layout.bigEndian, {"Intel", "Motorola"})),
                    Group("Variable", Radios(layout.floats, {"Integer (2 bytes)", "Float (4 bytes)"})),
                    Group("Start At", Radios(layout.northFirst, {"SW Corner", "NW Corner"})),
                    Group("Store By", Radios(layout.byColumn, {"Row", "Column"}))});
    }

    bool Accept() override {
        // Takes the last typing into account before the counts are checked below.
        TakePickValue();
        landscape_.utmX = TextToInt(utmX_);
        landscape_.utmY = TextToInt(utmY_);
        state_.ComputeLandscapeElevationRange();
        const std::optional<std::string> refusal =
            LandscapeLimitMessage(ComputeOutputCounts(), state_.outputFormat, state_.options);
        // A refusal shows its message and makes the result false, but the interval and both UTM
        // values have been stored by then.
        if (refusal) state_.ShowMessageBox(*refusal, "Write DEM", MessageIcon::Exclamation);
        return !refusal;
    }

    // Goes from text to number, into the bounds of the clip and back to text, so the edit shows
    // the value that is really used.
    void TakePickValue() {
        interval_.pickValue = TextToInt(pickValue_);
        interval_.KeepPickWithin(landscape_.clip);
        pickValue_ = fmt::to_string(interval_.pickValue);
    }

    // Computed afresh from the clip and the step on each call, so the statistics on show and the
    // check in Accept agree.
    GridTopology ComputeOutputCounts() const { return OutputGridOf(landscape_.clip, interval_.Step()); }

    // The references stand before the texts because pickValue_, utmX_ and utmY_ are initialised
    // through them, and members are initialised in the order of declaration.
    TTsrnBase& state_;
    tag_LANDSCAPE& landscape_;
    VertexInterval& interval_;
    DemOutputMode mode_;
    std::string pickValue_;
    std::string utmX_;
    std::string utmY_;
};

}  // namespace

bool Landscapes::RunDemStepDialog(DemOutputMode mode) {
    return TDemStepDialog(state(), mode).RunModal();
}

}  // namespace tsrn
