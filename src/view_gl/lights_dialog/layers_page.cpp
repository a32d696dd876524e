/*
 * Edits the material of the chosen layer, or copies parts of it to other layers. A table describes
 * the colour components, and `materialComponent_` picks the one that the colour editor, the
 * fraction editor and Global Copy work on. Each component is given either as a colour or as a
 * fraction of the base colour, as the view options say, and UsesFraction decides which editor is
 * enabled. With RWX materials those options are preset, and an unlit material shows fixed
 * fractions in place of its own.
 */
#include "view_gl/lights_dialog/layers_page.h"

#include "core/state.h"
#include "processing/material_setters.h"
#include "view_gl/layer_controls/normals_group.h"

namespace tsrn {

/// One of a material's colours. Four of them can also be given as a fraction of the base colour.
struct MaterialComponent {
    const char* caption;
    // The colour is read through this pointer but written through `setColor`, so that the setter
    // can keep the rest of the material in step.
    Rgb tag_MATERIAL::* color;
    void (*setColor)(tag_MATERIAL&, const Rgb&);
    float tag_MATERIAL::* fraction = nullptr;
    void (*setFraction)(tag_MATERIAL&, float) = nullptr;
    // Null for a component that is always given as a colour. It must be tested before use, as
    // UsesFraction does.
    bool ViewOptions::* useFraction = nullptr;
    // The fraction shown in place of the stored one while an RWX material is unlit; empty if the
    // stored one still holds.
    std::optional<float> unlitFraction = std::nullopt;
};

namespace {

// The position in this table is also the number of the radio button and the value of
// `materialComponent_`. The setters' names do not follow the captions: "Color" goes through
// SetMaterialDiffuseColor to the base colour, and "Diffuse" through SetMaterialColor.
constexpr MaterialComponent kComponents[] = {
    {"Ambient", &tag_MATERIAL::ambientColor, SetMaterialAmbientColor, &tag_MATERIAL::ambientFraction,
     SetMaterialAmbientFraction, &ViewOptions::ambientFraction, 1.0f},
    {"Color", &tag_MATERIAL::baseColor, SetMaterialDiffuseColor},
    {"Diffuse", &tag_MATERIAL::diffuseColor, SetMaterialColor, &tag_MATERIAL::diffuseFraction,
     SetMaterialDiffuseFraction, &ViewOptions::diffuseFraction, 0.0f},
    {"Specular", &tag_MATERIAL::specularColor, SetMaterialSpecularColor, &tag_MATERIAL::specularFraction,
     SetMaterialSpecularFraction, &ViewOptions::specularFraction},
    {"Emissive", &tag_MATERIAL::secondColor, SetMaterialSecondColor},
    {"Transparency", &tag_MATERIAL::transparencyColor, SetMaterialTransparencyColor, &tag_MATERIAL::transparency,
     SetMaterialTransparency, &ViewOptions::transparencyFraction},
};
// Must stay the index of "Diffuse" in the table above: Ambient is 0, Color 1, Diffuse 2. It
// decides the component chosen at first and when SetFraction recolours the mask texture.
constexpr int kDiffuseComponent = 2;

/// A field of whichever layer is chosen.
template <class T>
ui::Value MaterialField(LayerChoice& choice, T tag_MATERIAL::* field) {
    // The layer is looked up at each read and write, so one control serves whichever layer is
    // chosen. `choice` is held by reference and has to outlive the control.
    return {[&choice, field] { return static_cast<int>(choice.material().*field); },
            [&choice, field](int value) { choice.material().*field = static_cast<T>(value); }};
}

ui::Value TextureModeBit(LayerChoice& choice, TextureMode bit) {
    // Gives the bit itself rather than 1, so a set mode is any number other than 0.
    return {[&choice, bit] { return choice.material().textureModes & bit; },
            [&choice, bit](int on) {
                std::int16_t& modes = choice.material().textureModes;
                // Only this bit changes. With modes of 5, switching off a bit worth 4 leaves 1,
                // and switching it on again gives 5. The operators work in int, hence the cast
                // back.
                modes = static_cast<std::int16_t>(on ? modes | bit : modes & ~bit);
            }};
}

}  // namespace

LayersPage::LayersPage(TTsrnBase& state, ValueEditors& editors)
    : state_(state),
      editors_(editors),
      choice_(state, LayerChoice::Editing::AllLayers),
      images_(state, choice_,
              {.changed = editors.OnChanged(), .reachesHiddenLayers = [&state] { return state.globalApply; }}),
      materialComponent_(kDiffuseComponent) {
    // Opening the page thus already overwrites the options for the use of fractions.
    SetupRwxMaterials();
}

ui::Control LayersPage::Layout() {
    using namespace ui;
    // The fraction options are set before the change is announced, so that the editors and the
    // view go by the new ones.
    const auto switchRwxMaterials = [this] {
        SetupRwxMaterials();
        editors_.Changed();
    };
    return Group(
        "Layers",
        {Combo(choice_.index, [this] { return choice_.names(); })
             .Name("Layer")
             .Hint("Select layer to adjust its material properties")
             .OnChange([this] { editors_.ShowValues(); }),
         TextureGroup(),
         Row({NormalsGroup(state_, choice_, "Vertex Normals", "None", editors_.OnChanged()), ShininessGroup()}),
         Row({Check("Double Sided", MaterialField(choice_, &tag_MATERIAL::doubleSided))
                  .Hint("If checked, display front and back faces of polygons")
                  .OnChange(editors_.OnChanged()),
              Check("RWX Materials", state_.options.view.useRwxMaterials)
                  .Hint("If checked, display using RWX materials")
                  .OnChange(switchRwxMaterials)}),
         RwxGroups(), UseFractionGroup(), Properties(),
         Row({FractionGroup(), Stretch(),
              Button("Global Copy", [this] { GlobalCopy(); }).Hint("Copy selected attribute to all layers"),
              Check("Global Apply", state_.globalApply)
                  .Hint("If set, global copy layer attribute to all layers otherwise only copy to selected layers")})});
}

ui::Control LayersPage::TextureGroup() {
    using namespace ui;
    const auto copyAttributes = [this] {
        CopyMaterialToSameTextureLayers(choice_.layer(), state_.model().layers);
        editors_.Changed();
    };
    Controls top = images_.KindCells();
    // The button joins the cells that ImageControls made, and ends up in the same row.
    top.push_back(
        Button("Copy Attr", copyAttributes).Hint("Copy attributes to layers using same texture").VisibleIf([this] {
            return images_.HasAnyImage();
        }));
    ViewOptions& view = state_.options.view;
    const Control viewSettings =
        Row({Check("Display", view.showTextures).Hint("If checked, display textures"),
             Check("Default", view.defaultTexture)
                 .Hint("If checked, display default texture if there is no texture assigned"),
             Check("Replace Mode", view.textureReplace).Hint("If checked, display texture using GL_REPLACE mode"),
             Check("White Base", view.whiteBase).Hint("If checked, use color white instead of diffuse color")})
            .OnChange(editors_.OnChanged());
    return Group("Texture / Mask", {Row(std::move(top)), images_.FileRow(), images_.FileButtons(), viewSettings});
}

ui::Control LayersPage::ShininessGroup() {
    const Access<float> shininess{[this] { return choice_.material().shininess; },
                                  [this](float value) { choice_.material().shininess = value; }};
    return ui::Group(
        "Shininess",
        {ui::Row(editors_.UnitEditor("Shininess value", shininess, "Enter the Shininess value and press the Enter key",
                                     "Scroll Button: Adjust the Shininess of the material"))});
}

ui::Control LayersPage::RwxGroups() {
    using namespace ui;
    // The combo writes the field directly, so the value is read back and passed through the
    // setter. The layer's normals then have to match: "Vertex" calculates them with the soft
    // angle, "Facet" erases them. If there were none to erase, nothing is announced from here.
    const auto resample = [this] {
        const bool smooth = choice_.material().smoothing;
        SetMaterialSmoothing(choice_.material(), smooth);
        const auto angle = smooth ? std::optional(state_.options.softNormalAngle) : std::nullopt;
        if (SetLayerNormals(state_.model(), choice_.layer(), angle)) editors_.Changed();
    };
    // Enabled under the opposite condition to the "Use Fraction" group, so just one of the two can
    // be used at a time.
    return Column(
               {Row({Group("RWX LightSampling",
                           {Combo(MaterialField(choice_, &tag_MATERIAL::smoothing), {"Facet", "Vertex"})
                                .Name("Light sampling")
                                .OnChange(resample)}),
                     Group("RWX GeometrySampling", {Combo(MaterialField(choice_, &tag_MATERIAL::geometrySampling),
                                                          {"PointCloud", "Wireframe", "Solid"})
                                                        .Name("Geometry sampling")})}),
                Group("RWX TextureModes", {Row({Check("Lit", TextureModeBit(choice_, kTextureLit)),
                                                Check("Filter", TextureModeBit(choice_, kTextureFilter)),
                                                Check("Foreshorten", TextureModeBit(choice_, kTextureForeshorten))})})})
        .OnChange(editors_.OnChanged())
        .EnabledIf([this] { return state_.options.view.useRwxMaterials; });
}

ui::Control LayersPage::UseFractionGroup() {
    using namespace ui;
    Controls checks;
    for (const MaterialComponent& component : kComponents) {
        // "Color" and "Emissive" have no such option and get no check box.
        if (!component.useFraction) continue;
        checks.push_back(Check(component.caption, state_.options.view.*component.useFraction)
                             .Name(fmt::format("Use {}", component.caption))
                             .Hint(fmt::format("Calculate {} as a fraction of the base color", component.caption)));
    }
    // Ticking a box changes which editor applies and what it shows, so the values are shown anew.
    return Group("Use Fraction", {Row(std::move(checks))})
        .OnChange([this] { editors_.ShowValues(); })
        .EnabledIf([this] { return !state_.options.view.useRwxMaterials; });
}

ui::Control LayersPage::Properties() {
    using namespace ui;
    Controls radios;
    for (const MaterialComponent& component : kComponents) {
        const bool isBase = component.color == &tag_MATERIAL::baseColor;
        // The number of buttons made so far is the component's index in the table. Skipping a
        // component in this loop would break that match.
        radios.push_back(Radio(component.caption, materialComponent_, static_cast<int>(radios.size()))
                             .Hint(isBase
                                       ? "Click to adjust base color of material"
                                       : fmt::format("Click to adjust {} component of material", component.caption)));
    }
    // An unlit RWX material shows the base colour times the fixed fraction: for a base of (0.8,
    // 0.4, 0.2), Ambient shows the same colour and Diffuse shows black. Otherwise the stored
    // colour is shown.
    const auto shown = [this] {
        const auto unlit = UnlitFraction();
        return unlit ? choice_.material().baseColor * *unlit : choice_.material().*Component().color;
    };
    return Group(
        "Material Properties",
        {Row({Column(std::move(radios)).OnChange([this] { editors_.ShowValues(); }),
              editors_.ColorEditor({shown, [this](Rgb color) { SetColor(choice_.layer(), color); }}).EnabledIf([this] {
                  // While a fraction is in use the colour follows from the base colour, so it
                  // cannot be edited here.
                  return !UsesFraction();
              })})});
}

ui::Control LayersPage::FractionGroup() {
    const auto shown = [this] {
        // The test comes first because reading through a null member pointer is undefined. A
        // component without a fraction shows 0, in a group that is then hidden.
        return Component().fraction ? UnlitFraction().value_or(choice_.material().*Component().fraction) : 0.0f;
    };
    return ui::Group("Fraction",
                     {ui::Row(editors_.UnitEditor(
                         "Fraction value", {shown, [this](float value) { SetFraction(choice_.layer(), value); }},
                         "Enter the Fraction value and press the Enter key",
                         "Scroll Button: Enter the fraction of the base color of the material to use"))})
        .VisibleIf([this] { return Component().fraction != nullptr; })
        .EnabledIf([this] { return UsesFraction() && !UnlitFraction(); });
}

const MaterialComponent& LayersPage::Component() const {
    // The index is not checked. The radio buttons keep it within the table.
    return kComponents[materialComponent_];
}

bool LayersPage::UsesFraction() const {
    return Component().useFraction && state_.options.view.*Component().useFraction;
}

std::optional<float> LayersPage::UnlitFraction() {
    // It takes three things to get a fixed fraction: RWX materials in use, the material's Lit bit
    // clear, and a component that is given as a fraction. Ambient is then 1 and Diffuse 0, while
    // Specular and Transparency have no fixed fraction and keep their stored ones.
    const bool unlit = state_.options.view.useRwxMaterials && !(choice_.material().textureModes & kTextureLit);
    return unlit && UsesFraction() ? Component().unlitFraction : std::nullopt;
}

void LayersPage::SetColor(tag_LAYER_DATA& layer, const Rgb& color) {
    // Copied before the setter runs, to compare with afterwards. The test is on the result and not
    // on the component, so the mask texture is recoloured whichever setter altered the diffuse
    // colour, and left alone if none did.
    const Rgb diffuse = layer.material.diffuseColor;
    Component().setColor(layer.material, color);
    if (layer.material.diffuseColor != diffuse) state_.UpdateMaskTextureColor(layer);
}

void LayersPage::SetFraction(tag_LAYER_DATA& layer, float fraction) {
    // "Color" and "Emissive" have no setter for a fraction, so for them this does nothing.
    if (!Component().setFraction) return;
    Component().setFraction(layer.material, fraction);
    if (materialComponent_ == kDiffuseComponent) state_.UpdateMaskTextureColor(layer);
}

void LayersPage::GlobalCopy() {
    const tag_MATERIAL& source = choice_.material();
    for (tag_LAYER_DATA* target : choice_.OtherLayers(state_.globalApply)) {
        UsesFraction() ? SetFraction(*target, source.*Component().fraction)
                       : SetColor(*target, source.*Component().color);
    }
    editors_.Changed();
}

/// RenderWare has every colour as a fraction; otherwise only transparency starts as one.
void LayersPage::SetupRwxMaterials() {
    ViewOptions& view = state_.options.view;
    // Switching RWX materials off clears these three, whatever the user had ticked before.
    view.ambientFraction = view.diffuseFraction = view.specularFraction = view.useRwxMaterials;
    view.transparencyFraction = true;
}

}  // namespace tsrn
