#include "processing/face_orientation.h"

#include <numeric>

#include "core/geometry_measures.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/shell_nesting.h"

namespace tsrn {
namespace {

/// Whether the face's outline has a step from one vertex to the other.
bool Steps(const tag_CONNECT& face, int from, int to) {
    const auto [a, b, c] = face.c;
    return (a == from && b == to) || (b == from && c == to) || (c == from && a == to);
}

/// Makes an edge run along the face's outline. False when it is no side of the face.
bool DirectEdge(const tag_CONNECT& face, tag_EDGE& edge) {
    if (Steps(face, edge.vertex1, edge.vertex0)) std::swap(edge.vertex0, edge.vertex1);
    return Steps(face, edge.vertex0, edge.vertex1);
}

/// Visits a face and then the other half of its quad.
template <class Visit>
void ForBothHalves(Geometry& mesh, tag_CONNECT& face, Visit visit) {
    visit(face);
    if (face.quadHead == QuadHead::Unclassified) return;
    if (tag_CONNECT* partner = mesh.Partner(face); partner && partner != &face) visit(*partner);
}

/// Spreads the direction of a seed face over its patch. An oriented face directs its edges; a neighbour agrees with it
/// when it runs against the edge that they share.
class PatchAligner {
public:
    explicit PatchAligner(Geometry& mesh) : mesh_(mesh), edges_(mesh.edgeCount()) {
        for (tag_CONNECT& face : mesh.faces) {
            face.work = kUnseen;
            for (const int edge : face.e) {
                if (mesh.edges.Contains(edge)) edges_[edge].Add(face);
            }
        }
    }

    static bool IsOriented(const tag_CONNECT& face) { return face.work == kOriented; }

    void Spread(tag_CONNECT& seed, bool flipSeed) {
        queue_.clear();
        patch_.clear();
        turnedArea_ = 0;
        Orient(seed, flipSeed);
        // NOLINTNEXTLINE(modernize-loop-convert): the queue grows meanwhile.
        for (std::size_t next = 0; next < queue_.size(); ++next) {
            if (!IsOriented(*queue_[next])) OrientFaceFromNeighbour(*queue_[next]);
        }
    }

    /// The faces that were spread over last.
    std::span<tag_CONNECT* const> patch() const { return patch_; }

    /// The area of those among them that had to be turned.
    double turnedArea() const { return turnedArea_; }

    /// Whether they lie in pairs at all their edges. It may be that other patches touch them there.
    bool IsPatchClosed() {
        int unpaired = 0;
        for (const tag_CONNECT* face : patch_) {
            if (!mesh_.HasEdges(*face) || !mesh_.HasCorners(*face)) return false;
            for (const int edge : face->e) {
                const tag_CONNECT*& waiting = edges_[edge].unpairedIn;
                waiting = waiting == patch_.front() ? nullptr : patch_.front();
                unpaired += waiting ? 1 : -1;
            }
        }
        return unpaired == 0;
    }

private:
    enum Progress { kUnseen, kQueued, kOriented };

    struct EdgeFaces {
        std::array<tag_CONNECT*, 2> faces{};
        const tag_CONNECT* unpairedIn = nullptr;  ///< The first face of the patch that has an odd number here.
        int count = 0;
        bool directed = false;

        bool IsManifold() const { return count <= std::ssize(faces); }
        void Add(tag_CONNECT& face) {
            ++count;
            if (IsManifold()) faces[count - 1] = &face;
        }
    };

    void Orient(tag_CONNECT& face, bool flip) {
        if (flip) FlipFace(mesh_, face);
        ForBothHalves(mesh_, face, [&](tag_CONNECT& half) {
            if (std::exchange(half.work, kOriented) != kOriented) patch_.push_back(&half);
            if (flip && mesh_.HasCorners(half)) turnedArea_ += VectorLength(AreaVector(mesh_, half));
            for (const int edge : half.e) {
                if (mesh_.edges.Contains(edge) && DirectEdge(half, mesh_.edges[edge])) edges_[edge].directed = true;
            }
        });
        ForBothHalves(mesh_, face, [&](const tag_CONNECT& half) { QueueFaceNeighbours(half); });
    }

