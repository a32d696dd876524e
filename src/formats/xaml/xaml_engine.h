#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

/// XAML pages with a 3D viewport (.xaml).
class TRwxaml final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Xaml;
    using Engine::Engine;

    /// Only says that it cannot.
    void Read(const InputFile& file);
    void Write(const std::string& path);
};

}  // namespace tsrn
