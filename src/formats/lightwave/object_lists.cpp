/*
 * Presents a model as points and polygons per layer, which callers can count first and then write
 * kind by kind. The constructor picks the source: either the records, sorted into layers, or a
 * landscape grid, which then supplies the faces of a single layer. Polygons refer to points by
 * number, so the points of each kind must be written in the same order in which the polygons count
 * them. `WritePolygons` returns the base for the next kind, which chains the kinds together.
 */
#include "formats/lightwave/object_lists.h"

#include <numeric>
#include <unordered_map>

#include "core/axes.h"
#include "core/state.h"

namespace tsrn::lightwave {
namespace {

// Used both to keep these records out of `meshLists_` and to gather them as loops, so the two
// selections stay complementary.
bool IsClosedOutline(const tag_DXF_DATA& record) {
    return record.IsOutline() && record.entityCode == kClosedOutlineCode;
}

std::span<const OutputRecord> RecordsOf(const ListedLayer& layer, Element element) {
    switch (element) {
        case Element::Face: return layer.meshes;
        case Element::Loop: return layer.loops;
        case Element::Line: return layer.outlines;
        case Element::Point: return layer.clouds;
    }
    return {};
}

// Corners are numbered consecutively, as loops share no points: from base 10, loops of 4 and 3
// vertices get 10 to 13 and 14 to 16.
void WriteLayerOutlinePolygons(const ListedLayer& layer, int base, const PolygonEmitter& emit) {
    std::vector<int> corners;
    for (const OutputRecord& loop : layer.loops) {
        corners.resize(loop.record.vertexCount());
        std::iota(corners.begin(), corners.end(), base);
        emit(corners, 0);
        base += loop.record.vertexCount();
    }
}

}  // namespace

ObjectLists::ObjectLists(TTsrnBase& state, RecordList& records, CornerValues maps)
    : state_(state),
      meshLists_(
          state, records,
          {.axes = AxisOrder::Xzy, .quads = QuadMode::Quads, .cornerValues = maps, .leaveOut = IsClosedOutline}) {
    // If the landscape output yields no grid, `layers_` stays empty and there is nothing to write.
    if (!state.model().hasLandscape) {
        ListRecords(records);
    } else if (const auto grid = state.BeginLandscapeOutput()) {
        grid_.emplace(*grid);
        // This layer is listed without loops; its faces come from `grid_`.
        layers_.push_back({{grid->layer()}});
    }
}

void ObjectLists::ListRecords(RecordList& records) {
    std::unordered_map<const tag_LAYER_DATA*, std::vector<OutputRecord>> loops;
    ForEachOutputRecord(state_.model(), records, [&](tag_DXF_DATA& record) {
        // An outline with more than `kMaxCorners` corners does not become a loop.
        if (IsClosedOutline(record) && record.vertexCount() <= kMaxCorners) loops[record.layer()].push_back({record});
    });
    // Walking the layers of the model, not the hash map, gives the list a stable order.
    for (tag_LAYER_DATA& layer : state_.model().layers.Outputs()) {
        const OutputLayer* others = meshLists_.Find(layer);
        if (!others && !loops.contains(&layer)) continue;
        // A layer with loops alone gets a bare `OutputLayer`, and one without loops gets an empty
        // vector from the map.
        layers_.push_back({others ? *others : OutputLayer{layer}, std::move(loops[&layer])});
    }
}

// Summed in 64 bits, as several kinds together may exceed an `int`.
std::int64_t ObjectLists::PointCount(const ListedLayer& layer, std::span<const Element> elements) const {
    std::int64_t count = 0;
    for (const Element element : elements) {
        const bool isGrid = grid_ && element == Element::Face;
        count += isGrid ? grid_->vertexCount() : meshLists_.VertexCount(RecordsOf(layer, element));
    }
    return count;
}

std::int64_t ObjectLists::PolygonCount(const ListedLayer& layer, std::span<const Element> elements) const {
    std::int64_t count = 0;
    for (const Element element : elements) count += PolygonCount(layer, element);
    return count;
}

// A loop or a cloud point is one polygon each, while an outline gives one per edge: outlines with
// 3 and 5 edges make 8.
int ObjectLists::PolygonCount(const ListedLayer& layer, Element element) const {
    if (element == Element::Face) return grid_ ? grid_->cellCount() : meshLists_.PolygonCount(layer);
    if (element == Element::Loop) return static_cast<int>(layer.loops.size());
    if (element == Element::Point) return meshLists_.VertexCount(layer.clouds);
    int edges = 0;
    for (const OutputRecord& outline : layer.outlines) edges += outline.record.edgeCount();
    return edges;
}

void ObjectLists::WritePoints(const ListedLayer& layer, Element element,
                              const std::function<void(const Vec3&)>& emit) const {
    if (grid_ && element == Element::Face) {
        // Grid vertices arrive in model axes, so they are converted here to the same order that
        // `meshLists_` was set up with.
        grid_->WriteLandscapeVertices(
            [&](const GridVertex& vertex) { emit(FromModelAxes(vertex.position, AxisOrder::Xzy)); });
    }
    meshLists_.WriteVertexList(RecordsOf(layer, element), [&](const ListedVertex& vertex) { emit(vertex.point); });
    state_.CheckForUserAbort();
}

// The corners handed to `emit` lie in temporary or reused storage, so an emitter that keeps them
// must copy them.
int ObjectLists::WritePolygons(const ListedLayer& layer, Element element, int base, const PolygonEmitter& emit) const {
    switch (element) {
        case Element::Face: WriteFaces(layer, base, emit); break;
        case Element::Loop: WriteLayerOutlinePolygons(layer, base, emit); break;
        case Element::Line:
            meshLists_.WriteLineList(
                layer, base, [&](const ListedLine& line) { emit(std::array{line.from, line.to}, line.edge.part); });
            break;
        case Element::Point:
            meshLists_.WriteVertexList(layer.clouds, [&](const ListedVertex& point) {
                // Vertex numbers in this list start without the base, so it is added here, whereas
                // the line list is given it. The mark of the point takes the place of the part
                // number.
                emit(std::array{base + point.number}, static_cast<int>(point.source.mark));
            });
            break;
    }
    state_.CheckForUserAbort();
    // With a base of 0 and 100 face points, the next kind starts at 100.
    return base + static_cast<int>(PointCount(layer, std::array{element}));
}

void ObjectLists::WriteFaces(const ListedLayer& layer, int base, const PolygonEmitter& emit) const {
    if (grid_) {
        grid_->WriteLandscapeFaces([&](const GridCell& cell) {
            emit(std::array{cell.nw.number, cell.ne.number, cell.se.number, cell.sw.number}, 0);
        });
    }
    meshLists_.WriteFaceList(layer, {.vertex = base}, [&](const ListedFace& face) {
        // The array has room for the largest polygon, but only the corners in use are passed on,
        // so a triangle emits 3. Of the indices of each corner, just the vertex is kept.
        std::array<int, WrittenPolygon::kMaxCorners> corners{};
        std::ranges::transform(face.corners, corners.begin(), &ListIndices::vertex);
        emit(std::span(corners).first(face.corners.size()), face.polygon.face().part);
    });
}

}  // namespace tsrn::lightwave
