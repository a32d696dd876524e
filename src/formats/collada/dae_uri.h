// The path of an image is a URI. Many readers resolve no escapes, so only a path that is no URI without them has any.
#pragma once

#include <string>
#include <string_view>

namespace tsrn {

/// `path` as it is, unless it has a blank, a bracket, a second '#', or a '%' that starts no escape. Then all of these
/// characters are escaped.
std::string PathAsUri(std::string_view path);

/// The path of which `PathAsUri` makes `uri` by escaping it; `uri` itself when there is none.
std::string PathOfWrittenUri(std::string_view uri);

/// `name` as it is, or with '_' for each character but a blank that `PathAsUri` would escape. Readers that resolve no
/// other escape resolve that of a blank.
std::string WithoutNeedOfEscapes(std::string_view name);

}  // namespace tsrn
