#include "core/model_clearing.h"

#include "core/hooks.h"
#include "core/scope_guard.h"
#include "core/state.h"

namespace tsrn {
namespace {

/// Takes over the memory of `used`: a host clears the model to get memory, so that must work when there is none.
tag_BEVEL_SET PlainBevelSetFrom(tag_BEVEL_SET& used) {
    used.upper.assign(1, {});
    used.lower.assign(1, {});
    return {.upper = std::move(used.upper), .lower = std::move(used.lower)};
}

}  // namespace

void ModelClearing::ClearObject() {
    state().CloseToolWindows();
    state().FreeAllDisplayLists();
    model() = tag_OBJECT_DATA(std::move(model()), PlainBevelSetFrom(model().defaultBevelSet));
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
    const ScopeExit evenIfPaintingFails([&] {
        ClearObject();
        // The images of a model that a host builds next need not lie beside that file.
        if (!model().readFileName.empty()) model().formerFileName = std::exchange(model().readFileName, {});
    });
    state().ClearSoftViewState(true);
}

void ModelClearing::ClearWork() {
    const tag_OBJECT_DATA& left = model();
    // A model that was emptied layer by layer still has its view, its tools and all else that a read brought.
    if (left.HasGeometry() || !left.layers.empty() || left.viewReady || left.tools.AnyActive() || left.IsAddingFile())
        return ResetCurrentObject();
    // What a host has put into an empty model goes too, though not what it has set for the first one.
    state().FreeAllRoamingCameras();
    model().measureLines.clear();
}

void ModelClearing::ClearModelUnlessEditing() {
    state().StopActiveEditTool();
    const bool atWork = model().tools.AnyActive() || model().extrusionMode;
    if (model().HasGeometry() && !atWork &&
        state().Confirm("Do you want to CLEAR your work?", "Clear Memory", askBeforeClearing)) {
        ClearWork();
    }
    hooks::CommandDoneHook();
}

}  // namespace tsrn
