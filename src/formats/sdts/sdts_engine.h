#pragma once

#include "core/engine.h"

namespace tsrn {

class InputFile;

/// Raster elevation models in the Spatial Data Transfer Standard: a folder of modules, each an ISO 8211 file.
class TRwddf final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Sdts;
    using Engine::Engine;

    bool Identify(const InputFile& file);
    /// `catalog` is the module that names the others.
    void Read(const InputFile& catalog);
};

}  // namespace tsrn
