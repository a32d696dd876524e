// The operands of the vertex and face commands, and what they add to a mesh.
#pragma once

#include <vector>

#include "core/geometry.h"
#include "io/word_scanner.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::rwx {

/// Adds a vertex under the matrix, and its prelight, if it has one, to `prelights`.
void AddVertex(Geometry& mesh, WordScanner& operands, const Matrix4& matrix, std::vector<Rgb>& prelights);

struct Face {
    std::vector<int> corners;  ///< From 0.
    int tag = 0;

    /// False, and no corners, when the line has fewer than `count`.
    bool Read(WordScanner& operands, std::int64_t count);
};

/// A face with a corner that names no vertex is left out.
void AddPolygon(TTsrnBase& state, Geometry& mesh, const Face& face, tag_LAYER_DATA& layer);

}  // namespace tsrn::rwx
