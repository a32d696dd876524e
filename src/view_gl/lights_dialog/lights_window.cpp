/*
 * Opens the lights dialog and passes on news of changed layers or materials to it, if it exists.
 */
#include "view_gl/lights_dialog/lights_window.h"

#include "core/state.h"
#include "view_gl/lights_dialog/OglLightsDlg.h"

namespace tsrn {
namespace {

// Null if the slot is empty or holds another type, and the refreshes then do nothing.
TOglLightsDialog* LightsDialog(const TTsrnBase& state) {
    return dynamic_cast<TOglLightsDialog*>(state.toolWindow(TOglLightsDialog::kToolWindow));
}

}  // namespace

void LightsWindow::ShowLightsDialog() {
    state().ShowToolWindow<TOglLightsDialog>();
}

void LightsWindow::RefreshLightsDialogLayers() {
    if (TOglLightsDialog* dialog = LightsDialog(state())) dialog->ShowLayersPage();
}

void LightsWindow::RefreshLightsDialogLayerPage() {
    if (TOglLightsDialog* dialog = LightsDialog(state())) dialog->RefreshLayersPage();
}

}  // namespace tsrn
