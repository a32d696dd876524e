// A call that deletes from one layer ends by putting the whole model in order, so a host that makes one for each layer
// would pay the square of their number. In a series of such calls only the first does so at once. For the others it is
// done when any other export is called, which is the first that could tell.
#pragma once

#include "core/model.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::api {

/// Whether that much tidying can wait: the series has done it already, and no user can have changed the model since.
bool CanPutOffTidying(const TTsrnBase& state, Tidying tidying);

/// Tidies the model now, or where that can wait when the series ends.
void TidyModel(TTsrnBase& state, Tidying tidying);

void EndLayerSeries(TTsrnBase& state);

}  // namespace tsrn::api
