// Asks how a binary file of heights is laid out.
#include <fmt/format.h>

#include <algorithm>

#include "core/state.h"
#include "formats/dem/dialogs/dem_controls.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "formats/dem/raw_grid.h"
#include "io/input_file.h"
#include "io/number_format.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

class TBinaryDemDialog final : public Dialog {
public:
    TBinaryDemDialog(const TTsrnBase& state, const InputFile& file, BinaryDemSettings& settings)
        : Dialog(CaptionWithFileName("Binary File To DEM (Landscape \\ Terrain)", file)),
          fileSize_(file.size()),
          settings_(settings),
          extent_(settings.extent),
          clip_(extent_.clip, extent_.columns, extent_.rows),
          samples_(settings.samples, state.options.numbers.compact) {
        ProposeSquare();
        clip_.SetToFullSize();
    }

private:
    ui::Control Layout() override {
        using namespace ui;
        BinaryDemLayout& layout = settings_.layout;
        return Column(
            {Row({Group("Byte Order", Radios(layout.bigEndian, {"Intel", "Motorola"})),
                  Group("Variable", Radios(layout.floats, {"Integer (2 bytes)", "Float (4 bytes)"})).OnChange([this] {
                      ProposeSquare();
                  }),
                  StartAtGroup(layout.northFirst), StoredByGroup(layout.byColumn)}),
             Row({SizeGroup(), ClipGroup()}), clip_.Counts(), samples_.Layout(), ReadBufferCheck(extent_),
             OkCancelRow()});
    }

    ui::Control SizeGroup() {
        using namespace ui;
        return Group("", {Grid({Field("File Size", Output(FormatIntGrouped(fileSize_))),
                                Field("Bytes To Skip", Edit(bytesToSkip_)), Field("Columns", Edit(columns_)),
                                Field("Rows", Output([this] { return FormatIntGrouped(extent_.rows); }))}),
                          Button("Calculate Rows", [this] {
                              TakeSize();
                              clip_.Update();
                          })});
    }

    ui::Control ClipGroup() {
        using namespace ui;
        const auto setToFullSize = [this] {
            TakeSize();
            clip_.SetToFullSize();
        };
        return Group(
            "Clip",
            {Check("Read Clip", settings_.readClip), clip_.Edits(),
             Row({Button("Set Clip to Full Size", setToFullSize), Button("Update", [this] { clip_.Update(); })})});
    }

    bool Accept() override {
        TakeSize();
        clip_.TakeClip();
        samples_.TakeValues();
        return true;
    }

    void ProposeSquare() {
        columns_ = fmt::to_string(SquareSide(fileSize_ / SampleSize(settings_.layout)));
        TakeSize();
    }

    void TakeSize() {
        settings_.bytesToSkip = std::max(ParseGroupedInt(bytesToSkip_).value_or(0), 0);
        extent_.columns = ParseColumnCount(columns_);
        const std::size_t dataSize = fileSize_ - std::min<std::size_t>(settings_.bytesToSkip, fileSize_);
        extent_.rows = static_cast<int>(dataSize / (extent_.columns * SampleSize(settings_.layout)));
    }

    std::size_t fileSize_;
    BinaryDemSettings& settings_;
    DemExtent& extent_;
    ClipPanel clip_;
    SamplePanel samples_;
    std::string bytesToSkip_ = "0";
    std::string columns_;
};

}  // namespace

bool RunBinaryDemDialog(const TTsrnBase& state, const InputFile& file, BinaryDemSettings& settings) {
    return TBinaryDemDialog(state, file, settings).RunModal();
}

}  // namespace tsrn
