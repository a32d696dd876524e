#include "tools/reduction/edge_collapse.h"

#include "core/geometry_measures.h"
#include "core/large_vector.h"
#include "core/pooled.h"
#include "core/vector_maths.h"
#include "processing/extents.h"
#include "processing/mesh_edges.h"
#include "terrain/from_mesh/solid_from_surface.h"
#include "tools/reduction/collapse_queue.h"

namespace tsrn {
namespace {

constexpr int kNoVertex = -1;
constexpr int kOneTriangle = 3;

/// A vertex with more faces than this waits behind others of its cost. In a plane, where all cost the same, one fan
/// would otherwise be handed from vertex to vertex, and grow and take longer with each step.
constexpr std::size_t kMostPromptFaces = 32;

/// A vertex with more faces than this is a hub. Finding its cost takes long, so that cost and its lists are brought up
/// to date only when its turn seems to have come.
constexpr std::size_t kMostOrdinaryFaces = 128;

/// Nearly every list of a vertex fits its first block, which comes from a pool.
constexpr std::size_t kPooledListSize = 16;
using IndexList = std::vector<int, PoolAllocator<int, kPooledListSize>>;

/// What a collapse does besides changing the shape, from the least to the worst.
enum class Harm : std::uint8_t { None, Folds, Pinches };

/// Finding the harm takes long and there seldom is any, so it is left out of a cost until the vertex's turn has come.
enum class Weighing { ShapeAlone, WithHarm };

struct EC_Vertex {
    Vec3 position;
    bool border = false;
    bool stale = false;
    bool removed = false;
    Harm harm = Harm::None;  ///< As far as its cost allows for it.
    int target = kNoVertex;
    int goneFaces = 0;     ///< Those that a hub has lost and still lists.
    IndexList neighbours;  ///< In the order in which they were joined, which decides between equal costs.
    IndexList faces;

    bool IsHub() const { return faces.size() - goneFaces > kMostOrdinaryFaces; }
};

struct EC_Triangle {
    std::array<int, 3> corners;  ///< None once the face is gone.
    Vec3 normal;

    bool Uses(int vertex) const { return corners[0] == vertex || corners[1] == vertex || corners[2] == vertex; }
};

void EraseOne(IndexList& list, int item) {
    if (const auto found = std::ranges::find(list, item); found != list.end()) list.erase(found);
}

class Simplifier {
public:
    explicit Simplifier(const Geometry& mesh) : vertices_(mesh.vertexCount()), queue_(mesh.vertexCount()) {
        const Vec3 diagonal = BoxAround(mesh).Size();
        penaltyBase_ = DotProduct(diagonal, diagonal);

        for (int vertex = 0; vertex < mesh.vertexCount(); ++vertex) {
            vertices_[vertex].position = mesh.vertices[vertex].position;
            vertices_[vertex].neighbours.reserve(kPooledListSize);
            vertices_[vertex].faces.reserve(kPooledListSize);
        }
        for (const BoundaryEdge& rim : FindBoundaryEdges(mesh)) {
            vertices_[rim.from].border = vertices_[rim.to].border = true;
        }
        triangles_.reserve(mesh.faceCount());
        for (const tag_CONNECT& face : mesh.faces) {
            if (AreDistinct(face.c)) Attach(face.c);
        }
        for (int vertex = 0; vertex < mesh.vertexCount(); ++vertex) EC_UpdateVertexCost(vertex);
    }

    tag_POLY_REDUCE Run(const std::function<void()>& afterCollapse) {
        const int count = static_cast<int>(vertices_.size());
        tag_POLY_REDUCE order{std::vector<int>(count), std::vector<int>(count), {}};
        for (int rank = count - 1; rank >= 0; --rank) {
            const int vertex = TakeCheapest();
            order.permutation[vertex] = rank;
            const int target = order.collapseMap[rank] = vertices_[vertex].target;
            EC_CollapseVertex(vertex);
            if (rank > kOneTriangle && target != kNoVertex && IsFlatPart(target))
                order.flatParts.push_back({rank, target});
            afterCollapse();
        }
        for (int& target : order.collapseMap) target = target == kNoVertex ? 0 : order.permutation[target];
        return order;
    }

private:
    void Attach(const std::array<int, 3>& corners) {
        const int face = static_cast<int>(triangles_.size());
        UpdateNormal(triangles_.emplace_back(EC_Triangle{corners, {}}));
        for (const int corner : corners) vertices_[corner].faces.push_back(face);
        Join(corners[0], corners[1]);
        Join(corners[0], corners[2]);
        Join(corners[1], corners[2]);
    }

