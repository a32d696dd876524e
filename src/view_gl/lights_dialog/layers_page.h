#pragma once

#include <optional>

#include "view_gl/layer_controls/image_controls.h"
#include "view_gl/lights_dialog/value_editors.h"

namespace tsrn {

struct MaterialComponent;

/// Edits the material and the vertex normals of one layer, and copies from it to the others.
class LayersPage {
public:
    LayersPage(TTsrnBase& state, ValueEditors& editors);

    ui::Control Layout();
    void FillLayersCombo() { choice_.Fill(); }

private:
    ui::Control TextureGroup();
    ui::Control ShininessGroup();
    ui::Control RwxGroups();
    ui::Control UseFractionGroup();
    ui::Control Properties();
    ui::Control FractionGroup();

    const MaterialComponent& Component() const;
    bool UsesFraction() const;
    /// The fraction that an unlit RenderWare material is drawn with, whatever its own.
    std::optional<float> UnlitFraction();
    void SetColor(tag_LAYER_DATA& layer, const Rgb& color);
    void SetFraction(tag_LAYER_DATA& layer, float fraction);
    void GlobalCopy();

    void SetupRwxMaterials();

    TTsrnBase& state_;
    ValueEditors& editors_;
    LayerChoice choice_;
    ImageControls images_;
    int materialComponent_;
};

}  // namespace tsrn
