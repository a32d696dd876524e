#pragma once

#include "core/dialogs.h"
#include "platform/dialog.h"
#include "tools/uv/transform_group.h"
#include "view_gl/layer_controls/image_controls.h"

namespace tsrn {

/// "Create UV Coordinates": the images, normals, UV transform and projection of one layer at a time. A layer that is
/// not shown can be looked at, but its buttons do nothing.
class TCreateUVDialog final : public Dialog {
public:
    static constexpr ToolWindow kToolWindow = ToolWindow::CreateUv;

    explicit TCreateUVDialog(TTsrnBase& state);

private:
    ui::Control Layout() override;
    bool Accept() override;

    ui::Control TextureGroup();
    ui::Control SettingsFileButtons();
    ui::Control ProjectionGroup();
    ui::Control PlanarFlagsGroup();
    ui::Control CoordinatesGroup();

    tag_LAYER_DATA& layer() { return choice_.layer(); }
    void ChooseLayer(int index);

    void Project(UvKind kind);
    void ReapplyProjection();
    void Erase();
    void RedrawLayer();

    std::optional<std::string> ChooseSettingsFile(FileUse use);
    void ReadTuv();
    void SaveTuv();

    /// Turns the model the way the view shows it, so that it can be projected from there.
    void AdjustCoordinates();
    void RestoreVertexCoordinates();
    void ShowMovedModel();

    TTsrnBase& state_;
    LayerChoice choice_;
    ImageControls images_;
    TransformGroup transform_;
};

}  // namespace tsrn
