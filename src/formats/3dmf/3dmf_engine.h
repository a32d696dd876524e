#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// 3D Metafile (3DMF): the text form, and the binary form in either byte order.
class TRw3dmf final : public Engine {
public:
    static constexpr EngineId kId = EngineId::QuickDraw3dmf;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
