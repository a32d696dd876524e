/*
 * Keeps one 8-bit picture and decides when it is redrawn. Wireframe and landscape requests are
 * only noted in `pending_` and carried out by Picture, while solid paints and drag previews are
 * drawn at once. All drawing starts in BeginFrame, which forgets both the waiting request and the
 * kind of the last picture. Present then tells the window to fetch the result.
 */
#include "view_soft/view_base.h"

#include <algorithm>

#include "core/state.h"
#include "platform/view_window.h"
#include "view_soft/landscape_paint.h"
#include "view_soft/solid_paint.h"
#include "view_soft/wireframe_paint.h"

namespace tsrn {

void TViewBase::PaintWireframe() {
    if (!CanPaint() || model().hasLandscape) return;
    pending_ = Pending::Wireframe;
    Present();
}

void TViewBase::PaintLandscape() {
    if (!CanPaint()) return;
    pending_ = Pending::Landscape;
    Present();
}

void TViewBase::PaintCurrentMode() {
    PaintSolid(false);
}

void TViewBase::PaintShadedView() {
    PaintSolid(true);
}

void TViewBase::PaintSolid(bool shaded) {
    if (!CanPaint()) return;
    const ScopedHourglass hourglass(state());
    const SolidColors colors(state(), shaded);
    DrawSolid(BeginFrame(colors.palette()), colors);
    // Must follow BeginFrame, which resets `solid_`.
    solid_ = shaded ? Solid::InGreys : Solid::InColors;
    Present();
}

bool TViewBase::RepeatSolidPaint() {
    // A waiting request is newer than the solid picture, and asking for it does not clear
    // `solid_`, so both are tested.
    if (solid_ == Solid::No || pending_ != Pending::Nothing || !CanPaint()) return false;
    PaintSolid(solid_ == Solid::InGreys);
    return true;
}

void TViewBase::PaintDragPreview() {
    if (!CanPaint()) return;
    DrawDragPreview(model().hasLandscape ? BeginLandscapeFrame() : BeginFrame(state().colorMap));
    Present();
}

void TViewBase::Refresh() {
    if (state().options.view.paintingSuspended || !model().viewReady) return;
    // Dropped so that the next Picture does not draw over the blank.
    pending_ = Pending::Nothing;
    solid_ = Solid::No;
    std::ranges::fill(backBitmap_.pixels(), model().hasLandscape ? kDemBackground : 0);
    Present();
}

const TMy_Bitmap& TViewBase::Picture() {
    const Viewport viewport = state().viewport();
    const bool resized = backBitmap_.Width() != viewport.width || backBitmap_.Height() != viewport.height;
    const bool ready = model().viewReady && model().displayDataList;
    if (pending_ == Pending::Landscape && ready && model().hasLandscape) {
        const ScopedHourglass hourglass(state());
        DrawLandscape(BeginLandscapeFrame());
    } else if (pending_ == Pending::Wireframe && ready) {
        DrawWireframe(BeginFrame(state().colorMap), DescribeEditDisplay(state()));
    } else if (pending_ != Pending::Nothing || resized) {
        // Reached when a request can no longer be met, or when the size changed with nothing
        // waiting: the picture becomes blank at the present size.
        BeginFrame(state().colorMap);
    }
    return backBitmap_;
}

Frame TViewBase::BeginFrame(std::span<const Rgb8> palette, std::uint8_t background) {
    pending_ = Pending::Nothing;
    solid_ = Solid::No;
    // An earlier cancel must not stop the new frame.
    state().cancelled = false;
    // The size is set before the fill and the canvas, which both work on the resized pixels.
    backBitmap_.SetSize(state().viewport().width, state().viewport().height, BitmapFormat::pf8bit);
    std::ranges::fill(backBitmap_.pixels(), background);
    // The palette must hold at least `kPenCount` entries; any beyond that are ignored.
    std::ranges::transform(palette.first(kPenCount), backBitmap_.colorTable().begin(),
                           [](const Rgb8& color) { return PixelColor{color.r, color.g, color.b}; });
    return {state(), WireCanvas(backBitmap_, state().BuildViewMatrices())};
}

Frame TViewBase::BeginLandscapeFrame() {
    return BeginFrame(state().demColorMap, kDemBackground);
}

void TViewBase::Present() {
    state().form().RefreshSoftImage();
}

bool TViewBase::CanPaint() const {
    return !state().options.view.paintingSuspended && model().viewReady && model().displayDataList &&
           !model().openGlMode;
}

}  // namespace tsrn
