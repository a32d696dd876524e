#pragma once

#include <optional>
#include <string>

#include "core/grid_topology.h"
#include "io/formats.h"

namespace tsrn {

struct Options;

/// What to tell the user when the grid is more than the format can hold; nothing when it fits.
std::optional<std::string> LandscapeLimitMessage(GridTopology grid, OutputFormat format, const Options& options);

}  // namespace tsrn
