#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

class InputFile;

/// LAS 1.0 to 1.4: the point clouds of laser scanners. Positions and colours are read.
class TRwlas final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Las;
    using Engine::Engine;

    bool Identify(const InputFile& file);
    void Read(const InputFile& file);
    /// Says that the format cannot be written.
    void Write(const std::string& path);
};

}  // namespace tsrn
