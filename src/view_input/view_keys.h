#pragma once

#include "platform/view_events.h"

namespace tsrn {

class TTsrnBase;

/// Runs the view's command for a key. Only keys pressed with Ctrl have one.
void KeyDown(TTsrnBase& state, Key key, Modifiers modifiers);

}  // namespace tsrn
