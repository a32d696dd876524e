#include "core/model_clearing.h"

#include "core/state.h"

namespace tsrn {

void ModelClearing::ClearObject() {
    state().CloseToolWindows();
    state().FreeAllDisplayLists();
    tag_OBJECT_DATA empty;
    std::swap<LastingModelData>(empty, model());
    model() = std::move(empty);
    model().refreshFlag = Refresh::Everything;
    model().kml.folder.name.clear();
    model().kml.placemark.name.clear();

    Options& options = state().options;
    options.view.showQuads = false;
    options.view.cullBackFaces = false;
    options.view.pinnedCenter = false;
    options.softView.hideBackEdges = false;
}

void ModelClearing::ResetCurrentObject() {
    state().ClearSoftViewState(true);
    ClearObject();
}

void ModelClearing::ClearWork() {
    const tag_OBJECT_DATA& left = model();
    // A model that was emptied layer by layer still has its view, its tools and all else that a read brought.
    if (left.HasGeometry() || !left.layers.empty() || left.viewReady || left.tools.AnyActive() || left.IsAddingFile())
        ResetCurrentObject();
}

}  // namespace tsrn
