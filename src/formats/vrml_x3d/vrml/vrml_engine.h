#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

/// VRML 1.0 and 2.0 (.wrl).
class TRwvrml final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Vrml;
    using Engine::Engine;

    void Write(const std::string& path);
};

}  // namespace tsrn
