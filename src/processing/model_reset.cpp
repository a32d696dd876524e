/*
 * Resets the software view before clearing the object, and skips both without geometry.
 */
#include "processing/model_reset.h"

#include "core/state.h"

namespace tsrn {

void ModelReset::ClearWork() {
    if (model().dxfDataList.empty()) return;
    state().ClearSoftViewState(true);
    state().ClearObject();
}

}  // namespace tsrn
