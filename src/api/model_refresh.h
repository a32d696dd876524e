// Bringing the layers, the measures and the view up to date after an export has changed the model.
#pragma once

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::api {

/// Redraws a model whose look has changed in any layer. Nothing happens without geometry.
void RebuildView(TTsrnBase& state);

/// Draws the model again or, without one, the empty view.
void UpdateOrClearView(TTsrnBase& state);

/// Cleans and measures what the host has built, and sets the view up for it.
void FinishTransfer(TTsrnBase& state);

}  // namespace tsrn::api
