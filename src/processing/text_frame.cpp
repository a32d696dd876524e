#include "processing/text_frame.h"

#include <cmath>

namespace tsrn {

void TransformTextFrame(tag_DXF_TEXT& text, const Matrix4& matrix) {
    const Vec3 along = TransformDirection(matrix, text.axes[0]);
    const Vec3 baseline = along / VectorLength(along);
    const Vec3 normal = CrossProduct(baseline, TransformDirection(matrix, text.axes[1]));
    const double stretch = VectorLength(normal);
    if (!std::isnormal(stretch * text.height)) return;
    text.axes = {baseline, CrossProduct(normal / stretch, baseline), normal / stretch};
    text.height *= stretch;
}

}  // namespace tsrn
