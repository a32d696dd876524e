#pragma once

#include <span>
#include <string>

#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/object_lists.h"

namespace tsrn::lightwave {

/// Writes an LWO2 or LXO file. `colorLayers` are those that point clouds have been split into.
void WriteChunks(TTsrnBase& state, const std::string& path, FileKind kind, const ObjectLists& lists,
                 std::span<tag_LAYER_DATA* const> colorLayers);

}  // namespace tsrn::lightwave
