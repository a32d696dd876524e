// The "doc.kml" of an archive: one Folder with a view, and a Placemark that puts the model on the globe.
#pragma once

#include <string_view>

namespace tsrn {

class OutputFile;
class TTsrnBase;

/// Takes what the last outer Folder says of the view and of the model into the model's KML settings.
void ParseKml(TTsrnBase& state, std::string_view text);

void WriteKmlDocument(TTsrnBase& state, OutputFile& out, std::string_view modelLink);

}  // namespace tsrn
