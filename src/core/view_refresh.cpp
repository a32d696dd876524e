#include "core/view_refresh.h"

#include "core/state.h"

namespace tsrn {

void ViewRefresh::UpdateView() {
    if (!model().viewReady) return;
    // TODO(RefreshDemView): for a landscape.
    if (model().tools.alignMode) {
        RepaintView();
    } else {
        RedrawView();
    }
}

void ViewRefresh::RedrawView() {
    // TODO(PaintWireframe)
}

void ViewRefresh::RepaintView() {
    // TODO(PaintSolid)
}

}  // namespace tsrn
