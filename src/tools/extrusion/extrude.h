#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "core/bevel_set.h"
#include "core/engine.h"

namespace tsrn {

class tag_DXF_DATA;
class tag_LAYER_DATA;

/// The layers whose outlines are profiles, not geometry: x is the offset and y the height.
inline constexpr std::string_view kUpperBevelLayer = "Bevel_U";
inline constexpr std::string_view kLowerBevelLayer = "Bevel_L";

bool IsBevelLayer(const tag_LAYER_DATA* layer);

/// The steps from each vertex of a profile to the next; one step of nothing when it has fewer than two.
std::vector<BevelStep> StepsOfProfile(const Geometry& profile);

/// Turns the model's outlines into solids. It keeps the outlines in `outlineDataList`, to extrude them again with other
/// bevels.
class TExtrude final : public Engine {
public:
    static constexpr EngineId kId = EngineId::Extrude;
    using Engine::Engine;

    enum class Solids {
        Apart,
        Joined,  ///< Those that follow each other on a layer share a record, which halves the memory of many small
                 ///< ones.
    };

    /// Adds the upper profile of a plain extrusion to the main list.
    void AddHeightProfile(double height);

    /// Takes the first record of each bevel layer into the default bevel set, deletes those layers, and makes all other
    /// records of the main list the kept outlines.
    void PrepareExtrusion();

    /// Replaces what was extruded before by the solids of the kept outlines, each shaped by its layer's bevel set or
    /// else the default one, and measures and counts the model.
    void ExtrudeOutlines(Solids solids = Solids::Apart);

    /// A set for a layer: the default set's steps and caps, undivided and without a ghost outline.
    std::unique_ptr<tag_BEVEL_SET> NewBevelSet() const;

    /// Forgets the kept outlines, the layers' bevel sets and the ghost outline.
    void FreeOutlineData();

    /// For the DXF reader in the model's `extrusionMode`: leaves only flat lines in the main list, joins the loose ones
    /// and marks the closed outlines. Unless `quiet` is set it says what it has deleted.
    void PrepareExtrusionData();

    /// Simplifies, fills and extrudes what `PrepareExtrusionData` has left.
    void ExtrudeDrawing();

private:
    void WeldOutlineRecord(tag_DXF_DATA& record);
    void AddSolid(const tag_DXF_DATA& outline);
    void DivideSolid(tag_DXF_DATA& solid);
    void MeasureSolids();
};

}  // namespace tsrn
