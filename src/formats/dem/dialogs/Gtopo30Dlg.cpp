// Asks which part of a GTOPO30 or SRTM30 tile to read.
#include "core/path.h"
#include "formats/dem/dialogs/dem_controls.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "io/input_file.h"
#include "platform/dialog.h"

namespace tsrn {
namespace {

class TGtopo30Dialog final : public Dialog {
public:
    TGtopo30Dialog(const InputFile& file, DemExtent& extent)
        : Dialog("GTOPO30 / SRTM30 DEM"),
          fileName_(PathFileName(file.path())),
          extent_(extent),
          clip_(extent.clip, extent.columns, extent.rows) {
        clip_.Update();
    }

private:
    ui::Control Layout() override {
        using namespace ui;
        return Column({Label(fileName_).Bold(), FixedSizeClipGroup(clip_, "Set Clip To Full Size"),
                       ReadBufferCheck(extent_), OkCancelRow()});
    }

    bool Accept() override {
        clip_.TakeClip();
        return true;
    }

    std::string fileName_;
    DemExtent& extent_;
    ClipPanel clip_;
};

}  // namespace

bool RunGtopo30Dialog(const InputFile& file, DemExtent& extent) {
    return TGtopo30Dialog(file, extent).RunModal();
}

}  // namespace tsrn
