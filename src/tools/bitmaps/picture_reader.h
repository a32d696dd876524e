#pragma once

namespace tsrn {

class InputFile;
class TTsrnBase;

/// Reads a picture as a model: as outlines of its colour regions, or as a landscape.
void ReadImageFile(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
