#pragma once

#include <cstddef>
#include <vector>

#include "platform/large_memory.h"

namespace tsrn {

template <class T>
struct LargeAllocator {
    using value_type = T;

    LargeAllocator() = default;
    template <class Other>
    LargeAllocator(const LargeAllocator<Other>&) {}

    T* allocate(std::size_t count) { return static_cast<T*>(platform::AllocateArray(count * sizeof(T))); }
    void deallocate(T* items, std::size_t count) { platform::FreeArray(items, count * sizeof(T)); }
    bool operator==(const LargeAllocator&) const = default;
};

/// A vector for what grows with the size of a model. From a megabyte up it is several times cheaper to fill.
template <class T>
using LargeVector = std::vector<T, LargeAllocator<T>>;

}  // namespace tsrn
