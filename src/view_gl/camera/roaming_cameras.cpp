/*
 * Keeps the roaming cameras beside the main one, places them and walks the current one through the
 * model. `SetCameraVectors` stores a pose, and `ComputeCameraFrame` derives level axes and
 * distances from it. The moves then shift or turn the pose by those axes but leave `setPose`
 * alone, as the place to which a reset returns.
 */
#include "view_gl/camera/roaming_cameras.h"

#include "core/matrix.h"
#include "core/state.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

/// These two turn about the vertical, anticlockwise seen from above.
void RotateCameraAxes(tag_VIEW_CAMERA& camera, double degrees) {
    // These are directions, so they turn about the origin, whereas the target's points must turn
    // about the eye.
    const Matrix4 turn = Mat4RotateZ(degrees);
    for (Vec3* axis : {&camera.forwardAxis, &camera.rightAxis}) *axis = turn * *axis;
}

void TurnCameraTarget(tag_VIEW_CAMERA& camera, double degrees) {
    const Matrix4 turn = RotationAbout(camera.pose.eye, {0, 0, degrees});
    for (Vec3* point : {&camera.pose.target, &camera.target}) *point = turn * *point;
}

}  // namespace

int RoamingCameras::CameraCount() const {
    return static_cast<int>(model().roamingCameras.size()) + 1;
}

tag_VIEW_CAMERA* RoamingCameras::FindCamera(int index) {
    if (index < 0 || index >= CameraCount()) return nullptr;
    // The pointer leads into the vector, so adding or freeing roaming cameras can invalidate it.
    return index == 0 ? &model().mainCamera : &model().roamingCameras[index - 1];
}

void RoamingCameras::AddRoamingCameras(int count) {
    if (count < 1) return;
    std::vector<tag_VIEW_CAMERA>& cameras = model().roamingCameras;
    cameras.resize(cameras.size() + count,
                   {.kind = tag_VIEW_CAMERA::Kind::Roaming, .fieldOfView = state().options.view.roamingFieldOfView});
}

void RoamingCameras::FreeAllRoamingCameras() {
    // The switch has to come before the list is cleared, or `cameraIndex` would name a camera that
    // is gone.
    if (model().cameraIndex != 0) SwitchCamera(0);
    model().roamingCameras.clear();
}

bool RoamingCameras::SwitchCamera(int index) {
    if (!FindCamera(index)) return false;
    model().cameraIndex = index;
    state().UpdateView();
    return true;
}

bool RoamingCameras::SetCameraVectors(tag_VIEW_CAMERA& camera, const CameraPose& pose) {
    if (!model().HasGeometry() || !camera.IsRoaming()) return false;
    camera.setPose = camera.pose = camera.drawnPose = pose;
    ComputeCameraFrame(camera);
    if (&camera == &model().currentCamera()) state().UpdateView();
    return true;
}

void RoamingCameras::ComputeCameraFrame(tag_VIEW_CAMERA& camera) {
    constexpr double kShortestSight = 0.001;
    constexpr double kNearestShare = 0.001;
    const Vec3 sight = camera.pose.target - camera.pose.eye;
    const double length = VectorLength(sight);
    // A target closer than this gives no usable direction, so the camera keeps its former frame.
    if (!model().HasGeometry() || length < kShortestSight) return;

    // Dropping z keeps walking level even when the camera looks up or down. A vertical sight
    // leaves nothing, and then +y serves as forward.
    const Vec3 level = NormalizeVector({sight.x, sight.y, 0});
    camera.forwardAxis = level == Vec3{} ? Vec3{0, 1, 0} : level;
    // Forward turned a quarter clockwise as seen from above: (0, 1, 0) gives (1, 0, 0).
    camera.rightAxis = {camera.forwardAxis.y, -camera.forwardAxis.x, 0};
    // The start is also the maximum, so a roaming camera can only zoom in from it. A sight 50 long
    // allows distances from 0.05 to 50.
    camera.distance = camera.initialDistance = camera.maximumDistance = length;
    camera.minimumDistance = length * kNearestShare;
    camera.angles = {};
    camera.fieldOfView = state().options.view.roamingFieldOfView;
    camera.rotateStep = 1;
    camera.home = camera.target = camera.setPose.eye;
    state().zoomLevel = CameraControl::kCoarsestZoomLevel;
}

bool RoamingCameras::MoveRoamingAheadBack(double distance) {
    return Walk(model().currentCamera().forwardAxis * distance);
}

bool RoamingCameras::MoveRoamingRightLeft(double distance) {
    return Walk(model().currentCamera().rightAxis * distance);
}

bool RoamingCameras::MoveRoamingUpDown(double distance) {
    return Walk({0, 0, distance});
}

bool RoamingCameras::MoveRoamingTurn(double degrees) {
    if (!IsRoaming()) return false;
    // The helpers turn anticlockwise, hence the minus for a turn to the right. Axes and target
    // must turn together, or walking would leave the line of sight.
    RotateCameraAxes(model().currentCamera(), -degrees);
    TurnCameraTarget(model().currentCamera(), -degrees);
    state().UpdateView();
    return true;
}

bool RoamingCameras::IsRoaming() const {
    return model().HasGeometry() && model().currentCamera().IsRoaming();
}

bool RoamingCameras::Walk(const Vec3& way) {
    if (!IsRoaming()) return false;
    tag_VIEW_CAMERA& camera = model().currentCamera();
    // Eye and target shift alike, so direction and distance hold and the frame need not be
    // computed again.
    for (Vec3* point : {&camera.pose.eye, &camera.pose.target, &camera.target}) *point += way;
    state().UpdateView();
    return true;
}

CameraPose GetRoamingData(const tag_VIEW_CAMERA& camera, bool asDrawn) {
    if (camera.IsRoaming()) return asDrawn ? camera.drawnPose : camera.pose;
    // The eye stands back from the target along the view's y axis. With all angles 0, a distance
    // of 10 and the target at the origin, it is at (0, -10, 0).
    return {.eye = camera.target + InverseViewRotation(camera.angles) * Vec3{0, -camera.distance, 0},
            .target = camera.target,
            .up = Mat4RotateZ(camera.angles.y) * Vec3{0, 1, 0}};
}

}  // namespace tsrn
