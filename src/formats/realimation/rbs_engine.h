/*
 * Offers identifying, reading and writing as separate calls, of which only writing takes a path
 * instead of an InputFile.
 */
#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// RealiMation 4.1 scene databases.
class TRwrbs final : public Engine {
public:
    static constexpr EngineId kId = EngineId::RealiMation;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
