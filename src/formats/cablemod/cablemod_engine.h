#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// CableMod harness files: the triangle surfaces among a laying's shapes.
class TRwcablemod final : public Engine {
public:
    static constexpr EngineId kId = EngineId::CableMod;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
