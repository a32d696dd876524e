// Faces keep texture coordinates, normals and colours corner by corner, while files list each value once and refer to
// it by number. A weld is that list for one mesh, with the number of each corner. Writers get theirs from `MeshLists`.
#pragma once

#include <vector>

#include "core/geometry.h"
#include "core/large_vector.h"
#include "io/mesh/written_polygon.h"

namespace tsrn {

template <class Entry>
struct CornerWeld {
    /// The distinct values in ascending order.
    LargeVector<Entry> entries;
    /// The entry of every corner: polygon after polygon as `ForEachPolygon` gives them, corners in stored order.
    LargeVector<int> corners;

    bool empty() const { return entries.empty(); }
    int size() const { return static_cast<int>(entries.size()); }
};

struct tag_WELD_UV {
    Vec3 position;  ///< Zero in a weld on texture coordinates alone.
    Vec3f normal;   ///< Zero unless corners that differ in it stay apart.
    Uv uv;
    int vertex = 0;  ///< The mesh's vertex at one of the corners that the entry stands for.
};

struct tag_WELD_NORMAL_UV {
    Vec3 position;
    Vec3f normal;
    Uv uv;
};

/// What makes two corners the same entry of a texture-coordinate weld.
enum class UvKey {
    UvAlone,        ///< For a format that numbers texture coordinates apart from vertices.
    PositionAndUv,  ///< For one that gives each vertex one pair: the entries then stand in for the vertices.
};

/// Which way v runs in the file.
enum class UvOrigin {
    Bottom,  ///< As in the model.
    Top,     ///< v is flipped, and negative u are moved up by whole tiles. The writer does not flip again.
};

struct UvWeldRules {
    UvKey key = UvKey::UvAlone;
    UvOrigin origin = UvOrigin::Bottom;
    double positionTolerance = 0;
    double uvTolerance = 0;
    bool keepsHardEdges = false;  ///< Corners with different normals stay apart.
};

/// Empty for a mesh without a textured face, unless hard edges are kept.
CornerWeld<tag_WELD_UV> WeldVerticesUv(const Geometry& mesh, QuadMode quads, const UvWeldRules& rules);

/// Whole vertices of the mesh's triangles. What is not asked for stays zero.
CornerWeld<tag_WELD_NORMAL_UV> WeldVerticesNormalUv(const Geometry& mesh, bool withNormals, bool withUvs,
                                                    UvOrigin origin);

/// The corner normals as they are stored.
CornerWeld<Vec3f> BuildVNormalList(const Geometry& mesh, QuadMode quads, double tolerance);

/// Empty for a mesh without a face that has corner colours.
CornerWeld<Rgba> BuildVColorList(const Geometry& mesh, QuadMode quads);

}  // namespace tsrn
