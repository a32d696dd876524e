#pragma once

#include "core/state_facet.h"
#include "core/vector.h"

namespace tsrn {

/// The end of every change to the model or the camera: redrawing whichever view is active.
class ViewRefresh : public StateFacet<ViewRefresh> {
public:
    /// Redraws in the way that the model's kind and the active tool call for.
    void UpdateView();
    /// Rebuilds the view matrices and draws; the software view returns to its wireframe. Not for landscapes.
    void RedrawView();
    /// Draws a landscape.
    void RefreshDemView();
    /// Draws again after a change of colours or overlays; the software view paints solid.
    void RepaintView();

    /// Turns the main camera to these angles, in degrees. Not while the mouse picks mesh locations.
    void SetCameraView(const Vec3& angles);
};

}  // namespace tsrn
