#pragma once

#include <optional>

#include "core/state_facet.h"
#include "platform/screen_types.h"

namespace tsrn {

/// Opens the lights and materials dialog, keeps it in step with the model, and holds what outlasts it.
class LightsWindow : public StateFacet<LightsWindow> {
public:
    void ShowLightsDialog();

    /// The list of layers has changed: the dialog turns to its Layers page and chooses the first.
    void RefreshLightsDialogLayers();
    /// Materials have changed.
    void RefreshLightsDialogLayerPage();

    /// Copying to other layers also reaches the hidden ones.
    bool globalApply = true;
    /// Where the dialog was when it was last left.
    std::optional<PixelPoint> lightsDialogPosition;
};

}  // namespace tsrn
