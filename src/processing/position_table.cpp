/*
 * An open-addressing hash table that stores vertex numbers with their hashes and reads the
 * positions from the caller's array. Since nothing is ever removed, a free slot ends a search for
 * certain.
 */
#include "processing/position_table.h"

#include <bit>

#include "core/vector_maths.h"

namespace tsrn {
namespace {

constexpr std::size_t kFewestSlots = 8;

/// A quarter of the slots stays free.
std::size_t SlotsNeeded(std::size_t positions) {
    // For 5 positions this gives 7, which fits in 8 slots; the sixth gives 9 and makes the table
    // grow to 16.
    return positions + positions / 3 + 1;
}

}  // namespace

std::uint32_t HashPosition(const Vec3& position) {
    constexpr std::uint64_t kGoldenRatio = 0x9E3779B97F4A7C15;
    constexpr int kHalfWord = 32;
    std::uint64_t hash = 0;
    for (const double coordinate : {position.x, position.y, position.z}) {
        // Adding 0 gives the two zeros the same bits.
        hash ^= std::bit_cast<std::uint64_t>(coordinate + 0.0);
        hash = (hash ^ (hash >> kHalfWord)) * kGoldenRatio;
    }
    // The low bits of a product depend only on the low bits of its factors, so the better mixed
    // upper half is returned.
    return static_cast<std::uint32_t>(hash >> kHalfWord);
}

PositionTable::PositionTable(const tag_FVECTORS& vertices, int expectedPositions)
    : vertices_(vertices), slots_(std::bit_ceil(std::max(SlotsNeeded(expectedPositions), kFewestSlots))) {}

int PositionTable::FindOrFile(const Vec3& position, int vertex) {
    if (!IsFinite(position)) return vertex;
    const std::uint32_t hash = HashPosition(position);
    std::size_t slot = Wrap(hash);
    for (; slots_[slot].vertex != kFree; slot = Wrap(slot + 1)) {
        // Different positions can share a hash, so the position decides; comparing hashes first
        // spares most reads of the vertex array.
        if (slots_[slot].hash == hash && vertices_[slots_[slot].vertex].position == position)
            return slots_[slot].vertex;
    }
    // The new vertex itself is not read here, nor in Grow, which is why the caller may append it
    // afterwards.
    slots_[slot] = {hash, vertex};
    if (SlotsNeeded(++used_) > slots_.size()) Grow();
    return vertex;
}

void PositionTable::Prefetch(const Vec3& position) const {
    __builtin_prefetch(&slots_[Wrap(HashPosition(position))]);
}

void PositionTable::Grow() {
    for (const Slot& filed : std::exchange(slots_, LargeVector<Slot>(2 * slots_.size()))) {
        if (filed.vertex == kFree) continue;
        // Filed positions all differ, so a free slot is enough. Hash 13 moves from slot 5 of 8 to
        // slot 13 of 16.
        std::size_t slot = Wrap(filed.hash);
        while (slots_[slot].vertex != kFree) slot = Wrap(slot + 1);
        slots_[slot] = filed;
    }
}

}  // namespace tsrn
