#pragma once

#include <filesystem>

#include "table.h"

namespace tsrn::bench {

/// The calls that build, rework and draw a model, each timed by itself. It works in the empty `folder`.
void ReportTools(Table& table, const std::filesystem::path& folder);

}  // namespace tsrn::bench
