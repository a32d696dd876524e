/*
 * Turns the current camera into a modelview matrix and a frustum, and converts between points of
 * the model and of the window with them. `CameraProjection` picks the matrix for an orbiting or a
 * roaming camera, measures how deep the model reaches in it, and lets `CameraFrustum` place the
 * near and far planes accordingly. `Project` and `UnProject` undo each other; their window points
 * count y from the bottom, unlike pixels, and hold depth from 0 at the near plane to 1 at the far
 * one.
 */
#include "view_gl/gl_projection.h"

#include <algorithm>
#include <random>

#include "core/angles.h"
#include "core/axes.h"
#include "core/matrix.h"
#include "core/model.h"
#include "core/numbers.h"
#include "core/projection.h"
#include "core/vector_maths.h"

namespace tsrn {
namespace {

// Serves as the least length, the least pixel difference and the least roll that count.
constexpr double kSamePlace = 1e-12;

double HeightPerWidth(PixelSize size) {
    // A window without width or height counts as one pixel there, which avoids a division by 0.
    return static_cast<double>(std::max(size.height, 1)) / std::max(size.width, 1);
}

/// OpenGL's eye looks along -z, with y up.
constexpr Matrix4 kToGlAxes{{{{1, 0, 0, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {0, 0, 0, 1}}}};

Matrix4 LookAt(const CameraPose& pose) {
    const Vec3 ahead = NormalizeVector(pose.target - pose.eye);
    // The pose's up vector has y as the vertical, so (0, 1, 0) must first become the model's (0,
    // 0, 1).
    const Vec3 right = NormalizeVector(CrossProduct(ahead, ToModelAxes(pose.up, AxisOrder::XzMinusY)));
    const Vec3 up = CrossProduct(right, ahead);
    const Matrix4 turn{
        {{{right.x, right.y, right.z, 0}, {up.x, up.y, up.z, 0}, {-ahead.x, -ahead.y, -ahead.z, 0}, {0, 0, 0, 1}}}};
    // The eye is moved to the origin first, and only then are the axes turned.
    return turn * Mat4Translate(-pose.eye);
}

/// How far before the eye the model begins and ends, and how far from it about half of the vertices lie.
struct ModelDepths {
    // Negative where the model reaches behind the eye.
    double nearest = 0;
    double farthest = 0;
    double median = 0;
};

double MedianDepth(const tag_OBJECT_DATA& model, const Matrix4& modelview) {
    constexpr int kEnoughRecords = 1000;
    constexpr int kSamplesPerRecord = 30;
    // Up to 999 records all are taken; of 2500 about every third is. The generator starts from the
    // same seed on each call, so an unchanged model gives the same sample, and the near plane does
    // not flicker.
    const int recordsPerPick = model.dxfDataList.size() / kEnoughRecords + 1;
    std::minstd_rand random;  // Equal steps might meet only the far parts of a pattern.
    // The first 0 means there is a middle element even when the model has no vertices.
    std::vector<double> depths{0};
    for (const tag_DXF_DATA& record : model.dxfDataList) {
        if (random() % recordsPerPick != 0) continue;
        // At most 30 vertices of a record are sampled: 100 of them give steps of 4 and so 25
        // samples.
        for (int i = 0; i < record.vertexCount(); i += record.vertexCount() / kSamplesPerRecord + 1) {
            depths.push_back(std::abs((modelview * record.vertices[i].position).z));
        }
    }
    const auto middle = depths.begin() + std::ssize(depths) / 2;
    std::ranges::nth_element(depths, middle);
    return *middle;
}

/// A roaming camera may stand in the model and look far beyond the ground at its feet, or at a point just before the
/// eye. But the nearer the near plane, the less the depth buffer tells apart far away. A few parts that lie farther off
/// than all others do not matter there.
double RoamingNearDistance(double usualNear, const ModelDepths& model) {
    constexpr double kShareOfFarthest = 1e-4;
    constexpr double kShareOfMedian = 2e-4;
    // Parts behind the eye count too. With the model from -50 to 1000, a median of 200 and a usual
    // near distance of 5, the share of the farthest gives 0.1 and that of the median 0.04, so the
    // result is 0.1.
    const double farthest = std::max({-model.nearest, model.farthest, kSamePlace});
    return std::max(std::min(usualNear, std::max(model.nearest / 2, kShareOfFarthest * farthest)),
                    kShareOfMedian * model.median);
}

Frustum CameraFrustum(const tag_VIEW_CAMERA& camera, bool parallel, PixelSize size, const ModelDepths& model) {
    constexpr double kNearShare = 0.01;
    constexpr double kParallelNearShare = 0.001;
    constexpr double kFarFactor = 100;
    constexpr double kLeastShare = 1e-4;
    constexpr double kNarrowest = 0.1;

    // The main camera can be zoomed into its target and beyond, and the angle can be set to 0 or 180 degrees.
    const double distance = std::max({std::abs(camera.distance), camera.initialDistance * kLeastShare, kSamePlace});
    const double fieldOfView = std::max(camera.fieldOfView, kNarrowest);
    if (parallel) {
        // What lies behind the eye is seen too, with signs and measurements that stand out from the model.
        const double nearDistance = kParallelNearShare * distance;
        // Half the model's depth is added on both sides. A model from -20 to 80 seen from 100 away
        // has a margin of 50.1, which puts the near plane at -70.1, behind the eye.
        const double margin = (model.farthest - model.nearest) / 2 + nearDistance;
        // At the main field of view the width equals the distance, and half that angle shows half
        // the width, so zooming works in a parallel view as well.
        const double width = distance * fieldOfView / tag_VIEW_CAMERA::kMainFieldOfView;
        return Frustum::Parallel(width / 2, size, std::min(nearDistance, model.nearest - margin),
                                 std::max(kFarFactor * distance, model.farthest + margin));
    }
    const double usualNear = kNearShare * distance;
    const double nearDistance = camera.IsRoaming() ? RoamingNearDistance(usualNear, model) : usualNear;
    // The angle stays below 180 degrees, where the tangent has no bound, and the far plane is at
    // least twice as far as the near one, so their difference is never 0.
    return Frustum::Perspective(std::min(fieldOfView, kHalfTurn - kNarrowest), size, nearDistance,
                                std::max({kFarFactor * camera.initialDistance, 2 * model.farthest, 2 * nearDistance}));
}

}  // namespace

Frustum Frustum::Perspective(double fieldOfView, PixelSize size, double nearDistance, double farDistance) {
    // The field of view is the vertical one; the width follows from the window's shape.
    const double halfHeight = nearDistance * std::tan(ToRadians(fieldOfView / 2));
    return {halfHeight / HeightPerWidth(size), halfHeight, nearDistance, farDistance, false};
}

Frustum Frustum::Parallel(double halfWidth, PixelSize size, double nearDistance, double farDistance) {
    return {halfWidth, halfWidth * HeightPerWidth(size), nearDistance, farDistance, true};
}

Matrix4 Frustum::ToMatrix() const {
    const double depth = farDistance - nearDistance;
    const double middle = -(farDistance + nearDistance) / depth;
    // Maps near to -1 and far to 1. With planes at 1 and 3, z is negated and shifted by -2, so -1
    // gives -1 and -3 gives 1.
    if (parallel) return Mat4Translate({0, 0, middle}) * Mat4Scale({1 / halfWidth, 1 / halfHeight, -2 / depth});
    Matrix4 matrix = Mat4Scale({nearDistance / halfWidth, nearDistance / halfHeight, middle});
    matrix[2][3] = -2 * farDistance * nearDistance / depth;
    // This row puts the distance ahead into w, the divisor that `Project` applies by itself.
    matrix[3] = {0, 0, -1, 0};
    return matrix;
}

std::optional<WindowPoint> GlProjection::Project(const Vec3& point) const {
    const Vec3 eye = modelview * point;
    const double divisor = frustum.parallel ? 1 : -eye.z;
    // Only a point exactly in the plane of a perspective eye fails. One behind it still gets a
    // result, with a negative divisor.
    if (divisor == 0) return std::nullopt;
    const Vec3 unit = (frustum.ToMatrix() * eye / divisor + Vec3{1, 1, 1}) / 2;
    return WindowPoint{unit.x * size.width, unit.y * size.height, unit.z};
}

Vec3 GlProjection::UnProject(const WindowPoint& point) const {
    const double range = point.depth * (frustum.farDistance - frustum.nearDistance);
    // Tells how much wider the view is at this depth than at the near plane. With planes at 1 and
    // 100, a depth of 0.5 gives 100 / 50.5, so the point lies only about 1.98 from the eye.
    const double scale = frustum.parallel ? 1 : frustum.farDistance / (frustum.farDistance - range);
    const double distance = frustum.parallel ? frustum.nearDistance + range : frustum.nearDistance * scale;
    const Vec3 eye{(2 * point.x / size.width - 1) * frustum.halfWidth * scale,
                   (2 * point.y / size.height - 1) * frustum.halfHeight * scale, -distance};
    return Mat4InvertAffine(modelview).value_or(Matrix4()) * eye;
}

Vec3 GlProjection::GetEyeCoordinates(const Vec3& point) const {
    // In the model's order of axes, y is the distance ahead of the eye and z the height.
    return ToModelAxes(modelview * point, AxisOrder::XzMinusY);
}

std::optional<Vec3> GlProjection::PointAtSameDepth(const Vec3& reference, PixelPoint pixel) const {
    const std::optional<WindowPoint> from = Project(reference);
    if (!from) return std::nullopt;
    const WindowPoint to{static_cast<double>(pixel.x), static_cast<double>(size.height) - pixel.y, from->depth};
    // No result also means that the pixel is where the reference already lies, so there is nothing
    // to move.
    if (std::abs(to.x - from->x) < kSamePlace && std::abs(to.y - from->y) < kSamePlace) return std::nullopt;
    return UnProject(to);
}

PixelPoint GlProjection::PixelAt(const WindowPoint& point) const {
    // `MiddleOf` is the way back: at a height of 600, pixel row 599 has its middle at 0.5, which
    // gives row 599 here.
    return {FloorToInt(point.x), FloorToInt(size.height - 1 - std::floor(point.y))};
}

WindowPoint GlProjection::MiddleOf(PixelPoint pixel, double depth) const {
    return {pixel.x + 0.5, size.height - (pixel.y + 0.5), depth};
}

GlProjection CameraProjection(const tag_OBJECT_DATA& model, PixelSize size) {
    const tag_VIEW_CAMERA& camera = model.currentCamera();
    const Matrix4 modelview = camera.IsRoaming()
                                  ? LookAt(RoamingViewPose(camera))
                                  : OrbitModelview(camera.angles, camera.distance) * Mat4Translate(-camera.target);
    const Box seen = TransformBox(modelview, {model.extentsMin, model.extentsMax});
    // Sampling the vertices takes time, and only the near plane of a roaming camera needs the
    // median.
    const double median = camera.IsRoaming() ? MedianDepth(model, modelview) : 0;
    // The eye looks along -z, so signs and ends swap: z from -80 to -20 means depths from 20 to
    // 80.
    return {modelview, CameraFrustum(camera, model.viewType != 0, size, {-seen.max.z, -seen.min.z, median}), size};
}

Matrix4 OrbitModelview(const Vec3& angles, double distance) {
    // Read from the right: turn the model, push it away along y, then change to OpenGL's axes.
    return kToGlAxes * Mat4Translate({0, distance, 0}) * ViewRotation(angles);
}

CameraPose RoamingViewPose(const tag_VIEW_CAMERA& camera) {
    const CameraPose& base = camera.pose;
    // A roaming camera's angles turn its sight away from the stored pose, which itself stays
    // unchanged.
    const Vec3 sight = Mat4RotateX(-camera.angles.x) * Mat4RotateZ(-camera.angles.z) * (base.target - base.eye);
    // Zooming moves the eye towards the target: at 20 of at most 50 it has gone 0.6 of the way. A
    // camera whose frame was never computed may have a maximum of 0 and is not zoomed.
    const double zoomedIn = camera.maximumDistance > 0 ? 1 - camera.distance / camera.maximumDistance : 0;
    const double roll = ToRadians(-camera.angles.y);
    return {.eye = base.eye + sight * zoomedIn,
            .target = base.eye + sight,
            .up = std::abs(camera.angles.y) < kSamePlace ? base.up : Vec3{std::sin(roll), std::cos(roll), 0}};
}

}  // namespace tsrn
