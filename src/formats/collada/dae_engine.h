#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

struct DaeDocument;

class InputFile;

/// Where a document comes from, or goes to.
enum class DaeContainer { File, Kmz };

/// COLLADA 1.4. Each effect that an instance of a mesh is bound to is a layer of the model.
class TRwdae final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Collada;
    using Engine::Engine;

    /// The specular exponent that stands for a shininess of 1.
    static constexpr float kFullShininess = 128;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);

    /// Reads a document without identifying it. One from an archive finds its textures among the embedded files.
    void ReadDocument(const DaeDocument& document, DaeContainer container);
};

}  // namespace tsrn
