// Giving closed outlines their faces.
#pragma once

#include "core/geometry_record.h"

namespace tsrn {

class TTsrnBase;

/// Triangulates the level loop through the vertices in their order; the faces run as the loop does. The vertices stay
/// as they are and the first edges are their closed chain, so the fill can be taken off again. Where the loop passes a
/// place twice, as on the bridge to a hole, the faces name only one of the vertices there.
///
/// False, with nothing changed, for an outline that has faces already or encloses nothing.
bool FillOutline(TTsrnBase& state, Geometry& outline);

/// The same, and the record stops being a closed outline and becomes a mesh.
bool FillOutline(TTsrnBase& state, tag_DXF_DATA& record);

/// Makes an ordinary mesh of a filled outline that will not be extruded: the edges and vertices that no face uses go.
void DropOutlineChain(Geometry& filled);

}  // namespace tsrn
