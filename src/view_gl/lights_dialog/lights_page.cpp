/*
 * Builds the controls that switch the view's lights and edit the colour and direction of one of
 * them. Two choices, selectedLight_ and lightComponent_, say what is being edited, and the editors
 * look them up again at each read and write instead of being bound to one light. A new choice
 * therefore only needs ShowValues(), while a changed light goes through Changed(), which may also
 * redraw.
 */
#include "view_gl/lights_dialog/lights_page.h"

#include "core/state.h"

namespace tsrn {

// Directional lights are numbered from 1 but stored from 0, so light 3 is directional[2]. With the
// global ambient light chosen, 0 is raised to 1 and gives directional[0]. ShowValues() reads the
// hidden position editors too, and would otherwise reach index -1.
DirectionalLight& LightsPage::Light() const {
    return state_.lights.directional[std::max(selectedLight_, 1) - 1];
}

// The global ambient light has one colour, so lightComponent_ counts only for a directional light.
Rgb& LightsPage::EditedColor() const {
    if (!IsDirectional()) return state_.lights.globalAmbient;
    if (lightComponent_ == Component::Ambient) return Light().ambient;
    return lightComponent_ == Component::Diffuse ? Light().diffuse : Light().specular;
}

ui::Control LightsPage::Layout() {
    using namespace ui;
    return Group("Lights", {Check("Two Sided Lighting", state_.options.view.twoSidedLighting)
                                .Hint("If checked, light front and back sides of polygons")
                                .OnChange(editors_.OnChanged()),
                            Switches(), LightChoice(), PositionGroup(), Properties(), Stretch()});
}

ui::Control LightsPage::Switches() {
    using namespace ui;
    Controls switches;
    for (int number = 1; number <= ViewLights::kCount; ++number) {
        switches.push_back(Check(fmt::to_string(number), state_.lights.directional[number - 1].enabled)
                               .Name(fmt::format("Use light {}", number))
                               .Hint(fmt::format("If checked, use Light {}", number)));
    }
    return Group("Turn Directional Lights On or Off", {Row(std::move(switches))}).OnChange(editors_.OnChanged());
}

ui::Control LightsPage::LightChoice() {
    using namespace ui;
    Controls choices;
    for (int number = 1; number <= ViewLights::kCount; ++number) {
        choices.push_back(Radio(fmt::to_string(number), selectedLight_, number)
                              .Name(fmt::format("Adjust light {}", number))
                              .Hint(fmt::format("If checked, adjust RGB of Light {}", number)));
    }
    // Choosing a light changes nothing in the view, so the edits are refilled without a redraw.
    return Group("Select Light Source to Adjust", {Radio("Global Ambient Light", selectedLight_, kGlobalAmbient)
                                                       .Hint("If checked, adjust background ambient"),
                                                   Label("Directional Light"), Row(std::move(choices))})
        .OnChange([this] { editors_.ShowValues(); });
}

ui::Control LightsPage::PositionGroup() {
    using namespace ui;
    // The axis is captured as a member pointer and Light() is called on each access, so the three
    // rows follow the chosen light.
    const auto row = [this](const std::string& name, float Vec3f::* axis) {
        return editors_.PositionEditor(name, {[this, axis] { return Light().direction.*axis; },
                                              [this, axis](float value) { Light().direction.*axis = value; }});
    };
    return Group("Light Position",
                 {Grid({row("Horizontal", &Vec3f::x), row("Vertical", &Vec3f::y), row("In-Out", &Vec3f::z)})})
        .VisibleIf([this] { return IsDirectional(); });
}

ui::Control LightsPage::Properties() {
    using namespace ui;
    const auto radio = [this](const std::string& name, Component component) {
        return Radio(name, lightComponent_, static_cast<int>(component))
            .Hint("Click to adjust " + name + " component of light");
    };
    // The component radios hide for the global ambient light, but the colour editor stays, as
    // EditedColor() serves both kinds.
    return Group(
        "Light Properties",
        {Row({radio("Ambient", Component::Ambient), radio("Diffuse", Component::Diffuse),
              radio("Specular", Component::Specular)})
             .VisibleIf([this] { return IsDirectional(); })
             .OnChange([this] { editors_.ShowValues(); }),
         editors_.ColorEditor({[this] { return EditedColor(); }, [this](Rgb color) { EditedColor() = color; }})});
}

}  // namespace tsrn
