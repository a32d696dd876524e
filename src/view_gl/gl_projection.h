// Between the model and the window of the OpenGL view. This is plain arithmetic: it needs no context and no frame.
#pragma once

#include <optional>

#include "core/vector.h"
#include "core/view_camera.h"
#include "platform/screen_types.h"

namespace tsrn {

struct tag_OBJECT_DATA;

/// A place in OpenGL's window: pixels from the bottom left corner, and a depth from 0 (near) to 1 (far).
struct WindowPoint {
    double x = 0;
    double y = 0;
    double depth = 0;
};

/// The part of the eye's space that is seen.
struct Frustum {
    double halfWidth = 1;  ///< At the near plane.
    double halfHeight = 1;
    double nearDistance = 1;
    double farDistance = 2;
    bool parallel = false;

    static Frustum Perspective(double fieldOfView, PixelSize size, double nearDistance, double farDistance);
    static Frustum Parallel(double halfWidth, PixelSize size, double nearDistance, double farDistance);

    /// From the eye's space to clip coordinates.
    Matrix4 ToMatrix() const;
};

/// A camera's picture of the model. The modelview matrix turns the model's Z-up axes into OpenGL's, so that points
/// and normals are sent to OpenGL, and given here, just as the model has them.
struct GlProjection {
    Matrix4 modelview;
    Frustum frustum;
    PixelSize size;

    /// Empty for a point level with the eye.
    std::optional<WindowPoint> Project(const Vec3& point) const;
    Vec3 UnProject(const WindowPoint& point) const;

    /// The point relative to the eye: x to the right, y the distance in front of it, z up.
    Vec3 GetEyeCoordinates(const Vec3& point) const;
    /// The point under a pixel that is as far away as `reference`; empty when `reference` itself lies there.
    std::optional<Vec3> PointAtSameDepth(const Vec3& reference, PixelPoint pixel) const;

    /// The pixel, counted from the top left corner, that a window point lies in; and the middle of a pixel.
    PixelPoint PixelAt(const WindowPoint& point) const;
    WindowPoint MiddleOf(PixelPoint pixel, double depth) const;
};

/// The current camera's. Its near and far planes go by where the model lies.
GlProjection CameraProjection(const tag_OBJECT_DATA& model, PixelSize size);

/// The modelview matrix of an eye that looks at the origin from `distance`, with the scene turned by `angles`.
Matrix4 OrbitModelview(const Vec3& angles, double distance);

/// Where a roaming camera stands and looks once its angles and distance are applied. Its up vector has y up.
CameraPose RoamingViewPose(const tag_VIEW_CAMERA& camera);

}  // namespace tsrn
