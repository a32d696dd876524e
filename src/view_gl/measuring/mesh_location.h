// The line that the user draws on the model in the OpenGL view, while the mouse mode is not the normal one.
#pragma once

#include <optional>

#include "core/measurements.h"

namespace tsrn {

class TTsrnBase;

enum class LocationEvent { Press, Move, Release };

/// Keeps the observer's offset.
void ClearMeshLocation(tag_MESH_LOCATION& location);

/// A press sets the start, and a move or a release the end. The host hears of a release.
void MeshLocationMouse(TTsrnBase& state, LocationEvent event, PixelPoint pixel);

/// Sets the `current` point. With `exactly` it is put on the face that is seen there, and names it.
void PickMeshLocation(TTsrnBase& state, PixelPoint pixel, bool exactly);

/// Has the line of sight begin that far from the start; or at the start itself again.
void SetMeshLocationObserver(TTsrnBase& state, const std::optional<Vec3>& offset);

// These give false when the points that they need are not there, or when nothing is found.
bool SwapMeshLocationEnds(TTsrnBase& state);
bool FindMeshObstruction(TTsrnBase& state);
bool ClipAtMeshObstruction(TTsrnBase& state);
bool UpdateMeshLocationScreenXY(TTsrnBase& state);

/// Appends the line to the model's measurement lines. Null unless both of its ends are on the mesh.
tag_MEASURE_LINE* AddCurrentMeasureLine(TTsrnBase& state);

/// The line as it stands, without name, width or colour.
tag_MEASURE_LINE MeasureLineOf(const tag_MESH_LOCATION& location);

}  // namespace tsrn
