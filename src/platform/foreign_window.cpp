#include "platform/foreign_window.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

namespace tsrn::platform {
namespace {

constexpr int kColorDepth = 24;

using Connection = std::unique_ptr<xcb_connection_t, decltype(&xcb_disconnect)>;
using WindowGeometry = std::unique_ptr<xcb_get_geometry_reply_t, decltype(&std::free)>;

/// Waits for the server, which by then has carried out every earlier request.
WindowGeometry QueryGeometry(xcb_connection_t* connection, xcb_drawable_t window) {
    return {xcb_get_geometry_reply(connection, xcb_get_geometry(connection, window), nullptr), std::free};
}

}  // namespace

// Qt cannot paint on a window that it has not made, so this talks to the server itself.
void CopyToForeignWindow(std::uintptr_t window, const TMy_Bitmap& bitmap) {
    const Connection connection(xcb_connect(nullptr, nullptr), xcb_disconnect);
    if (xcb_connection_has_error(connection.get())) return;
    const auto target = static_cast<xcb_drawable_t>(window);
    const WindowGeometry geometry = QueryGeometry(connection.get(), target);
    if (!geometry || geometry->depth < kColorDepth) return;

    TMy_Bitmap visible(std::min<int>(bitmap.Width(), geometry->width), std::min<int>(bitmap.Height(), geometry->height),
                       BitmapFormat::pf32bit);
    visible.Draw(0, 0, bitmap);
    visible.SetBitmapAlpha(TMy_Bitmap::kOpaque);

    const xcb_gcontext_t context = xcb_generate_id(connection.get());
    xcb_create_gc(connection.get(), context, target, 0, nullptr);
    // A row always fits into one request; a whole picture may not.
    for (int y = 0; y < visible.Height(); ++y) {
        xcb_put_image(connection.get(), XCB_IMAGE_FORMAT_Z_PIXMAP, target, context, visible.Width(), 1, 0, y, 0,
                      geometry->depth, visible.Stride(), visible.ScanLine(y));
    }
    QueryGeometry(connection.get(), target);
}

}  // namespace tsrn::platform
