// A call that deletes from one layer ends by putting the whole model in order, so a host that makes one for each layer
// would pay the square of their number. In a series of calls that tidy alike, only the first does so at once. The
// others keep the list and the tree of layers in order by themselves, and owe the counts and the extents until another
// export is called, which is the first that could tell.
#pragma once

#include "core/model.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::api {

/// Comes before a call's change. Ends a series that tidies otherwise.
void JoinLayerSeries(TTsrnBase& state, Tidying tidying);

/// Deletes a layer whose records are gone. `TidyModel` must follow.
void DeleteLayerInSeries(TTsrnBase& state, tag_LAYER_DATA& layer);

/// Deletes the layer if it is empty, or leaves that to the `TidyModel` that must follow.
void DeleteIfEmptied(TTsrnBase& state, tag_LAYER_DATA& layer);

/// Tidies the model now, or in a running series when that ends.
void TidyModel(TTsrnBase& state, Tidying tidying);

void EndLayerSeries(TTsrnBase& state);

}  // namespace tsrn::api
