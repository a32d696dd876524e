/*
 * Gives every pen used on an output layer a layer of its own, so that afterwards colour follows
 * from the layer and the records' own pens are 0.
 */
#include "formats/dxf/reading/pen_split.h"

#include "core/state.h"

namespace tsrn::dxf {
namespace {

constexpr std::size_t kLongestSplitStem = 75;

tag_LAYER_DATA& AddPenLayer(TTsrnBase& state, const tag_LAYER_DATA& layer, int pen) {
    // Layer "WALL" with pen 7 gives "WALL_007"; a long name is cut before the number is added.
    const std::string name = fmt::format("{}_{:03}", layer.name().substr(0, kLongestSplitStem), pen);
    tag_LAYER_DATA& part = state.AddLayer(name, NameOrigin::MadeUp);
    part.hasData = part.output = true;
    part.hidden = layer.hidden;
    state.SetMaterialPen(part.material, pen);
    return part;
}

void SplitLayerByPen(TTsrnBase& state, tag_LAYER_DATA& layer) {
    std::set<int> pens;
    for (const tag_DXF_DATA& record : layer.records()) pens.insert(record.pen != 0 ? record.pen : layer.material.pen);
    // A layer with a single pen needs no split and takes that pen itself.
    if (pens.size() == 1 && *pens.begin() != layer.material.pen) state.SetMaterialPen(layer.material, *pens.begin());
    std::map<int, tag_LAYER_DATA*> parts;
    for (tag_DXF_DATA& record : layer.records()) {
        const int pen = std::exchange(record.pen, 0);
        // Records that follow the layer's pen stay where they are.
        if (pen == 0 || pens.size() == 1) continue;
        tag_LAYER_DATA*& part = parts[pen];
        if (!part) part = &AddPenLayer(state, layer, pen);
        record.SetLayer(part);
    }
}

}  // namespace

void SplitLayersByPen(TTsrnBase& state) {
    for (tag_LAYER_DATA* layer : state.BuildLayersList()) {
        if (layer->output) SplitLayerByPen(state, *layer);
    }
}

}  // namespace tsrn::dxf
