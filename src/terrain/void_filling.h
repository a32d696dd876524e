#pragma once

#include "core/landscape.h"

namespace tsrn {

/// Replaces the cells that hold `noData`. Short gaps are interpolated along rows, then along columns; what is still
/// void after that takes the lowest valid elevation, or 0 when there is none.
void FillVoids(tag_LANDSCAPE& landscape, float noData);

}  // namespace tsrn
