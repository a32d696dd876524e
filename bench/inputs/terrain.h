// Squares of about `size` heights: hills that are low and smooth, so that they have few contour lines.
#pragma once

#include <string>

namespace tsrn::bench {

void WriteSrtmHills(const std::string& path, int size);  ///< It is a GTOPO30 tile as well.
void WriteRawHills(const std::string& path, int size);
void WriteTextHills(const std::string& path, int size);
void WriteArcInfoHills(const std::string& path, int size);
void WriteUsgsHills(const std::string& path, int size);  ///< It is a CDED file as well.
void WriteMicroDemHills(const std::string& path, int size);
void WriteSdtsHills(const std::string& path, int size);  ///< The catalog; its modules are put beside it.

/// Pictures of about `size` pixels and 256 colours, in which the hills' tops are patches on colour 0.
void WriteBmpHills(const std::string& path, int size);
void WriteIffHills(const std::string& path, int size);

}  // namespace tsrn::bench
