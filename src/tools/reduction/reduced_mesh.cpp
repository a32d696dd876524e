#include "tools/reduction/reduced_mesh.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "core/large_vector.h"
#include "core/value_gap.h"
#include "processing/face_normals.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

/// For each rank, the one below `level` that its vertex has moved onto.
std::vector<int> FindStandIns(const tag_POLY_REDUCE& order, int level) {
    std::vector<int> standIn(order.collapseMap.size());
    for (int rank = 0; rank < std::ssize(standIn); ++rank) {
        standIn[rank] = rank < level ? rank : standIn[order.collapseMap[rank]];
    }
    return standIn;
}

/// Calls `visit(face, ranks)` with the index and the corners of each face that is left at a level.
template <class Visit>
void ForEachReducedFace(const Geometry& mesh, const tag_POLY_REDUCE& order, int level, Visit visit) {
    if (level < 1) return;
    const std::vector<int> standIn = FindStandIns(order, level);
    std::vector<bool> inFlatPart(standIn.size());
    for (const tag_POLY_REDUCE::FlatPart& part : order.flatParts) {
        if (level <= part.level) inFlatPart[order.permutation[part.vertex]] = true;
    }
    const auto isFlat = [&](int rank) -> bool { return inFlatPart[rank]; };
    for (int face = 0; face < mesh.faceCount(); ++face) {
        if (!mesh.HasCorners(mesh.faces[face])) continue;
        std::array<int, 3> corners = mesh.faces[face].c;
        for (int& corner : corners) corner = standIn[order.permutation[corner]];
        if (AreDistinct(corners) && std::ranges::none_of(corners, isFlat)) visit(face, corners);
    }
}

/// Texture coordinates or corner colours, moved so that everything stays in place at a level.
///
/// At a seam a vertex has several values, and a corner that moves takes the one on its own side. The faces that vanish
/// with the collapse tell it, as they have both vertices. Where a vertex leaves its seam, there is none on the other
/// side, and the corners there keep their value.
template <class Value>
class CornerValues {
public:
    using Corners = std::array<Value, 3>;

    CornerValues(Corners tag_CONNECT::* values, const Geometry& mesh, const tag_POLY_REDUCE& order, int level)
        : values_(values), mesh_(mesh), valueAt_(order.collapseMap.size()), meetsSeam_(order.collapseMap.size()) {
        const std::vector<int> standIn = FindStandIns(order, level);
        if (!FindSeams(order, standIn)) return;
        PlaceFaces(order, standIn);
        for (int rank = static_cast<int>(facesAt_.size()) - 1; rank >= level; --rank) {
            if (!facesAt_[rank].empty()) Collapse(rank, order.collapseMap[rank]);
        }
    }

    /// For a face of the whole mesh that is left, with the ranks where its corners end.
    Corners Of(int face, const std::array<int, 3>& ranks) const {
        const auto meetsSeam = [&](int rank) -> bool { return meetsSeam_[rank]; };
        Corners held = std::ranges::any_of(ranks, meetsSeam)
                           ? std::ranges::lower_bound(faces_, face, {}, &Face::index)->values
                           : mesh_.faces[face].*values_;
        for (int corner = 0; corner < 3; ++corner) {
            const Value* value = valueAt_[ranks[corner]];
            if (value && !meetsSeam(ranks[corner])) held[corner] = *value;
        }
        return held;
    }

private:
    struct Face {
        int index;
        std::array<int, 3> ranks;  ///< None once the face is gone.
        Corners values;

        Value* At(int rank) {
            const auto corner = std::ranges::find(ranks, rank) - ranks.begin();
            return corner < 3 ? &values[corner] : nullptr;
        }
    };

    /// A face that vanishes, and what it holds at both ends of the collapsing edge.
    struct Side {
        int face;
        Value from;
        Value to;
    };

    static constexpr int kNoRank = -1;

    bool FindSeams(const tag_POLY_REDUCE& order, const std::vector<int>& standIn) {
        bool found = false;
        for (const tag_CONNECT& face : mesh_.faces) {
            if (!mesh_.HasCorners(face)) continue;
            for (int corner = 0; corner < 3; ++corner) {
                const int rank = order.permutation[face.c[corner]];
                const Value& value = (face.*values_)[corner];
                const Value* before = std::exchange(valueAt_[rank], &value);
                if (before && *before != value) found = meetsSeam_[standIn[rank]] = true;
            }
        }
        return found;
    }

