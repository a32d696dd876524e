#include "processing/duplicate_removal.h"

#include "core/geometry_record.h"
#include "core/large_vector.h"
#include "core/layer.h"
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
    const std::array<int, 3> first = Sorted(polygon[0]->e);
    if (!polygon[1]) return {kNoSide, first[0], first[1], first[2]};
    // The diagonal, which both halves have, is no side.
    std::array<int, 6> sides{};
    std::ranges::set_symmetric_difference(first, Sorted(polygon[1]->e), sides.begin());
    return {sides[0], sides[1], sides[2], sides[3]};
}

/// What the `work` word of a face says here.
enum Use { kFirst, kRepeated };

/// Each repeated triangle comes with the number of the first one, among those that repeat none.
LargeVector<Repeat> WithOriginals(Geometry& mesh, std::span<const std::pair<tag_CONNECT*, int>> repeated) {
    if (repeated.empty()) return {};
    LargeVector<tag_CONNECT*> originals;
    for (tag_CONNECT& face : mesh.faces) {
        if (face.work == kFirst && AreDistinct(face.c)) originals.push_back(&face);
    }
    LargeVector<Repeat> repeats;
    for (const auto& [face, number] : repeated) repeats.push_back({{originals[number]}, {face}});
    return repeats;
}

/// Gives the faces the numbers of the edges that stay, and clears those that have collapsed. Returns the triangles that
/// repeat an earlier one, and whether any face was cleared.
std::pair<LargeVector<Repeat>, bool> FindRepeatedTriangles(Geometry& mesh) {
    // Faces are by far the largest items, so one pass both renumbers and judges them.
    VertexSetIndex<3> known(mesh.vertexCount(), mesh.faceCount());
    LargeVector<std::pair<tag_CONNECT*, int>> repeated;  // With the number of the one that came first.
    bool anyCleared = false;
    for (tag_CONNECT& face : mesh.faces) {
        for (int& edge : face.e) edge = mesh.edges[edge].work;
        face.work = kFirst;
        if (AreDistinct(face.c) && AreDistinct(face.e) && mesh.HasEdges(face)) {
            const auto [number, isNew] = known.Insert(Sorted(face.c));
            if (isNew) continue;
            face.work = kRepeated;
            repeated.emplace_back(&face, number);
        } else {
            ClearFace(mesh, face);
            anyCleared = true;
        }
    }
    return {WithOriginals(mesh, repeated), anyCleared};
}

/// Adds the quads that have the corners of an earlier one and are cut along the other diagonal.
void AddRepeatedQuads(Geometry& mesh, LargeVector<Repeat>& repeats) {
    std::optional<VertexSetIndex<4>> known;
    LargeVector<Polygon> originals;
    for (tag_CONNECT& face : mesh.faces) {
        tag_CONNECT* partner = LeadsQuad(face) ? mesh.Partner(face) : nullptr;
        if (!partner || face.work == kRepeated || partner->work == kRepeated) continue;
        const auto corners = QuadCorners(face, *partner);
        if (!corners) continue;
        if (!known) known.emplace(mesh.vertexCount(), mesh.faceCount() / 2);
        const auto [number, isNew] = known->Insert(*corners);
        if (isNew) {
            originals.push_back({&face, partner});
        } else {
            repeats.push_back({originals[number], {&face, partner}});
        }
    }
}

/// Takes those repeats out of the list that are the second side of a wall between two bodies. Without it both would be
/// left open.
void SpareSharedWalls(Geometry& mesh, LargeVector<Repeat>& repeats) {
    const auto mark = [](const Polygon& polygon) {
        for (tag_CONNECT* half : polygon) {
            if (half) half->work = kRepeated;
        }
    };
    LargeVector<PolygonSides> pairs;
    for (const auto& [original, copy] : repeats) {
        const PolygonSides sides = SidesOf(original);
        const bool isPair = original[0]->work == kFirst && SidesOf(copy) == sides;
        pairs.push_back(isPair ? sides : kNoSides);
        if (isPair) mark(original);
        mark(copy);
    }

    LargeVector<int> otherFaces(mesh.edgeCount());
    for (const tag_CONNECT& face : mesh.faces) {
        if (face.work == kRepeated || !AreDistinct(face.e)) continue;
        for (const int edge : face.e) ++otherFaces[edge];
    }
    const std::vector<bool> areWalls = FindSharedWalls(pairs, std::move(otherFaces));
    LargeVector<Repeat> others;
    for (std::size_t index = 0; index < repeats.size(); ++index) {
        if (!areWalls[index]) others.push_back(repeats[index]);
    }
    repeats = std::move(others);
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

/// Whether the copy faces the other way, so that its outline has no step in common with the original's.
bool IsBack(const Polygon& copy, const Polygon& original) {
    const auto [a, b, c] = original[0]->c;
    return std::ranges::none_of(copy, [a, b, c](const tag_CONNECT* half) {
        return half && (Steps(*half, a, b) || Steps(*half, b, c) || Steps(*half, c, a));
    });
}

void ClearCopies(Geometry& mesh, std::span<const Repeat> repeats) {
    LargeVector<int> edgesOfQuads;
    for (const auto& [original, copy] : repeats) {
        const bool isBack = IsBack(copy, original);
        for (tag_CONNECT* half : original) {
            if (half) half->hadBack |= isBack;
        }
        for (tag_CONNECT* half : copy) {
            if (!half) continue;
            if (copy[1]) edgesOfQuads.insert(edgesOfQuads.end(), half->e.begin(), half->e.end());
            ClearFace(mesh, *half);
        }
    }
    // A quad's diagonal would stay as an edge of no face, and a solid with one does not count as closed.
    if (!edgesOfQuads.empty()) CollapseUnlessInFace(mesh, edgesOfQuads);
}

}  // namespace

void RemoveRepeats(Geometry& mesh, RepeatedQuads quads) {
    const int edgeCount = GatherDistinctEdges(mesh);
    auto [repeats, anyCleared] = FindRepeatedTriangles(mesh);
    mesh.edges.Resize(edgeCount);
    if (!repeats.empty() || quads == RepeatedQuads::Drop) AddRepeatedQuads(mesh, repeats);
    if (!repeats.empty()) SpareSharedWalls(mesh, repeats);
    if (quads == RepeatedQuads::Keep) std::erase_if(repeats, [](const Repeat& repeat) { return repeat.copy[1]; });
    if (!repeats.empty()) ClearCopies(mesh, repeats);
    if (!repeats.empty() || anyCleared) RemoveBadEdgesAndFaces(mesh);
    if (mesh.edges.empty()) return KeepVertices(mesh, std::array{0});
    RemoveUnusedVertices(mesh);
}

void ShowDroppedBacks(LayerList& layers) {
    for (tag_LAYER_DATA& layer : layers) {
        bool hasFaces = false;
        const bool hadBacks = std::ranges::all_of(layer.records(), [&](const tag_DXF_DATA& record) {
            hasFaces |= !record.faces.empty();
            return std::ranges::all_of(record.faces, [](const tag_CONNECT& face) { return face.hadBack; });
        });
        if (!hasFaces || !hadBacks) continue;
        layer.material.doubleSided = true;
        // What the host then says of the layer holds.
        for (tag_DXF_DATA& record : layer.records()) {
            for (tag_CONNECT& face : record.faces) face.hadBack = false;
        }
    }
}

}  // namespace tsrn
