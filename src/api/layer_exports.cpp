// Listing, making, naming, arranging and deleting layers.
#include "api/host_values.h"
#include "api/lookup.h"
#include "api/model_refresh.h"
#include "core/layer_names.h"
#include "core/model_change.h"
#include "core/text.h"
#include "tsrn/layers.h"

namespace tsrn::api {
namespace {

// Tsrn_SetDefaultLayerName cuts longer names to this length and does not refuse them.
constexpr std::size_t kMaxDefaultNameLength = 10;

// The host's buffers are sized by the public constant, while names are limited by the internal
// one. Changing only one of them must not compile.
static_assert(TSRN_LAYER_NAME_SIZE == kMaxLayerNameLength + 1);

// Takes the erasing method as a member pointer, so that lines and clouds share one sequence: erase
// the records, drop the layer if nothing is left, tidy, then refresh the view. The result of
// ChangeLayerInSeries is dropped, so the host does not learn whether the layer was found.
void EraseFromLayer(const char* name, int (Layers::*erase)(tag_LAYER_DATA&)) {
    ChangeLayerInSeries(name, Tidying::EmptyLayers, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        const ModelChange change(state.model());
        (state.*erase)(layer);
        // The layer may be gone after this, so nothing below may use it. TidyModel has to follow,
        // because the deletion can be left to it.
        DeleteIfEmptied(state, layer);
        TidyModel(state, Tidying::EmptyLayers);
        UpdateOrClearView(state);
        return true;
    });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_LayerCount() {
    // The list of layers is kept in order even while a series of deletions owes its counts and
    // extents, so asking for its size need not end the series.
    return Call<Series::GoesOn>(0, [](TTsrnBase& state) { return state.model().layers.size(); });
}

// A host starts with 0 and passes each result back in until it gets 0 again. An id that is no
// longer in the list also gives 0, so a host that deletes while it walks must fetch the next layer
// before deleting the current one.
TsrnLayer Tsrn_GetNextLayer(TsrnLayer previous, char name[TSRN_LAYER_NAME_SIZE]) {
    return Call<Series::GoesOn>(0, [&](TTsrnBase& state) {
        const LayerList& layers = state.model().layers;
        const tag_LAYER_DATA* layer = layers.first();
        if (previous != 0) {
            const tag_LAYER_DATA* before = layers.FindById(previous);
            layer = before ? before->next() : nullptr;
        }
        return layer && SafeStrCopy(name, TSRN_LAYER_NAME_SIZE, layer->name()) ? layer->id() : 0;
    });
}

TsrnLayer Tsrn_CreateLayer(const char* name) {
    return Call(0, [&](TTsrnBase& state) {
        // An empty name, or one longer than kMaxLayerNameLength, is refused and not cut.
        if (!IsUsableName(name)) return 0;
        tag_LAYER_DATA& layer = state.AddLayer(name, LayerReuse::ReuseExisting);
        state.model().layerTree.AttachLayerByName(layer);
        return layer.id();
    });
}

TsrnLayer Tsrn_ChangeLayerName(const char* name, const char* newName) {
    return CallOnLayer(name, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (!IsUsableName(newName)) return 0;
        const std::string sanitized = SanitizeName(newName);
        // The search uses the sanitized name, since that is what gets stored: two different raw
        // names could end up the same.
        const tag_LAYER_DATA* namesake = state.model().layers.Find(sanitized);
        // Finding the layer itself is no conflict, so renaming it to the name it already has
        // succeeds.
        if (namesake && namesake != &layer) return 0;
        // The list comes first: RenameLayerNode is given only the layer, so the layer must bear
        // its new name by then.
        state.model().layers.Rename(layer, sanitized);
        state.model().layerTree.RenameLayerNode(layer);
        state.RefreshLayerList();
        return layer.id();
    });
}

int Tsrn_DeleteLayer(const char* name) {
    return ChangeLayerInSeries(name, Tidying::OrderAndExtents, [](TTsrnBase& state, tag_LAYER_DATA& layer) {
        tag_OBJECT_DATA& model = state.model();
        // In a model without any records nothing is deleted, not even an empty layer, and the host
        // gets 0.
        if (model.dxfDataList.empty()) return false;
        const ModelChange change(model);
        // Outlines are in a list of their own and point back to their layer, so they have to go
        // before it does.
        for (tag_DXF_DATA& outline : model.outlineDataList) {
            if (outline.layer() == &layer) model.outlineDataList.Erase(outline);
        }
        // DeleteLayerInSeries expects the records to be gone, so this step cannot be moved below
        // it.
        state.DeleteLayerRecords(layer);
        DeleteLayerInSeries(state, layer);
        TidyModel(state, Tidying::OrderAndExtents);
        state.RedrawView();
        return true;
    });
}

// Reads 16 floats row by row, so matrix[4] becomes the first element of the second row. The
// pointer itself advances through the lambda's reference capture. A null matrix gives 0 before the
// layer is looked up.
int Tsrn_SetLayerTransform(const char* name, const float matrix[16]) {
    return matrix && CallOnLayer(name, [&](TTsrnBase&, tag_LAYER_DATA& layer) {
               for (Matrix4::Row& row : layer.transform.rows) {
                   for (double& element : row) element = SanitizeFloat(*matrix++);
               }
           });
}

// An unknown layer gives -1, to tell it from a layer whose flag is 0.
int Tsrn_GetLayerOutputFlag(const char* name) {
    return Call(-1, [&](TTsrnBase& state) {
        const tag_LAYER_DATA* layer = ApiFindLayer(state, name);
        return layer ? int{layer->output} : -1;
    });
}

// Only a positive flag switches output on; a negative one switches it off like 0.
void Tsrn_SetLayerOutputFlag(const char* name, int flag) {
    CallOnLayer(name, [&](TTsrnBase&, tag_LAYER_DATA& layer) { layer.output = flag > 0; });
}

void Tsrn_SetDefaultLayerName(const char* name) {
    if (!name) return;
    Call([&](TTsrnBase& state) {
        // "Excavation12", for instance, is kept as "Excavation".
        const std::string kept(std::string_view(name).substr(0, kMaxDefaultNameLength));
        // An empty name brings back the default that a fresh Options holds.
        state.options.defaultLayerName = kept.empty() ? Options{}.defaultLayerName : kept;
    });
}

TsrnLayer Tsrn_GetLayerParent(const char* name, char parentName[TSRN_LAYER_NAME_SIZE]) {
    return Call(0, [&](TTsrnBase& state) {
        // Looked up first, so that a host can climb the tree with one buffer for both names.
        const tag_LAYER_DATA* layer = ApiFindLayer(state, name);
        const LayerTreeNode* node = layer ? state.model().layerTree.FindLayerTreeNode(*layer) : nullptr;
        const tag_LAYER_DATA* parent = node ? node->ParentLayer() : nullptr;
        // The result is the id of the layer itself, not of its parent. A layer at the top gives
        // its id with an empty parentName, which is where a climb ends. The copy comes first in
        // the condition, so an unknown layer also yields an empty parentName, along with 0.
        return SafeStrCopy(parentName, TSRN_LAYER_NAME_SIZE, parent ? parent->name() : "") && node ? layer->id() : 0;
    });
}

TsrnLayer Tsrn_SetLayerParent(const char* name, const char* parentName) {
    return CallOnLayer(name, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (!parentName) return 0;
        LayerTree& tree = state.model().layerTree;
        const tag_LAYER_DATA* parent = ApiFindLayer(state, parentName);
        LayerTreeNode* parentNode = parent ? tree.FindLayerTreeNode(*parent) : nullptr;
        LayerTreeNode* node = tree.FindLayerTreeNode(layer);
        // An empty parentName moves the layer to the top of the tree, with a null parentNode. A
        // name that is not empty but finds no node is an error and leaves the tree unchanged.
        if (!node || (*parentName && !parentNode)) return 0;
        return tree.MoveTreeNode(*node, parentNode) ? layer.id() : 0;
    });
}

