/*
 * Moves a layer's records between world coordinates and the frame of a turned plane, and swaps
 * meshes for solids built from them. Each record carries a `PlaneRecord`, while the settings are
 * kept by layer. `ReturnLayerToWorld` has to come before `ProjectLayerToPlane`, since projecting
 * twice would add one turn to the other. Solids are built and changed between the two, in world
 * coordinates.
 */
#include "tools/pseudo2d/surface_extruder.h"

#include "core/angles.h"
#include "core/geometry_measures.h"
#include "core/matrix.h"
#include "core/model_change.h"
#include "core/numbers.h"
#include "core/projection.h"
#include "core/rotation.h"
#include "core/state.h"
#include "processing/face_orientation.h"
#include "tools/position_backup.h"

namespace tsrn {

/// What the extruder knows of a record.
struct PlaneRecord {
    // It describes what the record holds now, so it is taken anew when a solid replaces or alters
    // that geometry.
    PositionBackup world;
    /// Once the record is a solid, what it was before, in world coordinates.
    std::unique_ptr<tag_DXF_DATA> surface = {};
};

namespace {

// The backup is taken on first use from the vertices as they lie, so a record without one must be
// in world coordinates by then.
PlaneRecord& PlaneRecordOf(tag_DXF_DATA& record) {
    if (!record.pseudo2d) record.pseudo2d = std::make_shared<PlaneRecord>(PlaneRecord{PositionBackup(record)});
    return *record.pseudo2d;
}

// Only the contents trade places, so `pseudo2d` stays with its record. The same swap takes a
// surface out and puts it back.
void SwapContents(tag_DXF_DATA& a, tag_DXF_DATA& b) {
    std::swap(a.geometry(), b.geometry());
    std::swap(a.normalsMode, b.normalsMode);
    std::swap(a.entityCode, b.entityCode);
    std::swap(a.entityData, b.entityData);
    std::swap(a.text, b.text);
}

Box BoundsOf(const tag_LAYER_DATA& layer) {
    BoxBuilder bounds;
    for (const tag_DXF_DATA& record : layer.records()) AddVertices(bounds, record);
    return bounds.box();
}

/// Each angle rounded down to a step, within a turn either way. One that only rounding has put below a step counts as
/// on it, or the plane would creep by a step with every marking.
Vec3 NormalizeAngles(Vec3 angles, double stepsPerDegree) {
    constexpr double kNoise = 1e-6;
    for (int axis = 0; axis < 3; ++axis) {
        // With one step per degree, 29.9999999 counts as 30 but 29.5 becomes 29, and -10.5 becomes
        // -11, since floor goes down on both sides of zero.
        const double steps = SanitizeDouble(std::floor(angles[axis] * stepsPerDegree + kNoise));
        angles[axis] = std::fmod(steps / stepsPerDegree, kFullTurn);
    }
    return angles;
}

}  // namespace

void TExtrude2DSurface::Begin() {
    for (tag_LAYER_DATA& layer : model().layers) SettingsOf(layer);
    for (tag_DXF_DATA& record : model().dxfDataList) PlaneRecordOf(record);
    ToolState& tools = model().tools;
    tools.targetLayer = tools.moveLayer = nullptr;
    tools.layerCompareMode = true;
    active_ = true;
}

void TExtrude2DSurface::End() {
    ToolState& tools = model().tools;
    // This needs the edited layer and its plane angles, both of which are dropped below. Without
    // an edited layer the camera's angles become zero.
    if (tools.layerCompareMode || editedLayer()) model().currentCamera().angles = CombinedViewAngles();
    for (tag_DXF_DATA& record : model().dxfDataList) {
        if (const auto held = std::exchange(record.pseudo2d, nullptr)) held->world.Restore(record);
    }
    tools.targetLayer = tools.moveLayer = nullptr;
    tools.layerCompareMode = false;
    settings_.clear();
    active_ = false;
    if (!model().HasEditableGeometry()) return;

    state().CalculateExtents();
    state().CalculateCenter();
    state().CopyCenterToView();
    state().RecountQuads();
    state().UpdateHasQuadsFlag();
    Refresh();
}

tag_LAYER_DATA* TExtrude2DSurface::editedLayer() const {
    return model().tools.targetLayer;
}

// `Settings` follows the target layer, so the old view is saved before the switch and the new one
// fetched after it. A layer without a saved view leaves the camera alone.
void TExtrude2DSurface::SetLayer(tag_LAYER_DATA* layer) {
    if (editedLayer()) SaveLayerCamera();
    model().tools.targetLayer = layer;
    if (editedLayer()) RestoreLayerCamera();
    state().RedrawView();
}

// The center is measured once, when a layer is first met, and stays put when extruding changes the
// bounds. Otherwise the plane would turn about another point after each change.
TExtrude2DSurface::LayerSettings& TExtrude2DSurface::SettingsOf(const tag_LAYER_DATA& layer) {
    if (!settings_.contains(layer.id())) settings_[layer.id()].center = BoundsOf(layer).Center();
    return settings_[layer.id()];
}

void TExtrude2DSurface::SaveLayerCamera() {
    const tag_VIEW_CAMERA& camera = model().currentCamera();
    Settings().savedView = {camera.target, camera.distance, camera.fieldOfView, camera.angles};
}

void TExtrude2DSurface::RestoreLayerCamera() {
    const std::optional<SavedView>& view = Settings().savedView;
    if (!view) return;
    tag_VIEW_CAMERA& camera = model().currentCamera();
    camera.target = view->target;
    camera.distance = view->distance;
    camera.fieldOfView = view->fieldOfView;
    camera.angles = view->angles;
}

Box TExtrude2DSurface::MeasureLayer() const {
    return BoundsOf(*editedLayer());
}

Vec3 TExtrude2DSurface::CombinedViewAngles() {
    constexpr double kWholeDegrees = 1;
    if (!editedLayer()) return {};
    // The plane's turn acts on a point first and the camera's second, hence their order in the
    // product.
    const Matrix4 turn = ViewRotation(model().currentCamera().angles) * ViewRotation(planeAngles());
    return NormalizeAngles(EulerAnglesFromMatrix(turn), kWholeDegrees);
}

void TExtrude2DSurface::ResetViewToPlane() {
    Settings().planeAngles = CombinedViewAngles();
    model().currentCamera().angles = {};
    ReturnLayerToWorld();
    ProjectLayerToPlane();
    Refresh();
}

void TExtrude2DSurface::SetPlaneAngles(const Vec3& angles) {
    constexpr double kThousandths = 1000;
    Settings().planeAngles = NormalizeAngles(angles, kThousandths);
    ResetViewToPlane();
}

// The camera must take over the turn while the plane still has it. With the plane's angles at zero
// its frame is the world's, so nothing is projected.
void TExtrude2DSurface::ClearPlane() {
    model().currentCamera().angles = CombinedViewAngles();
    Settings().planeAngles = {};
    ReturnLayerToWorld();
    Refresh();
}

Matrix4 TExtrude2DSurface::WorldToPlane() {
    return RotationAbout(Settings().center, planeAngles());
}

void TExtrude2DSurface::ProjectLayerToPlane() {
    const Matrix4 toPlane = WorldToPlane();
    for (tag_DXF_DATA& record : editedLayer()->records()) PlaneRecordOf(record).world.Transform(record, toPlane);
}

void TExtrude2DSurface::ReturnLayerToWorld() {
    for (tag_DXF_DATA& record : editedLayer()->records()) PlaneRecordOf(record).world.Restore(record);
}

// Goes over the whole layer, so that flat skins of different records lie at one height. Only held
// surfaces count, so `Extrude` hands over the fresh ones before it calls this.
SkinLayout TExtrude2DSurface::LayOutSkins() {
    SkinLayout layout(skins(), WorldToPlane());
    for (tag_DXF_DATA& record : editedLayer()->records()) {
        if (const auto& surface = PlaneRecordOf(record).surface) layout.FindDepthRange(*surface);
    }
    return layout;
}

void TExtrude2DSurface::BuildSolid(tag_DXF_DATA& record, const SkinLayout& layout) {
    state().ShowStatusText("Find Boundary Edges", StatusMode::OncePerSecond);
    const Geometry& surface = *record.pseudo2d->surface;
    // Running out of memory must not end the call here, where the record has given its surface away.
    state().TryAllocate("Extrude Plane", 2 * sizeof(tag_CONNECT) * surface.faceCount(), [&] {
        record.geometry() = layout.BuildSolid(surface);
        // If cleaning changes the number of vertices, `Redo` can't move the skins and builds the
        // solid again.
        state().CleanGeometryRecord(record);
        state().ShowStatusText("Align Surface Normals", StatusMode::OncePerSecond);
        AlignSurfaceNormals(record, OpenPatches::AsMost);
        record.pseudo2d->world = PositionBackup(record);
    });
    state().ClearStatusText();
}

void TExtrude2DSurface::Extrude(const SkinSettings& skins) {
    Settings().skins = skins;
    const ModelChange change(model());
    ReturnLayerToWorld();
    std::vector<tag_DXF_DATA*> fresh;
    for (tag_DXF_DATA& record : editedLayer()->records()) {
        // `ReturnLayerToWorld` has just made sure that each record of the layer has its
        // `pseudo2d`.
        std::unique_ptr<tag_DXF_DATA>& surface = record.pseudo2d->surface;
        if (surface || !record.IsMesh()) continue;
        surface = std::make_unique<tag_DXF_DATA>();
        SwapContents(record, *surface);
        fresh.push_back(&record);
    }

    const SkinLayout layout = LayOutSkins();
    for (tag_DXF_DATA* record : fresh) {
        state().ShowStatusText("Extrude Plane", StatusMode::OncePerSecond);
        BuildSolid(*record, layout);
    }
    // One failure turns the whole layer back into surfaces, solids of earlier calls included.
    if (state().Failed()) RestoreSurfaces();
    ProjectLayerToPlane();
    Refresh();
}

void TExtrude2DSurface::Redo(const SkinSettings& skins) {
    Settings().skins = skins;
    const Task redoing(Task::Escape::Ignored);
    const ModelChange change(model());
    ReturnLayerToWorld();
    const SkinLayout layout = LayOutSkins();
    for (tag_DXF_DATA& record : editedLayer()->records()) {
        PlaneRecord& held = *record.pseudo2d;
        if (!held.surface) continue;
        if (layout.MoveSkins(*held.surface, record)) {
            AlignSurfaceNormals(record, OpenPatches::AsMost);
            // With the old backup, the next return to world coordinates would bring back the old
            // skins.
            held.world = PositionBackup(record);
        } else {
            BuildSolid(record, layout);
        }
    }
    if (state().Failed()) RestoreSurfaces();
    ProjectLayerToPlane();
    Refresh();
}

/// The restored surfaces are in world coordinates.
bool TExtrude2DSurface::RestoreSurfaces() {
    bool restored = false;
    for (tag_DXF_DATA& record : editedLayer()->records()) {
        if (!record.pseudo2d || !record.pseudo2d->surface) continue;
        SwapContents(record, *record.pseudo2d->surface);
        // The backup belongs to the solid. Once it is gone, `PlaneRecordOf` takes a new one from
        // the surface.
        record.pseudo2d.reset();
        restored = true;
    }
    return restored;
}

void TExtrude2DSurface::Undo() {
    if (!RestoreSurfaces()) return;
    // By now the layer is mixed: restored surfaces are in world coordinates, the other records
    // still in the plane's. This brings them together before all are projected.
    ReturnLayerToWorld();
    ProjectLayerToPlane();
    Refresh();
}

void TExtrude2DSurface::Refresh() {
    state().CalculateExtents();
    state().CountLayerData();
    state().UpdateLayerBounds(model().dxfDataList);
    model().refreshFlag = Refresh::Everything;
    state().RedrawView();
}

}  // namespace tsrn
