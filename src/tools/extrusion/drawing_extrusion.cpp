// Extruding the lines of a DXF drawing.
#include "core/dxf_entity_code.h"
#include "core/geometry_measures.h"
#include "core/state.h"
#include "processing/drawing/outline_thinning.h"
#include "tools/extrusion/extrude.h"
#include "tools/outlines/outline_fill.h"
#include "tools/outlines/segment_joining.h"

namespace tsrn {
namespace {

bool JoinsVertices(const tag_EDGE& edge, int a, int b) {
    return std::minmax(edge.vertex0, edge.vertex1) == std::minmax(a, b);
}

bool IsPointsOnly(const tag_DXF_DATA& record) {
    return !record.vertices.empty() && record.edges.empty();
}

bool HasFaces(const tag_DXF_DATA& record) {
    return !record.vertices.empty() && !record.faces.empty();
}

// Measured against the first vertex, so a record that lies flat at a z of 5 passes.
bool IsNotFlat(const tag_DXF_DATA& record) {
    constexpr double kFlatness = 1e-12;
    return std::ranges::any_of(record.vertices, [&](const tag_FVECTOR& vertex) {
        return std::abs(vertex.position.z - record.vertices[0].position.z) > kFlatness;
    });
}

bool IsOutOfOrder(const tag_DXF_DATA& record) {
    constexpr std::array kAlwaysInOrder{static_cast<int>(dxf::EntityCode::Circle),
                                        static_cast<int>(dxf::EntityCode::Arc),
                                        static_cast<int>(dxf::EntityCode::Polyline), kClosedOutlineCode};
    // The listed kinds are taken as they are, and fewer than three vertices cannot be out of
    // order.
    if (record.vertexCount() < 3 || std::ranges::count(kAlwaysInOrder, record.entityCode) != 0) return false;
    for (int i = 0; i < record.edgeCount(); ++i) {
        // Edge i must join vertices i and i + 1. With four vertices, a closing edge from 3 to 0
        // fails this, so records of other kinds that have one are deleted.
        if (!JoinsVertices(record.edges[i], i, i + 1)) return true;
    }
    return false;
}

struct Unusable {
    bool (*test)(const tag_DXF_DATA&);
    std::string_view report;
};

// Tried in this order on what the earlier tests have left. A solid with faces is therefore
// reported as 3D data, not as a drawing out of its plane.
constexpr Unusable kUnusable[] = {
    {IsPointsOnly, "All Point Cloud data was deleted"},
    {HasFaces, "All 3D data was deleted."},
    {IsNotFlat, "2D data not in Z equals 0.0 plane was deleted."},
    {IsOutOfOrder, "2D data not suitable for extruding was deleted."},
};

/// Returns a line of the report for each kind of record that it has deleted.
std::vector<std::string_view> DeleteUnusable(RecordList& records) {
    std::vector<std::string_view> report;
    for (const Unusable& kind : kUnusable) {
        const int before = records.size();
        for (tag_DXF_DATA& record : records) {
            // Relies on RecordList allowing the current record to be erased during the loop.
            if (kind.test(record)) records.Erase(record);
        }
        if (records.size() < before) report.push_back(kind.report);
    }
    return report;
}

void JoinLayerSegments(const tag_LAYER_DATA& layer) {
    // Gathered for one layer at a time, so segments on different layers are never joined.
    std::vector<tag_DXF_DATA*> segments;
    for (tag_DXF_DATA& record : layer.records()) {
        if (record.vertexCount() == 2 && record.entityCode != kClosedOutlineCode) segments.push_back(&record);
    }
    JoinSegments(segments);
}

bool IsDrawn(const tag_DXF_DATA& record) {
    return !IsBevelLayer(record.layer());
}

bool IsMarkedClosed(const tag_DXF_DATA& record) {
    return record.entityCode == kClosedOutlineCode;
}

double DefaultHeight(const RecordList& records) {
    constexpr double kShareOfSize = 0.05;
    constexpr double kNoExtent = 1e-12;
    BoxBuilder builder;
    for (const tag_DXF_DATA& record : records) AddVertices(builder, record);
    const Vec3 size = builder.box().Size();
    return kShareOfSize * (size.y < kNoExtent ? size.x : size.y);
}

}  // namespace

void TExtrude::PrepareExtrusionData() {
    RecordList& records = model().dxfDataList;
    std::vector<std::string_view> report = DeleteUnusable(records);
    // Comes before the search for closed outlines, since single segments may form one once they
    // are joined.
    for (const tag_LAYER_DATA& layer : model().layers) JoinLayerSegments(layer);
    for (tag_DXF_DATA& record : records) {
        const int last = record.vertexCount() - 1;
        // Records without vertices pass all the tests of DeleteUnusable and are removed here
        // without a line in the report.
        if (record.vertices.empty()) {
            // From three vertices on, an outline is closed if its last edge joins the first and
            // last vertex. The lower limit matters because the edge of a plain segment joins them
            // too. `edges.back()` needs an edge, and DeleteUnusable has removed records that have
            // vertices but no edges.
            records.Erase(record);
        } else if (last > 1 && IsDrawn(record) && JoinsVertices(record.edges.back(), 0, last)) {
            record.entityCode = kClosedOutlineCode;
        }
    }

    const bool hasLines = std::ranges::any_of(records, IsDrawn);
    if (!hasLines) report.push_back("There is NO 2D data for extrusion.");
    // Quiet mode leaves out the message, but the records are deleted all the same.
    if (report.empty() || state().quiet) return;
    state().ShowMessageBox(fmt::to_string(fmt::join(report, "\n")), "Extrusion Setup",
                           hasLines ? MessageIcon::Information : MessageIcon::Error);
}

// Relies on the closed mark that PrepareExtrusionData sets. A failure in any step keeps the later
// ones from running.
void TExtrude::ExtrudeDrawing() {
    RecordList& records = model().dxfDataList;
    state().ShowStatusText("Check for edges crossing");
    for (tag_DXF_DATA& record : records) {
        if (!state().Failed() && !model().noFill && IsDrawn(record)) CleanAndSimplifyOutline(state(), record);
    }

    state().ShowStatusText("Extrude Data");
    const auto isProfile = [](const tag_LAYER_DATA& layer) { return layer.output && IsBevelLayer(&layer); };
    if (state().Failed()) return;
    if (std::ranges::none_of(model().layers, isProfile)) {
        // Without a profile in the output, a single closed outline ends the extrusion here. A
        // drawing of open lines alone gets a profile of default height instead.
        if (std::ranges::any_of(records, IsMarkedClosed)) return;
        AddHeightProfile(DefaultHeight(records));
    }
    for (tag_DXF_DATA& record : records) {
        // Open lines stay without faces, which is how CrossSection tells them from closed
        // outlines.
        if (!state().Failed() && IsDrawn(record) && IsMarkedClosed(record)) FillOutline(state(), record);
    }
    PrepareExtrusion();
    if (!state().Failed()) ExtrudeOutlines();
}

}  // namespace tsrn
