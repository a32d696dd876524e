#include "view_soft/soft_view.h"

#include "core/state.h"

namespace tsrn {

void SoftView::ResetSoftView() {
    state().ResetErrors();
    if (model().tools.editTool == EditTool::None) model().displayDataList = &model().dxfDataList;
}

void SoftView::SetUpSoftView() {
    if (model().dxfDataList.empty()) return;
    state().ResetErrors();
    model().viewReady = true;
    model().landscape.colorScale = {model().landscape.range, state().options.view.demScaleToModel};
    state().CountOutputRecords();
}

void SoftView::ClearSoftViewState(bool) {
    model().viewReady = false;
    state().cancelled = false;
}

}  // namespace tsrn