// The result is 0 in every case, so it tells nothing about whether the layer was found.
int Tsrn_GetLayerPivotPoint(const char* name, double point[3]) {
    CallOnLayer(name, [&](TTsrnBase& state, const tag_LAYER_DATA& layer) {
        if (point) StoreTriple(FromModelAxes(layer.pivot, state.options.axisOrder), point);
    });
    return 0;
}

int Tsrn_SetLayerPivotPoint(const char* name, const double point[3]) {
    CallOnLayer(name, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        // The transform goes into the conversion as it is now. Tsrn_SetLayerTransform does not
        // touch the pivot, so a later transform leaves the stored value as it was.
        if (point) layer.pivot = LoadPosition(point, layer.transform, state.options.axisOrder);
    });
    return 0;
}

void Tsrn_Erase_Lines(const char* name) {
    EraseFromLayer(name, &Layers::EraseLayerLineRecords);
}

void Tsrn_Erase_All_Lines() {
    Call([](TTsrnBase& state) {
        // A landscape is left alone here, as ChangeLayerInSeries does for a single layer.
        if (!state.model().hasLandscape) state.EraseLineRecords();
    });
}

void Tsrn_Erase_Clouds(const char* name) {
    EraseFromLayer(name, &Layers::EraseLayerCloudRecords);
}

void Tsrn_Erase_All_Clouds() {
    Call([](TTsrnBase& state) {
        if (!state.model().hasLandscape) state.EraseCloudRecords();
    });
}

// A model's only layer stays even when it is empty, because the tidying deletes layers only when
// there are more than one.
void Tsrn_Erase_Empty_Layers() {
    Call([](TTsrnBase& state) {
        TidyModel(state, Tidying::EmptyLayers);
        UpdateOrClearView(state);
    });
}

int Tsrn_Get_Layer_MinMax(const char* layerName, int* counts, double* bounds) {
    const auto store = [&](const GeometryCounts& of, const Box& box) {
        const auto numbers = {of.cloudPoints, of.lineVertices, of.meshVertices, of.lineEdges, of.faces};
        // The sides go out in pairs by axis: a box from (0, 0, 0) to (4, 2, 1) is stored as 0, 4,
        // 0, 2, 0, 1. The host needs room for 6 doubles here and for 5 integers in `counts`.
        const auto sides = {box.min.x, box.max.x, box.min.y, box.max.y, box.min.z, box.max.z};
        if (counts) std::ranges::copy(numbers, counts);
        if (bounds) std::ranges::copy(sides, bounds);
    };
    // The arrays are reset before the lookup, so an unknown layer or an empty model does not leave
    // old numbers in them. If one pointer is null, the other array is still reset, though the
    // result is then 0.
    store({}, {});
    return CallOnLayer(layerName, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (!counts || !bounds || state.model().dxfDataList.empty()) return false;
        // Counts and bounds are renewed for this layer before they are read.
        state.CountOneLayerData(layer);
        store(layer.counts, layer.bounds);
        return true;
    });
}
