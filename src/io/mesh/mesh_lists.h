// The vertex, face and line lists that polygon formats have in common.
//
// `MeshLists` knows which records are written and in which order, welds them, and numbers vertices so that faces and
// lines find them again. It knows no syntax: a format describes itself in a `MeshStyle` and hands in an emitter that
// spells one vertex, face or line. formats/obj/obj_writer.cpp is a whole example; the core of one is
//
//     MeshLists lists(state, records, {.axes = AxisOrder::XzMinusY, .corners = CornerOrder::Reversed});
//     for (const OutputLayer& layer : lists.layers()) {
//         lists.WriteVertexList(layer.meshes, [&](const ListedVertex& vertex) { /* vertex.point */ });
//         lists.WriteFaceList(layer, {}, [&](const ListedFace& face) { /* face.corners[k].vertex */ });
//     }
//
// Every list stops once the error counter is set.
#pragma once

#include <algorithm>
#include <functional>
#include <span>
#include <unordered_map>
#include <vector>

#include "core/geometry_record.h"
#include "core/options.h"
#include "io/mesh/corner_weld.h"
#include "io/mesh/written_polygon.h"

namespace tsrn {

class TTsrnBase;
struct tag_OBJECT_DATA;

using RecordFilter = std::function<bool(const tag_DXF_DATA&)>;

/// What is said of the corners of faces besides their vertices.
struct CornerValues {
    bool uvs = false;
    bool normals = false;
    bool colors = false;
};

/// What a format's lists look like, apart from their syntax.
struct MeshStyle {
    AxisOrder axes = AxisOrder::Xyz;
    CornerOrder corners = CornerOrder::Stored;
    /// `Quads` says that the format has them; they are written when the host's option also asks for them.
    QuadMode quads = QuadMode::Triangles;
    /// What a format with quads says of each corner, where the host's options ask for it. Halves of a quad that differ
    /// in it are written as two triangles.
    CornerValues cornerValues = {};
    /// Picks the meshes whose texture coordinates are written; without it all are.
    RecordFilter textured = {};
    UvKey uvKey = UvKey::UvAlone;
    UvOrigin uvOrigin = UvOrigin::Bottom;
    /// For a format that smooths over all faces at a vertex: where the normals that a file or the host gave differ,
    /// each has a vertex of its own.
    bool keepsHardEdges = false;
    /// Picks records that the format writes in a way of its own, and that the lists therefore leave out.
    RecordFilter leaveOut = {};
};

/// The style's weld of texture coordinates, as fine as the numbers are written.
UvWeldRules UvWeldRulesOf(TTsrnBase& state, const MeshStyle& style);

/// A record that is written, with the welds that the writer asked `MeshLists` for; the others stay empty.
struct OutputRecord {
    tag_DXF_DATA& record;
    QuadMode quads = QuadMode::Triangles;
    CornerWeld<tag_WELD_UV> uvs = {};
    CornerWeld<Vec3f> normals = {};
    CornerWeld<Rgba> colors = {};
    CornerWeld<tag_WELD_NORMAL_UV> wholeVertices = {};
};

/// A layer that is written, and its records in list order.
struct OutputLayer {
    tag_LAYER_DATA& layer;
    std::vector<OutputRecord> meshes = {};
    std::vector<OutputRecord> outlines = {};  ///< Empty when the host has switched lines off.
    std::vector<OutputRecord> clouds = {};    ///< Empty when the host has switched points off.

    bool HasFacesOrLines() const { return !meshes.empty() || !outlines.empty(); }
    /// Whether one of the meshes has a texture-coordinate weld.
    bool HasUvs() const;

