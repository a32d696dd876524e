#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

class InputFile;

/// Wavefront OBJ with its MTL material libraries. A material of the file is a layer of the model.
class TRwwft final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Wavefront;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
