/*
 * Cuts the faces, lines and points of an XGL mesh into runs that share a material and a texture,
 * and gives each run its own geometry. SplitIntoRuns puts positions and normals into id tables,
 * then has one RunBuilder take the three kinds in turn. Primitives are sorted, cut where the look
 * changes, and have their position ids overwritten with vertex indices before faces or edges are
 * made from them. The runs share the scratch table vertexAt_, so each has to leave it as it found
 * it.
 */
#include "formats/xgl/xgl_runs.h"

#include <algorithm>
#include <span>
#include <tuple>

#include "core/numbers.h"
#include "io/textures/tex_coords.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

// Tests the order first, so that input already in order costs one pass. IdTable needs the
// stability: among equal ids, file order decides which entry counts.
template <class Items, class Key>
void SortStably(Items& items, Key key) {
    if (!std::ranges::is_sorted(items, {}, key)) std::ranges::stable_sort(items, {}, key);
}

/// A mesh's positions or normals in the order of their ids. Of two with one id the later counts.
class IdTable {
public:
    explicit IdTable(LargeVector<XglVector> entries) : entries_(std::move(entries)) {
        SortStably(entries_, &XglVector::id);
        const auto sameId = [](const XglVector& a, const XglVector& b) { return a.id == b.id; };
        // Working backwards, unique keeps the last entry of an id and gathers the survivors at the
        // end, so the leftovers to erase are at the front. Ids 1, 2a, 2b, 3 become 1, 2b, 3.
        entries_.erase(entries_.begin(), std::unique(entries_.rbegin(), entries_.rend(), sameId).base());
    }

    int size() const { return static_cast<int>(entries_.size()); }
    int lowestId() const { return entries_.front().id; }
    const Vec3& operator[](int place) const { return entries_[place].value; }

    /// `kXglNone` for an id that is not there.
    int PlaceOf(int id) const {
        if (entries_.empty()) return kXglNone;
        // Without gaps an id's distance from the lowest is its place: in 5, 6, 7 the id 7 is at 2.
        // In 5, 6, 9 the id 9 gives 4, past the end, and the binary search finds it at 2. The 64
        // bits keep the difference of two distant ints from overflowing.
        const std::int64_t withoutGaps = std::int64_t{id} - lowestId();
        if (withoutGaps < 0) return kXglNone;
        if (withoutGaps < size() && entries_[withoutGaps].id == id) return static_cast<int>(withoutGaps);
        const auto found = std::ranges::lower_bound(entries_, id, {}, &XglVector::id);
        return found != entries_.end() && found->id == id ? static_cast<int>(found - entries_.begin()) : kXglNone;
    }

private:
    LargeVector<XglVector> entries_;
};

class RunBuilder {
public:
    RunBuilder(IdTable positions, IdTable normals)
        : positions_(std::move(positions)), normals_(std::move(normals)), vertexAt_(positions_.size(), kXglNone) {}

    void AddRuns(LargeVector<XglPrimitive>& primitives, RecordKind kind, std::vector<XglRun>& runs) {
        // Normals take part in the order but not in the cut below, so neighbours that differ in
        // nothing else share a run.
        SortStably(primitives,
                   [](const XglPrimitive& p) { return std::tie(p.material, p.hasUvs, p.hasNormals, p.texture); });
        const auto lookOf = [](const XglPrimitive& p) { return std::tie(p.material, p.hasUvs, p.texture); };
        for (auto first = primitives.begin(); first != primitives.end();) {
            const auto end =
                std::find_if(first, primitives.end(), [&](const auto& p) { return lookOf(p) != lookOf(*first); });
            XglRun run = BuildRun({first, end}, kind);
            if (!run.geometry.vertices.empty()) runs.push_back(std::move(run));
            first = end;
        }
    }

private:
    XglRun BuildRun(std::span<XglPrimitive> primitives, RecordKind kind) {
        const XglPrimitive& first = primitives.front();
        XglRun run{.kind = kind, .material = first.material};
        if (first.hasUvs) run.texture = first.texture;
        Geometry& geometry = run.geometry;
        // Has to come before the loop, since AddFace and AddEdge read the corners as vertex
        // indices.
        AddVertices(primitives, kind == RecordKind::Mesh ? 3 : kind == RecordKind::Outline ? 2 : 1, geometry);
        for (const XglPrimitive& primitive : primitives) {
            if (kind == RecordKind::Mesh) AddFace(primitive, run);
            if (kind == RecordKind::Outline) geometry.AddEdge(primitive.positions[0], primitive.positions[1]);
        }
        if (kind != RecordKind::Mesh) return run;
        // With all faces dropped as degenerate, the default run has no vertices and AddRuns
        // discards it.
        if (geometry.faces.empty()) return {};
        BuildEdgesFromFaces(geometry);
        FlipTexCoordV(geometry);
        return run;
    }

