// Files of bare points, row by row.
#pragma once

#include <string>

namespace tsrn::bench {

/// Each is meshed to about `size` triangles.
void WriteXyzScan(const std::string& path, int size);
void WriteGeoGratisScan(const std::string& path, int size);
void WriteMaxNcScan(const std::string& path, int size);
void WriteShopBotScan(const std::string& path, int size);
void WriteDxfScan(const std::string& path, int size);

/// Clouds of about `size` points.
void WriteXyzCloud(const std::string& path, int size);
void WriteLasCloud(const std::string& path, int size);  ///< Coloured.

}  // namespace tsrn::bench
