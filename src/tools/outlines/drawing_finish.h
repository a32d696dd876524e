#pragma once

namespace tsrn {

class TTsrnBase;

/// Finishes a model that a tool has drawn as if it had been read, whatever file was read before and at whatever scale,
/// and sets the view up for it. False, with the model cleared, when it is empty or the error counter is set.
bool FinishDrawing(TTsrnBase& state);

}  // namespace tsrn
