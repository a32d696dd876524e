#pragma once

#include "core/state_facet.h"
#include "core/view_camera.h"

namespace tsrn {

/// The cameras that walk through the model. A camera's index is 0 for the main one, and then counts the roaming ones.
class RoamingCameras : public StateFacet<RoamingCameras> {
public:
    int CameraCount() const;
    /// Null for a bad index.
    tag_VIEW_CAMERA* FindCamera(int index);
    void AddRoamingCameras(int count);
    void FreeAllRoamingCameras();
    bool SwitchCamera(int index);

    /// Places a roaming camera; false for the main one, or without geometry.
    bool SetCameraVectors(tag_VIEW_CAMERA& camera, const CameraPose& pose);
    /// Starts a roaming camera's axes, distances and angles afresh from its pose, unless that has no direction.
    void ComputeCameraFrame(tag_VIEW_CAMERA& camera);

    // These move the current camera and redraw; false unless it is a roaming one.
    bool MoveRoamingAheadBack(double distance);
    bool MoveRoamingRightLeft(double distance);
    bool MoveRoamingUpDown(double distance);
    /// Positive degrees turn to the right.
    bool MoveRoamingTurn(double degrees);

private:
    bool IsRoaming() const;
    bool Walk(const Vec3& way);
};

/// A roaming camera's pose, after its moves or as last drawn; the main camera's is worked out from its angles.
CameraPose GetRoamingData(const tag_VIEW_CAMERA& camera, bool asDrawn);

}  // namespace tsrn
