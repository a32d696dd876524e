#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// Tecplot ASCII data: a layer for each point-packed zone of triangles, quadrilaterals or ordered points.
class TRwtecplot final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Tecplot;
    using Engine::Engine;

    void Read(const InputFile& file);
};

}  // namespace tsrn
