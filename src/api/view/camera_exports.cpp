/*
 * Exported functions that let a host program read and steer the view and its current camera. Each
 * one passes a lambda to Call, which hands it the program state, and the lambda works on that
 * state or on the current camera of its model. Setters for the two distances and the field of view
 * go through ChangeCamera, which refuses when the camera may not move and otherwise redraws. The
 * speed setters only store a value for later movements. The two timed movements, revolving and
 * simulated rotation, are both ended by the same stop call.
 */
#include <algorithm>

#include "api/call.h"
#include "api/host_values.h"
#include "core/angles.h"
#include "tsrn/camera.h"

namespace tsrn::api {
namespace {

// T is deduced from the pointer alone, because type_identity_t keeps the value out of deduction.
// That lets a plain 0 go to a double* and a bool to an int*. A null place means the host does not
// want that value.
template <class T>
void StoreIfGiven(T* place, std::type_identity_t<T> value) {
    if (place) *place = value;
}

// The member pointer picks the field, so one body serves several getters. With no usable view the
// host gets 0 in the value and 0 as the result, so a stored 0 alone does not tell success from
// failure.
int GetCameraValue(double tag_VIEW_CAMERA::* field, double* value) {
    return Call(0, [&](TTsrnBase& state) {
        const bool usable = state.IsViewUsable();
        StoreIfGiven(value, usable ? state.model().currentCamera().*field : 0);
        return usable;
    });
}

/// Changes the current camera and redraws, if it may move.
template <class Change>
int ChangeCamera(Change change) {
    return Call(0, [&](TTsrnBase& state) {
        if (!state.CameraMayMove()) return false;
        // The change must come before UpdateView so that the redraw uses the new camera values.
        change(state, state.model().currentCamera());
        state.UpdateView();
        return true;
    });
}

void ShowPreset(ViewPreset preset) {
    Call([&](TTsrnBase& state) { state.ViewFrom(preset); });
}

// Turns seconds into whole milliseconds for a timer. 0.25 gives 250, while 0.0004 gives 0.4, which
// truncates to 0 and is replaced by the default of 10, so the interval is not zero.
std::chrono::milliseconds TickInterval(double seconds) {
    constexpr int kMillisecondsPerSecond = 1000;
    constexpr int kDefaultMilliseconds = 10;
    const int milliseconds = TruncateWithin(seconds * kMillisecondsPerSecond, 0, std::numeric_limits<int>::max());
    return std::chrono::milliseconds(milliseconds == 0 ? kDefaultMilliseconds : milliseconds);
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

void Tsrn_ViewFront() {
    ShowPreset(ViewPreset::Front);
}

void Tsrn_ViewBack() {
    ShowPreset(ViewPreset::Back);
}

void Tsrn_ViewRight() {
    ShowPreset(ViewPreset::Right);
}

void Tsrn_ViewLeft() {
    ShowPreset(ViewPreset::Left);
}

void Tsrn_ViewTop() {
    ShowPreset(ViewPreset::Top);
}

void Tsrn_ViewBottom() {
    ShowPreset(ViewPreset::Bottom);
}

void Tsrn_ViewType(int type) {
    Call([&](TTsrnBase& state) {
        state.model().viewType = type;
        state.UpdateView();
    });
}

void Tsrn_ZoomIn() {
    Call([](TTsrnBase& state) { state.ZoomCamera(Zoom::In); });
}

void Tsrn_ZoomOut() {
    Call([](TTsrnBase& state) { state.ZoomCamera(Zoom::Out); });
}

void Tsrn_ZoomReset() {
    Call([](TTsrnBase& state) { state.ZoomCamera(Zoom::ResetAll); });
}

void Tsrn_CenterX() {
    Call([](TTsrnBase& state) { state.CenterView(ScreenAxis::Horizontal); });
}

void Tsrn_CenterZ() {
    Call([](TTsrnBase& state) { state.CenterView(ScreenAxis::Vertical); });
}

// The first argument is ignored. The sign of dy is flipped, and dy is first raised to at least
// -2147483647, because negating the smallest int, -2147483648, would overflow.
void Tsrn_PanCamera(int, int dx, int dy) {
    constexpr int kFarthest = std::numeric_limits<int>::max();
    Call([&](TTsrnBase& state) { state.PanCamera(dx, -std::max(dy, -kFarthest)); });
}

// Keeps the old signature but has no pan to report: both outputs are set to 0, and the obsolete
// notice is raised only while the view is usable.
void Tsrn_GetCameraPan(int* x, int* y) {
    Call([&](TTsrnBase& state) {
        StoreIfGiven(x, 0);
        StoreIfGiven(y, 0);
        if (state.IsViewUsable()) ReportObsolete("Tsrn_GetCameraPan");
    });
}

int Tsrn_GetCameraViewPoint(double* x, double* y, double* z) {
    return Call(0, [&](TTsrnBase& state) {
        // Without a usable view a zero vector stands in, so the outputs are still written and the
        // result of 0 marks them as meaningless.
        const Vec3 point = state.IsViewUsable() ? state.model().currentCamera().target : Vec3{};
        StoreIfGiven(x, point.x);
        StoreIfGiven(y, point.y);
        StoreIfGiven(z, point.z);
        return state.IsViewUsable();
    });
}

int Tsrn_SetCameraViewPoint(double x, double y, double z) {
    return Call(0, [&](TTsrnBase& state) { return state.SetCameraViewPoint(SanitizeVector({x, y, z})); });
}

void Tsrn_GetCameraAngles(double* x, double* y, double* z) {
    Call([&](TTsrnBase& state) {
        // All three pointers are needed here; if one is null, or the view is not usable, nothing
        // is written. There is no result to tell the host so.
        if (!state.IsViewUsable() || !x || !y || !z) return;
        const Vec3& angles = state.model().currentCamera().angles;
        *x = angles.x;
        *y = angles.y;
        *z = angles.z;
    });
}

void Tsrn_RotateCamera(int relative, double x, double y, double z) {
    Call([&](TTsrnBase& state) {
        // A relative rotation adds the current angles to the given ones, and an absolute one adds
        // zero. With a current x of 30, a given x of 10 asks for 40 when relative and 10 when not.
        state.RotateCamera(SanitizeVector({x, y, z}) + (relative ? state.model().currentCamera().angles : Vec3{}));
    });
}

int Tsrn_GetCameraRotateSpeed(int* fast) {
    return Call(0, [&](TTsrnBase& state) {
        // Only a step of exactly 1 counts as fast. A step of 0.5 set through
        // Tsrn_Camera_Rotate_Set_Speed is reported as 0.
        if (state.IsViewUsable()) StoreIfGiven(fast, state.model().currentCamera().rotateStep == 1);
        return state.IsViewUsable();
    });
}

int Tsrn_SetCameraRotateSpeed(int fast) {
    constexpr double kSlowStep = 0.1;
    return Call(0, [&](TTsrnBase& state) {
        if (state.IsViewUsable()) state.model().currentCamera().rotateStep = fast > 0 ? 1 : kSlowStep;
        return state.IsViewUsable();
    });
}

void Tsrn_Camera_Rotate_Set_Speed(double step) {
    Call([&](TTsrnBase& state) {
        // The sign is dropped, so -2 becomes 2. A step of a full turn or more becomes 0, and so
        // does NaN, because its comparison is false.
        state.model().currentCamera().rotateStep = std::abs(step) < kFullTurn ? std::abs(step) : 0;
    });
}

int Tsrn_GetCameraInitialDistance(double* distance) {
    return GetCameraValue(&tag_VIEW_CAMERA::initialDistance, distance);
}

int Tsrn_SetCameraInitialDistance(double distance) {
    return ChangeCamera(
        [&](TTsrnBase&, tag_VIEW_CAMERA& camera) { camera.initialDistance = std::abs(SanitizeDouble(distance)); });
}

int Tsrn_GetCameraDistance(double* distance) {
    // A usable view whose camera may not move gives 0 and leaves the output untouched. An unusable
    // view goes on to GetCameraValue, which also gives 0 but writes 0 to the output.
    const bool frozen = Call(false, [](TTsrnBase& state) { return state.IsViewUsable() && !state.CameraMayMove(); });
    return frozen ? 0 : GetCameraValue(&tag_VIEW_CAMERA::distance, distance);
}

int Tsrn_SetCameraDistance(double distance) {
    return ChangeCamera([&](TTsrnBase& state, tag_VIEW_CAMERA& camera) {
        camera.distance = std::abs(SanitizeDouble(distance));
        // The clamp takes no argument and works on the camera's own state, so the new distance has
        // to be stored first.
        state.ClampCameraDistance();
    });
}

int Tsrn_GetCameraZoomSpeed(int* speed) {
    // Failure is -1 and success is 1 here, unlike the neighbouring getters, which give 0 and 1.
    return Call(-1, [&](TTsrnBase& state) {
        if (!state.IsViewUsable() || !speed) return -1;
        *speed = state.zoomLevel;
        return 1;
    });
}

int Tsrn_SetCameraZoomSpeed(int speed) {
    return Call(0, [&](TTsrnBase& state) {
        // Levels outside the range are pulled to its nearest end, so -5 is stored as 0 and the
        // call still succeeds.
        if (state.IsViewUsable()) state.zoomLevel = std::clamp(speed, 0, CameraControl::kCoarsestZoomLevel);
        return state.IsViewUsable();
    });
}

int Tsrn_GetCameraFieldOfView(double* degrees) {
    return GetCameraValue(&tag_VIEW_CAMERA::fieldOfView, degrees);
}

int Tsrn_SetCameraFieldOfView(int relative, double degrees) {
    return ChangeCamera([&](TTsrnBase&, tag_VIEW_CAMERA& camera) {
        // The limits apply to the sum, not to the given amount. A relative change of -60 from 45
        // makes -15, which is stored as 0.
        camera.fieldOfView = std::clamp(SanitizeDouble(degrees) + (relative ? camera.fieldOfView : 0), 0.0, kHalfTurn);
    });
}

float Tsrn_No_Ctrl_Key_FOV_Get_Step() {
    return Call(0.0F, [](TTsrnBase& state) { return state.fieldOfViewStep; });
}

void Tsrn_No_Ctrl_Key_FOV_Set_Step(float degrees) {
    // NaN is dropped before the state is touched, so the old step stays. A negative step loses its
    // sign.
    if (!std::isnan(degrees)) Call([&](TTsrnBase& state) { state.fieldOfViewStep = DoubleToFloat(std::abs(degrees)); });
}

void Tsrn_Revolve_Camera_Start(double x, double y, double z, double seconds) {
    constexpr double kSmallestStep = 0.0001;
    // x and y are turned round and z is kept, so (1, -2, 3) becomes a step of (-1, 2, 3).
    const Vec3 step = SanitizeVector({-x, -y, z});
    // A step counts as nothing when its largest component is below 0.0001. The call then returns
    // at once and does not stop a movement that is already running.
    if (std::max({std::abs(step.x), std::abs(step.y), std::abs(step.z)}) < kSmallestStep) return;
    Call([&](TTsrnBase& state) { state.StartRevolving(step, TickInterval(seconds)); });
}

void Tsrn_Revolve_Camera_Stop() {
    CallAtAnyTime([](TTsrnBase& state) { state.StopViewTimer(); });
}

void Tsrn_Rotate_Camera_Simulation_Start(int dx, int dy, double seconds) {
    // One non-zero delta is enough to start; with both zero nothing is started or stopped.
    if (dx == 0 && dy == 0) return;
    Call([&](TTsrnBase& state) { state.StartRotateSimulation(dx, dy, TickInterval(seconds)); });
}

// The simulation ends through the same StopViewTimer call as revolving, so either stop function
// serves both.
void Tsrn_Rotate_Camera_Simulation_Stop() {
    Tsrn_Revolve_Camera_Stop();
}
