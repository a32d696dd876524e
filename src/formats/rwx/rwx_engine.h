/*
 * Gives the format its engine id and one entry point each for reading a script and writing it.
 */
#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// RenderWare scripts (.rwx).
class TRwrwx final : public Engine {
public:
    static constexpr EngineId kId = EngineId::RenderWare;
    using Engine::Engine;

    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
