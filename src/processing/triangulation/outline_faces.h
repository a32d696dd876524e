#pragma once

#include <span>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

class TTsrnBase;

/// The entity code of a record of detail polygons, which the views draw over the surface that they lie on.
inline constexpr int kDetailEntityCode = 9018;

/// A detail polygon lies on the last surface before it.
enum class LoopRole { Surface, Detail };

/// A closed loop of point indices on a layer.
struct tag_LW_FACE_PARENT {
    tag_LAYER_DATA* layer = nullptr;
    int colorWord = 0;  ///< The file's surface or colour number.
    LoopRole role = LoopRole::Surface;
    std::size_t firstCorner = 0;
    std::size_t endCorner = 0;
};

/// The loops of a file, which keep their corners in one list.
class OutlineLoops {
public:
    tag_LW_FACE_PARENT& Add(std::span<const int> corners, int colorWord, LoopRole role) {
        const std::size_t first = corners_.size();
        corners_.insert(corners_.end(), corners.begin(), corners.end());
        return loops_.emplace_back(tag_LW_FACE_PARENT{nullptr, colorWord, role, first, corners_.size()});
    }

    std::span<tag_LW_FACE_PARENT> all() { return loops_; }
    std::span<int> CornersOf(const tag_LW_FACE_PARENT& loop) {
        return std::span(corners_).subspan(loop.firstCorner, loop.endCorner - loop.firstCorner);
    }

private:
    LargeVector<tag_LW_FACE_PARENT> loops_;
    LargeVector<int> corners_;
};

/// Triangulates the surfaces into one new mesh record for each layer with `hasData`, and their details into another.
/// Repeated points go, and so does a surface that reverses the one before it (option 77). A surface's corner that names
/// no point raises the error counter, and nothing is built.
void BuildFacesFromOutlines(TTsrnBase& state, const tag_FVECTORS& points, OutlineLoops loops);

}  // namespace tsrn
