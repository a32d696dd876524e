#pragma once

#include "tools/bitmaps/region_tracing.h"

namespace tsrn {

/// Drops the corners of traced outlines that only follow the pixels: those on straight runs, the steps of staircases,
/// and slight bends between short sides. A corner goes from every outline or from none, so a border of two colours
/// stays the same in both. Where outlines start, and where three or more meet, it stays.
void SimplifyTracedOutlines(TracedRegions& regions);

}  // namespace tsrn
