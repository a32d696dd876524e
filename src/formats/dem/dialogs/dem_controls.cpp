#include "formats/dem/dialogs/dem_controls.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/path.h"
#include "io/input_file.h"
#include "io/number_format.h"

namespace tsrn {
namespace {

constexpr int kSpacingDecimals = 2;

double ParseSpacing(std::string_view text) {
    const double spacing = ParseGroupedNumber(text).value_or(0);
    return spacing > 0 ? std::min(spacing, kLargestDemSpacing) : kUsualDemSpacing;
}

}  // namespace

std::string CaptionWithFileName(std::string_view caption, const InputFile& file) {
    return fmt::format("{} - [{}]", caption, PathFileName(file.path()));
}

int ParseColumnCount(std::string_view text) {
    constexpr int kFewestColumns = 2;
    return std::max(ParseGroupedInt(text).value_or(0), kFewestColumns);
}

ui::Control StartAtGroup(bool& northFirst) {
    return ui::Group("Start At", ui::Radios(northFirst, {"SW Corner", "NW Corner"}));
}

ui::Control StoredByGroup(bool& byColumn) {
    return ui::Group("Stored By", ui::Radios(byColumn, {"Row", "Column"}));
}

ui::Control ReadBufferCheck(DemExtent& extent) {
    return ui::Check("Read entire file into RAM", extent.readBuffer);
}

ui::Control FixedSizeClipGroup(ClipPanel& clip, std::string fullSizeCaption) {
    using namespace ui;
    return Group("DEM (Clip or Full Size)", {clip.EditsWithTotals(),
                                             Row({Button(std::move(fullSizeCaption), [&clip] { clip.SetToFullSize(); }),
                                                  Button("Update", [&clip] { clip.Update(); })}),
                                             clip.Counts()});
}

SamplePanel::SamplePanel(DemSampleSettings& settings, bool compactNumbers)
    : settings_(settings),
      noData_(fmt::to_string(settings.noData)),
      spacingX_(FormatFloatDigits(compactNumbers, kSpacingDecimals, settings.spacingX)),
      spacingY_(FormatFloatDigits(compactNumbers, kSpacingDecimals, settings.spacingY)) {}

ui::Control SamplePanel::Layout() {
    using namespace ui;
    return Row({Group("Sample Distance", {Row({Field("X", Edit(spacingX_).Name("XSpacing")),
                                               Field("Y", Edit(spacingY_).Name("YSpacing"))})}),
                Check("Use NoData", settings_.useNoData), Edit(noData_).Name("NoDataValue")});
}

void SamplePanel::TakeValues() {
    settings_.noData = ParseGroupedInt(noData_).value_or(static_cast<int>(kNoDataHeight));
    settings_.spacingX = ParseSpacing(spacingX_);
    settings_.spacingY = ParseSpacing(spacingY_);
}

}  // namespace tsrn
