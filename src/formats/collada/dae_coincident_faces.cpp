/*
 * Takes out faces that lie on top of better textured ones, one instance at a time. The meshes of
 * an instance are split into textured, mapped and plain ones; the covering triangles are filed in
 * a sorted grid, and each face of the plainer meshes is looked up there. A mesh that loses some
 * faces is compacted, and one that loses all is erased from the model.
 */
#include "formats/collada/dae_coincident_faces.h"

#include <algorithm>

#include "core/geometry_measures.h"
#include "core/state.h"
#include "io/textures/tex_coords.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/position_table.h"

namespace tsrn {
namespace {

constexpr double kCornerTolerance = 1e-6;

using TriangleCorners = std::array<Vec3, 3>;

// The tolerance holds for each axis by itself, so corners that are 1e-6 apart in both x and y
// still match.
bool CornersMatch(const Vec3& a, const Vec3& b) {
    const Vec3 gap = a - b;
    return std::max({std::abs(gap.x), std::abs(gap.y), std::abs(gap.z)}) <= kCornerTolerance;
}

// Tries the three corners that may match `p[0]` and both directions from there, which covers all
// six orders. A failed attempt goes on to the next start, since more than one corner may lie near
// `p[0]`.
bool Coincide(const TriangleCorners& p, const TriangleCorners& q) {
    for (int first = 0; first < 3; ++first) {
        if (!CornersMatch(p[0], q[first])) continue;
        const Vec3& next = q[(first + 1) % 3];
        const Vec3& last = q[(first + 2) % 3];
        if (CornersMatch(p[1], next) && CornersMatch(p[2], last)) return true;
        if (CornersMatch(p[1], last) && CornersMatch(p[2], next)) return true;
    }
    return false;
}

/// Triangles, filed by the cell of a fine grid that their middle lies in.
class TriangleGrid {
public:
    explicit TriangleGrid(std::span<tag_DXF_DATA* const> meshes) {
        for (const tag_DXF_DATA* mesh : meshes) {
            for (const tag_CONNECT& face : mesh->faces) {
                File(*mesh, face.c, face.part);
                // The other side of a quad may be cut along the other diagonal.
                if (const tag_CONNECT* half = mesh->Partner(face)) {
                    // `c[1]` is the corner off the shared diagonal. For the halves a b c and c d a
                    // this files a b d, and c d b when the other half has its turn.
                    File(*mesh, {face.c[0], face.c[1], half->c[1]}, face.part);
                }
            }
        }
        // `HasBefore` searches by key and relies on this order.
        std::ranges::sort(entries_, {}, &Entry::key);
    }

    /// Whether one of them has the corners of the given face, and an earlier place in the document.
    bool HasBefore(const Geometry& mesh, const tag_CONNECT& face) const {
        const TriangleCorners triangle = CornerPositions(mesh, face);
        constexpr int kNeighbours = 8;
        // The middles of two matching triangles differ by at most one tolerance on an axis; twice
        // that leaves room for rounding.
        constexpr double kReach = 2 * kCornerTolerance;
        const Vec3 low = CellOf(triangle, -kReach);
        const Vec3 high = CellOf(triangle, kReach);
        // A middle near a cell's border may be filed on either side of it. At x = 31.5e-6, with
        // cells of 64e-6, the shifts give cells 0 and 1, and both are searched. Each bit of
        // `neighbour` picks low or high for one axis: 5 takes high for x and z. Where both ends
        // agree, one look is enough.
        for (int neighbour = 0; neighbour < (low == high ? 1 : kNeighbours); ++neighbour) {
            Vec3 cell;
            for (int axis = 0; axis < 3; ++axis) cell[axis] = (neighbour >> axis & 1 ? high : low)[axis];
            const std::span<const Entry> filed =
                std::ranges::equal_range(entries_, HashPosition(cell), {}, &Entry::key);
            for (const Entry& entry : filed.first(std::min(filed.size(), kMostCompared))) {
                // Different cells can share a hash, so the corners themselves decide.
                if (entry.part < face.part && Coincide(entry.Corners(), triangle)) return true;
            }
        }
        return false;
    }

private:
    static constexpr double kCellSize = 64 * kCornerTolerance;
    /// No real surface crowds a cell so. In a file that does, some plain faces stay, and the read ends in good time.
    static constexpr std::size_t kMostCompared = 256;

    struct Entry {
        std::uint32_t key;
        int part;
        // These point into the vertices of the filed meshes, which must not change or go away
        // while the grid is in use.
        std::array<const Vec3*, 3> corners;

        TriangleCorners Corners() const { return {*corners[0], *corners[1], *corners[2]}; }
    };

    void File(const Geometry& mesh, const std::array<int, 3>& corners, int part) {
        const auto position = [&](int k) { return &mesh.vertices[corners[k]].position; };
        Entry entry{0, part, {position(0), position(1), position(2)}};
        entry.key = HashPosition(CellOf(entry.Corners(), 0));
        entries_.push_back(entry);
    }

    static Vec3 CellOf(const TriangleCorners& triangle, double shift) {
        Vec3 cell = (triangle[0] + triangle[1] + triangle[2]) / 3.0;
        for (int axis = 0; axis < 3; ++axis) cell[axis] = std::rint((cell[axis] + shift) / kCellSize);
        return cell;
    }

    LargeVector<Entry> entries_;
};

void RemoveFacesOf(const TriangleGrid& textured, tag_DXF_DATA& mesh, RecordList& owner) {
    const auto kept =
        IndexSubset::Where(mesh.faces, [&](const tag_CONNECT& face) { return !textured.HasBefore(mesh, face); });
    if (kept.IsWholeArray()) return;
    // The record is gone after this, so the caller must not touch it again.
    if (kept.size() == 0) return owner.Erase(mesh);
    CompactFaces(mesh, kept);
    // The old edges may belong to faces that were removed, so they are built anew from those that
    // stay.
    BuildEdgesFromFaces(mesh);
    RemoveUnusedVertices(mesh);
}

void RemoveCovered(TTsrnBase& state, std::span<tag_DXF_DATA* const> covering, std::span<tag_DXF_DATA* const> plainer) {
    if (covering.empty() || plainer.empty()) return;
    const TriangleGrid grid(covering);
    for (tag_DXF_DATA* record : plainer) {
        if (state.Failed()) return;
        RemoveFacesOf(grid, *record, state.model().dxfDataList);
        state.CheckForUserAbort();
    }
}

}  // namespace

void RemoveCoincidentFaces(TTsrnBase& state, const RecordsByInstance& instances) {
    // Comes before the split below, which goes by whether a layer has texture coordinates.
    DropUniformTexCoords(state.model());
    for (const std::vector<tag_DXF_DATA*>& records : instances) {
        std::vector<tag_DXF_DATA*> textured, mapped, plain;
        for (tag_DXF_DATA* record : records) {
            const tag_LAYER_DATA& layer = *record->layer();
            if (record->IsMesh())
                (!layer.material.texture.empty() ? textured : layer.hasUV ? mapped : plain).push_back(record);
        }
        std::vector<tag_DXF_DATA*> covering = textured;
        covering.insert(covering.end(), mapped.begin(), mapped.end());
        // Plain meshes go first, while the mapped ones still have all their faces to cover them.
        // The other order could also erase mapped records that `covering` still points to.
        RemoveCovered(state, covering, plain);
        RemoveCovered(state, textured, mapped);
    }
}

}  // namespace tsrn
