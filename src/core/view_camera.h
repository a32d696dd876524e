#pragma once

#include <array>

#include "core/vector.h"

namespace tsrn {

/// Where a roaming camera stands and what it looks at.
struct CameraPose {
    Vec3 eye;
    Vec3 target;
    Vec3 up{0, 1, 0};
};

/// What holds a camera's turning about one axis, in degrees.
struct RotationLock {
    bool locked = false;
    bool limited = false;
    double minimum = -180;
    double maximum = 180;
    double lockedValue = 0;
};

/// A camera of the views. The main one orbits its target; a roaming one walks, and turns about its eye.
struct tag_VIEW_CAMERA {
    enum class Kind { Main = 0, Roaming = 1 };
    static constexpr double kMainFieldOfView = 30;

    Kind kind = Kind::Main;
    Vec3 home;    ///< What the target is reset to.
    Vec3 target;  ///< The centre of rotation.
    double initialDistance = 0;
    double distance = 0;  ///< From the eye to the target.
    double fieldOfView = kMainFieldOfView;
    double rotateStep = 1;  ///< Degrees for each pixel of a drag.
    Vec3 angles;            ///< The view's turn about x, y and z; z is applied first, then x, then y.
    std::array<RotationLock, 3> locks;

    CameraPose setPose;    ///< As the host last gave it.
    CameraPose pose;       ///< After walking and turning.
    CameraPose drawnPose;  ///< As in the last frame.
    Vec3 forwardAxis{0, 1, 0};
    Vec3 rightAxis{1, 0, 0};
    double minimumDistance = 0;
    double maximumDistance = 0;

    bool IsRoaming() const { return kind == Kind::Roaming; }
};

}  // namespace tsrn
