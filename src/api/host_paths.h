#pragma once

#include "core/path.h"
#include "core/text.h"

namespace tsrn::api {

/// Whether a host has given a file name that the interface can hold.
inline bool IsUsablePath(const char* path) {
    const std::size_t length = TextOrEmpty(path).size();
    return length > 0 && length <= kMaxPathLength;
}

}  // namespace tsrn::api
