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

    /// Writes the output layers as one object of a Viewpoint scene: left-handed, with textures named as the scene has
    /// them.
    void WriteMtxObject(const std::string& path);
};

}  // namespace tsrn
