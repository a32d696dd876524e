/*
 * Keeps a model's layers in an owning chain, with one index by lower-case name and one by id that
 * follow each addition, renaming and removal. Layers of one name share an index entry, ordered by
 * sequence numbers that rise along the chain, so a sort has to renumber them. Apart from any list,
 * each living layer is registered under its id, which lets a `WeakLayer` find it or learn that it
 * is gone. Whatever touches the name index also ends the state in which one layer is output alone.
 */
#include "core/layer.h"

#include <limits>
#include <unordered_map>

#include "core/bevel_set.h"
#include "core/geometry_record.h"
#include "core/layer_tree.h"
#include "core/text.h"
#include "core/write_preparation.h"

namespace tsrn {
namespace {

int NextLayerId() {
    static int lastId = 0;
    // After the largest int comes 1, so no id is 0, which `WeakLayer` stores for null.
    lastId = lastId % std::numeric_limits<int>::max() + 1;
    return lastId;
}

/// By id, in whichever list they are. It is never destroyed, since a host may stop the library while it exits.
std::unordered_map<int, tag_LAYER_DATA*>& LivingLayers() {
    static auto& layers = *new std::unordered_map<int, tag_LAYER_DATA*>;
    return layers;
}

}  // namespace

WeakLayer& WeakLayer::operator=(const tag_LAYER_DATA* layer) {
    id_ = layer ? layer->id() : 0;
    return *this;
}

tag_LAYER_DATA* WeakLayer::FindLiving(int id) {
    const auto found = LivingLayers().find(id);
    return found == LivingLayers().end() ? nullptr : found->second;
}

tag_LAYER_DATA::tag_LAYER_DATA() : id_(NextLayerId()) {
    LivingLayers()[id_] = this;
}

// Records and tree nodes point here without being owned, so they are detached. Setting `layer_`
// directly leaves the record sets unchanged while they are walked; the loop over the nodes ends
// because `SetLayer` takes the node off `treeNodes_`.
tag_LAYER_DATA::~tag_LAYER_DATA() {
    LivingLayers().erase(id_);
    for (tag_DXF_DATA& record : records_) record.layer_ = nullptr;
    for (tag_DXF_DATA& record : sideRecords_) record.layer_ = nullptr;
    while (!treeNodes_.empty()) treeNodes_.back()->SetLayer(nullptr);
}

tag_LAYER_DATA& LayerList::Add(std::string_view name) {
    auto layer = std::make_unique<tag_LAYER_DATA>();
    layer->name_ = name.substr(0, kMaxLayerNameLength);
    layer->nameKey_ = ToLower(layer->name_);
    return PushBack(std::move(layer));
}

void LayerList::Rename(tag_LAYER_DATA& layer, std::string_view name) {
    // Copied before anything changes, so `name` may be a view of the layer's present name.
    std::string newName(name.substr(0, kMaxLayerNameLength));
    std::string newKey = ToLower(newName);
    if (newKey != layer.nameKey_) {
        // Joining comes first: it alone can fail, and then nothing has changed.
        IndexName(layer, newKey);
        // Looks up the old `nameKey_`, so it has to run before the key is replaced below.
        ForgetName(layer);
    }
    // A change of letter case alone skips both index calls, yet still has to end the shared
    // preparation.
    EndOutputAlone();
    layer.name_ = std::move(newName);
    layer.nameKey_ = std::move(newKey);
}

tag_LAYER_DATA* LayerList::Find(std::string_view name) const {
    // A host mostly asks for the same layer again, or for the next. Without namesakes, that is the first of its name.
    if (lastFound_ && std::ssize(byName_) == size()) {
        for (tag_LAYER_DATA* likely : {lastFound_, lastFound_->next()}) {
            if (!likely || !EqualsNoCase(likely->name_, name)) continue;
            __builtin_prefetch(likely->next());
            return lastFound_ = likely;
        }
    }
    const auto found = byName_.find(ToLower(name));
    // Namesakes are sorted by sequence, so the first entry is the first in the list.
    return found == byName_.end() ? nullptr : lastFound_ = found->second->begin()->second;
}

tag_LAYER_DATA* LayerList::FindById(int id) const {
    const auto found = byId_.find(id);
    return found == byId_.end() ? nullptr : found->second;
}

std::vector<std::reference_wrapper<tag_LAYER_DATA>> LayerList::Outputs() const {
    std::vector<std::reference_wrapper<tag_LAYER_DATA>> outputs;
    // With a sole output the walk covers that one layer. Its flag is still checked, since a caller
    // can clear it.
    const Iterator from = soleOutput_ ? Iterator(soleOutput_) : begin();
    const Iterator to = soleOutput_ ? Iterator(soleOutput_->next()) : end();
    for (Iterator layer = from; layer != to; ++layer) {
        if (layer->output) outputs.emplace_back(*layer);
    }
    return outputs;
}

void LayerList::OutputAlone(tag_LAYER_DATA& layer) {
    if (!sharedPreparation_) sharedPreparation_ = std::make_shared<WritePreparation>();
    // `Outputs` has to run before `soleOutput_` moves on: it then yields just the former sole
    // layer, and walks the whole list on the first call alone.
    for (tag_LAYER_DATA& former : Outputs()) former.output = false;
    layer.output = true;
    soleOutput_ = &layer;
}

void LayerList::EndOutputAlone() {
    soleOutput_ = nullptr;
    sharedPreparation_.reset();
}

std::shared_ptr<WritePreparation> LayerList::Preparation() const {
    return soleOutput_ ? sharedPreparation_ : std::make_shared<WritePreparation>();
}

void LayerList::Append(LayerList& other) {
    // The loop has already stepped past the layer it hands out, so taking it from `other` is
    // allowed. The layer keeps its id and gets a new sequence number here.
    for (tag_LAYER_DATA& layer : other) PushBack(other.Extract(layer));
}

tag_LAYER_DATA& LayerList::PushBack(std::unique_ptr<tag_LAYER_DATA> layer) {
    tag_LAYER_DATA& added = Chain::PushBack(std::move(layer));
    added.sequence_ = ++lastSequence_;
    try {
        IndexName(added, added.nameKey_);
        byId_[added.id_] = &added;
    } catch (...) {
        // Also works for a layer that is only partly indexed, because removing an absent name or
        // id does nothing.
        Erase(added);
        throw;
    }
    return added;
}

std::unique_ptr<tag_LAYER_DATA> LayerList::Extract(tag_LAYER_DATA& layer) {
    ForgetName(layer);
    byId_.erase(layer.id_);
    // Done while the layer is still linked, as `next` is needed. A host that deletes layers in
    // order then finds the following one without a lookup.
    if (lastFound_ == &layer) lastFound_ = layer.next();
    return Chain::Extract(layer);
}

void LayerList::IndexName(tag_LAYER_DATA& layer, const std::string& key) {
    EndOutputAlone();
    // Made first: if memory runs out, no name is left without a layer.
    auto namesakes = std::make_unique<Namesakes>();
    namesakes->emplace(layer.sequence_, &layer);
    const auto [entry, isNew] = byName_.try_emplace(key, std::move(namesakes));
    // When the key exists, `try_emplace` leaves `namesakes` alone, and its single node moves over
    // without asking for memory.
    if (!isNew) entry->second->merge(*namesakes);
}

void LayerList::ForgetName(const tag_LAYER_DATA& layer) {
    EndOutputAlone();
    const auto found = byName_.find(layer.nameKey_);
    if (found == byName_.end()) return;
    found->second->erase(layer.sequence_);
    // Given the iterator, it would look for the next entry, which can be far.
    if (found->second->empty()) byName_.erase(layer.nameKey_);
}

void LayerList::Reindex() {
    EndOutputAlone();
    for (tag_LAYER_DATA& layer : *this) {
        Namesakes& namesakes = *byName_.at(layer.nameKey_);
        auto entry = namesakes.extract(layer.sequence_);
        // The new number is above all that were given before, so it cannot clash with an entry
        // still waiting for its turn. Reusing the node avoids an allocation.
        entry.key() = layer.sequence_ = ++lastSequence_;
        namesakes.insert(std::move(entry));
    }
}

}  // namespace tsrn
