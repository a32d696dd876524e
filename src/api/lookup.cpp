/*
 * Turns a host's layer name and record kind into objects of the model, with null for what is not
 * found. The search for a record by layer name goes through the search for the layer, which
 * rejects unusable names before it looks into the list.
 */
#include "api/lookup.h"

#include "core/text.h"

namespace tsrn::api {
namespace {

// A record qualifies by its content or by its declared kind, so one made as a mesh is found before
// it has faces. Faces outrank edges: a record with both is a mesh and not an outline.
bool Qualifies(const tag_DXF_DATA& record, RecordKind kind) {
    switch (kind) {
        case RecordKind::Mesh: return !record.faces.empty() || record.kind == kind;
        case RecordKind::Outline: return record.faces.empty() && (!record.edges.empty() || record.kind == kind);
        case RecordKind::Cloud: return record.IsCloud();
    }
    return false;
}

}  // namespace

bool IsUsableName(const char* name) {
    const std::string_view text = TextOrEmpty(name);
    return !text.empty() && text.size() <= kMaxLayerNameLength;
}

tag_LAYER_DATA* ApiFindLayer(TTsrnBase& state, const char* name) {
    return IsUsableName(name) ? state.model().layers.Find(name) : nullptr;
}

// The first match in the layer's order wins; later records of the same kind are not reached.
tag_DXF_DATA* ApiFindRecord(const tag_LAYER_DATA& layer, RecordKind kind) {
    for (tag_DXF_DATA& record : layer.records()) {
        if (Qualifies(record, kind)) return &record;
    }
    return nullptr;
}

tag_DXF_DATA* ApiFindRecord(TTsrnBase& state, const char* layerName, RecordKind kind) {
    const tag_LAYER_DATA* layer = ApiFindLayer(state, layerName);
    return layer ? ApiFindRecord(*layer, kind) : nullptr;
}

}  // namespace tsrn::api
