/*
 * Reads ITEM chunks into lists by type and answers questions about them by reference, channel and
 * link. Items::Read picks a row of kItemTypes by the type's name, adds an item to that row's list
 * and passes its subchunks to the ReadItem functions, which fill its channels and links.
 * ReadChannelNames has to run on the file's CHNM chunk first, as its result turns the channel
 * numbers in CHAN chunks into those of the program.
 */
#include "formats/lightwave/modo/items.h"

#include <algorithm>

#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/modo/channel_names.h"

namespace tsrn::lightwave {
namespace {

// One spelling of a type in the file. Names that share a type share its list, so a camera and a
// spotLight are both found under Locator.
struct ItemTypeRow {
    ItemType type;
    std::string_view name;
    std::size_t links;  ///< How many are kept.
};

constexpr std::size_t kAllLinks = SIZE_MAX;

// Names are matched without regard to case, and an item whose type is not here is dropped. The
// count keeps an item's first links: a meshInst with five links is left with the first two.
constexpr ItemTypeRow kItemTypes[] = {
    {ItemType::AdvancedMaterial, "advancedMaterial", 1},
    {ItemType::GroupLocator, "groupLocator", 1},
    {ItemType::ImageMap, "imageMap", 3},
    {ItemType::Locator, "locator", kAllLinks},
    {ItemType::Locator, "camera", kAllLinks},
    {ItemType::Locator, "areaLight", kAllLinks},
    {ItemType::Locator, "cylinderLight", kAllLinks},
    {ItemType::Locator, "domeLight", kAllLinks},
    {ItemType::Locator, "photometryLight", kAllLinks},
    {ItemType::Locator, "pointLight", kAllLinks},
    {ItemType::Locator, "spotLight", kAllLinks},
    {ItemType::Locator, "sunLight", kAllLinks},
    {ItemType::Mask, "mask", 1},
    {ItemType::Mesh, "mesh", kAllLinks},
    {ItemType::MeshInst, "meshInst", 2},
    {ItemType::Rotation, "rotation", 2},
    {ItemType::Scale, "scale", 2},
    {ItemType::Translation, "translation", 2},
    {ItemType::TxtrLocator, "txtrLocator", 1},
    {ItemType::VideoStill, "videoStill", 0},
    {ItemType::VmapTexture, "vmapTexture", 1},
};

/// Added to a type when the channel also has an envelope.
constexpr int kEnvelopeBit = 32;

// With the bit cleared, a stored 34 and a stored 2 give the same type.
ChannelType ReadChannelType(ByteReader& in) {
    return static_cast<ChannelType>(in.U16() & ~kEnvelopeBit);
}

// Fills the one field that fits the type and leaves the others at zero or without text. A type
// that is none of the three gives a value that is present but blank, and so does a text chunk that
// ends before its string.
ChannelValue ReadChannelValue(ByteReader& in, int channel, ChannelType type) {
    ChannelValue value{channel};
    if (type == ChannelType::Integer) value.integer = in.I32();
    if (type == ChannelType::Float) value.number = in.F32();
    if (type == ChannelType::Text && !in.atEnd()) value.text = ReadString(in);
    return value;
}

// Keeps at most one value per channel. A later value replaces an earlier one whole, so a float
// after a text leaves no text behind.
void SetChannel(tag_LW_ITEM& item, const ChannelValue& value) {
    const auto earlier = std::ranges::find(item.channels, value.channel, &ChannelValue::channel);
    (earlier != item.channels.end() ? *earlier : item.channels.emplace_back()) = value;
}

// fileChannels turns the file's number for a channel into the program's. With 40 names in the
// list, number 40 is past its end and the chunk is ignored, as is one that stops after the type.
void ReadItemChan(ByteReader in, std::span<const int> fileChannels, tag_LW_ITEM& item) {
    const int index = ReadVx(in);
    const ChannelType type = ReadChannelType(in);
    if (index < std::ssize(fileChannels) && !in.atEnd())
        SetChannel(item, ReadChannelValue(in, fileChannels[index], type));
}

void ReadItemChnl(ByteReader in, tag_LW_ITEM& item) {
    const int channel = FindChannelIndex(ReadString(in));
    const auto type = static_cast<ChannelType>(in.U16());
    SetChannel(item, ReadChannelValue(in, channel, type));
}

void ReadItemChns(ByteReader in, tag_LW_ITEM& item) {
    const int channel = FindChannelIndex(ReadString(in));
    SetChannel(item, ReadChannelValue(in, channel, ChannelType::Text));
}

// Components are matched by name and not by order, so R, Red and X, in upper or lower case, set
// the first one. A component with an unknown name is still read, to get past its number, and then
// dropped.
void ReadItemChnv(ByteReader in, tag_LW_ITEM& item) {
    constexpr std::string_view kComponentNames[][3] = {{"R", "Red", "X"}, {"G", "Green", "Y"}, {"B", "Blue", "Z"}};
    const VectorChannel* components = FindVectorChannel(ReadString(in));
    if (!components || ReadChannelType(in) != ChannelType::Float) return;
    // With an unexpected count the components are set to zero rather than left out, so that the
    // vector counts as given: HasVector is true, and Vector returns zeros instead of its default.
    if (in.U16() != components->size()) {
        for (const ChannelComponent& component : *components) SetChannel(item, {component.channel});
        return;
    }
    while (!in.atEnd()) {
        const std::string_view name = ReadString(in);
        const float number = in.F32();
        for (std::size_t i = 0; i < components->size(); ++i) {
            if (std::ranges::any_of(kComponentNames[i],
                                    [&](std::string_view one) { return EqualsNoCase(one, name); })) {
                SetChannel(item, {.channel = (*components)[i].channel, .number = number});
            }
        }
    }
}

// A link too short to hold its fields becomes a blank one rather than none, so that it fills its
// slot and the links after it keep theirs. The place among the target's links, which WriteItemLink
// puts after the item, is not read.
tag_LW_ITEM_LINK ReadItemLink(ByteReader in) {
    constexpr std::size_t kShortestLink = 11;
    if (in.size() < kShortestLink) return {};
    return {.graph = ReadString(in), .item = in.I32()};
}

}  // namespace

const ChannelValue* tag_LW_ITEM::Find(int channel) const {
    const auto found = std::ranges::find(channels, channel, &ChannelValue::channel);
    return found == channels.end() ? nullptr : &*found;
}

int tag_LW_ITEM::Integer(std::string_view channel) const {
    const ChannelValue* value = Find(FindChannelIndex(channel));
    return value ? value->integer : 0;
}

// The default stands in for a channel that the item lacks, not for one of another type, which
// gives zero.
float tag_LW_ITEM::Number(std::string_view channel, float missing) const {
    const ChannelValue* value = Find(FindChannelIndex(channel));
    return value ? value->number : missing;
}

// Gives nothing both for an absent channel and for one that holds a number.
std::optional<std::string_view> tag_LW_ITEM::Text(std::string_view channel) const {
    const ChannelValue* value = Find(FindChannelIndex(channel));
    return value ? value->text : std::nullopt;
}

// The channel has to be one that FindVectorChannel knows. Each component falls back by itself:
// with Y alone given as 2 and a default of 1, the result is 1, 2, 1.
Vec3f tag_LW_ITEM::Vector(std::string_view channel, float missing) const {
    const VectorChannel& components = *FindVectorChannel(channel);
    Vec3f vector;
    for (int axis = 0; axis < 3; ++axis) {
        const ChannelValue* value = Find(components[axis].channel);
        vector[axis] = value ? value->number : missing;
    }
    return vector;
}

// One component is enough.
bool tag_LW_ITEM::HasVector(std::string_view channel) const {
    return std::ranges::any_of(*FindVectorChannel(channel),
                               [&](const ChannelComponent& component) { return Find(component.channel) != nullptr; });
}

std::optional<int> tag_LW_ITEM::Link(std::size_t slot, std::string_view graph) const {
    if (slot >= links.size() || links[slot].graph != graph) return std::nullopt;
    return links[slot].item;
}

// When no link matches, the search ends at links.size(), a slot for which Link returns nothing.
std::optional<int> tag_LW_ITEM::FirstLink(std::string_view graph) const {
    return Link(std::ranges::find(links, graph, &tag_LW_ITEM_LINK::graph) - links.begin(), graph);
}

// The result is in the file's order: entry 7 is the program's number for the file's channel 7.
// Reading also ends with the data, so a count that is too large just gives a shorter list.
std::vector<int> ReadChannelNames(ByteReader in) {
    const std::uint32_t count = in.U32();
    std::vector<int> channels;
    while (channels.size() < count && !in.atEnd()) channels.push_back(FindChannelIndex(ReadString(in)));
    return channels;
}

void Items::Read(ByteReader in, std::span<const int> fileChannels) {
    const std::string_view type = ReadString(in);
    const auto row =
        std::ranges::find_if(kItemTypes, [&](const ItemTypeRow& one) { return EqualsNoCase(one.name, type); });
    ReadString(in);  // The name. A mesh's is also that of its layer.
    const int reference = in.I32();
    // Nothing has been added yet, so an item that is turned away here leaves no trace in the
    // lists.
    if (row == std::end(kItemTypes) || in.atEnd()) return;

    List& list = lists_[static_cast<std::size_t>(row->type)];
    // A deque does not move its elements when it grows at the end, which keeps the pointers in
    // byReference valid. A vector would break them.
    tag_LW_ITEM& item = list.items.emplace_back();
    item.reference = reference;
    // An existing entry is left alone, so of two items with one reference Find gives the first,
    // while OfType shows both.
    list.byReference.emplace(reference, &item);
    while (const auto chunk = ReadIffChunk(in, IffSize::Short)) {
        switch (chunk->id) {
            case FourCc("CHAN"): ReadItemChan(chunk->data, fileChannels, item); break;
            case FourCc("CHNL"): ReadItemChnl(chunk->data, item); break;
            case FourCc("CHNS"): ReadItemChns(chunk->data, item); break;
            case FourCc("CHNV"): ReadItemChnv(chunk->data, item); break;
            case FourCc("LINK"):
                if (item.links.size() < row->links) item.links.push_back(ReadItemLink(chunk->data));
                break;
        }
    }
}

// No reference gives null, so the result of Parent or Link can be passed straight in. The search
// stays within one type; the same number may belong to another item in another list.
const tag_LW_ITEM* Items::Find(ItemType type, std::optional<int> reference) const {
    const auto& byReference = ListOf(type).byReference;
    const auto found = reference ? byReference.find(*reference) : byReference.end();
    return found == byReference.end() ? nullptr : found->second;
}

}  // namespace tsrn::lightwave
