#pragma once

namespace tsrn {

class TTsrnBase;
struct ObjContents;

/// Adds a layer to the model for each material that draws anything: a mesh of its faces and an outline of its lines,
/// each with only the vertices that it uses. An index outside its list takes the list's first or last entry.
void BuildMeshes(TTsrnBase& state, const ObjContents& contents);

}  // namespace tsrn
