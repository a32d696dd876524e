#pragma once

#include "core/options.h"

namespace tsrn {

/// Makes the clip range valid for the grid's size: a bound that does not fit becomes the grid's own.
inline void ClampXyzClipRange(XyzImportOptions& xyz) {
    xyz.clip.FitTo(xyz.columns, xyz.rows);
}

}  // namespace tsrn
