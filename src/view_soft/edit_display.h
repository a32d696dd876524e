#pragma once

#include <optional>
#include <vector>

#include "core/geometry_record.h"

namespace tsrn {

class TTsrnBase;

/// A grid of plus marks across the view, for the tools that draw in a plane.
struct EditGrid {
    Vec3 origin;
    double step = 1;
};

/// What an edit tool wants shown with the wireframe.
struct EditDisplay {
    std::optional<EditGrid> grid;
    const Geometry* bevelPreview = nullptr;

    /// While picking, the edit layer stands out from the others and its vertices are marked; so is all that follows.
    bool picking = false;
    const tag_DXF_DATA* editRecord = nullptr;
    std::vector<Vec3> selectedVertices;
    std::optional<Vec3> pickedVertex;
    const tag_EDGE* pickedEdge = nullptr;
    std::optional<Vec3> snapPoint;
    bool markOtherRecords = false;  ///< Their vertices can be snapped to.
};

/// What the active edit tool wants; nothing without one.
EditDisplay DescribeEditDisplay(TTsrnBase& state);

}  // namespace tsrn