    void QueueFaceNeighbours(const tag_CONNECT& face) {
        for (const int edge : face.e) {
            if (!mesh_.edges.Contains(edge) || !edges_[edge].IsManifold()) continue;
            for (tag_CONNECT* neighbour : edges_[edge].faces) {
                if (!neighbour || neighbour->work != kUnseen) continue;
                neighbour->work = kQueued;
                queue_.push_back(neighbour);
            }
        }
    }

    void OrientFaceFromNeighbour(tag_CONNECT& face) {
        if (!mesh_.HasEdges(face)) return;
        // Of an edge with three faces there is no telling which one directed it.
        const auto shared = std::find_if(face.e.begin(), face.e.end(),
                                         [&](int edge) { return edges_[edge].directed && edges_[edge].IsManifold(); });
        if (shared == face.e.end()) return;
        const tag_EDGE& edge = mesh_.edges[*shared];
        const bool agrees = Steps(face, edge.vertex1, edge.vertex0);
        if (agrees || Steps(face, edge.vertex0, edge.vertex1)) Orient(face, !agrees);
    }

    Geometry& mesh_;
    std::vector<EdgeFaces> edges_;
    std::vector<tag_CONNECT*> queue_;
    std::vector<tag_CONNECT*> patch_;
    double turnedArea_ = 0;
};

/// The faces that can seed a patch, each after its negated mean y: the largest mean first, then the lowest index.
std::vector<std::pair<double, int>> SeedCandidates(const Geometry& mesh) {
    std::vector<std::pair<double, int>> seeds;
    seeds.reserve(mesh.faceCount());
    for (int index = 0; index < mesh.faceCount(); ++index) {
        const tag_CONNECT& face = mesh.faces[index];
        if (!mesh.HasCorners(face)) continue;
        const double meanY =
            (mesh.CornerPosition(face, 0).y + mesh.CornerPosition(face, 1).y + mesh.CornerPosition(face, 2).y) / 3;
        if (!std::isnan(meanY)) seeds.emplace_back(-meanY, index);
    }
    std::sort(seeds.begin(), seeds.end());
    return seeds;
}

bool SeedNeedsFlip(const Geometry& mesh, const tag_CONNECT& face) {
    const Vec3& origin = mesh.CornerPosition(face, 0);
    const Vec3 normal =
        NormalizeXYZ(CrossProduct(mesh.CornerPosition(face, 2) - origin, mesh.CornerPosition(face, 1) - origin));
    return normal.y > 0 || (normal.x == 0 && normal.y == 0 && normal.z < 0);
}

/// Which way a closed patch faced before it was aligned.
enum class Facing { Outward, Inward, Mixed };

Facing FacingOf(double inwardShare) {
    constexpr double kMostly = 0.7;
    if (inwardShare > kMostly) return Facing::Inward;
    return 1 - inwardShare > kMostly ? Facing::Outward : Facing::Mixed;
}

void FlipTriangles(std::span<tag_CONNECT* const> faces) {
    for (tag_CONNECT* face : faces) FlipTriangle(*face);
}

/// Turns every closed patch outward as it is met, and the cavities among them back once all are known.
class SceneAligner {
public:
    explicit SceneAligner(OpenPatches open) : open_(open) {}

    void AlignPatches(Geometry& mesh) {
        PatchAligner aligner(mesh);
        for (const auto& [depth, index] : SeedCandidates(mesh)) {
            tag_CONNECT& seed = mesh.faces[index];
            if (PatchAligner::IsOriented(seed)) continue;
            aligner.Spread(seed, SeedNeedsFlip(mesh, seed));
            TurnOutward(mesh, aligner);
        }
    }

