#pragma once

#include <string>

#include "core/engine.h"

namespace tsrn {

class InputFile;

/// KMZ: a zip archive of a COLLADA model, its textures, and a KML document that places it on the globe.
class TRwkmz final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Kmz;
    using Engine::Engine;

    void Read(const InputFile& file);
    void Write(const std::string& path);
};

/// The name of the KML document in an archive.
inline constexpr const char* kKmlMemberName = "doc.kml";

}  // namespace tsrn
