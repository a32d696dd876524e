// The chunks that a MODO file has beyond those of LWO2.
#pragma once

#include <cstdint>
#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "formats/lightwave/modo/item_templates.h"
#include "io/output_file.h"

namespace tsrn::lightwave {

/// An item on its way into a file. Its reference is its place among all.
struct SceneItem {
    /// Its line in MODO's item list.
    struct Listing {
        int index = -1;  ///< -1 for an item that is listed under its parent.
        std::uint32_t flags = 9;
        Rgb8 color{200, 200, 200};
    };
    struct Link {
        std::string_view graph;
        int target = 0;
        int index = 0;  ///< Its place among the target's links of that graph.
    };
    struct Tag {
        std::uint32_t type = 0;
        std::string_view text;
    };

    const ItemTemplate* type = nullptr;
    std::string_view name;
    std::optional<Listing> listing;
    std::vector<Link> links;
    std::vector<ItemChannel> channels;  ///< Those that differ from the template's.
    std::optional<Tag> tag;
    std::string uniqueName;
    int uniqueIndex = 1;
};

struct SceneItems {
    std::vector<SceneItem> items;
    std::deque<std::string> paths;  ///< Owns the file names that the items' channels view.
};

void WriteVersion(OutputFile& out, std::string_view producer);
void WriteChannelNames(OutputFile& out);

/// An "ITEM" chunk for each item, and then the two actions that every scene has.
void WriteLxoItems(OutputFile& out, const SceneItems& scene);

}  // namespace tsrn::lightwave
