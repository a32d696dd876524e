/*
 * Measures bounding boxes from record vertices and stores the results in the model and its layers.
 * The model's centre comes from the stored extents and the camera's home from that centre, so
 * `CalculateExtents`, `CalculateCenter` and `CopyCenterToView` build on one another in that order.
 * `OutputExtents` overwrites the same model fields for a scope, from the output layers alone.
 */
#include "processing/extents.h"

#include "core/geometry_measures.h"
#include "core/numbers.h"
#include "core/state.h"

namespace tsrn {
namespace {

Vec3 SnapNearZero(const Vec3& v) {
    constexpr double kNearZero = 9e-10;
    return {ZeroIfBelow(v.x, kNearZero), ZeroIfBelow(v.y, kNearZero), ZeroIfBelow(v.z, kNearZero)};
}

// The largest side is taken from the snapped corners, so it agrees with the stored extents:
// corners (0, 0, 0) and (4, 2, 9) give 9.
void SetExtents(tag_OBJECT_DATA& model, const Box& box) {
    model.extentsMin = SnapNearZero(box.min);
    model.extentsMax = SnapNearZero(box.max);
    const Vec3 size = model.extentsMax - model.extentsMin;
    model.largestSide = std::max({size.x, size.y, size.z});
}

Vec3 MiddleOfExtents(const tag_OBJECT_DATA& model) {
    return Box{model.extentsMin, model.extentsMax}.Center();
}

bool HidesLayers(const tag_OBJECT_DATA& model) {
    return model.layers.soleOutput() || !std::ranges::all_of(model.layers, &tag_LAYER_DATA::output);
}

}  // namespace

void Extents::CalculateExtents() {
    BoxBuilder builder;
    for (const tag_DXF_DATA& record : model().dxfDataList) AddVertices(builder, record);
    SetExtents(model(), builder.box());
}

void Extents::CalculateCenter() {
    model().center = MiddleOfExtents(model());
}

void Extents::CopyCenterToView() {
    model().mainCamera.home = model().center;
}

void Extents::UpdateLayerBounds(const RecordList& records) {
    std::unordered_map<const tag_LAYER_DATA*, BoxBuilder> boxes;
    for (const tag_DXF_DATA& record : records) AddVertices(boxes[record.layer()], record);
    // A layer without records in the list gets a fresh builder here, so its earlier bounds do not
    // linger.
    for (tag_LAYER_DATA& layer : model().layers) layer.bounds = boxes[&layer].box();
}

void Extents::UpdateLayerBox(tag_LAYER_DATA& layer) {
    BoxBuilder builder;
    for (const tag_DXF_DATA& record : layer.records()) AddVertices(builder, record);
    layer.bounds = builder.box();
}

void Extents::CalculateLayerCenters() {
    for (tag_LAYER_DATA& layer : model().layers.Outputs()) {
        BoxBuilder builder;
        for (const tag_DXF_DATA& record : layer.records()) {
            // Records without faces have no say in the centre, though they do count towards the
            // bounds.
            if (!record.faces.empty()) AddVertices(builder, record);
        }
        layer.center = builder.box().Center();
    }
}

OutputExtents::OutputExtents(tag_OBJECT_DATA& model)
    : min_(model.extentsMin), max_(model.extentsMax), center_(model.center), largestSide_(model.largestSide) {
    if (model.hasLandscape || !HidesLayers(model)) return;
    bool isEmpty = true;
    BoxBuilder builder;
    for (const tag_LAYER_DATA& layer : model.layers.Outputs()) {
        for (const tag_DXF_DATA& record : layer.records()) {
            AddVertices(builder, record);
            isEmpty = false;
        }
    }
    // Without a record to output, the full model's extents stay in force.
    if (isEmpty) return;
    SetExtents(model, builder.box());
    model.center = MiddleOfExtents(model);
}

}  // namespace tsrn
