#pragma once

#include <optional>
#include <unordered_map>

#include "core/engine.h"
#include "core/geometry_record.h"

namespace tsrn {

/// The polygon reduction: a mode of the model (`tools.reducing`) in which each layer is previewed at a level of detail.
/// The records keep their meshes until the levels are applied.
class TPolygonReduction final : public Engine {
public:
    static constexpr EngineId kId = EngineId::PolygonReduction;
    using Engine::Engine;

    struct Level {
        int vertices = 0;  ///< The most that each mesh of the layer keeps.
        int faces = 0;     ///< Of the layer, as last previewed.
    };

    /// Enters the mode, with every layer at full detail, if the model is idle and a shown layer has a mesh.
    void StartReducePolygons();
    void StopReducePolygons(bool apply);

    Level LevelOf(const tag_LAYER_DATA& layer);
    void SetLevel(tag_LAYER_DATA& layer, int vertices);

    /// What to draw in place of a record; nothing when the record is to be drawn as it is.
    std::optional<Geometry> ReducedMesh(const tag_DXF_DATA& record) const;

private:
    void BuildReducePolygons();
    void ApplyReducePolygons();
    bool IsReduced(const tag_DXF_DATA& record) const;

    std::unordered_map<int, Level> levels_;  ///< By layer id.
};

}  // namespace tsrn
