/*
 * Runs the pairing or unpairing of triangles over one layer or the whole model, and then brings
 * the model's state in line. A command asks first if told to, changes the meshes, and renews the
 * quad flag and the layer counts before it decides what to show and refresh.
 */
#include "processing/quads/quad_pairing.h"

#include <string>

#include "core/changed_layers.h"
#include "core/state.h"
#include "processing/quad_counts.h"
#include "processing/quads/triangle_pairing.h"

namespace tsrn {
namespace {

template <class Visit>
void ForEachMesh(tag_OBJECT_DATA& model, const tag_LAYER_DATA* layer, Visit visit) {
    const auto visitAll = [&](auto& records) {
        for (tag_DXF_DATA& record : records) {
            if (!record.faces.empty()) visit(record);
        }
    };
    layer ? visitAll(layer->records()) : visitAll(model.dxfDataList);
}

}  // namespace

bool QuadPairing::UserAgrees(Questions& questions, const tag_LAYER_DATA* layer) {
    if (!layer) return state().Confirm(questions.forAllLayers, questions.caption, questions.askForAllLayers);
    return state().Confirm(std::string(questions.forOneLayer) + layer->name(), questions.caption,
                           questions.askForOneLayer);
}

void QuadPairing::TrianglesToQuads(tag_LAYER_DATA* layer, Ask ask) {
    if (ask == Ask::Yes && !UserAgrees(pairingQuestions_, layer)) return;
    const ScopedHourglass hourglass(state());
    const QuadAngles limits{state().options.triQuadAngle, state().options.triQuadEdgeAngle};
    ForEachMesh(model(), layer, [&](Geometry& mesh) { PairRecordTriangles(mesh, limits); });
    state().UpdateHasQuadsFlag();
    state().CountLayerData();
    // Tests the model's flag, not whether this call paired anything. If it is not set, the view is
    // neither refreshed nor redrawn from here.
    if (!model().hasQuads) return;

    state().options.view.showQuads = true;
    if (layer) {
        MarkLayerChanged(model(), *layer);
    } else {
        model().refreshFlag = Refresh::Everything;
    }
    state().RedrawView();
}

void QuadPairing::QuadsToTriangles(tag_LAYER_DATA* layer, Ask ask) {
    if (ask == Ask::Yes && !UserAgrees(unpairingQuestions_, layer)) return;
    ForEachMesh(model(), layer, TakeQuadsApart);
    state().UpdateHasQuadsFlag();
    state().CountLayerData();
    // Follows the model's flag rather than going off outright, since unpairing one layer can leave
    // quads on others.
    state().options.view.showQuads = model().hasQuads;
    model().refreshFlag = Refresh::Everything;
}

void QuadPairing::MakeQuads(Ask ask) {
    if (model().IsIdle()) TrianglesToQuads(nullptr, ask);
}

void QuadPairing::DeleteQuads(Ask ask) {
    if (!model().IsIdle()) return;
    QuadsToTriangles(nullptr, ask);
    // QuadsToTriangles only sets the refresh flag, so the redraw is made here, provided that the
    // view is ready.
    if (model().viewReady) state().RedrawView();
}

}  // namespace tsrn
