#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// NASTRAN bulk data: the GRID, CTRIA3 and CQUAD4 cards, as one mesh.
class TRwbdf final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Nastran;
    using Engine::Engine;

    void Read(const InputFile& file);
};

}  // namespace tsrn
