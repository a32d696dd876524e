#include "processing/duplicate_removal.h"

#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/shared_walls.h"
#include "processing/vertex_set_index.h"

namespace tsrn {
namespace {

constexpr int kCollapsed = -1;

std::array<int, 3> Sorted(const std::array<int, 3>& corners) {
    const auto [low, high] = std::minmax(corners[0], corners[1]);
    return {std::min(low, corners[2]), std::clamp(corners[2], low, high), std::max(high, corners[2])};
}

/// Moves the first edge of each pair of vertices to the front of the array, and returns how many those are. The `work`
/// word of each place says what became of the edge that was there.
int GatherDistinctEdges(Geometry& mesh) {
    VertexSetIndex<2> known(mesh.vertexCount(), mesh.edgeCount());
    int kept = 0;
    for (tag_EDGE& edge : mesh.edges) {
        edge.work = kCollapsed;
        if (edge.vertex0 == edge.vertex1) continue;
        const auto [low, high] = std::minmax(edge.vertex0, edge.vertex1);
        const auto [number, isNew] = known.Insert({low, high});
        edge.work = number;
        if (!isNew) continue;
        tag_EDGE& place = mesh.edges[kept++];
        const int fate = place.work;
        place = edge;
        place.work = fate;
    }
    return kept;
}

/// The four corners of a quad, rising; none for two triangles that do not share a side.
std::optional<std::array<int, 4>> QuadCorners(const tag_CONNECT& first, const tag_CONNECT& second) {
    std::array<int, 6> all{};
    const std::array<int, 3> a = Sorted(first.c), b = Sorted(second.c);
    const auto end = std::set_union(a.begin(), a.end(), b.begin(), b.end(), all.begin());
    if (end - all.begin() != 4) return std::nullopt;
    return std::array{all[0], all[1], all[2], all[3]};
}

/// A triangle, or the two halves of a quad.
using Polygon = std::array<tag_CONNECT*, 2>;

struct Repeat {
    Polygon original;
    Polygon copy;
};

PolygonSides SidesOf(const Polygon& polygon) {
    const auto& [first, second] = polygon;
    const auto [a, b, c] = first->e;
    PolygonSides sides{a, b, c, kNoSide};
    if (second) {
        // They share the diagonal.
        const auto isDiagonal = [&](int edge) { return std::ranges::count(first->e, edge) != 0; };
        const auto diagonal = std::ranges::find_if(second->e, isDiagonal) - second->e.begin();
        if (diagonal == std::ssize(second->e)) return sides;
        std::ranges::replace(sides, second->e[diagonal], second->e[(diagonal + 1) % 3]);
        sides.back() = second->e[(diagonal + 2) % 3];
    }
    std::ranges::sort(sides);
    return sides;
}

/// Each repeated triangle comes with the number of the first one, among those that repeat none.
std::vector<Repeat> WithOriginals(Geometry& mesh, std::span<const std::pair<tag_CONNECT*, int>> repeated) {
    std::vector<tag_CONNECT*> originals;
    auto next = repeated.begin();
    for (tag_CONNECT& face : mesh.faces) {
        if (next != repeated.end() && next->first == &face) {
            ++next;
        } else if (AreDistinct(face.c)) {
            originals.push_back(&face);
        }
    }
    std::vector<Repeat> repeats;
    for (const auto& [face, number] : repeated) repeats.push_back({{originals[number]}, {face}});
    return repeats;
}

/// Takes those repeats out of the list that are the second side of a wall between two bodies. Without it both would be
/// left open.
void SpareSharedWalls(Geometry& mesh, std::vector<Repeat>& repeats) {
    enum Use { kOther, kRepeated };
    const auto mark = [](const Polygon& polygon) {
        for (tag_CONNECT* half : polygon) {
            if (half) half->work = kRepeated;
        }
    };
    for (tag_CONNECT& face : mesh.faces) face.work = kOther;
    std::vector<PolygonSides> pairs;
    std::vector<int> pairOfRepeat(repeats.size(), -1);
    for (std::size_t index = 0; index < repeats.size(); ++index) {
        const auto& [original, copy] = repeats[index];
        const PolygonSides sides = SidesOf(original);
        if (original[0]->work == kOther && SidesOf(copy) == sides) {
            pairOfRepeat[index] = static_cast<int>(pairs.size());
            pairs.push_back(sides);
            mark(original);
        }
        mark(copy);
    }
    if (pairs.empty()) return;

    std::vector<int> otherFaces(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (face.work != kOther || !AreDistinct(face.e)) continue;
        for (const int edge : face.e) ++otherFaces[edge];
    }
    const std::vector<bool> areWalls = FindSharedWalls(pairs, otherFaces);
    std::size_t index = 0;
    std::erase_if(repeats, [&](const Repeat&) {
        const int pair = pairOfRepeat[index++];
        return pair >= 0 && areWalls[pair];
    });
}

/// Collapses those of the edges that no face has any more, so that they go with the bad ones.
void CollapseUnlessInFace(Geometry& mesh, std::span<const int> edges) {
    std::vector<bool> inFace(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (!AreDistinct(face.e)) continue;
        for (const int edge : face.e) inFace[edge] = true;
    }
    for (const int edge : edges) {
        if (!inFace[edge]) mesh.edges[edge].vertex1 = mesh.edges[edge].vertex0;
    }
}

}  // namespace

void RemoveRepeats(Geometry& mesh) {
    const int edgeCount = GatherDistinctEdges(mesh);

    // Faces are by far the largest items, so one pass both renumbers and judges them.
    VertexSetIndex<3> known(mesh.vertexCount(), mesh.faceCount());
    std::vector<std::pair<tag_CONNECT*, int>> repeated;  // With the number of the one that came first.
    bool anyCleared = false;
    for (tag_CONNECT& face : mesh.faces) {
        for (int& edge : face.e) edge = mesh.edges[edge].work;
        if (AreDistinct(face.c) && AreDistinct(face.e) && mesh.HasEdges(face)) {
            const auto [number, isNew] = known.Insert(Sorted(face.c));
            if (!isNew) repeated.emplace_back(&face, number);
            continue;
        }
        ClearFace(mesh, face);
        anyCleared = true;
    }
    mesh.edges.Resize(edgeCount);
    if (!repeated.empty()) {
        std::vector<Repeat> repeats = WithOriginals(mesh, repeated);
        SpareSharedWalls(mesh, repeats);
        for (const Repeat& repeat : repeats) ClearFace(mesh, *repeat.copy[0]);
        anyCleared = anyCleared || !repeats.empty();
    }
    if (anyCleared) RemoveBadEdgesAndFaces(mesh);

    if (mesh.edges.empty()) return KeepVertices(mesh, std::array{0});
    RemoveUnusedVertices(mesh);
}

void RemoveDuplicateQuads(Geometry& mesh) {
    std::optional<VertexSetIndex<4>> known;
    std::vector<tag_CONNECT*> originals;
    std::vector<Repeat> repeats;
    for (tag_CONNECT& face : mesh.faces) {
        tag_CONNECT* partner = LeadsQuad(face) ? mesh.Partner(face) : nullptr;
        const auto corners = partner ? QuadCorners(face, *partner) : std::nullopt;
        if (!corners) continue;
        if (!known) known.emplace(mesh.vertexCount(), mesh.faceCount() / 2);
        const auto [number, isNew] = known->Insert(*corners);
        if (isNew) {
            originals.push_back(&face);
        } else {
            repeats.push_back({{originals[number], mesh.Partner(*originals[number])}, {&face, partner}});
        }
    }
    if (repeats.empty()) return;
    SpareSharedWalls(mesh, repeats);
    if (repeats.empty()) return;

    std::vector<int> droppedEdges;
    for (const Repeat& repeat : repeats) {
        for (tag_CONNECT* half : repeat.copy) {
            droppedEdges.insert(droppedEdges.end(), half->e.begin(), half->e.end());
            ClearFace(mesh, *half);
        }
    }
    // A twin's diagonal would stay as an edge of no face, and a solid with one does not count as closed.
    CollapseUnlessInFace(mesh, droppedEdges);
    RemoveBadEdgesAndFaces(mesh);
}

}  // namespace tsrn
