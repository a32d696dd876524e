/*
 * Keeps the one line that the user measures with the mouse, held in the model as start, end,
 * observer and obstruction. A mouse event fills the current point by a pick and copies it to the
 * start or the end. The observer is derived from the start and must be rebuilt whenever the start
 * changes; an obstruction belongs to one line of sight and is dropped when a press, a swap or a
 * new observer alters it. The finished line can then be searched for an obstruction, clipped there
 * or stored.
 */
#include "view_gl/measuring/mesh_location.h"

#include "core/state.h"
#include "platform/host_notifier.h"
#include "view_gl/gl_projection.h"
#include "view_gl/measuring/line_of_sight.h"

namespace tsrn {
namespace {

bool IsMeasuring(const TTsrnBase& state) {
    return state.options.mouse.mode != MouseOptions::Mode::Normal && state.model().openGlMode;
}

bool HasBothEndsOnMesh(const tag_MESH_LOCATION& location) {
    return location.start.IsOnMesh() && location.end.IsOnMesh();
}

/// False, with the pixel left alone, when the point cannot be projected.
bool UpdatePixel(const TTsrnBase& state, LocationPoint& point) {
    if (!point.IsOnMesh() || !state.model().openGlMode) return false;
    const GlProjection view = state.OpenGlProjection();
    const std::optional<WindowPoint> projected = view.Project(point.position);
    if (projected) point.pixel = view.PixelAt(*projected);
    return projected.has_value();
}

void UpdateMeshLocationObserver(TTsrnBase& state) {
    tag_MESH_LOCATION& location = state.model().meshLocation;
    // Emptied first, so that no old observer remains when the start has left the mesh or the
    // observer is off.
    location.observer = {};
    if (!location.observerActive || !location.start.IsOnMesh()) return;
    location.observer = {.state = LocationPoint::State::OnMesh,
                         .position = location.start.position + location.observerOffset};
    UpdatePixel(state, location.observer);
}

void NotifyLineFinished(TTsrnBase& state) {
    constexpr int kLineFinished = 3;
    // With no start left, the next press begins a new line. If the start stays, a press outside
    // the MeshLocation mode moves the end instead.
    if (!state.hostNotifier().PostViewEvent(kLineFinished)) state.model().meshLocation.start = {};
}

}  // namespace

void ClearMeshLocation(tag_MESH_LOCATION& location) {
    // The new value is built in full before it is assigned, so reading the old fields here is
    // sound; those not named return to their defaults.
    location = {.observerActive = location.observerActive, .observerOffset = location.observerOffset};
}

void MeshLocationMouse(TTsrnBase& state, LocationEvent event, PixelPoint pixel) {
    const MouseOptions& options = state.options.mouse;
    if (!options.PicksMeshLocations() || !state.model().openGlMode) return;
    tag_MESH_LOCATION& location = state.model().meshLocation;
    if (event == LocationEvent::Press) {
        location.obstruction = {};
        if (options.mode == MouseOptions::Mode::MeshLocation) ClearMeshLocation(location);
        // A start that is kept makes this press act as a move: it sets the end and leaves the
        // start, observer and progress alone.
        if (location.start.IsOnMesh()) event = LocationEvent::Move;
    }

    // Picking draws the scene off screen, so a drag may do without it and record just the pixel.
    // The end is then off the mesh until the release, which does pick.
    if (event != LocationEvent::Move || options.pickWhileDragging) {
        PickMeshLocation(state, pixel, event != LocationEvent::Move && !options.noVertexSnap);
    } else {
        location.current = {.state = LocationPoint::State::WindowOnly, .pixel = pixel};
    }

    (event == LocationEvent::Press ? location.start : location.end) = location.current;
    if (event == LocationEvent::Press) {
        location.progress = tag_MESH_LOCATION::Progress::Dragging;
        UpdateMeshLocationObserver(state);
    } else if (event == LocationEvent::Release) {
        location.progress = tag_MESH_LOCATION::Progress::Finished;
        // Comes after the end and progress are stored, and before the refresh, since it may clear
        // the start.
        NotifyLineFinished(state);
    }
    state.RefreshOpenGL();
}

void PickMeshLocation(TTsrnBase& state, PixelPoint pixel, bool exactly) {
    LocationPoint& current = state.model().meshLocation.current;
    // The point is built up in steps: the pixel alone, then the position from the depth buffer,
    // then the exact position with its face. A step that fails leaves the result of the one
    // before.
    current = {.state = LocationPoint::State::WindowOnly, .pixel = pixel};
    const std::optional<LayerPick> pick = state.PickLayer(pixel);
    if (!pick) return;
    current.state = LocationPoint::State::OnMesh;
    current.position = pick->point;
    if (const std::optional<FaceHit> hit = exactly ? PickPointOnFace(state, pixel, *pick) : std::nullopt) {
        current.position = hit->point;
        current.record = hit->face.record;
        current.face = hit->face.face;
    }
}

void SetMeshLocationObserver(TTsrnBase& state, const std::optional<Vec3>& offset) {
    tag_MESH_LOCATION& location = state.model().meshLocation;
    // Removing an observer that is not there must not discard a found obstruction.
    if (!offset && !location.observerActive) return;
    location.observerActive = offset.has_value();
    location.observerOffset = offset.value_or(Vec3{});
    location.obstruction = {};
    UpdateMeshLocationObserver(state);
    if (IsMeasuring(state)) state.UpdateView();
}

bool SwapMeshLocationEnds(TTsrnBase& state) {
    tag_MESH_LOCATION& location = state.model().meshLocation;
    if (!IsMeasuring(state) || !location.start.IsSet() || !location.end.IsSet()) return false;
    std::swap(location.start, location.end);
    location.obstruction = {};
    UpdateMeshLocationObserver(state);
    state.RefreshOpenGL();
    return true;
}

bool FindMeshObstruction(TTsrnBase& state) {
    tag_OBJECT_DATA& model = state.model();
    tag_MESH_LOCATION& location = model.meshLocation;
    if (!IsMeasuring(state) || !HasBothEndsOnMesh(location)) return false;
    // The line touches the faces that hold its ends, and these would be reported as obstructions.
    // With an observer the line no longer begins on the start's face, so that face counts again.
    const auto holdsNoEnd = [&](const FacePick& face) {
        const auto holds = [&](const LocationPoint& end) { return end.record == face.record && end.face == face.face; };
        return (location.observer.IsOnMesh() || !holds(location.start)) && !holds(location.end);
    };
    const std::optional<FaceHit> hit =
        IntersectLineWithMesh(state, MeasureLineOf(location).Viewpoint(), location.end.position,
                              model.meshLocationStyle.obstructionDistance, holdsNoEnd);
    // Cleared first, so that a search without a hit leaves no earlier obstruction behind.
    location.obstruction = {};
    if (hit) location.obstruction = {LocationPoint::State::OnMesh, {}, hit->point, hit->face.record, hit->face.face};
    UpdatePixel(state, location.obstruction);
    state.RefreshOpenGL();
    return hit.has_value();
}

bool ClipAtMeshObstruction(TTsrnBase& state) {
    tag_MESH_LOCATION& location = state.model().meshLocation;
    if (!IsMeasuring(state) || !HasBothEndsOnMesh(location) || !location.obstruction.IsOnMesh()) return false;
    // The obstruction's record and face go along with its position, and the line is left
    // unobstructed.
    location.end = std::exchange(location.obstruction, {});
    state.RefreshOpenGL();
    return true;
}

bool UpdateMeshLocationScreenXY(TTsrnBase& state) {
    if (!IsMeasuring(state)) return false;
    tag_MESH_LOCATION& location = state.model().meshLocation;
    bool projected = false;
    for (LocationPoint* point : {&location.start, &location.end, &location.obstruction, &location.observer}) {
        // `|=` still makes the call once the result is true; `||` would leave the later points
        // with old pixels.
        projected |= UpdatePixel(state, *point);
    }
    return projected;
}

tag_MEASURE_LINE* AddCurrentMeasureLine(TTsrnBase& state) {
    const tag_MESH_LOCATION& location = state.model().meshLocation;
    if (state.options.mouse.mode == MouseOptions::Mode::Normal || !HasBothEndsOnMesh(location)) return nullptr;
    // The pointer leads into the model's list and holds only while the list leaves its elements in
    // place.
    return &state.model().measureLines.emplace_back(MeasureLineOf(location));
}

tag_MEASURE_LINE MeasureLineOf(const tag_MESH_LOCATION& location) {
    return {.hasObserver = location.observer.IsOnMesh(),
            .obstructed = static_cast<int>(location.obstruction.state),
            .start = location.start.position,
            .end = location.end.position,
            .observerOffset = location.observerOffset,
            .obstruction = location.obstruction.position};
}

}  // namespace tsrn
