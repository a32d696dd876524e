#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Sculpt 3D/4D scenes (.scene): one list each of whole-number vertices, edges and coloured faces.
class TRwsc final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Sculpt;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
