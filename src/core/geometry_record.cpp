/*
 * Keeps each record's entry in its layer in step with the record's layer and its place in the main
 * list. All changes go through SetPlace, which finds the old entry by the old sequence, so the two
 * fields are updated last.
 */
#include "core/geometry_record.h"

#include "core/layer.h"

namespace tsrn {

tag_DXF_DATA::~tag_DXF_DATA() {
    // Takes the entry out of the layer, which would otherwise point to a destroyed record.
    SetLayer(nullptr);
}

void tag_DXF_DATA::SetLayer(tag_LAYER_DATA* layer) {
    SetPlace(layer, sequence_);
}

void tag_DXF_DATA::SetPlace(tag_LAYER_DATA* layer, std::int64_t sequence) {
    if (layer == layer_ && sequence == sequence_) return;
    if (layer_) {
        // The entry moves along, so that putting a record back where it was cannot fail.
        auto entry = layer_->ChainFor(sequence_).extract({sequence_, this});
        // Without a new layer, the extracted entry is simply dropped at the end of this block.
        entry.value().first = sequence;
        if (layer) layer->ChainFor(sequence).insert(std::move(entry));
    } else if (layer) {
        layer->ChainFor(sequence).insert({sequence, this});
    }
    layer_ = layer;
    sequence_ = sequence;
}

tag_DXF_DATA& RecordList::PushFront(std::unique_ptr<tag_DXF_DATA> record) {
    // Front numbers run -1, -2 and back numbers 1, 2, so order holds without renumbering and 0
    // stays free for records outside the main list.
    if (role_ == Role::Main) record->SetPlace(record->layer(), --frontSequence_);
    return Chain::PushFront(std::move(record));
}

tag_DXF_DATA& RecordList::PushBack(std::unique_ptr<tag_DXF_DATA> record) {
    if (role_ == Role::Main) record->SetPlace(record->layer(), ++backSequence_);
    return Chain::PushBack(std::move(record));
}

void RecordList::Append(RecordList& other) {
    for (tag_DXF_DATA& record : other) PushBack(other.Extract(record));
}

std::unique_ptr<tag_DXF_DATA> RecordList::Extract(tag_DXF_DATA& record) {
    record.SetPlace(record.layer(), 0);
    return Chain::Extract(record);
}

}  // namespace tsrn
