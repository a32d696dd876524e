/*
 * Exported functions for a set of cameras that the host addresses by index. Functions that take an
 * index for reading or setting data go through CallOnCamera, which looks the camera up and gives 0
 * if there is none. The move functions take no index and go through MoveRoaming, which cleans the
 * amount and calls the chosen member function on the state. Pointers and axis numbers are mostly
 * checked before the state is entered.
 */
#include "api/call.h"
#include "api/host_values.h"
#include "tsrn/roaming.h"

namespace tsrn::api {
namespace {

/// Runs the body of an export on the state and a camera. Gives 0 for a bad index.
template <class Body>
int CallOnCamera(int index, Body body) {
    return Call(0, [&](TTsrnBase& state) {
        tag_VIEW_CAMERA* camera = state.FindCamera(index);
        // The && keeps the body from running without a camera and reduces the result to 0 or 1.
        return camera && body(state, *camera);
    });
}

// The move is chosen by a pointer to a member of RoamingCameras and called on the state, which
// works because TTsrnBase derives from that class.
int MoveRoaming(bool (RoamingCameras::*move)(double), double amount) {
    return Call(0, [&](TTsrnBase& state) { return (state.*move)(SanitizeDouble(amount)); });
}

// Guards the indexing of the locks and angles, which have one entry for each of the axes 0, 1 and
// 2.
bool IsAxis(int axis) {
    return axis >= 0 && axis < 3;
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_Roaming_Camera_Count() {
    return Call(0, [](TTsrnBase& state) { return state.CameraCount(); });
}

// Gives the total number of cameras afterwards, not the number added, so the host must compare it
// with the earlier count to see what changed.
int Tsrn_Add_Roaming_Cameras(int count) {
    Call([&](TTsrnBase& state) { state.AddRoamingCameras(count); });
    return Tsrn_Roaming_Camera_Count();
}

// The result is the count that remains after freeing, not a success flag.
int Tsrn_Free_All_Roaming_Cameras() {
    Call([](TTsrnBase& state) { state.FreeAllRoamingCameras(); });
    return Tsrn_Roaming_Camera_Count();
}

int Tsrn_Switch_OGL_Camera(int camera) {
    return Call(0, [&](TTsrnBase& state) { return state.SwitchCamera(camera); });
}

int Tsrn_Get_Roaming_Data(int index, double* eye, double* target, double* up, int asDrawn) {
    if (!AllGiven(eye, target, up)) return 0;
    return CallOnCamera(index, [&](TTsrnBase& state, tag_VIEW_CAMERA& camera) {
        const CameraPose pose = GetRoamingData(camera, asDrawn != 0);
        StorePoint(pose.eye, state.options.axisOrder, eye);
        StorePoint(pose.target, state.options.axisOrder, target);
        // The up vector is a direction and is copied without the axis order, unlike the two
        // points. Tsrn_Set_Roaming_Data reads it the same way, so the two must change together.
        StoreTriple(pose.up, up);
        return true;
    });
}

int Tsrn_Set_Roaming_Data(int index, const double* eye, const double* target, const double* up) {
    if (!AllGiven(eye, target, up)) return 0;
    return CallOnCamera(index, [&](TTsrnBase& state, tag_VIEW_CAMERA& camera) {
        const AxisOrder order = state.options.axisOrder;
        // The result comes from SetCameraVectors, so a found camera and valid pointers do not by
        // themselves mean success.
        return state.SetCameraVectors(
            camera, {LoadPoint(eye, order), LoadPoint(target, order), SanitizeVector(LoadTriple(up))});
    });
}

int Tsrn_Move_Roaming_AheadBack(double distance) {
    return MoveRoaming(&RoamingCameras::MoveRoamingAheadBack, distance);
}

int Tsrn_Move_Roaming_RightLeft(double distance) {
    return MoveRoaming(&RoamingCameras::MoveRoamingRightLeft, distance);
}

int Tsrn_Move_Roaming_UpDown(double distance) {
    return MoveRoaming(&RoamingCameras::MoveRoamingUpDown, distance);
}

int Tsrn_Move_Roaming_Turn(double degrees) {
    return MoveRoaming(&RoamingCameras::MoveRoamingTurn, degrees);
}

int Tsrn_Get_Roaming_FieldOfView(int index, double* degrees) {
    return CallOnCamera(index, [&](TTsrnBase&, tag_VIEW_CAMERA& camera) {
        if (degrees) *degrees = camera.fieldOfView;
        // A null pointer is handled inside the body, so it gives 0 just as a bad index does.
        return degrees != nullptr;
    });
}

// Works on the camera with this index, which need not be the current one, and does not redraw.
int Tsrn_Set_Roaming_FieldOfView(int index, double degrees) {
    return CallOnCamera(index, [&](TTsrnBase&, tag_VIEW_CAMERA& camera) {
        camera.fieldOfView = SanitizeDouble(degrees);
        return true;
    });
}

// Reports the two flags and the limits of one axis. The angle that the setter stores with them is
// not handed out.
int Tsrn_Get_Rotation_Lock(int index, int axis, int* lock, int* limit, double* minimum, double* maximum) {
    if (!IsAxis(axis) || !AllGiven(lock, limit, minimum, maximum)) return 0;
    return CallOnCamera(index, [&](TTsrnBase&, tag_VIEW_CAMERA& camera) {
        const RotationLock& held = camera.locks[axis];
        *lock = held.locked;
        *limit = held.limited;
        *minimum = held.minimum;
        *maximum = held.maximum;
        return true;
    });
}

int Tsrn_Set_Rotation_Lock(int index, int axis, int lock, int limit, double minimum, double maximum) {
    if (!IsAxis(axis)) return 0;
    return CallOnCamera(index, [&](TTsrnBase&, tag_VIEW_CAMERA& camera) {
        // The whole lock is replaced, and the camera's present angle on this axis is stored with
        // it. Calling this again after the camera has turned therefore records the new angle, even
        // if the other values are the same.
        camera.locks[axis] = {lock != 0, limit != 0, SanitizeDouble(minimum), SanitizeDouble(maximum),
                              camera.angles[axis]};
        return true;
    });
}
