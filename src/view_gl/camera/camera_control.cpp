/*
 * Carries out the commands that centre, pan, turn and zoom the current camera, then redraws
 * through `UpdateView`. The main camera is moved by its `home`, after which `UpdateViewCentre` has
 * to run before the redraw; a roaming camera is aimed by its `pose`, from which
 * `ComputeCameraFrame` derives the rest. Helpers such as `MoveHomeOnScreen` and `SetCameraAngles`
 * neither test whether the camera may move nor redraw, and `TurnCamera` leaves both to its caller
 * too.
 */
#include "view_gl/camera/camera_control.h"

#include <algorithm>

#include "core/angles.h"
#include "core/hooks.h"
#include "core/matrix.h"
#include "core/state.h"
#include "view_gl/gl_projection.h"

namespace tsrn {
namespace {

/// By zoom level.
constexpr std::array kZoomSteps{0.0001, 0.0005, 0.001, 0.005, 0.01, 0.05};

/// In the order of `ViewPreset`.
constexpr std::array<Vec3, 6> kPresetAngles = {{{0, 0, 0},
                                                {0, 0, kHalfTurn},
                                                {0, 0, -kQuarterTurn},
                                                {0, 0, kQuarterTurn},
                                                {kQuarterTurn, 0, 0},
                                                {-kQuarterTurn, 0, 0}}};

/// Each gives the point that is seen so many pixels from `point`, at the same depth.
Vec3 OpenGLPan(const TTsrnBase& state, const Vec3& point, double right, double down) {
    const GlProjection view = state.OpenGlProjection();
    const std::optional<WindowPoint> from = view.Project(point);
    // Window y counts upwards, so `down` is subtracted. A point in the plane of a perspective eye
    // has no projection and is returned unmoved.
    return from ? view.UnProject({from->x + right, from->y - down, from->depth}) : point;
}

Vec3 SoftViewPan(const TTsrnBase& state, const Vec3& point, double right, double down) {
    // The y component, which is depth in the view's axes, stays 0. At 0.5 units per pixel, 10
    // pixels down give (0, 0, -5) before the matrix turns it.
    return point + TransformDirection(state.BuildOrbitViewMatrix(), Vec3{right, 0, -down} * state.UnitsPerPixel());
}

}  // namespace

bool CameraControl::IsViewUsable() const {
    return model().HasGeometry() && model().viewReady;
}

bool CameraControl::IsModelVisible() const {
    const auto isShown = [](const tag_DXF_DATA& record) { return record.layer() && record.layer()->output; };
    return IsViewUsable() && (model().hasLandscape || std::ranges::any_of(*model().displayDataList, isShown));
}

bool CameraControl::CameraMayMove() const {
    return IsViewUsable() && !state().options.mouse.PicksMeshLocations();
}

void CameraControl::ViewFrom(ViewPreset preset) {
    if (!CameraMayMove() || model().currentCamera().IsRoaming()) return;
    // In-plane editing admits only the view from above, which `ResetCamera` also restores in that
    // mode.
    if (preset != ViewPreset::Top && model().tools.IsEditingInPlane()) return;
    state().SetCameraView(kPresetAngles[static_cast<std::size_t>(preset)]);
}

void CameraControl::ToggleViewType() {
    if (!IsViewUsable() || model().tools.IsEditingInPlane()) return;
    // `CameraProjection` takes 0 as perspective and anything else as parallel.
    model().viewType = model().viewType == 0 ? 1 : 0;
    state().UpdateView();
}

bool CameraControl::SetCameraViewPoint(const Vec3& point) {
    if (!MayRecenter()) return false;
    LookAt(point);
    return true;
}

void CameraControl::CenterView(ScreenAxis axis) {
    tag_VIEW_CAMERA& camera = model().currentCamera();
    if (!CameraMayMove() || camera.IsRoaming()) return;
    // In the view's axes x runs across the screen and z up it; y is depth, which centring must
    // leave alone.
    const int index = axis == ScreenAxis::Horizontal ? 0 : 2;
    if (state().options.view.pinnedCenter) {
        camera.target[index] = state().fixedViewCentre[index];
    } else if (model().tools.editTool == EditTool::Bevel) {
        camera.target[index] = 0;
    } else {
        // The way from `home` to the model's centre is turned into view axes, cut to the wanted
        // component and turned back. An offset of (3, 7, -2) centred horizontally moves `home` by
        // 3 across the screen and keeps its depth and height.
        const Vec3 away = TransformDirection(ViewRotation(camera.angles), model().center - camera.home);
        Vec3 across;
        across[index] = away[index];
        camera.home += TransformDirection(InverseViewRotation(camera.angles), across);
        state().UpdateViewCentre();
    }
    state().UpdateView();
}

void CameraControl::PanCamera(int dx, int dy) {
    if (!CameraMayMove() || !IsModelVisible() || model().currentCamera().IsRoaming() || (dx == 0 && dy == 0)) return;
    const double sign = state().options.mouse.invertPan ? -1 : 1;
    MoveHomeOnScreen(sign * dx, sign * dy);
    state().UpdateView();
}

void CameraControl::MoveHomeOnScreen(double right, double down) {
    Vec3& home = model().currentCamera().home;
    home = model().openGlMode ? OpenGLPan(state(), home, right, down) : SoftViewPan(state(), home, right, down);
    state().UpdateViewCentre();
}

void CameraControl::CenterOnPickedPoint(PixelPoint pixel) {
    if (!MayRecenter()) return;
    tag_VIEW_CAMERA& camera = model().currentCamera();
    const std::optional<LayerPick> picked = state().PickLayer(pixel);
    if (!picked && camera.IsRoaming()) return;
    // A miss brings the main camera back to the model's centre, but leaves a roaming camera as it
    // is.
    const Vec3 point = picked ? picked->point : model().center;
    if (!camera.IsRoaming()) {
        // The eye moves only across the view, not along it. But a parallel projection also shows what lies behind it.
        constexpr double kLeastShare = 0.001;
        // This has to come before `LookAt`, since the projection depends on the `home` that is
        // about to change. The y of eye coordinates is the distance ahead: with the camera 100
        // away and the point 30 deeper than `home`, the new distance is 130, so the eye's depth
        // stays the same.
        const GlProjection view = state().OpenGlProjection();
        const double distance =
            camera.distance + view.GetEyeCoordinates(point).y - view.GetEyeCoordinates(camera.home).y;
        // In a parallel view, a point behind the eye or nearly level with it would give a distance
        // that is negative or close to 0, so the old distance is kept. At a distance of 100 the
        // new one must exceed 0.1.
        if (!view.frustum.parallel || distance > kLeastShare * camera.distance) camera.distance = distance;
    }
    LookAt(point);
}

void CameraControl::LookAt(const Vec3& point) {
    tag_VIEW_CAMERA& camera = model().currentCamera();
    if (camera.IsRoaming()) {
        // The eye stays and only the target moves. Computing the frame afresh also puts the angles
        // and the zoom back to their start.
        camera.pose.target = point;
        state().ComputeCameraFrame(camera);
    } else {
        camera.home = point;
        state().UpdateViewCentre();
    }
    state().UpdateView();
}

void CameraControl::CenterViewOnPoint(PixelPoint pixel) {
    if (model().openGlMode) return CenterOnPickedPoint(pixel);
    if (!MayRecenter() || model().currentCamera().IsRoaming()) return;
    // Shifting `home` by the pixel's offset from the viewport's centre brings that pixel to the
    // middle. With the centre at (400, 300), pixel (450, 280) gives 50 right and -20 down.
    MoveHomeOnScreen(pixel.x - state().viewport().centreX(), pixel.y - state().viewport().centreY());
    state().UpdateView();
}

bool CameraControl::MayRecenter() const {
    // `CenterView` has its own branches for a pinned centre and the bevel tool, so it does not ask
    // here.
    return CameraMayMove() && !state().options.view.pinnedCenter && model().tools.editTool != EditTool::Bevel;
}

void CameraControl::RotateCamera(const Vec3& angles) {
    if (!CameraMayMove()) return;
    SetCameraAngles(angles);
    state().UpdateView();
}

void CameraControl::TurnCamera(const Vec3& step) {
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    if (camera.IsRoaming()) return SetCameraAngles(camera.angles + step);
    const Vec3 previous = camera.angles;
    // The step stands on the left and so acts after the present rotation, about the view's axes.
    // Adding the angles, as for a roaming camera, would not do that once the model is turned.
    const Matrix4 rotation = ViewRotation(step) * ViewRotation(previous);
    const Vec3 angles = AnglesFromAxes(rotation, previous, step);
    // Comparing what was stored with what was asked for shows whether a lock, a limit or the wrap
    // changed an angle. If so, the same rotation is stored again as the triple nearest to the
    // previous one.
    SetCameraAngles(angles);
    // Cutting one angle of a triple that has jumped, such as (180, 180, 0), would turn the view upside down.
    if (camera.angles != angles) SetCameraAngles(AnglesNearest(rotation, previous));
}

void CameraControl::SetCameraAngles(const Vec3& angles) {
    Vec3& own = model().currentCamera().angles;
    for (int axis = 0; axis < 3; ++axis) {
        const double angle = angles[axis];
        // Both 180 and -180 are kept as given, and only angles beyond them are wrapped. The wrap
        // comes before the limits: 190 becomes -170, which limits of -90 and 90 then raise to -90.
        own[axis] = ClampCameraAngle(axis, std::abs(angle) <= kHalfTurn ? angle : NormalizeAngle180(angle));
    }
}

double CameraControl::ClampCameraAngle(int axis, double angle) const {
    const RotationLock& lock = model().currentCamera().locks[axis];
    // A lock wins over limits, whatever angle is asked for.
    if (lock.locked) return lock.lockedValue;
    if (!lock.limited) return angle;
    return angle < lock.minimum ? lock.minimum : std::min(angle, lock.maximum);
}

void CameraControl::ZoomCamera(Zoom zoom) {
    if (!CameraMayMove() || !IsModelVisible()) return;
    tag_VIEW_CAMERA& camera = model().currentCamera();
    if (zoom == Zoom::In || zoom == Zoom::Out) {
        // The level is adapted first, so that this very step already has the new size.
        AdaptZoomStep(zoom);
        // The step is a share of the initial distance, not of the present one, so steps on one
        // level are equal: 0.05 of 200 is 10. The main camera's distance may pass 0 and turn
        // negative, which `CameraFrustum` allows for.
        camera.distance += (zoom == Zoom::In ? -1 : 1) * camera.initialDistance * ZoomStep();
        ClampCameraDistance();
    } else {
        camera.distance = camera.initialDistance;
        zoomLevel = kCoarsestZoomLevel;
        if (zoom == Zoom::ResetAll) ResetCamera();
        hooks::CommandDoneHook();
    }
    state().UpdateView();
}

double CameraControl::ZoomStep() const {
    // `zoomLevel` indexes the table unchecked, so whoever sets it must keep it from 0 to
    // `kCoarsestZoomLevel`.
    return kZoomSteps[zoomLevel];
}

void CameraControl::AdaptZoomStep(Zoom zoom) {
    const int next = zoomLevel + (zoom == Zoom::In ? -1 : 1);
    if (!state().options.view.adaptiveZoom || next < 0 || next > kCoarsestZoomLevel) return;
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    const double step = camera.initialDistance * ZoomStep();
    const double nextStep = camera.initialDistance * kZoomSteps[next];
    // With an initial distance of 100, level 5 steps by 5 and level 4 by 1. Zooming in at 5.5
    // would leave 0.5, no more than the finer step, so level 4 takes over; zooming out at 4.5 on
    // level 4 would reach 5.5, more than the coarser step, so level 5 returns.
    if (zoom == Zoom::In ? camera.distance - step <= nextStep : camera.distance + step > nextStep) {
        zoomLevel = next;
        hooks::CommandDoneHook();
    }
}

void CameraControl::ResetCamera() {
    tag_VIEW_CAMERA& camera = model().currentCamera();
    if (camera.IsRoaming()) {
        // `setPose` is untouched by walking, so this undoes all moves since the camera was placed.
        camera.pose = camera.drawnPose = camera.setPose;
        state().ComputeCameraFrame(camera);
    } else {
        camera.fieldOfView = tag_VIEW_CAMERA::kMainFieldOfView;
        state().CopyCenterToView();
        state().UpdateViewCentre();
    }
    camera.rotateStep = 1;
    camera.angles = {};
    if (model().tools.IsEditingInPlane()) camera.angles.x = kQuarterTurn;
}

void CameraControl::ClampCameraDistance() {
    tag_VIEW_CAMERA& camera = model().currentCamera();
    // Limits bind roaming cameras only; the main one may be zoomed through its target.
    if (!camera.IsRoaming()) return;
    const int limits = state().options.view.distanceLimits;
    const double distance = camera.distance;
    if ((limits & ViewOptions::kLimitMinimum) != 0 && distance < camera.minimumDistance) {
        camera.distance = camera.minimumDistance;
    }
    if ((limits & ViewOptions::kLimitMaximum) != 0 && distance > camera.maximumDistance) {
        camera.distance = camera.maximumDistance;
    }
}

}  // namespace tsrn