    void UpdateNormal(EC_Triangle& triangle) const {
        constexpr double kShortest = 1e-12;
        const auto at = [&](int corner) { return vertices_[triangle.corners[corner]].position; };
        triangle.normal = CrossProduct(at(1) - at(0), at(2) - at(1));
        if (const double length = VectorLength(triangle.normal); length >= kShortest) triangle.normal /= length;
    }

    /// The two vertices, in the other order if that spares searching long lists.
    std::pair<int, int> LesserFirst(int a, int b) const {
        const std::size_t size = vertices_[a].faces.size();
        const bool swaps = size > kPooledListSize && vertices_[b].faces.size() < size;
        return swaps ? std::pair(b, a) : std::pair(a, b);
    }

    bool AreJoined(int a, int b) const {
        const auto [lesser, other] = LesserFirst(a, b);
        const IndexList& known = vertices_[lesser].neighbours;
        return std::ranges::find(known, other) != known.end();
    }

    void Join(int a, int b) {
        if (AreJoined(a, b)) return;
        vertices_[a].neighbours.push_back(b);
        vertices_[b].neighbours.push_back(a);
    }

    /// The faces that use both vertices, but no more than an ordinary vertex has. It lasts until the next call.
    const std::vector<int>& SidesOf(int a, int b) {
        const auto [lesser, other] = LesserFirst(a, b);
        sides_.clear();
        for (const int face : vertices_[lesser].faces) {
            if (triangles_[face].Uses(other)) sides_.push_back(face);
            if (sides_.size() == kMostOrdinaryFaces) break;
        }
        return sides_;
    }

    /// How sharply the rim turns at a vertex on its way to the next, from 0 to 1 as the bend between faces is.
    double RimBend(int from, int to) {
        const Vec3& corner = vertices_[from].position;
        const Vec3 ahead = NormalizeVector(vertices_[to].position - corner);
        double bend = 0;
        for (const int behind : vertices_[from].neighbours) {
            if (behind == to || !IsRimEdge(from, behind)) continue;
            bend = std::max(bend, (1 - DotProduct(NormalizeVector(corner - vertices_[behind].position), ahead)) / 2);
        }
        return bend;
    }

    bool IsRimEdge(int a, int b) { return vertices_[a].border && vertices_[b].border && SidesOf(a, b).size() == 1; }

    /// The cost of moving a vertex onto a neighbour, or some value from `limit` up if it is no less than that.
    double EC_EdgeCost(int from, int to, double limit) {
        constexpr std::array<double, 3> kPenaltyByBorderEnds{0, 2, 3};
        constexpr double kPenaltyForLeavingRim = 4;
        const EC_Vertex& mover = vertices_[from];
        const bool leavesRim = mover.border && !IsRimEdge(from, to);
        const double penalty =
            (leavesRim ? kPenaltyForLeavingRim : kPenaltyByBorderEnds[mover.border + vertices_[to].border]) *
            penaltyBase_;
        if (penalty >= limit) return penalty;

        const Vec3 edge = vertices_[to].position - mover.position;
        const double squaredLength = DotProduct(edge, edge);
        double cost = mover.border && !leavesRim ? squaredLength * RimBend(from, to) + penalty : penalty;
        const std::vector<int>& sides = SidesOf(from, to);
        for (const int face : mover.faces) {
            double bend = 1;
            for (const int side : sides) {
                bend = std::min(bend, (1 - DotProduct(triangles_[face].normal, triangles_[side].normal)) / 2);
            }
            cost = std::max(cost, squaredLength * bend + penalty);
            if (cost >= limit) break;
        }
        return cost;
    }

