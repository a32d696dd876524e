#pragma once

#include <cstddef>
#include <string_view>

namespace tsrn {

/// Asks for what a reader that goes through `rest` in short steps will come to soon. The processor does not look past
/// the end of a page by itself, and the pages of a mapped file lie anywhere.
inline void PrefetchAhead(std::string_view rest) {
    constexpr std::size_t kDistance = 1024;
    if (rest.size() > kDistance) __builtin_prefetch(rest.data() + kDistance);
}

}  // namespace tsrn
