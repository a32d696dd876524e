/*
 * Lets the user show, pick, erase and copy the texture or mask file of the chosen layer.
 * `showsMask_` decides which of the two images Image() and ImageOf() refer to, so the same buttons
 * serve both. The controls read their values through callbacks, and so follow the chosen layer.
 * Edits of the files and of the mask colour end in FilesChanged, which rebuilds the texture list
 * and then tells the owning window.
 */
#include "view_gl/layer_controls/image_controls.h"

#include "core/state.h"
#include "core/text.h"
#include "io/textures/texture_search.h"
#include "processing/image_identity.h"
#include "processing/material_setters.h"

namespace tsrn {

ui::Controls ImageControls::KindCells() {
    using namespace ui;
    constexpr PixelColor kRed{255, 0, 0};
    return {
        Radio("Texture", showsMask_, false).Hint("Click to dislay texture"),
        Radio("Mask", showsMask_, true).Hint("Click to display mask"), Stretch(),
        Label("UV").Bold().Color(kRed).Hint("Indicates UV texture coordinates are assigned to layer").VisibleIf([this] {
            return choice_.layer().hasUV;
        }),
        Toggle("Invert Mask", {[this] { return choice_.layer().maskColor; }, [this](int on) { SetMaskColor(on); }})};
}

ui::Control ImageControls::FileRow() {
    using namespace ui;
    constexpr int kExtensionWidth = 6;
    return Row({Output([this] { return Image().dir; }).Name("Path").Hint("Texture or Mask path"),
                Output([this] { return Image().name; }).Name("Name").Hint("Texture or Mask name"),
                Output([this] { return Image().ext; })
                    .Name("Extension")
                    .Width(kExtensionWidth)
                    .Hint("Texture or Mask extension")});
}

// The whole row is disabled for a layer that cannot be edited or whose shown image is embedded.
// The handlers behind these buttons rely on that and do not check it again.
ui::Control ImageControls::FileButtons() {
    using namespace ui;
    return Row({Button("Browse...", [this] { PickImageFile(Reach::ThisLayer); })
                    .Hint("Browse for texture or mask for selected layer"),
                Button("Change All...", [this] { PickImageFile(Reach::SameTexture); })
                    .Hint("Change texture on multiple layers")
                    .VisibleIf([this] { return !Image().empty(); }),
                Button("Erase", [this] { EraseImage(); })
                    .Name("Erase texture")
                    .Hint("Erase texture or mask name for selected layer"),
                Button("Copy Path", [this] { CopyFolder(); }).Hint("Copy 'Path Only' attribute to all layers")})
        .EnabledIf([this] { return choice_.CanEdit() && !IsEmbeddedPath(Image().dir); });
}

void ImageControls::PickImageFile(Reach reach) {
    // A copy, not a reference: setting the new file overwrites Image(), and the old value is still
    // needed to find the other layers that use it.
    const ImageFile old = Image();
    const char* title = showsMask_ ? "Open Mask" : "Open Texture";
    const auto chosen =
        state_.OpenFileDialog({.filter = BuildImageFileFilter(showsMask_ ? ImageUse::Mask : ImageUse::Texture),
                               .folder = old.dir,
                               .fileName = old.FileName(),
                               .title = setup_.titlesFileDialog ? title : ""});
    // A cancelled dialog leaves the files and the texture list as they were.
    if (!chosen) return;
    (showsMask_ ? SetMaterialMaskFile : SetMaterialTextureFile)(choice_.material(), chosen->path());

    // Without an old image there is nothing to match, so only the chosen layer changes.
    if (reach == Reach::SameTexture && !old.empty()) {
        // This goes through hidden layers too, and compares only images of the shown kind:
        // changing a mask never touches a texture.
        for (tag_LAYER_DATA& layer : state_.model().layers) {
            ImageFile& image = ImageOf(layer);
            if (IsSameImage(image, old) && !IsEmbeddedPath(image.dir)) image = Image();
        }
    }
    FilesChanged();
}

void ImageControls::EraseImage() {
    Image() = {};
    FilesChanged();
}

void ImageControls::CopyFolder() {
    if (!HasAnyImage()) return;
    // The reference stays good through the loop, because OtherLayers leaves out the chosen layer
    // that owns this string.
    const std::string& folder = Image().dir;
    for (tag_LAYER_DATA* target : choice_.OtherLayers(setup_.reachesHiddenLayers())) {
        // An embedded image of the shown kind excludes the whole layer, its other image included.
        if (IsEmbeddedPath(ImageOf(*target).dir)) continue;
        // Both images get the folder, whichever is shown. One without a file is skipped, so that
        // it does not end up as a bare folder; only an empty folder is copied to it.
        for (ImageFile* image : {&target->material.texture, &target->material.mask}) {
            // An embedded image would be lost with its folder.
            if ((!image->empty() || folder.empty()) && !IsEmbeddedPath(image->dir)) image->dir = folder;
        }
    }
    FilesChanged();
}

void ImageControls::SetMaskColor(bool on) {
    // The toggle sits outside the row of file buttons, so it needs a check of its own.
    if (!choice_.CanEdit()) return;
    choice_.layer().maskColor = on;
    state_.ApplyMaskColor(choice_.layer());
    FilesChanged();
}

void ImageControls::FilesChanged() {
    // The list is rebuilt first, so that the window's callback already finds the new one.
    state_.RebuildTextureList();
    setup_.changed();
}

}  // namespace tsrn
