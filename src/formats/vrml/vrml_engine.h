#pragma once

#include <string>

#include "core/engine.h"
#include "io/input_file.h"

namespace tsrn {

class tag_DXF_DATA;

/// VRML 1.0 and 2.0 (.wrl).
class TRwvrml final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Vrml;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);

    /// Fills an empty record with a sphere about the origin, in the model's frame. The level is held within 0 to 20,
    /// and 0 gives a cube. False, with the record untouched, when the radius is not above 0.
    bool BuildPointSphere(tag_DXF_DATA& record, float radius, int level);
};

}  // namespace tsrn
