#pragma once

namespace tsrn {

class InputFile;
class TTsrnBase;

/// Decides which reader gets a file, by content where a format can be recognised and by extension where it cannot. The
/// selected format is only a start; on success it is the file's. False for a file that nothing accepts.
bool DetectFileType(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
