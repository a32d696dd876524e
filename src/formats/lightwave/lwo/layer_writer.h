#pragma once

#include "formats/lightwave/object_lists.h"
#include "formats/lightwave/write_plan.h"

namespace tsrn::lightwave {

/// The order of a layer's points and polygons.
inline constexpr std::array kLayerElements{Element::Face, Element::Loop, Element::Line, Element::Point};

/// The names of a layer's vertex maps; empty for those that it does not have.
struct WrittenMaps {
    std::string_view uvMap;
    std::string_view colorMap;
};

/// The chunks of one layer of an LWO2 or LXO file, from its "LAYR" on. It may move the model's output origin.
WrittenMaps WriteLayerChunks(TTsrnBase& state, OutputFile& out, const WritePlan& plan, const tag_LW_WRITE_LAYER& entry,
                             const ObjectLists& lists, const ListedLayer& layer);

}  // namespace tsrn::lightwave
