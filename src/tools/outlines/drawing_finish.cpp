/*
 * Runs the closing steps of a file read on a tool's drawing, overriding reader kind and scale
 * until it returns, then resets the view.
 */
#include "tools/outlines/drawing_finish.h"

#include "core/scope_guard.h"
#include "core/state.h"

namespace tsrn {

bool FinishDrawing(TTsrnBase& state) {
    const ScopedValue asDrawing(state.readerKind, ReaderKind::Dxf);
    const ScopedValue unscaled(state.readScale, 1);
    if (!state.FinishRead()) return false;
    state.ShowStatusText("Open view window.", StatusMode::OncePerSecond);
    state.ResetSoftView();
    state.SetUpSoftView();
    state.ClearStatusText();
    return true;
}

}  // namespace tsrn
