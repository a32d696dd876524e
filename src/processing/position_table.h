#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "core/geometry.h"
#include "core/large_vector.h"

namespace tsrn {

/// The same for equal positions, and mixed well enough for a table of any size.
std::uint32_t HashPosition(const Vec3& position);

/// Finds the first vertex of an array that lies at exactly a position. A reader whose format repeats a point for every
/// face can use it to store each point once, where the clean-up would merge them anyway.
class PositionTable {
public:
    /// The array may grow, but the vertices that are filed must not move.
    PositionTable(const tag_FVECTORS& vertices, int expectedPositions);

    /// The vertex that is filed at this position. Without one, `vertex` is filed and returned; it must be in the array,
    /// at that position, by the next call. A position that is not finite is like no other.
    int FindOrFile(const Vec3& position, int vertex);

    /// Says that this position will soon be looked for.
    void Prefetch(const Vec3& position) const;

private:
    static constexpr int kFree = -1;

    struct Slot {
        std::uint32_t hash = 0;
        int vertex = kFree;
    };

    std::size_t Wrap(std::size_t slot) const { return slot & (slots_.size() - 1); }
    void Grow();

    const tag_FVECTORS& vertices_;
    LargeVector<Slot> slots_;  ///< A power of two, with linear probing.
    std::size_t used_ = 0;
};

}  // namespace tsrn
