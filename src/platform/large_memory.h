// Memory for large models. Touching fresh memory for the first time can cost more than all the work on it, above all in
// a virtual machine; in the system's huge pages it costs a fraction. Where there are none, this is ordinary memory.
#pragma once

#include <cstddef>

namespace tsrn::platform {

/// For one array of any size; a small one comes from the heap. Throws `std::bad_alloc`.
void* AllocateArray(std::size_t size);
void FreeArray(void* array, std::size_t size) noexcept;

/// For one of a great many small arrays that last. They share huge pages with those of about their size. For use by one
/// thread. Throws `std::bad_alloc`.
void* AllocatePooled(std::size_t size);
void FreePooled(void* array, std::size_t size) noexcept;

/// Hands out blocks of one size, many to a huge page. A huge page goes back to the system with its last block, but for
/// one that is kept at hand. The first is of ordinary pages, so that a small model stays small. For use by one thread.
/// A pool must have static storage duration.
class BlockPool {
public:
    explicit constexpr BlockPool(std::size_t blockSize) : blockSize_(blockSize) {}

    /// Throws `std::bad_alloc`.
    void* Allocate();
    void Free(void* block) noexcept;

    /// Gives back the pages that any pool keeps at hand.
    static void ReleaseSparePages() noexcept;

    /// Called before a block is taken from a huge page. Tests throw from it, as they do from the heap.
    static inline void (*onAllocate)() = nullptr;

private:
    struct Chunk;

    bool UsesHeap() const;
    bool HasRoom(const Chunk& chunk) const;
    void AddChunk();
    void RemoveChunk(Chunk& chunk);
    void Open(Chunk& chunk);
    void Close(Chunk& chunk);

    std::size_t blockSize_;
    Chunk* open_ = nullptr;  ///< The first of the chunks that have room.
    int chunkCount_ = 0;
    BlockPool* nextInUse_ = nullptr;
    static inline constinit BlockPool* firstInUse_ = nullptr;  ///< Of the pools that have chunks.
};

}  // namespace tsrn::platform
