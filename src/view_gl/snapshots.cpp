// The OpenGL view as a picture in memory.
#include <algorithm>

#include "core/scope_guard.h"
#include "core/state.h"
#include "platform/bitmap.h"
#include "platform/view_window.h"
#include "view_gl/renderer.h"
#include "view_gl/scene/scene_render.h"

namespace tsrn {
namespace {

std::size_t ImageBytes(PixelSize size) {
    // Widening the first factor makes the whole product run in size_t, so a large picture does not
    // overflow int.
    return static_cast<std::size_t>(size.width) * size.height * OpenGlView::kImageBytesPerPixel;
}

}  // namespace

SnapshotResult OpenGlView::RenderSnapshot(PixelSize size, std::span<std::uint8_t> rgba) {
    if (!model().openGlMode) return SnapshotResult::NotRunning;
    if (size.width < 1 || size.height < 1 || rgba.size() < ImageBytes(size)) return SnapshotResult::BadArguments;
    if (!model().viewReady) return SnapshotResult::NotDrawn;

    // Focus is taken only if the form does not want it already, and the guard below returns it on
    // every way out, including a failed draw.
    const bool takesFocus = state().options.mouse.focusDuringDrags && !state().form().WantsFocus();
    if (takesFocus) state().form().TakeFocus();
    const ScopeExit giveFocusBack([&] {
        if (takesFocus) state().form().RestoreFocus();
    });
    const bool drawn = state().engine<TTsrnOGL>().DrawOffScreen(
        size, {0, 0, size.width, size.height}, PickKind::None, [&](GlFrame& frame) {
            RenderScene(frame);
            // Reads within the callback, after the scene is drawn. Pixels of four bytes meet the
            // default row alignment, so the rows are packed without gaps.
            glReadPixels(0, 0, size.width, size.height, GL_RGBA, GL_UNSIGNED_BYTE, rgba.data());
        });
    return drawn ? SnapshotResult::Done : SnapshotResult::NotDrawn;
}

bool OpenGlView::RenderOglThumbnail(TMy_Bitmap& bitmap) {
    const PixelSize size{bitmap.Width(), bitmap.Height()};
    std::vector<std::uint8_t> rgba(ImageBytes(size));
    if (RenderSnapshot(size, rgba) != SnapshotResult::Done) return false;

    const std::uint8_t* pixel = rgba.data();
    // glReadPixels delivers the bottom row first, so the bitmap is filled from its last row
    // upwards.
    for (int row = size.height - 1; row >= 0; --row) {
        std::uint8_t* bgr = bitmap.ScanLine(row);
        for (int x = 0; x < size.width; ++x, pixel += kImageBytesPerPixel) {
            // Copying backwards turns R, G, B into B, G, R. At three bytes per pixel the alpha is
            // left out.
            bgr = std::reverse_copy(pixel, pixel + bitmap.BytesPerPixel(), bgr);
        }
    }
    return true;
}

}  // namespace tsrn
