/*
 * Turns planned scene items into the chunks that a MODO file adds to LWO2. WriteLxoItems writes
 * the items in the order of their vector and then the two actions, and the place in that vector is
 * the reference by which links and actions name an item. Items and actions share one path for
 * channels: WriteItemChannels chooses a value from the item or its template and hands it to a
 * ChannelWriter, whose overloads pick the kind of chunk. CHAN chunks give a channel by number, so
 * a reader needs the list from WriteChannelNames to make sense of them.
 */
#include "formats/lightwave/modo/item_writer.h"

#include <algorithm>

#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/modo/channel_names.h"

namespace tsrn::lightwave {
namespace {

/// Channels are spelt a little differently in an item and in an action.
enum class ChannelPlace { Item, Action };

/// Writes one channel; a visitor of its value.
class ChannelWriter {
public:
    ChannelWriter(OutputFile& out, std::string_view name, ChannelPlace place) : out_(out), name_(name), place_(place) {}

    void operator()(int value) const { WriteChanInt(value); }
    void operator()(float value) const { WriteChanFloat(FindChannelIndex(name_), value); }
    void operator()(std::string_view choice) const { WriteChanString(choice); }
    void operator()(FreeText value) const { WriteChns(value.text); }
    // An item keeps a vector together in one CHNV, while an action gets three CHAN chunks, one for
    // each component under that component's own channel number. The name has to be one that
    // FindVectorChannel knows.
    void operator()(const Vec3f& value) const {
        const VectorChannel& components = *FindVectorChannel(name_);
        if (place_ == ChannelPlace::Item) return WriteChnv(components, value);
        for (int axis = 0; axis < 3; ++axis) WriteChanFloat(components[axis].channel, value[axis]);
    }

private:
    void WriteChanInt(int value) const {
        const SubChunkScope chunk(out_, "CHAN");
        WriteHead(FindChannelIndex(name_), ChannelType::Integer);
        out_.Be<std::int32_t>(value);
    }

    void WriteChanFloat(int channel, float value) const {
        const SubChunkScope chunk(out_, "CHAN");
        WriteHead(channel, ChannelType::Float);
        out_.Be<float>(value);
    }

    void WriteChanString(std::string_view choice) const {
        const SubChunkScope chunk(out_, "CHAN");
        WriteHead(FindChannelIndex(name_), ChannelType::Text);
        WritePaddedString(out_, choice);
    }

    // Free text is told from a choice by its C++ type and goes into CHNS instead of CHAN. An item
    // gives the channel by name, an action by number.
    void WriteChns(std::string_view text) const {
        const SubChunkScope chunk(out_, "CHNS");
        WritePaddedString(out_, place_ == ChannelPlace::Item ? name_ : "");
        if (place_ == ChannelPlace::Action) WriteVx(out_, FindChannelIndex(name_));
        WritePaddedString(out_, text);
    }

    void WriteChnv(const VectorChannel& components, const Vec3f& value) const {
        const SubChunkScope chunk(out_, "CHNV");
        WritePaddedString(out_, name_);
        out_.Be<std::uint16_t>(ChannelType::Float, components.size());
        for (int axis = 0; axis < 3; ++axis) {
            WritePaddedString(out_, components[axis].letter);
            out_.Be<float>(value[axis]);
        }
    }

    // An action has an envelope index between the type and the value; in an item the value follows
    // the type directly.
    void WriteHead(int channel, ChannelType type) const {
        WriteVx(out_, channel);
        out_.Be<std::uint16_t>(type);
        if (place_ == ChannelPlace::Action) WriteVx(out_, 0);  // It has no envelope.
    }

