#include "platform/large_memory.h"

#include <sys/mman.h>

#include <array>
#include <bit>
#include <cstdint>
#include <new>
#include <utility>

namespace tsrn::platform {
namespace {

constexpr std::size_t kHugePageSize = std::size_t{2} << 20;
constexpr std::size_t kCacheLine = 64;
constexpr std::size_t kSmallestHugeArray = kHugePageSize / 2;

// AddressSanitizer sees an overrun or a leak only in what comes from the heap.
#if defined(__has_feature)
constexpr bool kHeapOnly = __has_feature(address_sanitizer);
#elif defined(__SANITIZE_ADDRESS__)
constexpr bool kHeapOnly = true;
#else
constexpr bool kHeapOnly = false;
#endif

std::size_t WholeHugePages(std::size_t size) {
    return (size + kHugePageSize - 1) / kHugePageSize * kHugePageSize;
}

std::size_t OffsetInHugePage(const void* address) {
    return reinterpret_cast<std::uintptr_t>(address) % kHugePageSize;
}

std::byte* HugePageOf(void* address) {
    return static_cast<std::byte*>(address) - OffsetInHugePage(address);
}

/// A huge page must begin at a multiple of its size, so one more is mapped and the ends are cut off.
void* MapAligned(std::size_t size) {
    void* mapped = mmap(nullptr, size + kHugePageSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapped == MAP_FAILED) throw std::bad_alloc();
    const std::size_t before = (kHugePageSize - OffsetInHugePage(mapped)) % kHugePageSize;
    std::byte* start = static_cast<std::byte*>(mapped) + before;
    if (before > 0) munmap(mapped, before);
    munmap(start + size, kHugePageSize - before);
    return start;
}

void* MapHugePages(std::size_t size) {
    void* start = MapAligned(size);
    madvise(start, size, MADV_HUGEPAGE);
    return start;
}

// The pools for arrays of any size: two to each doubling, so that no more than a third of a block is left over.
constexpr std::size_t kSmallestPooled = 32;
constexpr std::size_t kSizeClasses = 25;

constexpr std::size_t SizeOfClass(std::size_t index) {
    return (index % 2 == 0 ? kSmallestPooled : kSmallestPooled * 3 / 2) << index / 2;
}

template <std::size_t... kIndices>
constexpr std::array<BlockPool, kSizeClasses> MakePools(std::index_sequence<kIndices...>) {
    return {BlockPool(SizeOfClass(kIndices))...};
}

constinit std::array<BlockPool, kSizeClasses> g_sizeClassPools = MakePools(std::make_index_sequence<kSizeClasses>());

/// Null for what the heap is to hold.
BlockPool* PoolFor(std::size_t size) {
    if (kHeapOnly || size == 0 || size > SizeOfClass(kSizeClasses - 1)) return nullptr;
    const std::size_t powerOfTwo = 2 * std::bit_width((size - 1) / kSmallestPooled);
    const bool smallerWillDo = powerOfTwo > 0 && size <= SizeOfClass(powerOfTwo - 1);
    return &g_sizeClassPools[smallerWillDo ? powerOfTwo - 1 : powerOfTwo];
}

}  // namespace

void* AllocatePooled(std::size_t size) {
    BlockPool* pool = PoolFor(size);
    return pool ? pool->Allocate() : ::operator new(size);
}

void FreePooled(void* array, std::size_t size) noexcept {
    BlockPool* pool = PoolFor(size);
    pool ? pool->Free(array) : ::operator delete(array);
}

void* AllocateArray(std::size_t size) {
    return kHeapOnly || size < kSmallestHugeArray ? ::operator new(size) : MapHugePages(WholeHugePages(size));
}

void FreeArray(void* array, std::size_t size) noexcept {
    if (kHeapOnly || size < kSmallestHugeArray) return ::operator delete(array);
    munmap(array, WholeHugePages(size));
}

/// Stands near the start of a huge page; the blocks follow it.
struct alignas(std::max_align_t) BlockPool::Chunk {
    struct FreeBlock {
        FreeBlock* next;
    };

