// Memory for what a model can have a great many of: layers, records, pages, and the nodes of their indexes.
#pragma once

#include <cassert>
#include <cstddef>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <set>
#include <unordered_map>

#include "platform/large_memory.h"

namespace tsrn {

/// Takes blocks of exactly `kCount` items from a pool of their own, and those of any other size from shared ones.
template <class T, std::size_t kCount = 1>
class PoolAllocator {
public:
    using value_type = T;
    template <class Other>
    struct rebind {
        using other = PoolAllocator<Other, kCount>;
    };

    PoolAllocator() = default;
    template <class Other>
    PoolAllocator(const PoolAllocator<Other, kCount>&) {}

    T* allocate(std::size_t count) {
        return static_cast<T*>(count == kCount ? pool_.Allocate() : platform::AllocatePooled(count * sizeof(T)));
    }
    void deallocate(T* items, std::size_t count) {
        count == kCount ? pool_.Free(items) : platform::FreePooled(items, count * sizeof(T));
    }
    bool operator==(const PoolAllocator&) const = default;

private:
    static inline constinit platform::BlockPool pool_{sizeof(T) * kCount};
};

/// Makes `new` take every `T` from a pool. Nothing may derive from `T`.
template <class T>
struct Pooled {
    static void* operator new([[maybe_unused]] std::size_t size) {
        assert(size == sizeof(T));
        return PoolAllocator<T>().allocate(1);
    }
    static void operator delete(void* item) { PoolAllocator<T>().deallocate(static_cast<T*>(item), 1); }
};

template <class T>
using PooledList = std::list<T, PoolAllocator<T>>;

template <class T>
using PooledSet = std::set<T, std::less<T>, PoolAllocator<T>>;

template <class Key, class Value>
using PooledMap = std::map<Key, Value, std::less<Key>, PoolAllocator<std::pair<const Key, Value>>>;

template <class Key, class Value>
using PooledHashMap =
    std::unordered_map<Key, Value, std::hash<Key>, std::equal_to<Key>, PoolAllocator<std::pair<const Key, Value>>>;

}  // namespace tsrn
