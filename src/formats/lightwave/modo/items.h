// The items of a MODO scene as they are read. An item has channels, and links that name other items by their reference
// numbers within a named graph.
#pragma once

#include <array>
#include <deque>
#include <optional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/vector.h"
#include "io/byte_reader.h"

namespace tsrn::lightwave {

/// The types that the model takes something from.
enum class ItemType {
    AdvancedMaterial,
    GroupLocator,
    ImageMap,
    Locator,  ///< Also a camera or a light: they count only as parents.
    Mask,
    Mesh,
    MeshInst,
    Rotation,
    Scale,
    Translation,
    TxtrLocator,
    VideoStill,
    VmapTexture,
    Count,
};

struct tag_LW_ITEM_LINK {
    std::string_view graph;
    int item = 0;
};

/// A value has one type; read as another it is zero.
struct ChannelValue {
    int channel = 0;
    int integer = 0;
    float number = 0;
    std::optional<std::string_view> text;
};

/// Its texts are views of the file.
struct tag_LW_ITEM {
    int reference = 0;
    std::vector<tag_LW_ITEM_LINK> links;
    std::vector<ChannelValue> channels;

    /// Null for a channel that the file does not give.
    const ChannelValue* Find(int channel) const;
    int Integer(std::string_view channel) const;
    float Number(std::string_view channel, float missing = 0) const;
    std::optional<std::string_view> Text(std::string_view channel) const;
    /// The components that the file does not give are `missing`.
    Vec3f Vector(std::string_view channel, float missing = 0) const;
    bool HasVector(std::string_view channel) const;

    /// The item that the link in a slot names, when it is of that graph.
    std::optional<int> Link(std::size_t slot, std::string_view graph) const;
    /// The item that the first link of a graph names.
    std::optional<int> FirstLink(std::string_view graph) const;
    std::optional<int> Parent() const { return FirstLink("parent"); }
};

/// The channel indices of the names in a "CHNM" chunk.
std::vector<int> ReadChannelNames(ByteReader in);

class Items {
public:
    /// Adds the item of an "ITEM" chunk, unless it is empty or of another type.
    void Read(ByteReader in, std::span<const int> fileChannels);

    /// In file order.
    const std::deque<tag_LW_ITEM>& OfType(ItemType type) const { return ListOf(type).items; }
    /// The first item of that type and reference; null when there is none.
    const tag_LW_ITEM* Find(ItemType type, std::optional<int> reference) const;

private:
    struct List {
        std::deque<tag_LW_ITEM> items;
        std::unordered_map<int, const tag_LW_ITEM*> byReference;
    };

    const List& ListOf(ItemType type) const { return lists_[static_cast<std::size_t>(type)]; }

    std::array<List, static_cast<std::size_t>(ItemType::Count)> lists_;
};

/// A chain of links is followed no further than this, which also ends one that runs in a circle.
inline constexpr int kLongestItemChain = 1000;

}  // namespace tsrn::lightwave
