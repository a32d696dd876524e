#pragma once

#include <optional>
#include <unordered_map>

#include "core/box.h"
#include "core/engine.h"
#include "core/geometry_record.h"
#include "core/view_camera.h"
#include "tools/pseudo2d/surface_solid.h"

namespace tsrn {

/// The pseudo-2D extruder, which thickens the surfaces of a layer into solids. It works in the frame of a plane that
/// the user chooses by turning the view, and holds the layer's vertices in that frame until it ends.
class TExtrude2DSurface final : public Engine {
public:
    static constexpr EngineId kId = EngineId::SurfaceExtrude;
    using Engine::Engine;

    /// It stays active when the model is cleared, but knows nothing of the next one.
    bool active() const { return active_; }
    void Begin();
    void End();

    /// Null when none is chosen, or the chosen one has been deleted.
    tag_LAYER_DATA* editedLayer() const;
    /// Each layer keeps its own view.
    void SetLayer(tag_LAYER_DATA* layer);

    // The rest needs an edited layer.

    const SkinSettings& skins() { return Settings().skins; }
    const Vec3& planeAngles() { return Settings().planeAngles; }
    Box MeasureLayer() const;

    /// Folds the camera's turn into the plane's, which leaves the layer's picture as it is.
    void ResetViewToPlane();
    void SetPlaneAngles(const Vec3& angles);
    /// Gives the plane's turn back to the camera.
    void ClearPlane();

    /// Makes solids of the layer's meshes that are none yet.
    void Extrude(const SkinSettings& skins);
    /// Changes the solids that `Extrude` has made.
    void Redo(const SkinSettings& skins);
    void Undo();

private:
    struct SavedView {
        Vec3 target;
        double distance;
        double fieldOfView;
        Vec3 angles;
    };

    struct LayerSettings {
        Vec3 center;  ///< The plane turns about it.
        SkinSettings skins = {};
        Vec3 planeAngles = {};
        std::optional<SavedView> savedView = {};
    };

    LayerSettings& SettingsOf(const tag_LAYER_DATA& layer);
    LayerSettings& Settings() { return SettingsOf(*editedLayer()); }
    void SaveLayerCamera();
    void RestoreLayerCamera();
    Vec3 CombinedViewAngles();

    Matrix4 WorldToPlane();
    void ProjectLayerToPlane();
    void ReturnLayerToWorld();
    SkinLayout LayOutSkins();
    void BuildSolid(tag_DXF_DATA& record, const SkinLayout& layout);
    bool RestoreSurfaces();
    void Refresh();

    bool active_ = false;
    std::unordered_map<int, LayerSettings> settings_;  ///< By layer id.
};

}  // namespace tsrn
