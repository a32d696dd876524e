#pragma once

#include <string>
#include <vector>

#include "core/layer.h"
#include "core/state_facet.h"

namespace tsrn {

/// The layer that a tool window edits. The host may delete it at any time, so it is known by its id.
class LayerChoice {
public:
    enum class Editing { AllLayers, ShownLayers };
    static constexpr int kNone = -1;

    LayerChoice(TTsrnBase& state, Editing editing) : state_(state), editing_(editing) { Fill(); }

    /// Lists the layers that have data, and chooses the first.
    void Fill();

    int index = kNone;
    const std::vector<std::string>& names() const { return names_; }

    /// The chosen layer. Without one, a stand-in that takes the edits and is part of no model.
    tag_LAYER_DATA& layer();
    tag_MATERIAL& material() { return layer().material; }
    bool IsChosen() { return &layer() != &standIn_; }
    bool CanEdit() { return IsChosen() && (editing_ == Editing::AllLayers || layer().output); }

    /// The layers that a copy from the chosen one goes to.
    std::vector<tag_LAYER_DATA*> OtherLayers(bool hiddenToo);

private:
    TTsrnBase& state_;
    Editing editing_;
    std::vector<int> ids_;
    std::vector<std::string> names_;
    tag_LAYER_DATA standIn_;
};

}  // namespace tsrn
