#pragma once

namespace tsrn {

class TTsrnBase;

enum class MergedLayers { Selected, All, SameMaterial };

/// Moves the records of several layers to one, joins them there, and deletes the layers left empty. Joining uses the
/// stored merge tolerances. Asks first while option 93 is on.
void MergeLayers(TTsrnBase& state, MergedLayers which);

}  // namespace tsrn
