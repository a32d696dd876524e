// The cameras and lights that a scene file brings with it. They move and turn with the geometry.
#pragma once

#include <array>
#include <string>

#include "core/vector.h"

namespace tsrn {

struct tag_SCENE_CAMERA {
    std::string name;
    Vec3 position;
    std::array<Vec3f, 3> axes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    Vec3f viewDirection{0, 0, -1};
    float fieldOfView = 0;  ///< In radians, 0..pi.
};

struct tag_SCENE_LIGHT {
    enum class Kind { Point = 0, Directional = 1, Spot = 2 };

    std::string name;
    Kind kind = Kind::Point;
    bool on = false;
    Vec3 position;
    Vec3f direction;
    Rgb color;
    float intensity = 0;
    float ambientIntensity = 0;
    std::array<float, 3> attenuation{};  ///< Constant, linear, quadratic.
    float radius = 0;
    float beamWidth = 0;    ///< In degrees.
    float cutOffAngle = 0;  ///< In degrees.
};

}  // namespace tsrn
