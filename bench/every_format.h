// The tables that go through all readers and writers. Each works in the empty `folder`.
#pragma once

#include <filesystem>

#include "table.h"

namespace tsrn::bench {

/// Every read and write number, on one large mesh, cloud, grid or picture.
void ReportEveryFormat(Table& table, const std::filesystem::path& folder);

/// Every mesh format, on a model of very many small layers.
void ReportManyLayers(Table& table, const std::filesystem::path& folder);

/// Every mesh writer, on a landscape.
void ReportLandscapeMeshes(Table& table, const std::filesystem::path& folder);

}  // namespace tsrn::bench
