#pragma once

#include <vector>

#include "core/geometry_record.h"
#include "formats/xgl/xgl_document.h"

namespace tsrn {

/// The faces, the lines or the points of a MESH that look alike, with the positions that they use in the order of their
/// ids. Winding and texture coordinates are already the model's; the axes are still the file's.
struct XglRun {
    RecordKind kind = RecordKind::Mesh;
    int material = 0;
    int texture = XglPrimitive::kNoTexture;
    bool hasNormals = false;
    Geometry geometry = {};
};

/// First the runs of faces, then those of lines, then those of points.
std::vector<XglRun> SplitIntoRuns(tag_XGL_MESH_DATA mesh);

}  // namespace tsrn
