#pragma once

#include <string>
#include <vector>

#include "core/layer.h"
#include "core/state_facet.h"

namespace tsrn {

/// The layer that the Layers page edits. The host may delete it at any time, so it is known by its id.
class LayerChoice {
public:
    explicit LayerChoice(TTsrnBase& state) : state_(state) { Fill(); }

    /// Lists the layers that have data, and chooses the first.
    void Fill();

    int index = -1;
    const std::vector<std::string>& names() const { return names_; }

    /// The chosen layer. Without one, a stand-in that takes the edits and is part of no model.
    tag_LAYER_DATA& layer();
    tag_MATERIAL& material() { return layer().material; }
    bool IsChosen() { return &layer() != &standIn_; }

    /// The layers that a copy goes to: the other visible ones, or with Global Apply all others.
    std::vector<tag_LAYER_DATA*> Targets();

private:
    TTsrnBase& state_;
    std::vector<int> ids_;
    std::vector<std::string> names_;
    tag_LAYER_DATA standIn_;
};

}  // namespace tsrn
