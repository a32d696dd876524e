/*
 * Groups the geometry records of the output layers into the objects that a file gets. Records are
 * added whole until one more would pass the limit, which starts the next part of the same layer,
 * and each object's records are then sorted by kind. The objects only point to layers and records
 * of the model, so these must stay in place while the objects are in use.
 */
#include "formats/imagine/imagine_objects.h"

#include <fmt/format.h>

#include "core/geometry_measures.h"
#include "core/state.h"

namespace tsrn::imagine {
namespace {

bool IsWritten(const tag_DXF_DATA& record, const Options& options) {
    return record.IsMesh() || (record.IsOutline() && options.writeLineRecords) ||
           (record.IsCloud() && options.writePointRecords);
}

void AddObjectsOf(TTsrnBase& state, tag_LAYER_DATA& layer, const WriterLimit& limit,
                  std::vector<tag_IOB_DATA>& objects) {
    int parts = 0;
    for (const tag_DXF_DATA& record : layer.records()) {
        if (!IsWritten(record, state.options)) continue;
        const ItemCounts counts = ItemCounts::Of(record);
        if (counts.Exceed(limit))
            return RefuseExcess(state, counts, limit, fmt::format("Layer: {}\n", layer.exportName));
        // With room for 100 vertices, records of 60, 30 and 20 give a part 0 of 90 and a part 1 of
        // 20.
        if (parts == 0 || (objects.back().counts + counts).Exceed(limit)) objects.push_back({&layer, parts++});
        objects.back().counts = objects.back().counts + counts;
        objects.back().records.push_back(&record);
    }
}

}  // namespace

Vec3 tag_IOB_DATA::Center() const {
    BoxBuilder bounds;
    for (const tag_DXF_DATA* record : records) AddVertices(bounds, *record);
    return bounds.box().Center();
}

std::vector<tag_IOB_DATA> BuildObjects(TTsrnBase& state, const WriterLimit& limit) {
    state.ShowStatusText("Creating TDDD Objects");
    std::vector<tag_IOB_DATA> objects;
    for (tag_LAYER_DATA& layer : state.model().layers.Outputs()) {
        if (state.Failed()) break;
        AddObjectsOf(state, layer, limit, objects);
        state.CheckForUserAbort();
    }
    for (tag_IOB_DATA& object : objects) {
        // False sorts before true, so records with faces come first. The stable sort keeps the
        // model's order within a kind.
        std::ranges::stable_sort(object.records, {}, [](const tag_DXF_DATA* record) {
            return std::pair(record->faces.empty(), record->edges.empty());
        });
    }
    return objects;
}

}  // namespace tsrn::imagine
