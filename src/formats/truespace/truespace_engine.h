#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// trueSpace objects and scenes (.cob, .coa, .scn), binary and ASCII.
class TRwts final : public Engine {
public:
    static constexpr EngineId kId = EngineId::TrueSpace;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
