#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// 3D Studio: the binary chunk file (.3ds, .prj) and the ASCII export (.asc).
class TRw3ds final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Studio3ds;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