    OutputFile& out_;
    std::string_view name_;
    ChannelPlace place_;
};

// Goes through the template's channels, inherited ones first, and not through the item's. An
// override in item.channels thus takes its default's place in the order, and one whose name the
// template lacks is not written.
void WriteItemChannels(OutputFile& out, const SceneItem& item, ChannelPlace place) {
    const auto inAction = SplitTokens(item.type->actionChannels.value_or(""), " ");
    for (const std::span<const ItemChannel> defaults : {item.type->inherited, item.type->own}) {
        for (const ItemChannel& channel : defaults) {
            // An action holds just the channels that the template names in its space-separated
            // actionChannels.
            if (place == ChannelPlace::Action && std::ranges::count(inAction, channel.name) == 0) continue;
            const auto own = std::ranges::find(item.channels, channel.name, &ItemChannel::name);
            std::visit(ChannelWriter(out, channel.name, place),
                       own != item.channels.end() ? own->value : channel.value);
        }
    }
}

// An index of -1 goes out as 0xFFFFFFFF, since the field is written unsigned.
void WriteItemLayr(OutputFile& out, const SceneItem::Listing& listing) {
    const SubChunkScope chunk(out, "LAYR");
    out.Be<std::uint32_t>(listing.index, listing.flags);
    out.Be<std::uint8_t>(listing.color.r, listing.color.g, listing.color.b, kMaxColorByte);
}

void WriteItemLink(OutputFile& out, const SceneItem::Link& link) {
    const SubChunkScope chunk(out, "LINK");
    WritePaddedString(out, link.graph);
    out.Be<std::int32_t>(link.target, link.index);
}

void WriteItemTag(OutputFile& out, const SceneItem::Tag& tag) {
    const SubChunkScope chunk(out, "ITAG");
    out.Be<std::uint32_t>(tag.type);
    WritePaddedString(out, tag.text);
}

// Type, name and reference stand in the order in which Items::Read takes them.
void WriteItemHeader(OutputFile& out, const SceneItem& item, int reference) {
    WritePaddedString(out, item.type->type);
    WritePaddedString(out, item.name);
    out.Be<std::int32_t>(reference);
}

// The listing, the tag and the unique name are written when the item has them, UIDX in every case.
// Links go out in vector order, which matters because tag_LW_ITEM::Link finds them by slot.
void WriteItem(OutputFile& out, const SceneItem& item, int reference) {
    const IffChunkScope chunk(out, "ITEM");
    WriteItemHeader(out, item, reference);
    if (item.listing) WriteItemLayr(out, *item.listing);
    for (const SceneItem::Link& link : item.links) WriteItemLink(out, link);
    WriteItemChannels(out, item, ChannelPlace::Item);
    if (item.tag) WriteItemTag(out, *item.tag);
    if (!item.uniqueName.empty()) WriteStringSubChunk(out, "UNIQ", item.uniqueName);
    WriteSubChunk<std::int32_t>(out, "UIDX", item.uniqueIndex);
}

void WriteActionHead(OutputFile& out, std::string_view name, int reference) {
    WritePaddedString(out, name);
    WritePaddedString(out, name);  // Its type.
    out.Be<std::uint32_t>(reference);
}

void WriteLxoActions(OutputFile& out, const std::vector<SceneItem>& items) {
    constexpr int kSceneAction = 1;
    constexpr int kSetupAction = 2;
    {
        // The block around this action ends its chunk before the next one opens; without it, setup
        // would be written inside scene.
        const IffChunkScope scene(out, "ACTN");
        WriteActionHead(out, "scene", kSceneAction);
        WriteSubChunk<std::uint32_t>(out, "PRNT", kSetupAction);
    }
    const IffChunkScope setup(out, "ACTN");
    WriteActionHead(out, "setup", kSetupAction);
    // An ITEM subchunk says which item the channels after it belong to, so it has to come before
    // them. Items whose template has no actionChannels are passed over but still counted, since
    // the reference is the place among all items.
    for (int reference = 0; reference < std::ssize(items); ++reference) {
        if (!items[reference].type->actionChannels) continue;
        WriteSubChunk<std::int32_t>(out, "ITEM", reference);
        WriteItemChannels(out, items[reference], ChannelPlace::Action);
    }
}

}  // namespace

void WriteVersion(OutputFile& out, std::string_view producer) {
    constexpr int kMajor = 2;
    constexpr int kMinor = 1;
    const IffChunkScope chunk(out, "VRSN");
    out.Be<std::uint32_t>(kMajor, kMinor);
    WritePaddedString(out, producer);
}

// The numbers that FindChannelIndex gives have to be places in this list, as CHAN chunks carry
// them. The count comes first, and ReadChannelNames stops by it.
void WriteChannelNames(OutputFile& out) {
    const IffChunkScope chunk(out, "CHNM");
    out.Be<std::uint32_t>(ChannelNames().size());
    for (const std::string_view name : ChannelNames()) WritePaddedString(out, name);
}

void WriteLxoItems(OutputFile& out, const SceneItems& scene) {
    for (int reference = 0; reference < std::ssize(scene.items); ++reference)
        WriteItem(out, scene.items[reference], reference);
    // The actions name items by the same references as the loop above, so both have to walk the
    // same unchanged vector.
    WriteLxoActions(out, scene.items);
}

}  // namespace tsrn::lightwave
