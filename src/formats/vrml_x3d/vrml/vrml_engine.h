/*
 * Declares the engine that identifies, reads and writes VRML files, given an opened input or an
 * output path.
 */
#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// VRML 1.0 and 2.0 (.wrl).
class TRwvrml final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Vrml;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
