#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// DXF drawings in text form. The model's `dxfMode` says what a read keeps and what a write holds.
class TRwdxf final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Dxf;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
