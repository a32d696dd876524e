/*
 * Rebuilds a folder name step by step, ending each kept step in "/", so "a//b" gives "a/b/".
 */
#include "core/kml_settings.h"

#include <algorithm>
#include <string_view>

#include "core/path.h"

namespace tsrn {

std::string KmlSubfolder::Prefix() const {
    std::string prefix;
    for (std::string_view rest = use ? std::string_view(name) : ""; !rest.empty();) {
        const std::string_view step(rest.begin(), std::ranges::find_if(rest, IsPathSeparator));
        if (!step.empty() && step != "." && step != "..") prefix.append(step).push_back('/');
        // The last step may have no separator to remove.
        rest.remove_prefix(std::min(step.size() + 1, rest.size()));
    }
    return prefix;
}

}  // namespace tsrn
