#pragma once

#include <string>

namespace tsrn {

class HeightSampler;
class TTsrnBase;

/// Writes the sampled points, row by row, as text lines or binary triples, as the XYZ output options say.
void WriteXyzPointFile(TTsrnBase& state, const std::string& path, const HeightSampler& sampled);

}  // namespace tsrn
