#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Lightscape preparation files and block libraries.
class TRwlp final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Lightscape;
    using Engine::Engine;

    bool Identify(const InputFile& file);
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
