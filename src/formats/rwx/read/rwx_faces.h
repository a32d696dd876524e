// The operands of the vertex and face commands, and what they add to a mesh.
#pragma once

#include <vector>

#include "core/geometry.h"
#include "io/word_scanner.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn::rwx {

/// What a vertex command says besides the position and the texture coordinates.
struct VertexTraits {
    bool hasUv = false;
    bool mirrored = false;     ///< By the matrix that it was given under.
    std::size_t prelight = 0;  ///< Its place among the script's prelights; 0 for none.
};

/// A face has its `faceLayer`, and its tag in `part`.
struct ClumpMesh : Geometry {
    std::vector<VertexTraits> traits;  ///< For each vertex that a command gave; those of primitives have none.

    VertexTraits TraitsOf(int vertex) const {
        return vertex >= 0 && vertex < std::ssize(traits) ? traits[vertex] : VertexTraits{};
    }
};

/// Adds a vertex under the matrix, and its prelight, if it has one, to `prelights`.
void AddVertex(ClumpMesh& mesh, WordScanner& operands, const Matrix4& matrix, std::vector<Rgb>& prelights);

struct Face {
    std::vector<int> corners;  ///< From 0.
    int tag = 0;

    /// False, and no corners, when the line has fewer than `count`.
    bool Read(WordScanner& operands, std::int64_t count);
};

/// A face with a corner that names no vertex is left out. `intake` is that of the mesh.
void AddPolygon(PolygonIntake& intake, ClumpMesh& mesh, const Face& face, tag_LAYER_DATA& layer);

}  // namespace tsrn::rwx
