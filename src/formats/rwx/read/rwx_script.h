#pragma once

#include <optional>
#include <string_view>

#include "formats/rwx/read/rwx_scene.h"

namespace tsrn::rwx {

/// Runs the commands of a script. Returns the number of the line that it could not get past, if there is one; the
/// scene then holds what came before.
std::optional<int> RunScript(TTsrnBase& state, std::string_view text, Scene& scene);

}  // namespace tsrn::rwx
