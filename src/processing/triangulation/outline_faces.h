#pragma once

#include <vector>

#include "core/geometry.h"

namespace tsrn {

class TTsrnBase;

/// The entity code of a record of detail polygons, which the views draw over the surface that they lie on.
inline constexpr int kDetailEntityCode = 9018;

/// A closed loop of point indices on a layer.
struct tag_LW_PARENT_DETAIL {
    tag_LAYER_DATA* layer = nullptr;
    std::vector<int> corners;
    int colorWord = 0;  ///< The file's surface or colour number.
};

/// A loop, and the detail polygons that lie on it.
struct tag_LW_FACE_PARENT : tag_LW_PARENT_DETAIL {
    std::vector<tag_LW_PARENT_DETAIL> details;
};

/// Visits each loop, and then its details.
template <class Visit>
void ForEachLoop(std::vector<tag_LW_FACE_PARENT>& loops, Visit visit) {
    for (tag_LW_FACE_PARENT& loop : loops) {
        visit(loop);
        for (tag_LW_PARENT_DETAIL& detail : loop.details) visit(detail);
    }
}

/// Triangulates the loops into one new mesh record for each layer with `hasData`, and their details into another.
/// Repeated points go, and so does a loop that reverses the one before it (option 77). A corner that names no point
/// raises the error counter, and nothing is built.
void BuildFacesFromOutlines(TTsrnBase& state, tag_FVECTORS points, std::vector<tag_LW_FACE_PARENT> loops);

}  // namespace tsrn
