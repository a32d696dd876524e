#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// XGL, and ZGL: the same document as one zlib stream.
class TRwxgl final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Xgl;
    /// The SHINE that stands for a shininess of 1.
    static constexpr float kFullShine = 128;
    using Engine::Engine;

    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
