#pragma once

#include "core/options.h"

namespace tsrn {

/// Makes the clip range valid for the grid's size: a bound that does not fit becomes the grid's own.
inline void ClampXyzClipRange(XyzImportOptions& xyz) {
    const auto clamp = [](int& first, int& last, int count) {
        if (first == 0 || first >= last || first >= count) first = 1;
        if (last <= first || last > count) last = count;
    };
    clamp(xyz.clip.firstRow, xyz.clip.lastRow, xyz.rows);
    clamp(xyz.clip.firstColumn, xyz.clip.lastColumn, xyz.columns);
}

}  // namespace tsrn
