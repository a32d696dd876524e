#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Open Inventor 2.0 text files (.iv).
class TRwiv final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Inventor;
    using Engine::Engine;

    /// Only says that it cannot.
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
