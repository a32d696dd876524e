#include "view_gl/layer_controls/layer_choice.h"

#include "core/state.h"

namespace tsrn {

void LayerChoice::Fill() {
    ids_.clear();
    names_.clear();
    for (const tag_LAYER_DATA* layer : state_.BuildLayersList()) {
        ids_.push_back(layer->id());
        names_.push_back(layer->name());
    }
    index = ids_.empty() ? kNone : 0;
}

tag_LAYER_DATA& LayerChoice::layer() {
    tag_LAYER_DATA* chosen =
        index >= 0 && index < std::ssize(ids_) ? state_.model().layers.FindById(ids_[index]) : nullptr;
    return chosen ? *chosen : standIn_;
}

std::vector<tag_LAYER_DATA*> LayerChoice::OtherLayers(bool hiddenToo) {
    std::vector<tag_LAYER_DATA*> targets;
    if (!IsChosen()) return targets;
    for (tag_LAYER_DATA& other : state_.model().layers) {
        // Hidden layers, whose `output` is off, are included only with `hiddenToo`.
        if (&other != &layer() && (other.output || hiddenToo)) targets.push_back(&other);
    }
    return targets;
}

}  // namespace tsrn
