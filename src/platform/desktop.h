// The display, the pointer, cursors and the event loop. Positions and sizes are in the screen's own pixels.
#pragma once

#include <cstdint>

#include "platform/screen_types.h"

namespace tsrn {

/// An X11 window id; 0 for none.
using WindowHandle = std::uintptr_t;

enum class Cursor {
    Help = -20,
    Hourglass = -11,
    Default = 0,
    Triangle = 28,
    Quad,
    Vertex,
    VertexFirst,
    VertexConnect,
    VertexAnywhere,
    VertexErase,
    VertexClearAll,
    VertexSwitchFirst,
    VertexRotate,
    VertexScale,
    VertexSlide,
    VertexSnap,
    AddEdge,
    PickEdge,
    DragFirst,
    DragConnect,
    DragAnywhere,
    DragErase,
    DragClearAll,
    DragSwitchFirst,
    AddTriangle,
    TapeMeasure,
};

/// Whether windows can be opened. Opens none itself.
bool HasDisplay();

/// Whether any window has been made yet. Until then only the host can change anything.
bool HasOpenedWindows();

/// With false, the library behaves as with no display even where there is one.
void AllowWindows(bool allowed);

/// With no display, the size of an imagined screen that is large enough for any snapshot.
PixelSize ScreenSize();

/// With no window, the position last set.
PixelPoint PointerPosition();
void SetPointerPosition(PixelPoint position);

/// Shows a cursor over all of the library's windows; `Cursor::Default` gives each its own again.
void OverrideCursor(Cursor cursor);

/// Whether a modal dialog or a message box of the library is waiting for its answer.
bool IsModalWindowOpen();

/// Handles the waiting events of the library's windows and runs the timers that are due. Never waits.
void PumpEvents();

}  // namespace tsrn
