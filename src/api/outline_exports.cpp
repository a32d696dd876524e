// The exports through which a host hands over outlines to be filled and extruded.
#include "api/lookup.h"
#include "core/numbers.h"
#include "tsrn/tsrn.h"

namespace tsrn::api {
namespace {

constexpr int kFewestPoints = 2;
constexpr int kFewestClosedPoints = 3;

template <class Real>
int SetApiOutline(const char* layerName, int count, const Real* xyz, bool closed) {
    return CallOnLayer(layerName, [&](TTsrnBase& state, tag_LAYER_DATA& layer) {
        if (count < kFewestPoints || !xyz || state.model().hasLandscape) return false;
        state.ResetErrors();

        Geometry outline;
        for (int i = 0; i < count; ++i, xyz += 3) {
            outline.AddVertex({SanitizeDouble(xyz[0]), SanitizeDouble(xyz[1]), SanitizeDouble(xyz[2])});
            if (i > 0) outline.AddEdge(i - 1, i);
        }
        if (closed && count >= kFewestClosedPoints) outline.AddEdge(count - 1, 0);

        state.AddGeometryRecord(&layer, RecordKind::Outline).geometry() = std::move(outline);
        layer.hasData = layer.output = true;
        return true;
    });
}

}  // namespace
}  // namespace tsrn::api

int Tsrn_Set_2D_Outline(const char* layerName, int count, const double* xyz, int closed) {
    return tsrn::api::SetApiOutline(layerName, count, xyz, closed != 0);
}

int Tsrn_Set_2D_FloatOutline(const char* layerName, int count, const float* xyz, int closed) {
    return tsrn::api::SetApiOutline(layerName, count, xyz, closed != 0);
}

// TODO(ExtrudeOutlines): Tsrn_Transfer_2D_Outline_Done and its body, FinishApiOutlines.
