#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Softimage dotXSI 3.5 text files (.xsi).
class TRwxsi final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Xsi;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    /// Only says that it cannot.
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
