// The sphere that can stand for each point of a cloud.
#include <algorithm>

#include "core/state.h"
#include "formats/vrml/vrml_engine.h"
#include "processing/primitives/record_placement.h"
#include "processing/primitives/unit_solids.h"

namespace tsrn {

bool TRwvrml::BuildPointSphere(tag_DXF_DATA& record, float radius, int level) {
    constexpr int kFinestLevel = 20;
    if (!(radius > 0)) return false;
    const Task building;
    Geometry sphere = level < 1 ? UnitBox() : UnitSphere(std::min(level, kFinestLevel));
    // The two halves each bring an equator.
    state().RemoveDuplicates(sphere, "PROTOSPHERE");
    if (state().Failed()) return false;

    for (tag_FVECTOR& vertex : sphere.vertices) vertex = {.position = vertex.position * double{radius}};
    for (tag_CONNECT& face : sphere.faces) face.uv = {};
    record.geometry() = std::move(sphere);
    SwapRecordAxes(record);
    return true;
}

}  // namespace tsrn
