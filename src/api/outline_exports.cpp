// The exports through which a host hands over outlines to be filled and extruded, or has the view traced.
#include "api/lookup.h"
#include "api/model_refresh.h"
#include "core/geometry_measures.h"
#include "core/numbers.h"
#include "core/scope_guard.h"
#include "core/vector_maths.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_weld.h"
#include "tools/bitmaps/view_tracing.h"
#include "tools/extrusion/extrude.h"
#include "tools/outlines/outline_chain.h"
#include "tools/outlines/outline_fill.h"
#include "tsrn/tsrn.h"

namespace tsrn::api {
namespace {

constexpr int kFewestPoints = 2;
constexpr int kFewestClosedPoints = 3;

template <class Real>
int SetApiOutline(const char* layerName, int count, const Real* xyz, bool closed) {
    return CallOnLayer(layerName, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (count < kFewestPoints || !xyz || state.model().hasLandscape) return false;

        Geometry outline;
        for (int i = 0; i < count; ++i, xyz += 3) {
            outline.AddVertex({SanitizeDouble(xyz[0]), SanitizeDouble(xyz[1]), SanitizeDouble(xyz[2])});
        }
        BuildChain(outline, closed && count >= kFewestClosedPoints ? ChainEnds::Closed : ChainEnds::Open);
        if (!closed) outline.closedLines.clear();

        state.AddGeometryRecord(&layer, RecordKind::Outline).geometry() = std::move(outline);
        layer.NoteGeometry();
        return true;
    });
}

void Flatten(Geometry& outline) {
    const double z = outline.vertices[0].position.z;
    for (tag_FVECTOR& vertex : outline.vertices) vertex.position.z = z;
}

/// How large a drawing is without the room between its edges. The longest does not count: it may lead to a point far
/// away, and the others span a closed line without it.
double SizeOfShapes(const RecordList& drawing) {
    std::vector<Box> edges;
    for (const tag_DXF_DATA& record : drawing) {
        for (const tag_EDGE& edge : record.edges) {
            if (!IsSoundEdge(record, edge)) continue;
            const Vec3& from = record.vertices[edge.vertex0].position;
            edges.push_back(BoxAround(std::array{from, record.vertices[edge.vertex1].position}));
        }
    }
    if (edges.empty()) return 0;
    edges.erase(std::ranges::max_element(edges, {}, [](const Box& edge) { return VectorLength(edge.Size()); }));

    Vec3 size;
    for (int axis = 0; axis < 3; ++axis) {
        std::ranges::sort(edges, {}, [&](const Box& edge) { return edge.min[axis]; });
        double end = -HUGE_VAL;
        for (const Box& edge : edges) {
            size[axis] += std::max(0.0, edge.max[axis] - std::max(edge.min[axis], end));
            end = std::max(end, edge.max[axis]);
        }
    }
    return VectorLength(size);
}

/// Whether only rounding keeps a line of a file from ending where it begins. A host says which of its own are closed.
bool MissesItsStart(const tag_DXF_DATA& line, double rounding) {
    const bool isFromFile = line.entityCode != 0 || !line.closedLines.empty();
    return isFromFile && !IsClosedChain(line) &&
           AreNear(line.vertices[0].position, line.vertices.back().position, rounding);
}

/// Leaves only outlines, each line a record of its own.
void SeparateOutlines(TTsrnBase& state) {
    constexpr double kRounding = 1e-6;    // Of the drawing's size.
    constexpr double kFarApart = 100;     // In sizes of the shapes: then most of the room between them does not count.
    constexpr double kLeastShare = 1e-3;  // Of the whole: larger coordinates are written with fewer decimals.
    RecordList& records = state.model().dxfDataList;
    BoxBuilder box;
    for (tag_DXF_DATA& record : records) {
        record.IsOutline() ? AddVertices(box, record) : records.Erase(record);
    }
    const double whole = VectorLength(box.box().Size());
    const double shapes = SizeOfShapes(records);
    const double size = whole > kFarApart * shapes ? std::max(shapes, kLeastShare * whole) : whole;
    const double rounding = std::max(kRounding * size, kCoincidentWithin);

    std::vector<tag_DXF_DATA*> joined;
    for (tag_DXF_DATA& record : records) {
        if (!IsChain(record) || MissesItsStart(record, rounding)) joined.push_back(&record);
    }
    for (tag_DXF_DATA* record : joined) {
        for (Geometry& chain : SplitIntoChains(std::move(record->geometry()), rounding)) {
            state.AddGeometryRecord(record->layer(), RecordKind::Outline).geometry() = std::move(chain);
        }
        records.Erase(*record);
    }
}

bool FinishApiOutlines(TTsrnBase& state, double height) {
    constexpr double kLeastHeight = 1e-6;
    tag_OBJECT_DATA& model = state.model();
    if (!model.HasEditableGeometry()) return false;
    state.StopActiveEditTool();
    model.dxfMode = DxfMode::None;
    TExtrude& extruder = state.engine<TExtrude>();
    extruder.FreeOutlineData();

    SeparateOutlines(state);
    for (tag_DXF_DATA& record : model.dxfDataList) {
        Flatten(record);
        if (IsClosedChain(record) && !IsBevelLayer(record.layer())) FillOutline(state, record);
    }
    extruder.AddHeightProfile(std::abs(height) < kLeastHeight ? 1 : height);
    extruder.PrepareExtrusion();
    if (!state.Failed()) extruder.ExtrudeOutlines();
    if (state.Failed() || model.dxfDataList.empty()) return false;

    // The interface shows one mesh to a layer. The solids are clean, and those that touch are not to be welded.
    state.MergeLayerRecordsByKind(model.dxfDataList);
    const ScopedValue unwelded(state.options.cleanup.skip, true);
    FinishTransfer(state);
    return true;
}

}  // namespace
}  // namespace tsrn::api

int Tsrn_Set_2D_Outline(const char* layerName, int count, const double* xyz, int closed) {
    return tsrn::api::SetApiOutline(layerName, count, xyz, closed != 0);
}

int Tsrn_Set_2D_FloatOutline(const char* layerName, int count, const float* xyz, int closed) {
    return tsrn::api::SetApiOutline(layerName, count, xyz, closed != 0);
}

int Tsrn_Transfer_2D_Outline_Done(double height) {
    using namespace tsrn;
    const bool done =
        api::Call(false, [&](TTsrnBase& state) { return api::FinishApiOutlines(state, SanitizeDouble(height)); });
    if (!done) Tsrn_Clear();
    return done;
}

int Tsrn_Convert_3D_To_2D(void) {
    return tsrn::api::Call(0, tsrn::Convert3DTo2D);
}
