// Whether the meshes of the shown layers are closed, and layers of lines that show where they are not.
#pragma once

namespace tsrn {

class TTsrnBase;
struct tag_OBJECT_DATA;

enum class Watertightness {
    HolesAndSharedEdges = -2,
    Holes = -1,
    NothingToCheck = 0,
    Closed = 1,
    ClosedWithSharedEdges = 2,  ///< Some edge lies in three or more faces.
};

Watertightness CheckForWatertightMeshes(const tag_OBJECT_DATA& model);

/// Copies the edges that lie in one face only to the layer "Edges_For_Holes".
void MakeEdgesForHolesLayer(TTsrnBase& state);

/// Copies the edges that lie in three or more faces to the layer "Edges_Shared_With_3_Or_More".
void MakeEdgesForSharedEdgesLayer(TTsrnBase& state);

/// Deletes those two layers, and every empty one.
void RemoveWatertightCheckLayers(TTsrnBase& state);

}  // namespace tsrn