    /// For a format with one list of such values for the whole layer: the entries of one weld of every mesh and, when
    /// only some of the meshes have it, a last one for the faces of the others.
    template <class Entry, class Visit>
    void ForEachPadded(CornerWeld<Entry> OutputRecord::* weld, const Entry& standIn, Visit visit) const {
        for (const OutputRecord& mesh : meshes) std::ranges::for_each((mesh.*weld).entries, visit);
        const auto hasIt = [&](const OutputRecord& mesh) { return !(mesh.*weld).empty(); };
        if (std::ranges::any_of(meshes, hasIt) && !std::ranges::all_of(meshes, hasIt)) visit(standIn);
    }
    template <class Entry>
    int PaddedSize(CornerWeld<Entry> OutputRecord::* weld) const {
        int count = 0;
        ForEachPadded(weld, {}, [&](const Entry&) { ++count; });
        return count;
    }
};

/// Visits the records of the output layers, each layer's in the order of the list.
void ForEachOutputRecord(tag_OBJECT_DATA& model, RecordList& records, const std::function<void(tag_DXF_DATA&)>& visit);

/// The layers with the output flag that have something to write among `records`, in layer order. `records` is the
/// model's main list or a side list such as the combined records.
std::vector<OutputLayer> CollectOutputLayers(TTsrnBase& state, RecordList& records, const RecordFilter& leaveOut = {});

/// A place in each of a file's lists. As a base it holds the numbers of the next entries, so a format that counts from
/// 1 starts with `{1, 1, 1, 1}`.
struct ListIndices {
    int vertex = 0;
    int uv = 0;
    int normal = 0;
    int color = 0;
};

struct ListedVertex {
    Vec3 point;                 ///< Moved to the output origin, scaled, and in the format's axes.
    const Uv* uv;               ///< Only where welded entries stand in for the vertices.
    const tag_FVECTOR& source;  ///< The model's vertex.
    int sourceIndex;            ///< Its place in its record.
    int number;                 ///< Counts from 0 in each call of `WriteVertexList`.
};

struct ListedFace {
    const tag_LAYER_DATA& layer;
    /// An index of `corners` means something only where this record has the weld that goes with it.
    const OutputRecord& mesh;
    /// Three or four, in the format's order, with the base added.
    std::span<const ListIndices> corners;
    /// The values at the corners in the same order, for formats that spell them out, and the face itself.
    const WrittenPolygon& polygon;
    int number;  ///< Counts from 0 in each layer.
};

struct ListedLine {
    const tag_LAYER_DATA& layer;
    const tag_DXF_DATA& record;
    const tag_EDGE& edge;
    int from;  ///< With the base added.
    int to;
};

using VertexEmitter = std::function<void(const ListedVertex&)>;
using FaceEmitter = std::function<void(const ListedFace&)>;
using LineEmitter = std::function<void(const ListedLine&)>;

/// Lives for one write. Make it once the model has its final shape: after dividing, splitting or combining layers.
class MeshLists {
public:
    MeshLists(TTsrnBase& state, RecordList& records, MeshStyle style);
    MeshLists(const MeshLists&) = delete;
    MeshLists& operator=(const MeshLists&) = delete;

    std::span<const OutputLayer> layers() const { return layers_; }
    /// Null for a layer that has nothing to write. For writers that follow the layer tree.
    const OutputLayer* Find(const tag_LAYER_DATA& layer) const;
    /// Whether this write may have quads.
    bool hasQuads() const { return style_.quads.joinsHalves; }

    /// Each fills one weld of every mesh, as finely as the numbers are written. The first does nothing unless the
    /// host asks for texture coordinates, the second unless for normals, the third unless for colours, the last unless
    /// for texture coordinates or normals. A mesh without normals of its own is given those of its smoothing.
    void WeldVerticesUv();
    void BuildVNormalLists();
    void BuildVColorLists();
    void WeldVerticesNormalUv();

    /// A position of the model as it is written.
    Vec3 OutputPoint(const Vec3& position) const;
    /// A distance between two points, scaled and in the format's axes.
    Vec3 OutputOffset(const Vec3& offset) const;
    /// A normal in the format's axes.
    Vec3 OutputDirection(const Vec3f& normal) const;

    /// How many entries the lists below give, for formats that say so beforehand.
    int VertexCount(const OutputRecord& record) const;
    int VertexCount(std::span<const OutputRecord> records) const;
    int PolygonCount(const OutputLayer& layer) const;

    /// The vertices of one record, or of several one after the other.
    void WriteVertexList(const OutputRecord& record, const VertexEmitter& emit) const;
    void WriteVertexList(std::span<const OutputRecord> records, const VertexEmitter& emit) const;

    /// The faces of a layer whose meshes' vertices, and welded entries, begin at `base`. Returns the base after them.
    /// A format that lists the indices of texture coordinates or normals apart calls it once for each list.
    ListIndices WriteFaceList(const OutputLayer& layer, ListIndices base, const FaceEmitter& emit) const;

    /// The edges of a layer whose outlines' vertices begin at `base`. Returns the base after them.
    int WriteLineList(const OutputLayer& layer, int base, const LineEmitter& emit) const;

    /// Visits the layers until the error counter is set. The user can abort after each.
    void ForEachLayer(const std::function<void(const OutputLayer&)>& visit) const;

    /// For a file with one vertex list: the meshes of all layers, then the outlines of all layers. Faces and lines
    /// follow in that order, the lines with the base that the faces return.
    void WriteLayerVertexLists(const VertexEmitter& emit) const;
    ListIndices WriteLayerFaceLists(ListIndices base, const FaceEmitter& emit) const;
    int WriteLayerLineLists(int base, const LineEmitter& emit) const;

private:
    QuadMode QuadModeOf(const tag_DXF_DATA& mesh) const;
    bool WritesUvsOf(const tag_DXF_DATA& mesh) const;
    bool UsesWeldedVertices(const OutputRecord& record) const;
    ListIndices CornerIndices(const OutputRecord& mesh, int vertex, std::size_t corner, const ListIndices& base) const;
    void ForEachMesh(const std::function<void(OutputRecord&)>& visit);

    TTsrnBase& state_;
    MeshStyle style_;
    std::vector<OutputLayer> layers_;
    std::unordered_map<const tag_LAYER_DATA*, const OutputLayer*> byLayer_;
};

}  // namespace tsrn
