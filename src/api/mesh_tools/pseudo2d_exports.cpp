/*
 * Lets a host extrude a surface layer step by step, with the extruder engine holding the session
 * between calls. A session begins with the start call, is given a layer by name and ends with the
 * stop call. Measuring, plane angles, extruding, undo and redo lie in between and go through one
 * shared gate, which turns them into no-ops while something they need is missing.
 */
#include "api/host_values.h"
#include "api/lookup.h"
#include "core/numbers.h"
#include "tools/pseudo2d/surface_extruder.h"
#include "tsrn/pseudo2d.h"

using namespace tsrn;

namespace {

/// Runs the body on the extruder while it has a layer.
template <class Result, class Body>
Result CallOnSurface(Result failure, Body body) {
    return api::Call(failure, [&](TTsrnBase& state) -> Result {
        auto& tool = state.engine<TExtrude2DSurface>();
        // Tested on every call, because the session, the layer and the geometry can each go away
        // between two host calls. If one is missing, the body is skipped and the caller's failure
        // value comes back.
        return tool.active() && tool.editedLayer() && state.model().HasEditableGeometry() ? body(tool) : failure;
    });
}

template <class Body>
void CallOnSurface(Body body) {
    // A body without a result borrows the version above. The true and false only satisfy its
    // signature and are dropped here.
    CallOnSurface(false, [&](TExtrude2DSurface& tool) {
        body(tool);
        return true;
    });
}

SkinSettings LoadSkins(int type, double thickness, double adjustLocation) {
    return {static_cast<FlatSkin>(type), SanitizeDouble(thickness), SanitizeDouble(adjustLocation)};
}

}  // namespace

int Tsrn_ExtrudePseudo2D_Start() {
    return api::Call(0, [](TTsrnBase& state) {
        auto& tool = state.engine<TExtrude2DSurface>();
        // A start during an active session is refused, so Begin is not reached twice without an
        // End between.
        if (tool.active() || !state.model().HasEditableGeometry() || !state.model().outlineDataList.empty()) return 0;
        tool.Begin();
        return 1;
    });
}

int Tsrn_ExtrudePseudo2D_Stop() {
    return api::Call(0, [](TTsrnBase& state) {
        auto& tool = state.engine<TExtrude2DSurface>();
        // Only the session itself is asked for, so it can still be ended once the geometry is no
        // longer editable.
        if (!tool.active()) return 0;
        tool.End();
        return 1;
    });
}

TsrnLayer Tsrn_ExtrudePseudo2D_SetLayer(const char* layerName) {
    return api::Call(0, [&](TTsrnBase& state) {
        auto& tool = state.engine<TExtrude2DSurface>();
        // CallOnSurface would not do here, as it asks for the layer that is only now being set. An
        // unusable name returns early and leaves the tool's present layer alone.
        if (!tool.active() || !state.model().HasEditableGeometry() || !api::IsUsableName(layerName)) return 0;
        tag_LAYER_DATA* layer = api::ApiFindLayer(state, layerName);
        // A usable name that matches no layer still reaches the tool, as null, and the host gets
        // 0.
        tool.SetLayer(layer);
        return layer ? layer->id() : 0;
    });
}

void Tsrn_ExtrudePseudo2D_Get_Mesh_Size(double extents[6]) {
    if (!extents) return;
    CallOnSurface([&](TExtrude2DSurface& tool) {
        // Elements 0 to 2 take the minimum and 3 to 5 the maximum. Without a surface the array
        // keeps what the caller had in it.
        const Box box = tool.MeasureLayer();
        api::StoreTriple(box.min, extents);
        api::StoreTriple(box.max, extents + 3);
    });
}

void Tsrn_ExtrudePseudo2D_GetRotateAngles(double* x, double* y, double* z) {
    if (!x || !y || !z) return;
    CallOnSurface([&](TExtrude2DSurface& tool) {
        *x = -tool.planeAngles().x;
        *y = -tool.planeAngles().y;
        *z = tool.planeAngles().z;
    });
}

void Tsrn_ExtrudePseudo2D_SetRotateAngles(int relative, double x, double y, double z) {
    CallOnSurface([&](TExtrude2DSurface& tool) {
        // With a stored z of 30 and a given z of 15, a relative call sets 45. An absolute one
        // starts from a zero vector and sets 15.
        tool.SetPlaneAngles((relative ? tool.planeAngles() : Vec3{}) + Vec3{x, y, z});
    });
}

int Tsrn_ExtrudePseudo2D_GetTypeFlag() {
    // Here -1 marks a missing surface. The two getters below fall back to 0.0 instead, which a
    // host can't tell from a setting of 0.
    return CallOnSurface(-1, [](TExtrude2DSurface& tool) { return static_cast<int>(tool.skins().flat); });
}

double Tsrn_ExtrudePseudo2D_GetThickness() {
    return CallOnSurface(0.0, [](TExtrude2DSurface& tool) { return tool.skins().thickness; });
}

double Tsrn_ExtrudePseudo2D_GetAdjustLocation() {
    return CallOnSurface(0.0, [](TExtrude2DSurface& tool) { return tool.skins().adjustLocation; });
}

void Tsrn_ExtrudePseudo2D_Mark() {
    CallOnSurface([](TExtrude2DSurface& tool) { tool.ResetViewToPlane(); });
}

void Tsrn_ExtrudePseudo2D_Clear() {
    CallOnSurface([](TExtrude2DSurface& tool) { tool.ClearPlane(); });
}

void Tsrn_ExtrudePseudo2D_Extrude(int type, double thickness, double adjustLocation) {
    CallOnSurface([&](TExtrude2DSurface& tool) { tool.Extrude(LoadSkins(type, thickness, adjustLocation)); });
}

void Tsrn_ExtrudePseudo2D_Redo(int type, double thickness, double adjustLocation) {
    // The settings come from this call and not from an earlier extrusion, so the host has to pass
    // all three again.
    CallOnSurface([&](TExtrude2DSurface& tool) { tool.Redo(LoadSkins(type, thickness, adjustLocation)); });
}

void Tsrn_ExtrudePseudo2D_Undo() {
    CallOnSurface([](TExtrude2DSurface& tool) { tool.Undo(); });
}
