/*
 * Moves, scales, mirrors and rotates the model for a host, and reports its extents and centre. The
 * transforms go through CallTransform, which skips models that cannot be edited now, settles
 * positions still held by the editing tools, and then runs the operation. Place adds an offset
 * worked out from the model's extents or centre at that moment. The transform exports return
 * nothing, so a skipped one gives the host no sign.
 */
#include "tsrn/transforms.h"

#include "api/call.h"
#include "api/host_values.h"
#include "core/angles.h"
#include "processing/operations/object_transforms.h"
#include "tools/editing/group_edits.h"
#include "tools/position_backup.h"

using namespace tsrn;

namespace {

// Tells whether extents can be reported: the view must be ready and the model must hold a
// landscape or some data.
bool IsMeasured(const tag_OBJECT_DATA& model) {
    return model.viewReady && (model.hasLandscape || !model.dxfDataList.empty());
}

/// Nothing is to be put back later to where it was before the transform.
void FinishHeldPositions(TTsrnBase& state) {
    // The extents are computed again only if vertices really went back, since the old ones then no
    // longer fit.
    if (RestoreUnadjusted(state.model())) state.CalculateExtents();
    if (state.model().tools.editTool != EditTool::Vertex) return;
    // An open group edit is kept, not undone, so that the transform starts from the positions the
    // user sees.
    Editor editor(state);
    if (!editor.IsNothingOpen()) KeepGroupEdit(editor);
}

/// Not while the surface extruder runs, which puts every vertex back when it ends.
template <class Body>
void CallTransform(Body body) {
    api::Call([&](TTsrnBase& state) {
        const tag_OBJECT_DATA& model = state.model();
        if (!model.HasEditableGeometry() || !model.viewReady || model.tools.layerCompareMode) return;
        // Must come before the body, which may read extents that this step changes.
        FinishHeldPositions(state);
        body(state);
    });
}

// Takes a function rather than a finished offset, so that the extents are read after
// FinishHeldPositions has corrected them.
template <class OffsetOf>
void Place(OffsetOf offsetOf) {
    CallTransform([&](TTsrnBase& state) { PlaceObject(state, offsetOf(state.model())); });
}

void Mirror(Axis axis) {
    CallTransform([&](TTsrnBase& state) { MirrorObject(state, axis); });
}

void Rotate(const Vec3& degrees) {
    CallTransform([&](TTsrnBase& state) { RotateObject(state, degrees); });
}

Vec3 PointAt(const double* values) {
    return SanitizeVector(api::LoadTriple(values));
}

}  // namespace

void Tsrn_GetObjectMinMax(double minMax[6]) {
    if (!minMax) return;
    // Zeros go in first, so the host reads defined values when there is no model to measure.
    std::fill_n(minMax, 6, 0.0);
    api::Call([&](TTsrnBase& state) {
        if (!IsMeasured(state.model())) return;
        for (int axis = 0; axis < 3; ++axis) {
            // Minimum and maximum alternate by axis: extents from (1, 2, 3) to (4, 5, 6) are
            // stored as 1, 4, 2, 5, 3, 6.
            minMax[2 * axis] = state.model().extentsMin[axis];
            minMax[2 * axis + 1] = state.model().extentsMax[axis];
        }
    });
}

void Tsrn_GetObjectCenter(double center[3]) {
    if (!center) return;
    std::fill_n(center, 3, 0.0);
    api::Call([&](TTsrnBase& state) {
        if (!IsMeasured(state.model())) return;
        // The centre is brought up to date before it is copied out.
        state.CalculateCenter();
        for (int axis = 0; axis < 3; ++axis) center[axis] = state.model().center[axis];
    });
}

void Tsrn_SetObject_Min000() {
    Place([](const tag_OBJECT_DATA& model) { return -model.extentsMin; });
}

void Tsrn_SetObject_MinXYZ(const double point[3]) {
    // With a minimum x of 4 and a wanted x of 10 the model moves by 10 - 4 = 6.
    if (point) Place([&](const tag_OBJECT_DATA& model) { return PointAt(point) - model.extentsMin; });
}

void Tsrn_SetObjectCenter(const double point[3]) {
    if (point) Place([&](const tag_OBJECT_DATA&) { return -PointAt(point); });
}

void Tsrn_SetObject_XYZCenter() {
    Place([](const tag_OBJECT_DATA& model) { return -model.center; });
}

void Tsrn_SetObject_XYCenter_ZNoChange() {
    Place([](const tag_OBJECT_DATA& model) { return -Vec3{model.center.x, model.center.y, 0}; });
}

void Tsrn_SetObject_XYCenter_Z0() {
    // For a centre of (10, 20) and a lowest z of -3 the offset is (-10, -20, 3), which puts the
    // lowest point on z = 0.
    Place([](const tag_OBJECT_DATA& model) { return -Vec3{model.center.x, model.center.y, model.extentsMin.z}; });
}

void Tsrn_SetObject_XYNoChange_Z0() {
    Place([](const tag_OBJECT_DATA& model) { return -Vec3{0, 0, model.extentsMin.z}; });
}

void Tsrn_ScaleObject(const double factors[3]) {
    // The factors are cleaned by the same helper as points, one factor for each axis.
    if (factors) CallTransform([&](TTsrnBase& state) { ScaleObject(state, PointAt(factors)); });
}

void Tsrn_MirrorObjectX() {
    Mirror(Axis::X);
}

void Tsrn_MirrorObjectY() {
    Mirror(Axis::Y);
}

void Tsrn_MirrorObjectZ() {
    Mirror(Axis::Z);
}

void Tsrn_RotateObjectX_90Minus() {
    Rotate({.x = -kQuarterTurn});
}

void Tsrn_RotateObjectX_90Plus() {
    Rotate({.x = kQuarterTurn});
}

void Tsrn_RotateObjectX_180() {
    Rotate({.x = kHalfTurn});
}

void Tsrn_RotateObjectY_90Minus() {
    Rotate({.y = -kQuarterTurn});
}

void Tsrn_RotateObjectY_90Plus() {
    Rotate({.y = kQuarterTurn});
}

void Tsrn_RotateObjectY_180() {
    Rotate({.y = kHalfTurn});
}

void Tsrn_RotateObjectZ_90Minus() {
    Rotate({.z = -kQuarterTurn});
}

void Tsrn_RotateObjectZ_90Plus() {
    Rotate({.z = kQuarterTurn});
}

void Tsrn_RotateObjectZ_180() {
    Rotate({.z = kHalfTurn});
}

void Tsrn_RotateObjectXYZ() {
    // Passed directly as the body, so it gets the same checks and the same settling of held
    // positions as the other transforms.
    CallTransform(RotateObjectToView);
}

void Tsrn_ZeroAll_Z() {
    CallTransform(ZeroAllZ);
}
