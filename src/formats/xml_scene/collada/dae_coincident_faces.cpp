#include "formats/xml_scene/collada/dae_coincident_faces.h"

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

bool CornersMatch(const Vec3& a, const Vec3& b) {
    const Vec3 gap = a - b;
    return std::max({std::abs(gap.x), std::abs(gap.y), std::abs(gap.z)}) <= kCornerTolerance;
}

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

/// What a layer shows on its faces, the least first.
enum class Look { Plain, Mapped, Textured };

struct MeshPart {
    tag_DXF_DATA* record;
    Look look;
};

/// The triangles of an instance, filed by the cell of a fine grid that their middle lies in.
class TriangleGrid {
public:
    struct Entry {
        std::uint32_t key;
        Look look;
        const Geometry* mesh;
        const tag_CONNECT* face;

        /// Whether the document has it before another triangle of the instance.
        bool ComesBefore(const tag_CONNECT& other) const {
            return std::pair(face->part, face->work) < std::pair(other.part, other.work);
        }
    };

    explicit TriangleGrid(std::span<const MeshPart> parts) {
        for (const auto& [mesh, look] : parts) {
            int number = 0;
            for (tag_CONNECT& face : mesh->faces) {
                face.work = number++;
                entries_.push_back({HashPosition(CellOf(CornerPositions(*mesh, face), 0)), look, mesh, &face});
            }
        }
        std::ranges::sort(entries_, {}, &Entry::key);
    }

    /// Visits the triangles that have the same corners, in any order; the given one is among them.
    template <class Visit>
    void ForEachCoincident(const TriangleCorners& triangle, Visit visit) const {
        constexpr int kNeighbours = 8;
        constexpr double kReach = 2 * kCornerTolerance;
        const Vec3 low = CellOf(triangle, -kReach);
        const Vec3 high = CellOf(triangle, kReach);
        for (int neighbour = 0; neighbour < (low == high ? 1 : kNeighbours); ++neighbour) {
            Vec3 cell;
            for (int axis = 0; axis < 3; ++axis) cell[axis] = (neighbour >> axis & 1 ? high : low)[axis];
            const std::span<const Entry> filed =
                std::ranges::equal_range(entries_, HashPosition(cell), {}, &Entry::key);
            for (const Entry& entry : filed.first(std::min(filed.size(), kMostCompared))) {
                if (Coincide(CornerPositions(*entry.mesh, *entry.face), triangle)) visit(entry);
            }
        }
    }

private:
    static constexpr double kCellSize = 64 * kCornerTolerance;
    /// No real surface crowds a cell so. In a file that does, some plain faces stay, and the read ends in good time.
    static constexpr std::size_t kMostCompared = 256;

    static Vec3 CellOf(const TriangleCorners& triangle, double shift) {
        Vec3 cell = (triangle[0] + triangle[1] + triangle[2]) / 3.0;
        for (int axis = 0; axis < 3; ++axis) cell[axis] = std::rint((cell[axis] + shift) / kCellSize);
        return cell;
    }

    LargeVector<Entry> entries_;
};

/// The faces that stay. Modellers write the fronts of walls before the backs, so the backs of a group of primitives
/// begin with the first face that repeats an earlier one.
IndexSubset FacesToKeep(const TriangleGrid& grid, const MeshPart& part) {
    constexpr int kNone = -1;
    int groupAtBacks = kNone;
    return IndexSubset::Where(part.record->faces, [&](const tag_CONNECT& face) {
        bool covered = false;
        grid.ForEachCoincident(CornerPositions(*part.record, face), [&](const TriangleGrid::Entry& other) {
            covered = covered || other.look > part.look;
            if (other.ComesBefore(face)) groupAtBacks = face.part;
        });
        return !covered || groupAtBacks != face.part;
    });
}

void KeepFaces(tag_DXF_DATA& mesh, const IndexSubset& kept, RecordList& owner) {
    if (kept.IsWholeArray()) return;
    if (kept.size() == 0) return owner.Erase(mesh);
    CompactFaces(mesh, kept);
    BuildEdgesFromFaces(mesh);
    RemoveUnusedVertices(mesh);
}

}  // namespace

void RemoveCoincidentFaces(TTsrnBase& state, const RecordsByInstance& instances) {
    DropUniformTexCoords(state.model());
    for (const std::vector<tag_DXF_DATA*>& records : instances) {
        std::vector<MeshPart> parts;
        for (tag_DXF_DATA* record : records) {
            const tag_LAYER_DATA& layer = *record->layer();
            const Look look = !layer.material.texture.empty() ? Look::Textured
                              : layer.hasUV                   ? Look::Mapped
                                                              : Look::Plain;
            if (record->IsMesh()) parts.push_back({record, look});
        }
        const auto looksLikeFirst = [&](const MeshPart& part) { return part.look == parts.front().look; };
        if (std::ranges::all_of(parts, looksLikeFirst)) continue;

        const TriangleGrid grid(parts);
        std::vector<std::pair<tag_DXF_DATA*, IndexSubset>> kept;
        for (const MeshPart& part : parts) {
            if (part.look == Look::Textured) continue;
            kept.emplace_back(part.record, FacesToKeep(grid, part));
            state.CheckForUserAbort();
            if (state.Failed()) return;
        }
        for (const auto& [record, faces] : kept) KeepFaces(*record, faces, state.model().dxfDataList);
    }
}

}  // namespace tsrn