    /// Were all at the very start, they would push each other out of the processor's cache, which has only a few places
    /// for addresses that are so far alike.
    static std::byte* PlaceIn(std::byte* hugePage) {
        constexpr std::size_t kPlaces = 32;
        return hugePage + reinterpret_cast<std::uintptr_t>(hugePage) / kHugePageSize % kPlaces * kCacheLine;
    }
    static Chunk& Of(void* block) { return *reinterpret_cast<Chunk*>(PlaceIn(HugePageOf(block))); }

    Chunk* previous = nullptr;
    Chunk* next = nullptr;
    FreeBlock* freed = nullptr;
    std::size_t untouched = OffsetInHugePage(this + 1);  ///< The offset of what was never handed out.
    int blocksInUse = 0;
};

void* BlockPool::Allocate() {
    if (UsesHeap()) return ::operator new(blockSize_);
    if (onAllocate) onAllocate();
    if (!open_) AddChunk();

    Chunk& chunk = *open_;
    void* block = chunk.freed;
    if (block) {
        chunk.freed = chunk.freed->next;
    } else {
        block = HugePageOf(&chunk) + std::exchange(chunk.untouched, chunk.untouched + blockSize_);
    }
    ++chunk.blocksInUse;
    if (!HasRoom(chunk)) Close(chunk);
    return block;
}

void BlockPool::Free(void* block) noexcept {
    if (UsesHeap()) return ::operator delete(block);

    Chunk& chunk = Chunk::Of(block);
    if (!HasRoom(chunk)) Open(chunk);
    chunk.freed = new (block) Chunk::FreeBlock{chunk.freed};
    if (--chunk.blocksInUse == 0 && (chunk.previous || chunk.next)) RemoveChunk(chunk);
}

void BlockPool::ReleaseSparePages() noexcept {
    for (BlockPool* pool = std::exchange(firstInUse_, nullptr); pool;) {
        for (Chunk* chunk = pool->open_; chunk;) {
            Chunk& candidate = *chunk;
            chunk = candidate.next;
            if (candidate.blocksInUse == 0) pool->RemoveChunk(candidate);
        }
        BlockPool& done = *pool;
        pool = done.nextInUse_;
        if (done.chunkCount_ > 0) done.nextInUse_ = std::exchange(firstInUse_, &done);
    }
}

/// A free block holds a pointer, and large blocks would leave much of a huge page over.
bool BlockPool::UsesHeap() const {
    return kHeapOnly || blockSize_ % alignof(Chunk::FreeBlock) != 0 || blockSize_ > kHugePageSize / 4;
}

bool BlockPool::HasRoom(const Chunk& chunk) const {
    return chunk.freed || chunk.untouched + blockSize_ <= kHugePageSize;
}

void BlockPool::AddChunk() {
    void* hugePage = chunkCount_ > 0 ? MapHugePages(kHugePageSize) : MapAligned(kHugePageSize);
    Open(*new (Chunk::PlaceIn(static_cast<std::byte*>(hugePage))) Chunk);
    if (chunkCount_++ == 0) nextInUse_ = std::exchange(firstInUse_, this);
}

void BlockPool::RemoveChunk(Chunk& chunk) {
    Close(chunk);
    munmap(HugePageOf(&chunk), kHugePageSize);
    --chunkCount_;
}

void BlockPool::Open(Chunk& chunk) {
    chunk.previous = nullptr;
    chunk.next = std::exchange(open_, &chunk);
    if (chunk.next) chunk.next->previous = &chunk;
}

void BlockPool::Close(Chunk& chunk) {
    (chunk.previous ? chunk.previous->next : open_) = chunk.next;
    if (chunk.next) chunk.next->previous = chunk.previous;
}

}  // namespace tsrn::platform
