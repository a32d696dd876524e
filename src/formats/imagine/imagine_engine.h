#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Imagine and Turbo Silver objects (.iob): IFF files of the form "TDDD".
class TRwtddd final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Imagine;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
