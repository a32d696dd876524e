#pragma once

#include <functional>

#include "platform/controls.h"
#include "view_gl/layer_controls/layer_choice.h"

namespace tsrn {

/// A tool window's controls for the chosen layer's texture and mask files.
class ImageControls {
public:
    struct Setup {
        std::function<void()> changed;
        /// Whether a folder is also copied to the layers that are not shown.
        ui::Live<bool> reachesHiddenLayers = true;
        bool titlesFileDialog = false;
    };

    ImageControls(TTsrnBase& state, LayerChoice& choice, Setup setup)
        : state_(state), choice_(choice), setup_(std::move(setup)) {}

    /// For a row: which of the two images is shown, and how they are used.
    ui::Controls KindCells();
    ui::Control FileRow();
    ui::Control FileButtons();

    bool HasAnyImage() const { return !choice_.material().texture.empty() || !choice_.material().mask.empty(); }

private:
    enum class Reach { ThisLayer, SameTexture };

    ImageFile& ImageOf(tag_LAYER_DATA& layer) const {
        return showsMask_ ? layer.material.mask : layer.material.texture;
    }
    ImageFile& Image() const { return ImageOf(choice_.layer()); }

    void PickImageFile(Reach reach);
    void EraseImage();
    void CopyFolder();
    void SetMaskColor(bool on);
    void FilesChanged();

    TTsrnBase& state_;
    LayerChoice& choice_;
    Setup setup_;
    bool showsMask_ = false;
};

}  // namespace tsrn
