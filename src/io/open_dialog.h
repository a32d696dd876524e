#pragma once

namespace tsrn {

class TTsrnBase;

/// Lets a person choose a file, and reads it in place of the model. The dialog offers the terrain formats for a
/// landscape, and otherwise all, or those that can be added to a model. False when it was cancelled or the read failed.
bool ReadFileWithDialog(TTsrnBase& state, bool onlyAddableFormats = false);

}  // namespace tsrn