    /// Turns the primitives' ids into indices of the new vertices. An id below all others stands for the lowest, and
    /// any other that is not there for the first vertex.
    void AddVertices(std::span<XglPrimitive> primitives, std::size_t cornerCount, Geometry& geometry) {
        const auto forEachCorner = [&](auto visit) {
            for (XglPrimitive& p : primitives) std::ranges::for_each(std::span(p.positions).first(cornerCount), visit);
        };
        std::vector<int> used;
        forEachCorner([&](int& corner) {
            // With ids 1, 2, 5 in the table, the corners 5, 3, 0 become place 2, none and place 0.
            // The two places get vertices in id order, and the corners end as 1, 0, 0.
            corner = positions_.PlaceOf(std::max(corner, positions_.lowestId()));
            // The first visit swaps kXglNone for 0, so a place enters the list once however many
            // corners share it.
            if (corner != kXglNone && std::exchange(vertexAt_[corner], 0) == kXglNone) used.push_back(corner);
        });
        std::ranges::sort(used);
        for (const int place : used) vertexAt_[place] = geometry.AddVertex(positions_[place]);
        forEachCorner([&](int& corner) { corner = corner == kXglNone ? 0 : vertexAt_[corner]; });
        // Resets just the touched places, which keeps a small run cheap in a large mesh.
        for (const int place : used) vertexAt_[place] = kXglNone;
    }

    void AddFace(const XglPrimitive& primitive, XglRun& run) const {
        if (!AreDistinct(primitive.positions)) return;
        tag_CONNECT& face = run.geometry.faces.Append();
        face.hasUV = primitive.hasUvs;
        run.hasNormals |= face.hasOwnNormals = primitive.hasNormals;
        for (int corner = 0; corner < 3; ++corner) {
            // Reverses the winding; position, UV and normal come from the same file corner so that
            // they stay together.
            const int inFile = 2 - corner;
            face.c[corner] = primitive.positions[inFile];
            face.uv[corner] = primitive.uvs[inFile];
            const int place = primitive.hasNormals ? normals_.PlaceOf(primitive.normals[inFile]) : kXglNone;
            if (place == kXglNone) continue;
            for (int axis = 0; axis < 3; ++axis) face.normal[corner][axis] = DoubleToFloat(normals_[place][axis]);
        }
    }

    IdTable positions_;
    IdTable normals_;
    LargeVector<int> vertexAt_;  ///< For each position, its vertex in the run being built.
};

}  // namespace

std::vector<XglRun> SplitIntoRuns(tag_XGL_MESH_DATA mesh) {
    std::vector<XglRun> runs;
    // AddVertices asks for the lowest position id, which an empty table does not have.
    if (mesh.positions.empty()) return runs;
    RunBuilder builder(IdTable(std::move(mesh.positions)), IdTable(std::move(mesh.normals)));
    builder.AddRuns(mesh.faces, RecordKind::Mesh, runs);
    builder.AddRuns(mesh.lines, RecordKind::Outline, runs);
    builder.AddRuns(mesh.points, RecordKind::Cloud, runs);
    return runs;
}

}  // namespace tsrn
