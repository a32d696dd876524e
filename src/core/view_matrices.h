#pragma once

#include "core/projection.h"
#include "core/state_facet.h"

namespace tsrn {

/// What the current camera sees. Everything is worked out from the camera when asked for, so nothing goes stale.
class ViewMatrices : public StateFacet<ViewMatrices> {
public:
    Vec3 fixedViewCentre;  ///< Where the host has pinned the camera's target.

    /// The view window's pixels.
    Viewport viewport() const;

    /// The current camera's projection; its `matrix` is the view matrix.
    Projection BuildViewMatrices() const;

    /// From the view's frame back to the model's, for the software view's panning.
    Matrix4 BuildOrbitViewMatrix() const;

    /// The length in the model that one pixel spans at the camera's target.
    double UnitsPerPixel() const;

    /// Returns the main camera's target to its home, or to the centre that it is pinned to.
    void UpdateViewCentre();
};

}  // namespace tsrn
