#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// DirectX .x files, version 3.3: written as text or in binary. They are recognised, but not read.
class TRwdirectx final : public Engine {
public:
    static constexpr EngineId kId = EngineId::DirectX;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
