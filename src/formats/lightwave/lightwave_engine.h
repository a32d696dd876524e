#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// The LightWave family: LightWave objects (.lwo), MODO scenes (.lxo) and VideoScape geometry (.geo). All three have
/// Y up, left-handed axes and clockwise polygons, so a file's (x, y, z) is the model's (x, z, y).
///
/// `lwo/` reads and writes the chunks that objects and scenes share, and calls on `modo/` for a scene's items, which
/// know nothing of it. What both need lies beside this file.
class TRwlw final : public Engine {
public:
    static constexpr EngineId kId = EngineId::LightWave;
    using Engine::Engine;

    bool IdentifyLwo(const InputFile& file) const;
    bool IdentifyLxo(const InputFile& file) const;
    bool IdentifyVideoScape(const InputFile& file) const;

    void ReadLwo(const InputFile& file);
    void ReadLxo(const InputFile& file);
    void ReadVideoScape(const InputFile& file);

    void WriteLwo(const std::string& path);
    void WriteLxo(const std::string& path);
    void WriteVideoScape(const std::string& path);
};

}  // namespace tsrn
