// Changes to the materials of all layers at once. They leave a landscape alone.
#pragma once

namespace tsrn {

class TTsrnBase;

/// Each transparency t becomes 1 - t.
void InvertLayerTransparencies(TTsrnBase& state);

void MakeAllLayersOpaque(TTsrnBase& state);

/// Makes the textured layers white, so that no colour tints their textures.
void SetWhiteForUvLayers(TTsrnBase& state);

}  // namespace tsrn
