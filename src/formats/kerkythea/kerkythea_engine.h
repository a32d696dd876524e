#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

/// Scenes for the Kerkythea renderer: meshes, materials, cameras and lights.
class TRwkerkythea final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Kerkythea;
    using Engine::Engine;

    void Write(const std::string& path);
};

}  // namespace tsrn
