#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Satellite Tool Kit models: named components that hold primitives and refer to each other.
class TRwstk final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Stk;
    /// The "Shininess" that stands for a specular fraction of 1.
    static constexpr float kFullShininess = 128;
    using Engine::Engine;

    bool Identify(const InputFile& file);
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
