#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Maya: reads the RTG text export, and writes Maya ASCII scenes.
class TRwmaya final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Maya;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void ReadRtg(const InputFile& file);
    void WriteMa(const std::string& path);
};

}  // namespace tsrn