    /// Leaves out the faces that end away from all seams, as each vertex there has one value.
    void PlaceFaces(const tag_POLY_REDUCE& order, const std::vector<int>& standIn) {
        facesAt_.resize(standIn.size());
        for (int index = 0; index < mesh_.faceCount(); ++index) {
            const tag_CONNECT& face = mesh_.faces[index];
            if (!mesh_.HasCorners(face)) continue;
            std::array<int, 3> ranks = face.c;
            for (int& rank : ranks) rank = order.permutation[rank];
            if (std::ranges::none_of(ranks, [&](int rank) -> bool { return meetsSeam_[standIn[rank]]; })) continue;
            for (const int rank : ranks) facesAt_[rank].push_back(static_cast<int>(faces_.size()));
            faces_.push_back({index, ranks, face.*values_});
        }
    }

    void Collapse(int rank, int target) {
        const std::vector<int> moving = std::move(facesAt_[rank]);
        sides_.clear();
        for (const int place : moving) {
            Face& face = faces_[place];
            const Value* from = face.At(rank);
            const Value* to = face.At(target);
            if (!from || !to) continue;
            sides_.push_back({face.index, *from, *to});
            face.ranks.fill(kNoRank);
        }
        for (const int place : moving) {
            Face& face = faces_[place];
            Value* value = face.At(rank);
            if (!value) continue;
            if (const Side* side = FindSide(face.index, *value)) *value = side->to;
            std::ranges::replace(face.ranks, rank, target);
            facesAt_[target].push_back(place);
        }
    }

    /// The side with the nearest value. One further off than the edge is long lies across the seam. Where a seam ends,
    /// both sides hold the same, and a face belongs to the one that it leans like.
    const Side* FindSide(int face, const Value& value) const {
        const auto likeness = [&](const Side& side) {
            return DotProduct(FaceNormalF(mesh_, mesh_.faces[face]), FaceNormalF(mesh_, mesh_.faces[side.face]));
        };
        const Side* best = nullptr;
        float least = std::numeric_limits<float>::infinity();
        for (const Side& side : sides_) {
            const float gap = Gap(side.from, value);
            if (gap > least || !(gap <= Gap(side.from, side.to))) continue;
            if (best && gap == least && (side.to == best->to || likeness(side) <= likeness(*best))) continue;
            best = &side;
            least = gap;
        }
        return best;
    }

    Corners tag_CONNECT::* values_;
    const Geometry& mesh_;
    std::vector<const Value*> valueAt_;      ///< By rank: that of one of the vertex's corners.
    std::vector<bool> meetsSeam_;            ///< By rank below the level: at that vertex, or at one that moved there.
    LargeVector<Face> faces_;                ///< Those that end at a seam, by their index.
    std::vector<std::vector<int>> facesAt_;  ///< By rank: places in `faces_`.
    std::vector<Side> sides_;                ///< Of the collapse that is under way.
};

}  // namespace

int CountReducedFaces(const Geometry& mesh, const tag_POLY_REDUCE& order, int level) {
    int count = 0;
    ForEachReducedFace(mesh, order, level, [&](int, const std::array<int, 3>&) { ++count; });
    return count;
}

Geometry BuildReducedMesh(const Geometry& mesh, const tag_POLY_REDUCE& order, int level) {
    Geometry reduced;
    while (reduced.vertexCount() < std::min(level, mesh.vertexCount())) reduced.vertices.Append();
    for (int vertex = 0; vertex < mesh.vertexCount(); ++vertex) {
        if (const int rank = order.permutation[vertex]; rank < level) reduced.vertices[rank] = mesh.vertices[vertex];
    }
    const CornerValues uvs(&tag_CONNECT::uv, mesh, order, level);
    const CornerValues cornerColors(&tag_CONNECT::color, mesh, order, level);
    ForEachReducedFace(mesh, order, level, [&](int index, const std::array<int, 3>& corners) {
        tag_CONNECT& face = reduced.faces.Append(mesh.faces[index]);
        face.c = corners;
        face.uv = uvs.Of(index, corners);
        face.color = cornerColors.Of(index, corners);
        face.partner = 0;
        face.quadHead = QuadHead::Unclassified;
        for (const auto colors : {&Geometry::faceRGB, &Geometry::faceReflect, &Geometry::faceFilter}) {
            if (index < std::ssize(mesh.*colors)) (reduced.*colors).push_back((mesh.*colors)[index]);
        }
    });
    return reduced;
}

}  // namespace tsrn
