#pragma once

#include "view_gl/lights.h"
#include "view_gl/lights_dialog/value_editors.h"

namespace tsrn {

/// Switches the view's lights, and edits the colours and the direction of one.
class LightsPage {
public:
    LightsPage(TTsrnBase& state, ValueEditors& editors) : state_(state), editors_(editors) {}

    ui::Control Layout();

private:
    enum class Component { Ambient, Diffuse, Specular };
    static constexpr int kGlobalAmbient = 0;

    ui::Control Switches();
    ui::Control LightChoice();
    ui::Control PositionGroup();
    ui::Control Properties();

    bool IsDirectional() const { return selectedLight_ != kGlobalAmbient; }
    /// While the global ambient light is chosen, the first light stands behind the hidden controls.
    DirectionalLight& Light() const;
    Rgb& EditedColor() const;

    TTsrnBase& state_;
    ValueEditors& editors_;
    int selectedLight_ = 1;
    Component lightComponent_ = Component::Diffuse;
};

}  // namespace tsrn
