#pragma once

namespace tsrn {

class InputFile;
class TTsrnBase;
struct XyzImportOptions;

/// Asks what the selected input holds, with or without a mesh, and proposes `xyz`. True when it was left through OK.
bool RunXyzDialog(TTsrnBase& state, const InputFile& file, XyzImportOptions& xyz);

}  // namespace tsrn
