#pragma once

#include <optional>

#include "view_gl/lights_dialog/texture_group.h"

namespace tsrn {

struct MaterialComponent;

/// Edits the material and the vertex normals of one layer, and copies from it to the others.
class LayersPage {
public:
    LayersPage(TTsrnBase& state, ValueEditors& editors);

    ui::Control Layout();
    void FillLayersCombo() { choice_.Fill(); }

private:
    ui::Control NormalsGroup();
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
    bool HasNormals();
    /// Without an angle they are erased.
    void SetNormals(std::optional<double> smoothingAngle);

    TTsrnBase& state_;
    ValueEditors& editors_;
    LayerChoice choice_;
    TextureGroup textures_;
    int materialComponent_;
};

}  // namespace tsrn
