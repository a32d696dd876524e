#pragma once

#include "core/geometry_record.h"
#include "core/options.h"
#include "terrain/scans/scan_samples.h"

namespace tsrn {

class TTsrnBase;

/// A smaller factor for the heights is taken for a mistake.
inline constexpr double kLeastZScale = 1e-14;

enum class ScanSource {
    Probe,
    Map,  ///< May be in degrees, and may have gaps, which are not bridged.
};

/// Joins the rows of a scan by strips of triangles, as a record on the model's first layer. Of `settings` it follows
/// the NoData handling, the Z scale and, to make a solid, the double Z type. Samples that make no scan fail the read.
void PointCloudToMesh(TTsrnBase& state, ScanSamples samples, const XyzImportOptions& settings = {},
                      ScanSource source = ScanSource::Probe);

/// A new record on the layer of that name, which is made if need be and marked for output.
tag_DXF_DATA& AddPointsRecord(TTsrnBase& state, std::string_view layerName, RecordKind kind);

}  // namespace tsrn
