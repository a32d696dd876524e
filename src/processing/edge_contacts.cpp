#include "processing/edge_contacts.h"

#include <bit>
#include <unordered_map>

#include "processing/position_table.h"

namespace tsrn {
namespace {

/// The faces that meet at an edge.
struct EdgeTally {
    int faces = 0;
    int surplus = 0;  ///< How many more of them run along it than against it.
};

std::vector<EdgeTally> TallyEdges(const Geometry& mesh) {
    std::vector<EdgeTally> tallies(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (!mesh.HasCorners(face) || !mesh.HasEdges(face)) continue;
        for (const int edge : face.e) {
            const int sense = SenseOf(face, mesh.edges[edge]);
            tallies[edge].faces += std::abs(sense);
            tallies[edge].surplus += sense;
        }
    }
    return tallies;
}

/// Adds up the tallies of the edges that lie on one another, but only where one of them has a surplus.
class SceneTallies {
public:
    void AddIfUneven(const Geometry& mesh, int edge, EdgeTally own) {
        if (own.surplus == 0) return;
        const auto [from, to] = EndsOf(mesh, edge);
        EdgeTally& sum = sums_[KeyOf(from, to)];
        sum.faces += own.faces;
        sum.surplus += from < to ? own.surplus : -own.surplus;
        unevenPlaceCount_ = std::max({unevenPlaceCount_, from + 1, to + 1});
    }

    /// Once all uneven edges are in. Null where there is none.
    EdgeTally* Find(const Geometry& mesh, int edge) {
        if (sums_.empty()) return nullptr;
        const auto [from, to] = EndsOf(mesh, edge);
        if (std::max(from, to) >= unevenPlaceCount_) return nullptr;
        const auto sum = sums_.find(KeyOf(from, to));
        return sum == sums_.end() ? nullptr : &sum->second;
    }

private:
    std::pair<int, int> EndsOf(const Geometry& mesh, int edge) {
        const int from = places_.Of(mesh.vertices[mesh.edges[edge].vertex0].position);
        return {from, places_.Of(mesh.vertices[mesh.edges[edge].vertex1].position)};
    }

    static std::uint64_t KeyOf(int from, int to) {
        return std::bit_cast<std::uint64_t>(std::array{std::min(from, to), std::max(from, to)});
    }

    PlaceNumbers places_;
    int unevenPlaceCount_ = 0;
    std::unordered_map<std::uint64_t, EdgeTally> sums_;
};

}  // namespace

std::vector<std::vector<EdgeContact>> FindEdgeContacts(std::span<Geometry* const> meshes) {
    std::vector<std::vector<EdgeContact>> contacts(meshes.size());
    if (meshes.size() < 2) return contacts;

    std::vector<std::vector<EdgeTally>> tallies;
    std::vector<bool> hasRim;
    for (const Geometry* mesh : meshes) {
        tallies.push_back(TallyEdges(*mesh));
        hasRim.push_back(std::ranges::any_of(tallies.back(), [](EdgeTally edge) { return edge.faces % 2 != 0; }));
    }
    const auto forEachEdge = [&](auto visit) {
        for (std::size_t mesh = 0; mesh < meshes.size(); ++mesh) {
            for (int edge = 0; edge < meshes[mesh]->edgeCount(); ++edge) {
                if (tallies[mesh][edge].faces > 0) visit(mesh, edge, tallies[mesh][edge]);
            }
        }
    };

    SceneTallies scene;
    forEachEdge([&](std::size_t mesh, int edge, EdgeTally own) { scene.AddIfUneven(*meshes[mesh], edge, own); });
    forEachEdge([&](std::size_t mesh, int edge, EdgeTally own) {
        EdgeTally* sum = own.surplus == 0 ? scene.Find(*meshes[mesh], edge) : nullptr;
        if (!sum) return;
        sum->faces += own.faces;
        if (sum->surplus != 0) contacts[mesh].push_back({edge, true});
    });
    forEachEdge([&](std::size_t mesh, int edge, EdgeTally own) {
        // A mesh without a rim holds whole bodies, so its faces belong together whatever touches them.
        if (!hasRim[mesh] || own.faces != 2 || own.surplus == 0) return;
        const EdgeTally* sum = scene.Find(*meshes[mesh], edge);
        if (std::abs(sum->surplus) < sum->faces) contacts[mesh].push_back({edge, false});
    });
    return contacts;
}

}  // namespace tsrn
