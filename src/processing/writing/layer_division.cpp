#include "processing/writing/layer_division.h"

#include <algorithm>
#include <optional>

#include <fmt/format.h>

#include "core/layer_names.h"
#include "core/state.h"
#include "processing/layer_extraction.h"

namespace tsrn {
namespace {

constexpr std::string_view kCaption = "Write File";
constexpr double kFlatExtent = 1e-12;
constexpr int kLastPartNumber = 99;
constexpr std::size_t kLongestPartBase = 76;

bool IsTooLarge(const tag_DXF_DATA& record, const MeshLimitCheck& check) {
    if (!record.layer() || !record.layer()->output || record.faces.empty()) return false;
    if (!check.limit.Allows(record.vertexCount(), record.edgeCount(), record.faceCount())) return true;
    // No weld has more entries than the mesh has corners.
    const bool weldMayOverflow = check.writtenVertexCount && !check.limit.Allows(3 * record.faceCount(), 0, 0);
    return weldMayOverflow && !check.limit.Allows(check.writtenVertexCount(record), 0, 0);
}

bool MayDivide(TTsrnBase& state, const MeshLimitCheck& check) {
    if (state.options.divideWithoutAsking) return true;
    if (state.quiet) return false;
    const char* question = check.dxfPolyface ? "Too many vertices for a DXF Polyface.\nSome programs may not be able "
                                               "to read the file\nDivide all layers?"
                                             : "Too many vertices, edges or faces\n\nDivide all layers?";
    return state.ShowMessageBox(question, kCaption, MessageIcon::Question, MessageButtons::YesNo) == Answer::Yes;
}

/// The faces whose first corner lies below the middle of the mesh, and the others. Nothing when one side is empty.
std::optional<std::array<Geometry, 2>> HalveMesh(const Geometry& mesh) {
    BoxBuilder bounds;
    AddVertices(bounds, mesh);
    const int axis = bounds.box().Size().x < kFlatExtent ? 1 : 0;
    const double middle = bounds.box().Center()[axis];

    std::array<std::vector<int>, 2> sides;
    for (int index = 0; index < mesh.faceCount(); ++index) {
        const tag_CONNECT& face = mesh.faces[index];
        if (mesh.HasCorners(face)) sides[mesh.CornerPosition(face, 0)[axis] >= middle].push_back(index);
    }
    if (sides[0].empty() || sides[1].empty()) return std::nullopt;
    GeometryExtractor extractor(mesh);
    return std::array{extractor.Faces(sides[0]), extractor.Faces(sides[1])};
}

tag_LAYER_DATA* AddPartLayer(TTsrnBase& state, const tag_LAYER_DATA& whole) {
    const std::string base = SanitizeName(whole.exportName.substr(0, kLongestPartBase));
    for (int number = 1; number <= kLastPartNumber; ++number) {
        const std::string name = fmt::format("{}_{:02}", base, number);
        if (state.model().layers.Find(name)) continue;

        tag_LAYER_DATA& part = state.AddLayer(name, LayerReuse::AlwaysNew);
        part.material = whole.material;
        part.hasUV = whole.hasUV;
        part.hasVertexColors = whole.hasVertexColors;
        part.dxfFlags = whole.dxfFlags;
        part.hasData = true;
        part.output = true;
        LayerTree& tree = state.model().layerTree;
        if (LayerTreeNode* parent = tree.NodeOf(whole)) tree.AddChildLayerNode(parent, part);
        return &part;
    }
    return nullptr;
}

/// Moves one half of the record to a new layer and a new record at the end of the list.
bool DivideRecord(TTsrnBase& state, tag_DXF_DATA& record) {
    auto halves = HalveMesh(record);
    tag_LAYER_DATA* layer = halves ? AddPartLayer(state, *record.layer()) : nullptr;
    if (!layer) return false;

    tag_DXF_DATA& part = state.model().dxfDataList.PushBack();
    part.SetLayer(layer);
    part.kind = record.kind;
    part.pen = record.pen;
    part.savedLayer = record.savedLayer;
    part.normalsMode = record.normalsMode;
    part.geometry() = std::move(halves->back());
    record.geometry() = std::move(halves->front());
    state.SortLayerNames(false);
    return true;
}

}  // namespace

bool CheckWriterLimits(TTsrnBase& state, const MeshLimitCheck& check) {
    tag_OBJECT_DATA& model = state.model();
    tag_DXF_DATA* record = model.dxfDataList.first();
    while (record && !IsTooLarge(*record, check)) record = record->next();
    if (!record) return true;
    if (!MayDivide(state, check)) {
        state.RaiseError();
        return false;
    }

    for (tag_LAYER_DATA& layer : model.layers) layer.exportName = layer.name();
    bool divided = true;
    for (; record && divided; record = record->next()) {
        while (divided && IsTooLarge(*record, check)) {
            if (record->quadCount > 0) state.QuadsToTriangles();
            divided = DivideRecord(state, *record);
        }
    }

    model.refreshFlag = Refresh::Everything;
    state.RefreshLayerList();
    state.CountLayerData();
    state.RebuildTextureList();
    if (!divided) state.ReportFailure("Can not divide object due to error", kCaption, MessageIcon::Information);
    return divided;
}

}  // namespace tsrn
