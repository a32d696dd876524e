#include "view_soft/view_base.h"

#include <algorithm>

#include "core/state.h"
#include "platform/view_window.h"
#include "view_soft/solid_paint.h"
#include "view_soft/wireframe_paint.h"

namespace tsrn {

void TViewBase::PaintWireframe() {
    if (!CanPaint() || model().hasLandscape) return;
    wireframePending_ = true;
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
    state().ResetErrors();
    const ScopedHourglass hourglass(state());
    const SolidColors colors(state(), shaded);
    DrawSolid(BeginFrame(colors.palette()), colors);
    Present();
}

void TViewBase::PaintDragPreview() {
    if (!CanPaint()) return;
    DrawDragPreview(BeginFrame(state().colorMap));
    Present();
}

void TViewBase::Refresh() {
    if (state().options.view.paintingSuspended || !model().viewReady) return;
    wireframePending_ = false;
    std::ranges::fill(backBitmap_.pixels(), model().hasLandscape ? kDemBackground : 0);
    Present();
}

const TMy_Bitmap& TViewBase::Picture() {
    const Viewport viewport = state().viewport();
    if (wireframePending_ || backBitmap_.Width() != viewport.width || backBitmap_.Height() != viewport.height) {
        const bool pending = wireframePending_;
        const Frame frame = BeginFrame(state().colorMap);
        if (pending && model().viewReady && model().displayDataList) {
            // TODO(DescribeEditDisplay): what the active edit tool wants shown.
            DrawWireframe(frame, EditDisplay{});
            state().cancelled = false;
        }
    }
    return backBitmap_;
}

Frame TViewBase::BeginFrame(std::span<const Rgb8> palette, std::uint8_t background) {
    wireframePending_ = false;
    backBitmap_.SetSize(state().viewport().width, state().viewport().height, BitmapFormat::pf8bit);
    std::ranges::fill(backBitmap_.pixels(), background);
    std::ranges::transform(palette.first(kPenCount), backBitmap_.colorTable().begin(), [](const Rgb8& color) {
        return PixelColor{color.r, color.g, color.b};
    });
    return {state(), WireCanvas(backBitmap_, state().BuildViewMatrices())};
}

void TViewBase::Present() {
    state().form().RefreshSoftImage();
}

bool TViewBase::CanPaint() const {
    return !state().options.view.paintingSuspended && model().viewReady && model().displayDataList &&
           !model().openGlMode;
}

}  // namespace tsrn
