#pragma once

#include "core/engine.h"
#include "platform/bitmap.h"
#include "view_soft/frame.h"

namespace tsrn {

/// The software view: it draws the model into a picture of 256 colours, without OpenGL and without a display.
/// Nothing is painted while painting is suspended, the view is not ready or OpenGL draws the model.
class TViewBase final : public Engine {
public:
    static constexpr EngineId kId = EngineId::SoftView;
    using Engine::Engine;

    /// Asks for the wireframe. Every read and change ends here, and most hosts never look, so it is only drawn when
    /// `Picture` is next called.
    void PaintWireframe();
    /// Asks in the same way for the landscape.
    void PaintLandscape();
    /// Solid, in shades of the pens or in the colours of the active tool.
    void PaintCurrentMode();
    /// Solid, in greys.
    void PaintShadedView();
    /// Paints the picture again if it is a solid one, and tells whether it did.
    bool RepeatSolidPaint();
    /// A quick frame for a drag, from where the camera now stands.
    void PaintDragPreview();
    /// Blanks the picture.
    void Refresh();

    /// What the window shows. It is black until something has been painted at its present size.
    const TMy_Bitmap& Picture();

    /// For other painters: a view-sized picture filled with `background`, to draw in and then `Present`.
    Frame BeginFrame(std::span<const Rgb8> palette, std::uint8_t background = 0);
    void Present();

private:
    enum class Pending { Nothing, Wireframe, Landscape };
    enum class Solid { No, InColors, InGreys };

    bool CanPaint() const;
    Frame BeginLandscapeFrame();
    void PaintSolid(bool shaded);

    TMy_Bitmap backBitmap_;
    Pending pending_ = Pending::Nothing;
    Solid solid_ = Solid::No;  ///< What the picture is.
};

}  // namespace tsrn