    /// Whether a face that stays would turn on its edge or further, or lose all but a trace of its area.
    bool Folds(const EC_Triangle& triangle, int from, int to) const {
        constexpr double kLeastCosine = 0.25;
        constexpr double kLeastAreaShare = 1e-3;
        const auto place = std::ranges::find(triangle.corners, from) - triangle.corners.begin();
        const Vec3& start = vertices_[triangle.corners[(place + 1) % 3]].position;
        const Vec3 base = vertices_[triangle.corners[(place + 2) % 3]].position - start;
        const Vec3 before = CrossProduct(base, vertices_[from].position - start);
        const Vec3 after = CrossProduct(base, vertices_[to].position - start);
        const double area = VectorLength(before);
        return DotProduct(before, after) < area * std::max(kLeastCosine * VectorLength(after), kLeastAreaShare * area);
    }

    /// Two vertices with a neighbour in common that is on no face of theirs would leave an edge with four faces.
    Harm HarmOf(int from, int to) const {
        const EC_Vertex& mover = vertices_[from];
        const auto vanishes = [&](int face) { return triangles_[face].Uses(to); };
        const auto isShared = [&](int neighbour) { return neighbour != to && AreJoined(neighbour, to); };
        if (std::ranges::count_if(mover.neighbours, isShared) > std::ranges::count_if(mover.faces, vanishes)) {
            return Harm::Pinches;
        }
        const auto folds = [&](int face) { return !vanishes(face) && Folds(triangles_[face], from, to); };
        return std::ranges::any_of(mover.faces, folds) ? Harm::Folds : Harm::None;
    }

    /// Each degree of harm outweighs all that a lesser collapse can cost, also at the rim.
    double PenaltyFor(Harm harm) const {
        constexpr double kPenaltyPerDegree = 5;
        return kPenaltyPerDegree * static_cast<int>(harm) * penaltyBase_;
    }

    bool IsFlatPart(int index) const {
        const auto hasTwoFaces = [&](int corner) {
            return vertices_[corner].faces.size() == 2 && vertices_[corner].neighbours.size() == 2;
        };
        return hasTwoFaces(index) && std::ranges::all_of(vertices_[index].neighbours, hasTwoFaces);
    }

    void ForgetWhatIsGone(EC_Vertex& vertex) {
        std::erase_if(vertex.faces, [&](int face) { return triangles_[face].Uses(kNoVertex); });
        std::erase_if(vertex.neighbours, [&](int neighbour) { return vertices_[neighbour].removed; });
        vertex.goneFaces = 0;
        vertex.stale = false;
    }

    void EC_UpdateVertexCost(int index, Weighing weighing = Weighing::ShapeAlone) {
        constexpr double kCostWithoutNeighbours = -0.01;
        EC_Vertex& vertex = vertices_[index];
        if (vertex.stale || vertex.goneFaces > 0) ForgetWhatIsGone(vertex);
        const bool alone = vertex.neighbours.empty();
        const bool waits = vertex.faces.size() > kMostPromptFaces;
        CollapseQueue::Turn turn{alone ? kCostWithoutNeighbours : HUGE_VAL, waits, index};
        vertex.target = alone ? kNoVertex : vertex.neighbours.front();
        // Each try looks at all faces, so the tip of a fine cone tries only some of its neighbours.
        const std::size_t stride = std::max<std::size_t>(vertex.neighbours.size() / kMostOrdinaryFaces, 1);
        for (std::size_t place = 0; place < vertex.neighbours.size(); place += stride) {
            const int neighbour = vertex.neighbours[place];
            double cost = EC_EdgeCost(index, neighbour, turn.cost);
            if (weighing == Weighing::WithHarm && cost < turn.cost) cost += PenaltyFor(HarmOf(index, neighbour));
            if (cost < turn.cost) {
                turn.cost = cost;
                vertex.target = neighbour;
            }
        }
        vertex.harm = weighing == Weighing::WithHarm ? HarmOf(index, vertex.target) : Harm::None;
        queue_.Set(turn);
    }

