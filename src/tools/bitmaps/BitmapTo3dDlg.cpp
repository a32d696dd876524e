// The dialog that says how far a picture is taken towards solids.
#include "core/numbers.h"
#include "core/path.h"
#include "core/state.h"
#include "io/number_edit.h"
#include "platform/dialog.h"
#include "tools/bitmaps/bitmap_to_3d.h"

namespace tsrn {
namespace {

// The check boxes work on the stored options directly, while the height stays text until Accept
// turns it into a number.
class TBitmapTo3dDialog final : public Dialog {
public:
    TBitmapTo3dDialog(TTsrnBase& state, const TMy_Bitmap& picture)
        : Dialog("Convert Bitmap To 3D"),
          options_(state.options.bitmapTo3d),
          picture_(picture),
          fileName_(PathFileName(state.inputFileName)),
          height_(options_.extrudeHeight,
                  FormatFloatDigits(false, state.options.numbers.coordinateDecimals, options_.extrudeHeight)) {}

private:
    ui::Control Layout() override {
        using namespace ui;
        constexpr int kPreviewSide = 308;
        // Shows the first palette entry, which the check box for index 0 is about; the colour
        // table must not be empty.
        Control facts = Grid({Field("Width", Output(fmt::to_string(picture_.Width())).Hint("Width of the bitmap")),
                              Field("Height", Output(fmt::to_string(picture_.Height())).Hint("Height of the bitmap")),
                              Field("Color 0", Swatch(picture_.colorTable().front()))});
        Control choices =
            Column({std::move(facts), Check("Decode Color Palette Index 0", options_.decodeColorZero),
                    Check("Save Outlines as Polylines to a DXF file", options_.saveAsDxf),
                    Stage("Join Inner Outlines To Outer Outline", options_.joinOutlines),
                    Stage("Add Faces  to  Outlines", options_.addFaces), Stage("Extrude Outlines", options_.extrude),
                    Field("Height of Extrusion", Edit(height_.text))});
        return Column(
            {Label(fileName_).Bold(), Row({Picture(picture_, kPreviewSide), std::move(choices)}), OkCancelRow()});
    }

    /// Each stage needs those before it: ticking one ticks them, and clearing one clears those after it.
    ui::Control Stage(std::string caption, bool& stage) {
        return ui::Check(std::move(caption), stage).OnChange([this, &stage] {
            // In order of dependence, and found by address, since the three flags may hold equal
            // values. Ticking the third sets the first two. Clearing the second clears it and the
            // third, and leaves the first. A stage added later has to take its place in this
            // order.
            const std::array stages{&options_.joinOutlines, &options_.addFaces, &options_.extrude};
            const auto changed = std::ranges::find(stages, &stage);
            for (bool* other : stage ? std::span(stages.begin(), changed) : std::span(changed, stages.end()))
                *other = stage;
        });
    }

    bool Accept() override {
        // Text that gives no number counts as 1, and so does a height that is not positive.
        options_.extrudeHeight = PositiveOr(height_.ValueOr(1), 1);
        return true;
    }

    // Declared before the height, whose initial value and text are read through this reference;
    // members are initialised in the order of their declaration.
    BitmapTo3dOptions& options_;
    const TMy_Bitmap& picture_;
    std::string fileName_;
    NumberEdit height_;
};

}  // namespace

bool RunBitmapTo3dDialog(TTsrnBase& state, const TMy_Bitmap& picture) {
    return TBitmapTo3dDialog(state, picture).RunModal();
}

}  // namespace tsrn
