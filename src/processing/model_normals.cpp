#include "processing/model_normals.h"

#include "core/state.h"
#include "processing/face_orientation.h"

namespace tsrn {

void ModelNormals::AlignAllSurfaceNormals() {
    const ScopedHourglass hourglass(state());
    state().ShowStatusText("Align Surface Normals");
    for (tag_LAYER_DATA& layer : model().layers) {
        if (!layer.output) continue;
        for (tag_DXF_DATA& record : layer.records()) AlignSurfaceNormals(record);
        state().CheckForUserAbort();
        if (state().Failed()) break;
    }
    model().refreshFlag = Refresh::Everything;
    state().ClearStatusText();
}

}  // namespace tsrn
