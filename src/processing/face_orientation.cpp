#include "processing/face_orientation.h"

#include "core/geometry_measures.h"
#include "processing/face_normals.h"

namespace tsrn {
namespace {

void Reverse(tag_CONNECT& face) {
    std::swap(face.e[0], face.e[1]);
    std::swap(face.c[0], face.c[2]);
    std::swap(face.uv[0], face.uv[2]);
    std::swap(face.color[0], face.color[2]);
    face.normal = {-face.normal[2], -face.normal[1], -face.normal[0]};
}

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
        Orient(seed, flipSeed);
        // NOLINTNEXTLINE(modernize-loop-convert): the queue grows meanwhile.
        for (std::size_t next = 0; next < queue_.size(); ++next) {
            if (!IsOriented(*queue_[next])) OrientFaceFromNeighbour(*queue_[next]);
        }
    }

    /// Turns the patch that was spread last, if it encloses a volume and faces into it.
    void TurnClosedPatchOutward() {
        const auto isShared = [this](int edge) { return mesh_.edges.Contains(edge) && edges_[edge].count == 2; };
        const Vec3 origin = mesh_.CornerPosition(*patch_.front(), 0);
        double inwardVolume = 0;
        for (const tag_CONNECT* face : patch_) {
            if (!mesh_.HasCorners(*face) || !std::ranges::all_of(face->e, isShared)) return;
            inwardVolume -= ConeVolume(mesh_, *face, origin);
        }
        if (inwardVolume <= 0) return;
        for (tag_CONNECT* face : patch_) Reverse(*face);
    }

private:
    enum Progress { kUnseen, kQueued, kOriented };

    struct EdgeFaces {
        std::array<tag_CONNECT*, 2> faces{};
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

}  // namespace

void FlipFace(Geometry& mesh, tag_CONNECT& face, EdgeDirections directions) {
    ForBothHalves(mesh, face, [&](tag_CONNECT& half) {
        Reverse(half);
        if (directions == EdgeDirections::Keep) return;
        for (const int index : half.e) {
            if (tag_EDGE* edge = mesh.edges.Get(index)) DirectEdge(half, *edge);
        }
    });
}

void FlipRecordFaces(Geometry& mesh) {
    for (tag_CONNECT& face : mesh.faces) Reverse(face);
}

void AlignSurfaceNormals(Geometry& mesh, ClosedPatches closed) {
    PatchAligner aligner(mesh);
    for (const auto& [depth, index] : SeedCandidates(mesh)) {
        tag_CONNECT& seed = mesh.faces[index];
        if (PatchAligner::IsOriented(seed)) continue;
        aligner.Spread(seed, SeedNeedsFlip(mesh, seed));
        if (closed == ClosedPatches::Outward) aligner.TurnClosedPatchOutward();
    }
}

void FlipPatch(Geometry& mesh, int faceIndex) {
    if (tag_CONNECT* seed = mesh.faces.Get(faceIndex)) PatchAligner(mesh).Spread(*seed, true);
}

}  // namespace tsrn