    void TurnCavitiesInward() const {
        if (std::ranges::count(faced_, Facing::Outward) == std::ssize(faced_)) return;
        const std::vector<int> enclosing = FindEnclosingShells(shells_);
        std::vector<int> largestFirst(shells_.size());
        std::iota(largestFirst.begin(), largestFirst.end(), 0);
        std::ranges::sort(largestFirst, std::greater(), [&](int shell) { return shells_[shell].volume; });

        std::vector<bool> isCavity(shells_.size());
        for (const int inner : largestFirst) {
            const int outer = enclosing[inner];
            isCavity[inner] = outer != kNoShell && !isCavity[outer] && FacedAsCavity(inner, outer);
            if (isCavity[inner]) FlipTriangles(shells_[inner].faces);
        }
    }

private:
    void TurnOutward(Geometry& mesh, PatchAligner& aligner) {
        const bool closed = aligner.IsPatchClosed();
        if (!closed && open_ == OpenPatches::BySeed) return;
        const std::span faces = aligner.patch();
        SurfaceSums sums;
        for (const tag_CONNECT* face : faces) sums.Add(mesh, *face);
        const double volume = sums.volume();
        if (volume < 0) FlipTriangles(faces);
        if (!closed || !std::isnormal(volume)) return;

        const double turnedShare = aligner.turnedArea() / sums.area();
        shells_.push_back({&mesh, {faces.begin(), faces.end()}, std::abs(volume)});
        faced_.push_back(FacingOf(volume < 0 ? 1 - turnedShare : turnedShare));
    }

    /// Within a mesh, a hollow solid may also have been wholly inside out, or its faces may have run anyhow. Across
    /// meshes that would be a room with its furniture.
    bool FacedAsCavity(int inner, int outer) const {
        using enum Facing;
        if (shells_[inner].mesh != shells_[outer].mesh) return faced_[inner] == Inward && faced_[outer] == Outward;
        if (faced_[inner] == Mixed) return true;
        return (faced_[inner] == Inward) != (faced_[outer] == Inward);
    }

    OpenPatches open_;
    std::vector<Shell> shells_;
    std::vector<Facing> faced_;  ///< For each shell.
};

/// A face that ran the wrong way may yet have had the right normals, which turning it has negated.
void TurnNormalsToFront(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) {
        const Vec3 normals = ToVec3(face.normal[0] + face.normal[1] + face.normal[2]);
        if (normals == Vec3{} || !mesh.HasCorners(face) || DotProduct(normals, AreaVector(mesh, face)) >= 0) continue;
        for (Vec3f& normal : face.normal) normal = -normal;
    }
}

}  // namespace

void FlipTriangle(tag_CONNECT& face) {
    std::swap(face.e[0], face.e[1]);
    std::swap(face.c[0], face.c[2]);
    std::swap(face.uv[0], face.uv[2]);
    std::swap(face.color[0], face.color[2]);
    face.normal = {-face.normal[2], -face.normal[1], -face.normal[0]};
}

void FlipFace(Geometry& mesh, tag_CONNECT& face, EdgeDirections directions) {
    ForBothHalves(mesh, face, [&](tag_CONNECT& half) {
        FlipTriangle(half);
        if (directions == EdgeDirections::Keep) return;
        for (const int index : half.e) {
            if (tag_EDGE* edge = mesh.edges.Get(index)) DirectEdge(half, *edge);
        }
    });
}

void FlipRecordFaces(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) FlipTriangle(face);
}

void AlignSurfaceNormals(Geometry& mesh, OpenPatches open) {
    AlignSurfaceNormals(std::array{&mesh}, open);
}

void AlignSurfaceNormals(std::span<Geometry* const> meshes, OpenPatches open) {
    SceneAligner aligner(open);
    for (Geometry* mesh : meshes) aligner.AlignPatches(*mesh);
    aligner.TurnCavitiesInward();
    for (Geometry* mesh : meshes) TurnNormalsToFront(*mesh);
}

void FlipPatch(Geometry& mesh, int faceIndex) {
    if (tag_CONNECT* seed = mesh.faces.Get(faceIndex)) PatchAligner(mesh).Spread(*seed, true);
}

}  // namespace tsrn
