#pragma once

#include <optional>
#include <string_view>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

class TTsrnBase;

/// What a PolygonMesh block says of its shape, as views of the file.
struct StkMeshLines {
    using Lines = LargeVector<std::string_view>;

    int vertexCount = 0;
    int polygonCount = 0;
    Lines data;    ///< "x y z"
    Lines dataTx;  ///< "x y z u v"
    Lines polys;   ///< "n i1 ... in", or "-1 n i1 ... in" for a triangle strip
};

/// Cleaned triangles that run clockwise. Nothing when the lines are not as many as announced; lines without any usable
/// polygon also fail the read. The name is for the captions.
std::optional<Geometry> BuildStkMesh(TTsrnBase& state, const StkMeshLines& lines, std::string_view name);

}  // namespace tsrn
