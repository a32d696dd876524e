#pragma once

#include <span>
#include <string>

#include "core/engine.h"
#include "core/vector.h"
#include "io/input_file.h"
#include "terrain/grid_topology.h"

namespace tsrn {

/// A grid of points that is no part of the model, row by row.
struct XyzGridView {
    GridTopology size;
    std::span<const Vec3> points;
};

/// DXF drawings in text form. The model's `dxfMode` says what a read keeps and what a write holds.
class TRwdxf final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Dxf;
    using Engine::Engine;

    bool Identify(const InputFile& file) const;
    void Read(const InputFile& file);
    void Write(const std::string& path);

    /// Writes a drawing that holds the grid as one polygon mesh on the layer "XYZ", unscaled.
    void WriteXyzGridAsDxf(const std::string& path, GridTopology size, std::span<const Vec3> points);

private:
    XyzGridView xyzGrid_;  ///< Empty outside `WriteXyzGridAsDxf`.
};

}  // namespace tsrn
