/*
 * Joins the pages for lights, layers and other settings in one dialog. They share a single set of
 * value editors, which has to be told to show its values anew whenever another page comes up.
 */
#include "view_gl/lights_dialog/OglLightsDlg.h"

#include "core/hooks.h"
#include "core/state.h"
#include "platform/desktop.h"

namespace tsrn {

TOglLightsDialog::TOglLightsDialog(TTsrnBase& state)
    : Dialog("Adjust Lights and Materials"),
      state_(state),
      editors_(state),
      lightsPage_(state, editors_),
      layersPage_(state, editors_),
      otherPage_(state, editors_) {
    // At first it opens in the top right corner, out of the view's way; it is then moved to fit the screen.
    constexpr int kUsualWidth = 420;
    // A remembered position wins. Otherwise a screen 1920 wide gives x = 1500.
    position = state.lightsDialogPosition.value_or(PixelPoint{ScreenSize().width - kUsualWidth, 0});
}

TOglLightsDialog::~TOglLightsDialog() {
    // Destroying an open dialog must still report that it closed.
    if (IsOpen()) OnHide();
}

void TOglLightsDialog::OnHide() {
    hooks::OnLightsDialogClosed();
}

ui::Control TOglLightsDialog::Layout() {
    using namespace ui;
    const auto showValues = [this] { editors_.ShowValues(); };
    return Column({Pages(page_, {lightsPage_.Layout(), layersPage_.Layout(), otherPage_.Layout()}).OnChange(showValues),
                   Row({Stretch(), OkButton().Hint("Accept all changes and close this dialog box")})});
}

bool TOglLightsDialog::Accept() {
    // The position is remembered only when the dialog is accepted.
    state_.lightsDialogPosition = position;
    return true;
}

void TOglLightsDialog::ShowLayersPage() {
    // The page is set first, because RefreshLayersPage does nothing while another one is shown.
    page_ = Page::Layers;
    layersPage_.FillLayersCombo();
    RefreshLayersPage();
}

void TOglLightsDialog::RefreshLayersPage() {
    if (page_ != Page::Layers) return;
    editors_.ShowValues();
    Refresh();
}

}  // namespace tsrn
