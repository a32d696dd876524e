// The dialogs that ask what an elevation file does not say. Each is true when it was left through OK.
#pragma once

#include "formats/dem/dem_settings.h"

namespace tsrn {

class InputFile;
class TTsrnBase;

bool RunBinaryDemDialog(const TTsrnBase& state, const InputFile& file, BinaryDemSettings& settings);
bool RunAsciiDemDialog(const TTsrnBase& state, const InputFile& file, AsciiDemSettings& settings);
bool RunArcInfoAsciiDialog(const TTsrnBase& state, const InputFile& file, const ArcInfoGrid& grid, ArcInfoUnits& units);
bool RunGtopo30Dialog(const InputFile& file, DemExtent& extent);
/// Has no Cancel.
void RunMicrodemDialog(DemExtent& extent);

}  // namespace tsrn
