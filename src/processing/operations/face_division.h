// Dividing one mesh among several layers.
#pragma once

namespace tsrn {

class TTsrnBase;
class tag_DXF_DATA;

/// Gives each face colour a layer of that colour, named after the mesh's own with "_1", "_2", ... in ascending order
/// of red, green and blue. The lowest colour stays where it is.
void DivideFaceColors(TTsrnBase& state, tag_DXF_DATA& mesh);

/// Moves each face to its `faceLayer`, where that is a layer of the model.
void DivideFaceLayerPointers(TTsrnBase& state, tag_DXF_DATA& mesh);

}  // namespace tsrn
