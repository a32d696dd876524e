#pragma once

namespace tsrn {

class InputFile;
class TTsrnBase;

/// Asks for the XYZ import options of the selected input, with or without a mesh. True when it was left through OK.
bool RunXyzDialog(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
