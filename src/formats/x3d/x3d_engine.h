#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// X3D 3.0 documents in the XML encoding (.x3d).
class TRwx3d final : public Engine {
public:
    static constexpr EngineId kId = EngineId::X3d;
    using Engine::Engine;

    /// Only says that it cannot.
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
