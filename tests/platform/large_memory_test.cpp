/*
 * Stresses the block pools, the pooled arrays and LargeVector by writing to their memory and
 * checking that it is still intact later. Overlaps show up as a changed fill byte or as two
 * addresses too close together.
 */
#include "platform/large_memory.h"

#include <random>

#include "core/large_vector.h"

namespace tsrn::platform {
namespace {

TEST(LargeMemory, BlocksNeverOverlapAsTheyComeAndGo) {
    constexpr std::size_t kBlockSize = 300'000;
    static BlockPool pool(kBlockSize);
    std::mt19937 random;
    std::vector<std::pair<char*, char>> blocks;
    const auto freeOne = [&] {
        // Moving the chosen block to the back lets it be removed without shifting the others.
        std::swap(blocks[random() % blocks.size()], blocks.back());
        const auto [block, fill] = blocks.back();
        // A block that overlapped this one would have overwritten one of its ends with its own
        // fill.
        EXPECT_TRUE(block[0] == fill && block[kBlockSize - 1] == fill);
        pool.Free(block);
        blocks.pop_back();
    };
    for (int round = 0; round < 20; ++round) {
        while (blocks.size() < 40) {
            const auto& [block, fill] =
                blocks.emplace_back(static_cast<char*>(pool.Allocate()), static_cast<char>(random()));
            std::memset(block, fill, kBlockSize);
        }
        for (std::size_t keep = random() % 20; blocks.size() > keep;) freeOne();
    }
    while (!blocks.empty()) freeOne();
}

TEST(LargeMemory, SparePagesGoBackButThoseInUseStay) {
    static BlockPool idle(64);
    static BlockPool busy(64);
    for (int round = 0; round < 2; ++round) {
        idle.Free(idle.Allocate());
        int* kept = new (busy.Allocate()) int(round);
        // The call names no pool, so it reaches both: one with nothing in use, the other with a
        // live number. The second round shows that a pool still works after giving its pages back.
        BlockPool::ReleaseSparePages();
        EXPECT_EQ(*kept, round);
        busy.Free(kept);
    }
}

TEST(LargeMemory, PooledArraysOfAnySizeDoNotOverlap) {
    // Up to 64 the sizes go up by one; beyond that the steps grow to about a 64th, which keeps the
    // number of rounds small.
    for (std::size_t size = 1; size < 300'000; size += 1 + size / 64) {
        auto* first = static_cast<char*>(AllocatePooled(size));
        auto* second = static_cast<char*>(AllocatePooled(size));
        EXPECT_GE(static_cast<std::size_t>(std::abs(second - first)), size);
        FreePooled(first, size);
        FreePooled(second, size);
    }
}

TEST(LargeMemory, AVectorKeepsItsItemsFromTheHeapToHugePages) {
    LargeVector<int> numbers;
    for (int number = 0; number < 1'000'000; ++number) numbers.push_back(number);
    // The sum of 0 to 999,999 does not fit into 32 bits, hence the 64-bit start value.
    EXPECT_EQ(std::accumulate(numbers.begin(), numbers.end(), std::int64_t{0}), 499'999'500'000);
}

}  // namespace
}  // namespace tsrn::platform
