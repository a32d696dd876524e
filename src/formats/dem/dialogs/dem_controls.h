// Controls that several import dialogs have.
#pragma once

#include <string>
#include <string_view>

#include "formats/dem/dem_settings.h"
#include "platform/controls.h"
#include "terrain/clip_panel.h"

namespace tsrn {

class InputFile;

std::string CaptionWithFileName(std::string_view caption, const InputFile& file);

/// The columns typed into an edit: at least two.
int ParseColumnCount(std::string_view text);

/// The corner that a file starts at, and whether its lines are rows or columns.
ui::Control StartAtGroup(bool& northFirst);
ui::Control StoredByGroup(bool& byColumn);

ui::Control ReadBufferCheck(DemExtent& extent);

/// The clip of a grid whose size is known, with its buttons and counts.
ui::Control FixedSizeClipGroup(ClipPanel& clip, std::string fullSizeCaption);

/// The spacing and the void value.
class SamplePanel {
public:
    SamplePanel(DemSampleSettings& settings, bool compactNumbers);

    ui::Control Layout();
    void TakeValues();

private:
    DemSampleSettings& settings_;
    std::string noData_;
    std::string spacingX_;
    std::string spacingY_;
};

}  // namespace tsrn
