/*
 * Turns the vertices and polygons of a RealiMation record into pieces, one per material and kind
 * of polygon. The polygons are first sorted by material as spans of the file's bytes, without
 * copying corners, and those with an unknown material are then given to a known one. PieceBuilder
 * decodes each group into a geometry that holds just the vertices it uses. The bytes behind the
 * reader must therefore stay in place until all pieces are built.
 */
#include "formats/realimation/rbs_polygons.h"

#include <algorithm>
#include <map>

#include "core/state.h"
#include "formats/realimation/rbs_layout.h"
#include "io/read_progress.h"
#include "processing/compaction.h"
#include "processing/mesh_edges.h"
#include "processing/quad_counts.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn::realimation {
namespace {

// 4 bytes for the vertex index and 20 for normal and texture coordinates make 24, so a triangle
// takes 72.
constexpr std::size_t kCornerSize = kWordSize + kCornerDataSize;
constexpr int kUnknownMaterial = -1;

/// The corners of each polygon, as they stand in the file.
using Polygons = LargeVector<ByteSpan>;

/// By the place of their material.
using PolygonGroups = std::map<int, Polygons>;

struct SortedPolygons {
    PolygonGroups lines;
    PolygonGroups faces;
};

SortedPolygons SortPolygons(ByteReader& in, int count, const Materials& materials) {
    SortedPolygons sorted;
    for (int i = 0; i < count; ++i) {
        const auto material = materials.placeOfId.find(in.I32());
        const int cornerCount = std::max(in.I32(), 0);
        // Read even for polygons that are dropped below, so that the reader stands at the next
        // one. A negative count has been made 0 and takes no corner bytes.
        const ByteSpan corners = in.Bytes(cornerCount * kCornerSize);
        in.Skip(kWordSize);
        // A polygon cut short by the end of the data is dropped, and the loop ends however large
        // the stated count is.
        if (in.overran()) break;
        if (cornerCount < 2) continue;
        const int place = material == materials.placeOfId.end() ? kUnknownMaterial : material->second;
        (cornerCount == 2 ? sorted.lines : sorted.faces)[place].push_back(corners);
    }
    return sorted;
}

void AdoptUnknownMaterials(SortedPolygons& sorted) {
    const auto lastOf = [](const PolygonGroups& groups) {
        return groups.empty() ? kUnknownMaterial : groups.rbegin()->first;
    };
    // The unknown key -1 sorts first, so the last key is a known material if there is one. Faces
    // with the keys -1, 0 and 2 give 2, for the lines too; the lines are asked only when no face
    // has a known material.
    const int last = lastOf(lastOf(sorted.faces) != kUnknownMaterial ? sorted.faces : sorted.lines);
    for (PolygonGroups* groups : {&sorted.lines, &sorted.faces}) {
        // Taken out before the target is looked up: with no known material at all, both have the
        // same key.
        const auto unknown = groups->extract(kUnknownMaterial);
        if (!unknown) continue;
        Polygons& target = (*groups)[last];
        target.insert(target.end(), unknown.mapped().begin(), unknown.mapped().end());
        // All spans point into the same file, so sorting by address restores the file's order
        // after the merge.
        std::ranges::sort(target, {}, &ByteSpan::data);
    }
}

class PieceBuilder {
public:
    // The pool must be filled by now, as used_ takes its size from it.
    PieceBuilder(TTsrnBase& state, const tag_FVECTORS& pool, ByteSpan file)
        : state_(state), pool_(pool), used_(pool.size()), progress_(state, file) {}

    Geometry Build(const Polygons& polygons, IntakeEdges edges) {
        Geometry geometry;
        PolygonIntake intake(state_, pool_, geometry, edges);
        for (const ByteSpan polygon : polygons) {
            if (!progress_.Continue(polygon)) break;
            corners_.clear();
            for (ByteReader in(polygon, ByteOrder::little); !in.atEnd(); in.Skip(kCornerDataSize)) {
                corners_.push_back(in.I32());
            }
            intake.AddPolygonToWorkArrays({.corners = corners_});
        }
        // The format's quads are read as plain triangles.
        TakeQuadsApart(geometry);
        TakeUsedVertices(geometry);
        BuildEdgesFromFaces(geometry);
        return geometry;
    }

private:
    // The first pass only notes which vertices are used and leaves the numbers alone; the second
    // replaces them. Vertices are appended in the order of members(), to match the new numbers. A
    // piece that uses vertices 4 and 9 of the pool ends up with two vertices, numbered 0 and 1.
    void TakeUsedVertices(Geometry& geometry) {
        used_.Clear();
        RenumberVertexUses(geometry, [&](int vertex) { return used_.Add(vertex), vertex; });
        used_.Number();
        RenumberVertexUses(geometry, [&](int vertex) { return used_[vertex]; });
        for (const int vertex : used_.members()) geometry.vertices.Append(pool_[vertex]);
    }

    TTsrnBase& state_;
    const tag_FVECTORS& pool_;
    IndexSubset used_;
    ReadProgress progress_;
    std::vector<int> corners_;
};

}  // namespace

std::list<Piece> ReadPieces(TTsrnBase& state, ByteReader& in, int vertexCount, const Materials& materials) {
    tag_FVECTORS pool;
    while (pool.size() < vertexCount && !in.overran()) pool.Append({.position = {in.F32(), in.F32(), in.F32()}});

    const int polygonCount = in.I32();
    if (polygonCount < 0) state.RaiseError();
    SortedPolygons sorted = SortPolygons(in, polygonCount, materials);
    AdoptUnknownMaterials(sorted);

    std::list<Piece> pieces;
    PieceBuilder builder(state, pool, in.bytes());
    const auto addPieces = [&](const PolygonGroups& groups, IntakeEdges edges) {
        for (const auto& [place, polygons] : groups) {
            Geometry geometry = builder.Build(polygons, edges);
            if (geometry.edges.empty()) continue;
            pieces.push_front({place == kUnknownMaterial ? nullptr : materials.layers[place], std::move(geometry)});
        }
    };
    addPieces(sorted.lines, IntakeEdges::PerPolygon);
    addPieces(sorted.faces, IntakeEdges::None);
    return pieces;
}

}  // namespace tsrn::realimation
