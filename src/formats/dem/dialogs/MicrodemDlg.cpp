// Asks which part of a large MicroDEM grid to read.
#include "formats/dem/dialogs/dem_controls.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

class TMicrodemDialog final : public Dialog {
public:
    explicit TMicrodemDialog(DemExtent& extent)
        : Dialog("MICRODEM DEM"), extent_(extent), clip_(extent.clip, extent.columns, extent.rows) {
        clip_.Update();
    }

private:
    ui::Control Layout() override {
        return ui::Column({FixedSizeClipGroup(clip_, "Set Clip to Full Size"), ReadBufferCheck(extent_), ui::OkRow()});
    }

    bool Accept() override {
        clip_.TakeClip();
        return true;
    }

    DemExtent& extent_;
    ClipPanel clip_;
};

}  // namespace

void RunMicrodemDialog(DemExtent& extent) {
    TMicrodemDialog(extent).RunModal();
}

}  // namespace tsrn
