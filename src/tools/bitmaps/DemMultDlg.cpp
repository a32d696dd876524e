// The dialog that says which heights the palette indices of a contour map stand for.
#include "core/path.h"
#include "core/state.h"
#include "io/number_edit.h"
#include "platform/dialog.h"
#include "tools/bitmaps/contour_map_to_dem.h"

namespace tsrn {
namespace {

// Edits the options for a contour map, whose heights follow either from multipliers or from a file
// with a height for each index. The spacing kind, the sea level choice and the file go straight
// into the options, while the four numbers remain text until Accept hands them over together.
class TDemMultDialog final : public Dialog {
public:
    TDemMultDialog(TTsrnBase& state, const TMy_Bitmap& picture)
        : Dialog("Convert Contour Map"),
          state_(state),
          options_(state.options.contourMap),
          picture_(picture),
          below_(HeightEdit(options_.multiplierBelow)),
          above_(HeightEdit(options_.multiplierAbove)),
          minimum_(HeightEdit(options_.minimumHeight)),
          spacing_(options_.spacing, FormatFloatGrouped(false, kSpacingDecimals, options_.spacing)) {}

private:
    static constexpr int kHeightDecimals = 3;
    static constexpr int kSpacingDecimals = 2;
    static constexpr PixelColor kNoteColor{0, 128, 0};

    // Static because the constructor calls it while the members are still being initialised.
    static NumberEdit HeightEdit(double value) { return {value, FormatFloatDigits(false, kHeightDecimals, value)}; }

    ui::Control Layout() override {
        using namespace ui;
        constexpr int kPreviewSide = 420;
        Control settings = Column(
            {Group("Bitmap Size", {Row({Field("Width", Output(fmt::to_string(picture_.Width()))),
                                        Field("Height", Output(fmt::to_string(picture_.Height())))})}),
             Group("Spacing Between Contours", {Row(Radios(options_.variableSpacing, {"Constant", "Variable"}))}),
             ConstantGroup().EnabledIf([this] { return !options_.variableSpacing; }),
             VariableGroup().EnabledIf([this] { return options_.variableSpacing; }),
             Group("X and Y Spacing", {Row({Edit(spacing_.text).Name("XYSpacing"), Stretch()})})});
        return Column({Label(std::string(PathFileName(state_.inputFileName))).Bold(),
                       Row({Picture(picture_, kPreviewSide), std::move(settings)}), OkCancelRow()});
    }

    ui::Control ConstantGroup() {
        using namespace ui;
        // The first multiplier and the minimum height exclude each other through this test,
        // whereas the second multiplier applies either way. By the formula in the label, index 5
        // with a multiplier of 10 and a minimum of 100 gives 150.
        const auto hasSea = [this] { return options_.seaLevelAtColor4; };
        return Group("Constant Contour Spacing",
                     {Label("Palette Index * Multiplier + Minimum Height = Height").Color(kNoteColor),
                      Check("Place Sea Level at Color 4", options_.seaLevelAtColor4),
                      Grid({Field("Multiplier 1 (Below Sea Level)", Edit(below_.text)).EnabledIf(hasSea),
                            Field("Multiplier 2 (Above Sea Level)", Edit(above_.text)),
                            Field("Minimum Height", Edit(minimum_.text)).EnabledIf([=] { return !hasSea(); })})});
    }

    ui::Control VariableGroup() {
        using namespace ui;
        return Group("Variable Contour Spacing",
                     {Label("File containing heights for each color palette index").Color(kNoteColor),
                      Grid({Field("Folder", Output([this] { return std::string(PathFolder(options_.heightsFile)); })),
                            Field("Name", Output([this] { return std::string(PathFileName(options_.heightsFile)); }))}),
                      Row({Button("Browse...", [this] { Browse(); }), Stretch()})});
    }

    void Browse() {
        // Starts beside the heights file chosen before, or beside the picture when there is none
        // yet.
        const std::string& nearby = options_.heightsFile.empty() ? state_.inputFileName : options_.heightsFile;
        const auto choice = state_.OpenFileDialog(
            {.filter = "Text (.txt)|*.txt|Any File|*.*", .folder = std::string(PathFolder(nearby))});
        // Cancelling, or a choice without a path, keeps the earlier file.
        if (choice && !choice->path().empty()) options_.heightsFile = choice->path();
    }

    bool Accept() override {
        // Text that gives no number is passed on as 0. The fields of a disabled group are passed
        // on as well.
        options_.SetValues(below_.ValueOr(0), above_.ValueOr(0), minimum_.ValueOr(0), spacing_.ValueOr(0));
        return true;
    }

    TTsrnBase& state_;
    // Has to stay ahead of the four edits, which take their initial values through it.
    ContourMapOptions& options_;
    const TMy_Bitmap& picture_;
    NumberEdit below_;
    NumberEdit above_;
    NumberEdit minimum_;
    NumberEdit spacing_;
};

}  // namespace

bool RunDemMultDialog(TTsrnBase& state, const TMy_Bitmap& picture) {
    return TDemMultDialog(state, picture).RunModal();
}

}  // namespace tsrn
