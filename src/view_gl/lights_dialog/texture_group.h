/*
 * Declares the controls for one layer's texture and mask, which share a single set of methods
 * through showsMask_. The chosen layer comes from a LayerChoice held by reference, so it must
 * outlive this object and can change between calls.
 */
#pragma once

#include "view_gl/lights_dialog/layer_choice.h"
#include "view_gl/lights_dialog/value_editors.h"

namespace tsrn {

/// The Layers page's controls for the chosen layer's texture and mask files.
class TextureGroup {
public:
    TextureGroup(TTsrnBase& state, ValueEditors& editors, LayerChoice& choice)
        : state_(state), editors_(editors), choice_(choice) {}

    ui::Control Layout();

private:
    enum class Reach { ThisLayer, SameTexture };

    ui::Control FileButtons();
    ui::Control ViewSettings();

    // Returns the layer's own file, so assigning to the result changes the material.
    ImageFile& ImageOf(tag_LAYER_DATA& layer) const {
        return showsMask_ ? layer.material.mask : layer.material.texture;
    }
    ImageFile& Image() const { return ImageOf(choice_.layer()); }
    bool HasAnyImage() const { return !choice_.material().texture.empty() || !choice_.material().mask.empty(); }

    void ChooseTextureFile(Reach reach);
    void CopyFolder();
    void FilesChanged();

    TTsrnBase& state_;
    ValueEditors& editors_;
    LayerChoice& choice_;
    bool showsMask_ = false;
};

}  // namespace tsrn
