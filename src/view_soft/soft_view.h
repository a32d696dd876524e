#pragma once

#include "core/state_facet.h"

namespace tsrn {

/// Making the view ready for a model. Both views, snapshots and writing depend on it.
class SoftView : public StateFacet<SoftView> {
public:
    /// Sizes the picture and the viewport, and points the views at the model's main list.
    void ResetSoftView();
    /// Fits the camera to a model that is new to the view, sets `viewReady` and draws.
    void SetUpSoftView();
    /// Clears `viewReady`; with `repaint`, blanks the picture first.
    void ClearSoftViewState(bool repaint);
};

}  // namespace tsrn
