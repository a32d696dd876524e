#pragma once

#include <array>

#include "core/vector.h"

namespace tsrn {

struct DirectionalLight {
    int enabled = 0;  ///< Any other number than 0 is on, and the host reads it back as it gave it.
    Rgb ambient;
    Rgb diffuse{0.5F, 0.5F, 0.5F};
    Rgb specular;
    Vec3f direction{0, 0, 1};  ///< Towards the light, from the viewer: x is right, y up, z out of the screen.
};

/// The lights of the OpenGL view. They move with the viewer, and are sent anew with every frame.
struct ViewLights {
    static constexpr int kCount = 8;

    Rgb globalAmbient{0.2F, 0.2F, 0.2F};
    std::array<DirectionalLight, kCount> directional{{{.enabled = 1, .diffuse = {1, 1, 1}}}};
};

}  // namespace tsrn