    bool CostHolds(int index) const {
        const EC_Vertex& vertex = vertices_[index];
        Prefetch(vertex.neighbours);
        return !vertex.stale && (vertex.target == kNoVertex || HarmOf(index, vertex.target) <= vertex.harm);
    }

    int TakeCheapest() {
        int cheapest = queue_.Cheapest();
        for (; !CostHolds(cheapest); cheapest = queue_.Cheapest()) EC_UpdateVertexCost(cheapest, Weighing::WithHarm);
        queue_.Remove(cheapest);
        return cheapest;
    }

    /// Collapses hop about the mesh, and in a large one would wait for memory at every step. This asks for all that
    /// the new costs of some vertices will need, so that it arrives together. Not inlined, GCC drops the call.
    [[gnu::always_inline]] void Prefetch(const IndexList& ring) const {
        for (const int index : ring) {
            __builtin_prefetch(vertices_[index].neighbours.data());
            __builtin_prefetch(vertices_[index].faces.data());
            __builtin_prefetch(&queue_.TurnOf(index));
        }
        for (const int index : ring) {
            const EC_Vertex& vertex = vertices_[index];
            if (vertex.IsHub()) continue;
            for (const int neighbour : vertex.neighbours) __builtin_prefetch(&vertices_[neighbour]);
            for (const int face : vertex.faces) __builtin_prefetch(&triangles_[face]);
        }
    }

    void EC_CollapseVertex(int from) {
        EC_Vertex& vertex = vertices_[from];
        const int to = vertex.target;
        vertex.removed = true;
        IndexList faces = std::move(vertex.faces);
        const IndexList neighbours = std::move(vertex.neighbours);

        std::ranges::reverse(faces);
        std::erase_if(faces, [&](int face) {
            const bool vanishes = triangles_[face].Uses(to);
            if (vanishes) Detach(face, from, to);
            return vanishes;
        });
        for (const int face : faces) SwapVertex(face, from, to);
        for (const int neighbour : neighbours) {
            if (vertices_[neighbour].IsHub()) {
                vertices_[neighbour].stale = true;
            } else {
                EraseOne(vertices_[neighbour].neighbours, from);
                EC_UpdateVertexCost(neighbour);
            }
        }
    }

    /// Removes a face that lies on the collapsing edge.
    void Detach(int face, int from, int to) {
        const int third =
            *std::ranges::find_if(triangles_[face].corners, [&](int corner) { return corner != from && corner != to; });
        triangles_[face].corners.fill(kNoVertex);
        for (EC_Vertex* corner : {&vertices_[to], &vertices_[third]}) {
            if (corner->IsHub()) {
                ++corner->goneFaces;
            } else {
                EraseOne(corner->faces, face);
            }
        }
        DropNeighbourIfUnshared(to, third);
    }

    void DropNeighbourIfUnshared(int a, int b) {
        if (!SidesOf(a, b).empty()) return;
        EraseOne(vertices_[a].neighbours, b);
        EraseOne(vertices_[b].neighbours, a);
    }

    void SwapVertex(int face, int from, int to) {
        EC_Triangle& triangle = triangles_[face];
        std::ranges::replace(triangle.corners, from, to);
        vertices_[to].faces.push_back(face);
        for (const int corner : triangle.corners) {
            if (corner != to) Join(to, corner);
        }
        UpdateNormal(triangle);
    }

    LargeVector<EC_Vertex> vertices_;
    LargeVector<EC_Triangle> triangles_;
    CollapseQueue queue_;
    std::vector<int> sides_;
    double penaltyBase_ = 0;  ///< More than any collapse inside the mesh can cost.
};

}  // namespace

tag_POLY_REDUCE EC_BuildCollapseOrder(const Geometry& mesh, const std::function<void()>& afterCollapse) {
    return Simplifier(mesh).Run(afterCollapse);
}

}  // namespace tsrn
