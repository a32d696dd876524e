/*
 * Shows and changes the texture or mask file of the chosen layer, and carries such changes over to
 * other layers. The showsMask_ flag decides which of the two files Image() and ImageOf() refer to,
 * so the same controls and methods serve both. Edits to the files end in FilesChanged(), which
 * rebuilds the texture list before the view is redrawn. Images with an embedded path are kept out
 * of browsing, erasing and copying of folders.
 */
#include "view_gl/lights_dialog/texture_group.h"

#include "core/state.h"
#include "core/text.h"
#include "io/textures/texture_search.h"
#include "processing/material_setters.h"

namespace tsrn {

ui::Control TextureGroup::Layout() {
    using namespace ui;
    constexpr PixelColor kRed{255, 0, 0};
    constexpr int kExtensionWidth = 6;
    const Value maskColor{[this] { return choice_.layer().maskColor; },
                          [this](int on) { choice_.layer().maskColor = on; }};
    const auto applyMaskColor = [this] {
        if (choice_.IsChosen()) state_.ApplyMaskColor(choice_.layer());
        FilesChanged();
    };
    const auto copyAttributes = [this] {
        CopyMaterialToSameTextureLayers(choice_.layer(), state_.model().layers);
        editors_.Changed();
    };
    // Path, name and extension are given as functions that call Image(), so they follow both the
    // chosen layer and the Texture/Mask switch without a handler on the radios.
    return Group("Texture / Mask",
                 {Row({Radio("Texture", showsMask_, false).Hint("Click to dislay texture"),
                       Radio("Mask", showsMask_, true).Hint("Click to display mask"), Stretch(),
                       Label("UV")
                           .Bold()
                           .Color(kRed)
                           .Hint("Indicates UV texture coordinates are assigned to layer")
                           .VisibleIf([this] { return choice_.layer().hasUV; }),
                       Toggle("Invert Mask", maskColor).OnChange(applyMaskColor),
                       Button("Copy Attr", copyAttributes)
                           .Hint("Copy attributes to layers using same texture")
                           .VisibleIf([this] { return HasAnyImage(); })}),
                  Row({Output([this] { return Image().dir; }).Name("Path").Hint("Texture or Mask path"),
                       Output([this] { return Image().name; }).Name("Name").Hint("Texture or Mask name"),
                       Output([this] { return Image().ext; })
                           .Name("Extension")
                           .Width(kExtensionWidth)
                           .Hint("Texture or Mask extension")}),
                  FileButtons(), ViewSettings()});
}

ui::Control TextureGroup::FileButtons() {
    using namespace ui;
    const auto erase = [this] {
        Image() = {};
        FilesChanged();
    };
    // The whole row is disabled without a chosen layer or when the shown image is embedded.
    // "Change All..." also needs an image to be there, since it finds the other layers by its
    // name.
    return Row({Button("Browse...", [this] { ChooseTextureFile(Reach::ThisLayer); })
                    .Hint("Browse for texture or mask for selected layer"),
                Button("Change All...", [this] { ChooseTextureFile(Reach::SameTexture); })
                    .Hint("Change texture on multiple layers")
                    .VisibleIf([this] { return !Image().empty(); }),
                Button("Erase", erase).Name("Erase texture").Hint("Erase texture or mask name for selected layer"),
                Button("Copy Path", [this] { CopyFolder(); }).Hint("Copy 'Path Only' attribute to all layers")})
        .EnabledIf([this] { return choice_.IsChosen() && !IsEmbeddedPath(Image().dir); });
}

ui::Control TextureGroup::ViewSettings() {
    using namespace ui;
    ViewOptions& view = state_.options.view;
    return Row({Check("Display", view.showTextures).Hint("If checked, display textures"),
                Check("Default", view.defaultTexture)
                    .Hint("If checked, display default texture if there is no texture assigned"),
                Check("Replace Mode", view.textureReplace).Hint("If checked, display texture using GL_REPLACE mode"),
                Check("White Base", view.whiteBase).Hint("If checked, use color white instead of diffuse color")})
        .OnChange(editors_.OnChanged());
}

void TextureGroup::ChooseTextureFile(Reach reach) {
    // A copy, not a reference: the setter below overwrites the layer's image, and the old name is
    // still needed to find the layers that shared it.
    const ImageFile old = Image();
    const auto chosen =
        state_.OpenFileDialog({.filter = BuildImageFileFilter(showsMask_ ? ImageUse::Mask : ImageUse::Texture),
                               .folder = old.dir,
                               .fileName = old.FileName()});
    if (!chosen) return;
    (showsMask_ ? SetMaterialMaskFile : SetMaterialTextureFile)(choice_.material(), chosen->path());

    if (reach == Reach::SameTexture && !old.empty()) {
        // Names are compared without regard to case, and folder and extension do not count: if the
        // old name was "skin", a layer with "SKIN" in another folder is changed too. Only the kind
        // of file on show is compared and replaced.
        for (tag_LAYER_DATA& layer : state_.model().layers) {
            ImageFile& image = ImageOf(layer);
            if (EqualsNoCase(image.name, old.name) && !IsEmbeddedPath(image.dir)) image = Image();
        }
    }
    FilesChanged();
}

void TextureGroup::CopyFolder() {
    if (!HasAnyImage()) return;
    // The reference stays good even if the chosen layer is among the targets, as its own folder is
    // then merely written onto itself.
    const std::string& folder = Image().dir;
    for (tag_LAYER_DATA* target : choice_.Targets()) {
        // An embedded image of the kind on show excludes the target altogether, its other file
        // included.
        if (IsEmbeddedPath(ImageOf(*target).dir)) continue;
        // Texture and mask both get the folder, though it is read from the one on show. An empty
        // image is passed over unless the folder is empty too, so it does not end up with a folder
        // alone.
        for (ImageFile* image : {&target->material.texture, &target->material.mask}) {
            // An embedded image would be lost with its folder.
            if ((!image->empty() || folder.empty()) && !IsEmbeddedPath(image->dir)) image->dir = folder;
        }
    }
    FilesChanged();
}

// The list is rebuilt first because Changed() may redraw at once.
void TextureGroup::FilesChanged() {
    state_.RebuildTextureList();
    editors_.Changed();
}

}  // namespace tsrn
