#pragma once

#include "core/dialogs.h"
#include "platform/dialog.h"
#include "view_gl/lights_dialog/layers_page.h"
#include "view_gl/lights_dialog/lights_page.h"
#include "view_gl/lights_dialog/other_page.h"

namespace tsrn {

/// "Adjust Lights and Materials". Every change goes straight into the state or the model, and shows in the view at
/// once.
class TOglLightsDialog final : public Dialog {
public:
    static constexpr ToolWindow kToolWindow = ToolWindow::Lights;

    explicit TOglLightsDialog(TTsrnBase& state);
    ~TOglLightsDialog() override;

    void ShowLayersPage();
    void RefreshLayersPage();

private:
    enum class Page { Lights, Layers, Other };

    ui::Control Layout() override;
    bool Accept() override;
    void OnShow() override { editors_.ShowValues(); }
    void OnHide() override;

    TTsrnBase& state_;
    Page page_ = Page::Lights;
    ValueEditors editors_;
    LightsPage lightsPage_;
    LayersPage layersPage_;
    OtherPage otherPage_;
};

}  // namespace tsrn
