#include "processing/face_orientation.h"

#include "core/geometry_measures.h"
#include "core/large_vector.h"
#include "core/vector_maths.h"
#include "processing/face_normals.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

/// Makes an edge run along the face's outline. False when it is no side of the face.
bool DirectEdge(const tag_CONNECT& face, tag_EDGE& edge) {
    if (Steps(face, edge.vertex1, edge.vertex0)) std::swap(edge.vertex0, edge.vertex1);
    return Steps(face, edge.vertex0, edge.vertex1);
}

/// Visits a face and then the other half of its quad.
template <class Visit>
void ForBothHalves(Geometry& mesh, tag_CONNECT& face, Visit visit) {
    tag_CONNECT* partner = mesh.Partner(face);
    visit(face);
    if (partner) visit(*partner);
}

/// What a patch does at a face that runs the other way.
enum class Disagreeing { Turn, LeaveOut };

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

    bool HasRim() const {
        return std::ranges::any_of(edges_, [](const EdgeFaces& edge) { return edge.count % 2 != 0; });
    }

    static bool IsOriented(const tag_CONNECT& face) { return face.work == kOriented; }

    void Spread(tag_CONNECT& seed, bool flipSeed, Disagreeing disagreeing = Disagreeing::Turn) {
        queue_.clear();
        patch_.clear();
        turnedArea_ = 0;
        Orient(seed, flipSeed);
        // NOLINTNEXTLINE(modernize-loop-convert): the queue grows meanwhile.
        for (std::size_t next = 0; next < queue_.size(); ++next) {
            if (!IsOriented(*queue_[next])) OrientFaceFromNeighbour(*queue_[next], disagreeing);
        }
    }

    /// The faces that were spread over last. Where they lie in pairs there is no rim, even if other patches touch.
    Patch TakePatch() {
        std::erase_if(patch_,
                      [&](const tag_CONNECT* face) { return !mesh_.HasCorners(*face) || !mesh_.HasEdges(*face); });
        Patch patch{&mesh_, std::exchange(patch_, {}), {}, 0, turnedArea_};
        for (const tag_CONNECT* face : patch.faces) patch.area += VectorLength(AreaVector(mesh_, *face));
        for (const tag_CONNECT* face : patch.faces) {
            for (const int edge : face->e) edges_[edge].surplus += SenseOf(*face, mesh_.edges[edge]);
        }
        for (const tag_CONNECT* face : patch.faces) {
            for (const int index : face->e) {
                tag_EDGE edge = mesh_.edges[index];
                const int sense = SenseOf(*face, edge);
                if (sense * edges_[index].surplus <= 0) continue;
                edges_[index].surplus -= sense;
                DirectEdge(*face, edge);
                const int opposite = face->c[0] + face->c[1] + face->c[2] - edge.vertex0 - edge.vertex1;
                patch.rim.push_back({edge.vertex0, edge.vertex1, opposite});
            }
        }
        return patch;
    }

private:
    enum Progress { kUnseen, kQueued, kOriented };

    struct EdgeFaces {
        std::array<tag_CONNECT*, 2> faces{};
        int count = 0;
        int surplus = 0;  ///< While a patch is taken: how many more of its faces run along it than against it.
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

    void OrientFaceFromNeighbour(tag_CONNECT& face, Disagreeing disagreeing) {
        face.work = kUnseen;
        if (!mesh_.HasEdges(face)) return;
        for (const int index : face.e) {
            // Of an edge with three faces there is no telling which one directed it.
            if (!edges_[index].directed || !edges_[index].IsManifold()) continue;
            const tag_EDGE& edge = mesh_.edges[index];
            if (Steps(face, edge.vertex1, edge.vertex0)) return Orient(face, false);
            if (disagreeing == Disagreeing::Turn && Steps(face, edge.vertex0, edge.vertex1)) return Orient(face, true);
        }
    }

    Geometry& mesh_;
    LargeVector<EdgeFaces> edges_;
    LargeVector<tag_CONNECT*> queue_;
    LargeVector<tag_CONNECT*> patch_;
    double turnedArea_ = 0;
};

/// The faces that can seed a patch, each after its negated mean y: the largest mean first, then the lowest index.
LargeVector<std::pair<double, int>> SeedCandidates(const Geometry& mesh) {
    LargeVector<std::pair<double, int>> seeds;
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

void AlignPatches(Geometry& mesh, bool isAlone, std::vector<Patch>& patches) {
    PatchAligner aligner(mesh);
    // Where a body goes on in other meshes, neighbours in this one may belong to two bodies that touch.
    const auto disagreeing = isAlone || !aligner.HasRim() ? Disagreeing::Turn : Disagreeing::LeaveOut;
    for (const auto& [depth, index] : SeedCandidates(mesh)) {
        tag_CONNECT& seed = mesh.faces[index];
        if (PatchAligner::IsOriented(seed)) continue;
        aligner.Spread(seed, false, disagreeing);
        patches.push_back(aligner.TakePatch());
    }
}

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
    std::vector<Patch> patches;
    for (Geometry* mesh : meshes) AlignPatches(*mesh, meshes.size() == 1, patches);
    TurnShellsOutward(patches, open);
    for (Geometry* mesh : meshes) TurnNormalsToFront(*mesh);
}

void FlipPatch(Geometry& mesh, int faceIndex) {
    if (tag_CONNECT* seed = mesh.faces.Get(faceIndex)) PatchAligner(mesh).Spread(*seed, true);
}

}  // namespace tsrn
