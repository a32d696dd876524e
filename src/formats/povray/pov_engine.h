#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

/// POV-Ray 3.5 scenes, which are only written.
class TRwpov final : public Engine {
public:
    static constexpr EngineId kId = EngineId::PovRay;
    using Engine::Engine;

    void Write(const std::string& path);
};

}  // namespace tsrn
