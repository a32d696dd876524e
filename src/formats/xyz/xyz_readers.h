// Files of x, y and z values. What they hold is told by a header of our own, or else by the XYZ import options.
#pragma once

namespace tsrn {

class InputFile;
class TTsrnBase;

/// True for a file with the header.
bool IdentifyXyz(TTsrnBase& state, const InputFile& file);
/// Makes a grid mesh or a meshed scan, or for the input without a mesh a point cloud.
void ReadXyz(TTsrnBase& state, const InputFile& file);

/// GeoGratis CSV: a scan of longitude, latitude and elevation. It is recognised by its first line, "X,Y,Z".
bool IdentifyCsv(TTsrnBase& state, const InputFile& file);
void ReadGeoGratis(TTsrnBase& state, const InputFile& file);

}  // namespace tsrn
