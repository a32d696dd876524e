// The measurements and annotations in a frame. Each draws nothing unless its option is on.
#pragma once

#include "view_gl/scene/gl_frame.h"

namespace tsrn {

/// In a pick, these two draw each item in the colour of its index.
void DrawMeasureLines(GlFrame& frame);
void DrawMeasureBillboards(GlFrame& frame);

void DrawMeshLocation(GlFrame& frame);

inline Rgb InverseColor(const Rgb& color) {
    return {1 - color.r, 1 - color.g, 1 - color.b};
}

}  // namespace tsrn
