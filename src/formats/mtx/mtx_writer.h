#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

/// Viewpoint scenes: a small XML description, with the geometry in Wavefront files beside it.
class TRwmtx final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Mtx;
    using Engine::Engine;

    void Write(const std::string& path);
};

}  // namespace tsrn
