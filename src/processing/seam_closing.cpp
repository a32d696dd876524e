#include "processing/seam_closing.h"

#include "core/vector_maths.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_set_index.h"
#include "processing/vertex_weld.h"

namespace tsrn {
namespace {

/// The places where the chosen vertices are after a weld, and an edge from each vertex's place to itself.
Geometry WeldedPlaces(const Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach) {
    Geometry places;
    for (const int vertex : chosen) {
        const int place = places.AddVertex(geometry.vertices[vertex].position);
        places.AddEdge(place, place);
    }
    WeldVertices(places, reach);
    return places;
}

std::vector<int> EachItsOwn(int count) {
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

/// The end of a chain in which each vertex names the next, and the last itself.
int LastOf(std::vector<int>& chain, int vertex) {
    while (chain[vertex] != vertex) vertex = chain[vertex] = chain[chain[vertex]];
    return vertex;
}

/// Which vertices short edges hold together. Where a part is no thicker than a gap is wide, two of its own rims are
/// near each other too, and are no seam.
class ThinParts {
public:
    ThinParts(const Geometry& geometry, double thickest) : next_(EachItsOwn(geometry.vertexCount())) {
        for (const tag_EDGE& edge : geometry.edges) {
            const double length =
                PointDistance(geometry.vertices[edge.vertex0].position, geometry.vertices[edge.vertex1].position);
            if (length <= thickest) edges_.push_back({length, edge.vertex0, edge.vertex1});
        }
        std::ranges::sort(edges_, std::greater(), &Edge::length);
    }

    void AddEdges(double longest) {
        for (; !edges_.empty() && edges_.back().length <= longest; edges_.pop_back())
            Add(edges_.back().from, edges_.back().to);
    }

    void Add(int a, int b) { next_[LastOf(next_, a)] = LastOf(next_, b); }

    /// The same number for all vertices that are held together.
    int PartOf(int vertex) { return LastOf(next_, vertex); }

private:
    struct Edge {
        double length;
        int from, to;
    };

    std::vector<Edge> edges_;  ///< Those to come, the shortest last.
    std::vector<int> next_;
};

/// A line, or a side of a face that no other face names.
struct Side {
    std::array<int, 2> ends;
    Vec3 inward{};        ///< Into its face; zero for a line.
    bool isOpen = false;  ///< No other lies on it.
};

class Rim {
public:
    explicit Rim(Geometry& geometry)
        : geometry_(geometry),
          shortestAt_(geometry.vertexCount(), HUGE_VAL),
          joined_(EachItsOwn(geometry.vertexCount())),
          nextAtPlace_(joined_),
          atSecondSkin_(geometry.vertexCount()),
          checkOfPart_(geometry.vertexCount()) {
        constexpr int kNone = -1;
        const std::vector<int> faceCounts = CountFacesAtEdges(geometry);
        std::vector<char> atRim(geometry.vertexCount());
        std::vector<int> sideOf(geometry.edgeCount(), kNone);
        for (int index = 0; index < geometry.edgeCount(); ++index) {
            const std::array ends{geometry.edges[index].vertex0, geometry.edges[index].vertex1};
            const double length = LengthOf(ends);
            for (const int end : ends) shortestAt_[end] = std::min(shortestAt_[end], length);
            if (faceCounts[index] >= 2) continue;
            sideOf[index] = static_cast<int>(sides_.size());
            sides_.push_back({ends});
            for (const int end : ends) atRim[end] = true;
        }
        for (int vertex = 0; vertex < geometry.vertexCount(); ++vertex) {
            if (atRim[vertex]) vertices_.push_back(vertex);
        }
        for (const tag_CONNECT& face : geometry.faces) {
            for (const int edge : face.e) {
                if (sideOf[edge] != kNone) PointInward(sides_[sideOf[edge]], face);
            }
        }
    }

    bool empty() const { return sides_.empty(); }

    bool HasGapsWithin(const Vec3& reach) const {
        return WeldedPlaces(geometry_, vertices_, reach).vertices.size() < std::ssize(vertices_);
    }

    /// Joins open sides of faces to others that both their ends are near. Only sides longer than `leastLength` count.
    void JoinSides(const Vec3& reach, double leastLength, ThinParts& thinParts) {
        const Geometry places = WeldedPlaces(geometry_, vertices_, reach);
        if (places.vertices.size() == std::ssize(vertices_)) return;
        std::vector<int> placeOf(geometry_.vertexCount());
        for (std::size_t i = 0; i < vertices_.size(); ++i) placeOf[vertices_[i]] = places.edges[i].vertex0;

        FindOpenVertices();
        thinParts.AddEdges(leastLength);
        VertexSetIndex<2> known(places.vertexCount(), static_cast<int>(sides_.size()));
        std::vector<const Side*> firsts;
        for (const bool open : {false, true}) {
            for (Side& side : sides_) {
                auto& [from, to] = side.ends;
                if (side.isOpen != open || side.inward == Vec3{} || placeOf[from] == placeOf[to]) continue;
                if (LengthOf(side.ends) <= leastLength) continue;
                if (placeOf[from] > placeOf[to]) std::swap(from, to);
                const auto [number, isNew] = known.Insert({placeOf[from], placeOf[to]});
                if (isNew) {
                    firsts.push_back(&side);
                } else if (open) {
                    JoinSide(side, *firsts[number], thinParts);
                }
            }
        }
        FollowJoined();
    }

    /// Joins the ends of open sides to each other and to closed places, which stay where they are. Vertices at edges no
    /// longer than `leastEdge` take no part.
    void JoinVertices(const Vec3& reach, double leastEdge) {
        const std::vector<char> isOpen = FindOpenVertices();
        std::vector<int> chosen;
        for (const bool open : {false, true}) {
            std::ranges::copy_if(vertices_, std::back_inserter(chosen), [&](int vertex) {
                return isOpen[vertex] == open && shortestAt_[vertex] > leastEdge && !atSecondSkin_[vertex];
            });
        }
        if (chosen.empty() || !isOpen[chosen.back()]) return;

        const Geometry places = WeldedPlaces(geometry_, chosen, reach);
        std::vector<int> firstAt;
        for (std::size_t i = 0; i < chosen.size(); ++i) {
            const int vertex = chosen[i];
            const int place = places.edges[i].vertex0;
            if (place == std::ssize(firstAt)) firstAt.push_back(vertex);
            if (isOpen[vertex]) Join(vertex, firstAt[place]);
        }
        FollowJoined();
    }

    /// Until this call, vertices that have joined others are where they were.
    void MoveVertices() {
        for (int vertex = 0; vertex < geometry_.vertexCount(); ++vertex) {
            const int place = LastOf(joined_, vertex);
            if (place != vertex) geometry_.vertices[vertex].position = geometry_.vertices[place].position;
        }
    }

private:
    double LengthOf(const std::array<int, 2>& ends) const {
        return PointDistance(geometry_.vertices[ends[0]].position, geometry_.vertices[ends[1]].position);
    }

    void PointInward(Side& side, const tag_CONNECT& face) const {
        const Vec3& start = geometry_.vertices[side.ends[0]].position;
        const Vec3 along = NormalizeVector(geometry_.vertices[side.ends[1]].position - start);
        for (const int corner : face.c) {
            if (corner == side.ends[0] || corner == side.ends[1]) continue;
            const Vec3 across = geometry_.vertices[corner].position - start;
            side.inward = NormalizeVector(across - along * DotProduct(across, along));
        }
    }

    /// Also notes which sides are open.
    std::vector<char> FindOpenVertices() {
        // Sides that lie on each other have one place.
        VertexSetIndex<2> places(geometry_.vertexCount(), static_cast<int>(sides_.size()));
        std::vector<int> placeOf;
        std::vector<int> sidesAt;
        for (const Side& side : sides_) {
            const auto [low, high] = std::minmax(side.ends[0], side.ends[1]);
            const auto [place, isNew] = places.Insert({low, high});
            if (isNew) sidesAt.push_back(0);
            ++sidesAt[place];
            placeOf.push_back(place);
        }
        std::vector<char> isOpen(geometry_.vertexCount());
        for (std::size_t index = 0; index < sides_.size(); ++index) {
            sides_[index].isOpen = sidesAt[placeOf[index]] == 1;
            if (!sides_[index].isOpen) continue;
            for (const int end : sides_[index].ends) isOpen[end] = true;
        }
        return isOpen;
    }

    /// Two skins of a pipe or a sheet also lie near each other, with their faces on the same side of the rim. They stay
    /// apart, or one would be lost.
    void JoinSide(const Side& side, const Side& other, ThinParts& thinParts) {
        constexpr double kSameWay = 0.9999;
        if (DotProduct(side.inward, other.inward) > kSameWay) {
            for (int end = 0; end < 2; ++end) {
                thinParts.Add(side.ends[end], other.ends[end]);
                atSecondSkin_[side.ends[end]] = atSecondSkin_[other.ends[end]] = true;
            }
            return;
        }
        std::array<std::array<int, 2>, 2> pairs{};
        for (int end = 0; end < 2; ++end)
            pairs[end] = {LastOf(joined_, side.ends[end]), LastOf(joined_, other.ends[end])};
        // One vertex of each place mostly tells, and thousands may have joined there.
        for (const auto& [a, b] : pairs) {
            if (a != b && thinParts.PartOf(a) == thinParts.PartOf(b)) return;
        }
        for (const auto& [a, b] : pairs) {
            if (a != b && AreOfOnePart(a, b, thinParts)) return;
        }
        for (const auto& [vertex, place] : pairs) Join(vertex, place);
    }

    /// Whether a thin part has vertices at both places.
    bool AreOfOnePart(int a, int b, ThinParts& thinParts) {
        ++checks_;
        int vertex = a;
        do {
            checkOfPart_[thinParts.PartOf(vertex)] = checks_;
            vertex = nextAtPlace_[vertex];
        } while (vertex != a);
        vertex = b;
        do {
            if (checkOfPart_[thinParts.PartOf(vertex)] == checks_) return true;
            vertex = nextAtPlace_[vertex];
        } while (vertex != b);
        return false;
    }

    void Join(int vertex, int place) {
        if (vertex == place) return;
        joined_[vertex] = place;
        std::swap(nextAtPlace_[vertex], nextAtPlace_[place]);
    }

    void FollowJoined() {
        for (const int vertex : vertices_) {
            const int place = LastOf(joined_, vertex);
            shortestAt_[place] = std::min(shortestAt_[place], shortestAt_[vertex]);
        }
        std::erase_if(vertices_, [&](int vertex) { return joined_[vertex] != vertex; });
        for (Side& side : sides_) {
            for (int& end : side.ends) end = LastOf(joined_, end);
        }
    }

    Geometry& geometry_;
    std::vector<Side> sides_;
    std::vector<int> vertices_;
    std::vector<double> shortestAt_;
    std::vector<int> joined_;       ///< Itself for a vertex that stays.
    std::vector<int> nextAtPlace_;  ///< Rings of the vertices that have joined each other.
    std::vector<char> atSecondSkin_;
    std::vector<int> checkOfPart_;  ///< For each thin part, the last check that found it at the first place.
    int checks_ = 0;
};

}  // namespace

std::vector<int> MoveTogether(Geometry& geometry, const std::vector<int>& chosen, const Vec3& reach) {
    const Geometry places = WeldedPlaces(geometry, chosen, reach);
    std::vector<int> placeOf;
    for (const tag_EDGE& edge : places.edges) {
        geometry.vertices[chosen[placeOf.size()]].position = places.vertices[edge.vertex0].position;
        placeOf.push_back(edge.vertex0);
    }
    return placeOf;
}

bool CloseSeams(Geometry& geometry, const Vec3& reach, double vertexReach) {
    constexpr double kLeastEdge = 4;  // In reaches: no edge may collapse.
    Rim rim(geometry);
    if (rim.empty()) return false;
    if (!rim.HasGapsWithin(reach)) return true;
    const double farthest = std::max({reach.x, reach.y, reach.z});
    std::optional<ThinParts> thinParts;
    if (!geometry.faces.empty()) thinParts.emplace(geometry, kLeastEdge * farthest);
    // The narrowest first: a bevel on a layer of its own, or the play of a shaft, may be narrower than the reach.
    for (int step = static_cast<int>(std::ceil(std::log10(farthest / kCoincidentWithin))) - 1; step >= 0; --step) {
        const double share = std::pow(10, -step);
        if (thinParts) {
            for (const double part : {0.3 * share, share})
                rim.JoinSides(reach * part, kLeastEdge * part * farthest, *thinParts);
        }
        const auto limited = [&](double length) { return std::min(length * share, vertexReach); };
        rim.JoinVertices({limited(reach.x), limited(reach.y), limited(reach.z)}, kLeastEdge * limited(farthest));
    }
    rim.MoveVertices();
    return true;
}

}  // namespace tsrn
