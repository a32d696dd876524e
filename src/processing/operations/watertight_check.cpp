/*
 * Counts the faces at each edge of the meshes on output layers, sums the counts up as one verdict
 * for the model, and can copy the telling edges to layers of lines. The descriptions kHoles and
 * kSharedEdges serve the verdict, the drawing and the removal alike, so these agree on names and
 * limits. The drawing gathers its lines before it touches the model, and the removal finds the
 * layers by name alone.
 */
#include "processing/operations/watertight_check.h"

#include <algorithm>
#include <vector>

#include "core/model_change.h"
#include "core/state.h"
#include "processing/material_setters.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

/// A layer of lines that shows the edges with a certain number of faces.
struct EdgeLayer {
    std::string_view name;
    Rgb color;
    bool (*shows)(int faceCount);
};

constexpr EdgeLayer kHoles{"Edges_For_Holes", {1, 0, 0}, [](int faces) { return faces == 1; }};
constexpr EdgeLayer kSharedEdges{"Edges_Shared_With_3_Or_More", {0, 0.5, 0}, [](int faces) { return faces > 2; }};

// The verdict and the drawing both choose their meshes here, so they look at the same ones. A
// record without a layer is left out before the layer's flag is read.
bool IsChecked(const tag_DXF_DATA& record) {
    return record.layer() && record.layer()->output && record.IsMesh();
}

void AppendShownEdges(const Geometry& mesh, const EdgeLayer& kind, Geometry& lines) {
    constexpr int kUnused = -1;
    const std::vector<int> faceCounts = CountFacesAtEdges(mesh);
    std::vector<tag_EDGE> shown;
    std::vector<int> copyOf(mesh.vertexCount(), kUnused);
    // The first pass picks the edges and marks their ends with 0; the numbers of the copies are
    // known only after the second. An end that several edges share is thus copied once.
    for (int index = 0; index < mesh.edgeCount(); ++index) {
        const tag_EDGE& edge = mesh.edges[index];
        if (!kind.shows(faceCounts[index])) continue;
        // The ends serve as indices into copyOf below, so an edge that points outside the vertex
        // array is left out.
        if (!mesh.vertices.Contains(edge.vertex0) || !mesh.vertices.Contains(edge.vertex1)) continue;
        shown.push_back(edge);
        copyOf[edge.vertex0] = copyOf[edge.vertex1] = 0;
    }
    for (int vertex = 0; vertex < mesh.vertexCount(); ++vertex) {
        if (copyOf[vertex] != kUnused) copyOf[vertex] = lines.AddVertex(mesh.vertices[vertex].position);
    }
    for (const tag_EDGE& edge : shown) lines.AddEdge(copyOf[edge.vertex0], copyOf[edge.vertex1]);
}

void MakeEdgeLayer(TTsrnBase& state, const EdgeLayer& kind) {
    tag_OBJECT_DATA& model = state.model();
    Geometry lines;
    for (const tag_DXF_DATA& record : model.dxfDataList) {
        if (IsChecked(record)) AppendShownEdges(record, kind, lines);
    }
    // Without lines the model stays untouched: no empty layer appears and nothing is redrawn.
    if (lines.edges.empty()) return;

    const ModelChange change(model);
    tag_LAYER_DATA& layer = state.AddLayer(kind.name, LayerReuse::ReuseExisting);
    layer.NoteGeometry();
    SetMaterialColor(layer.material, kind.color);
    // The pen is derived from the material's colour, so the colour has to be set first.
    state.SetMaterialPenFromColor(layer);
    state.AddGeometryRecord(&layer, RecordKind::Outline).geometry() = std::move(lines);
    model.layerTree.AttachLayerByName(layer);

    state.SortLayerNames();
    state.RefreshLayerList();
    state.CountLayerData();
    model.refreshFlag = Refresh::Everything;
    state.RedrawView();
}

}  // namespace

Watertightness CheckForWatertightMeshes(const tag_OBJECT_DATA& model) {
    bool anyClosed = false;
    bool anyHoles = false;
    bool anyShared = false;
    for (const tag_DXF_DATA& record : model.dxfDataList) {
        if (!IsChecked(record)) continue;
        const std::vector<int> counts = CountFacesAtEdges(record);
        const bool holes = std::ranges::any_of(counts, kHoles.shows);
        // An edge without faces also keeps a mesh from being closed. Counts of 0, 2 and 3 give
        // neither holes nor closed, so that mesh adds nothing to the verdict, not even its shared
        // edge.
        const bool closed = std::ranges::min(counts) >= 2;
        anyHoles |= holes;
        anyClosed |= closed;
        anyShared |= (holes || closed) && std::ranges::any_of(counts, kSharedEdges.shows);
    }
    // Holes outrank closed meshes: one open mesh among ten closed ones gives Holes. The shared
    // edge may lie in another mesh than the hole.
    if (anyHoles) return anyShared ? Watertightness::HolesAndSharedEdges : Watertightness::Holes;
    if (anyClosed) return anyShared ? Watertightness::ClosedWithSharedEdges : Watertightness::Closed;
    return Watertightness::NothingToCheck;
}

void MakeEdgesForHolesLayer(TTsrnBase& state) {
    MakeEdgeLayer(state, kHoles);
}

void MakeEdgesForSharedEdgesLayer(TTsrnBase& state) {
    const Watertightness result = CheckForWatertightMeshes(state.model());
    // The verdict covers the whole model. Once it tells of shared edges, they are copied from all
    // checked meshes, including those that were neither open nor closed.
    if (result == Watertightness::ClosedWithSharedEdges || result == Watertightness::HolesAndSharedEdges) {
        MakeEdgeLayer(state, kSharedEdges);
    }
}

void RemoveWatertightCheckLayers(TTsrnBase& state) {
    const ModelChange change(state.model());
    bool found = false;
    for (const EdgeLayer& kind : {kHoles, kSharedEdges}) {
        tag_LAYER_DATA* layer = state.model().layers.Find(kind.name);
        if (!layer) continue;
        found = true;
        state.DeleteLayerRecords(*layer);
    }
    // When neither layer exists, the costlier refresh of the layers, extents and counts is spared.
    if (!found) return;
    state.RefreshLayers();
    state.CalculateExtents();
    state.CalculateCenter();
    state.CountLayerData();
    state.model().refreshFlag = Refresh::Everything;
    state.ShowAllListedLayers();
}

}  // namespace tsrn
