// Keeping a dialog on its monitor.
#pragma once

#include "platform/screen_types.h"

namespace tsrn {

/// The wanted size, cut to the room there is. A dialog that loses height grows wider to make room for a scroll bar.
PixelSize FitFormSizeToScreen(PixelSize wanted, PixelSize room);

/// The nearest position at which a window of this size lies within the area; its top left corner does in any case.
PixelPoint FitFormPositionToMonitor(PixelPoint position, PixelSize size, PixelRect area);

}  // namespace tsrn
