#pragma once

namespace tsrn::test {

enum class Shortage {
    Passing,  ///< One allocation fails, as when it is a large one.
    Lasting,  ///< So do all after it.
};

/// Whether `malloc` fails too, which the C libraries use. It never does while a sanitizer has the heap.
enum class Malloc { Fails, Works };

/// While it lives, memory runs out after so many allocations of `new`, the library's pools and `malloc`.
class FailingMemory {
public:
    FailingMemory(int successes, Shortage shortage, Malloc malloc = Malloc::Fails);
    FailingMemory(const FailingMemory&) = delete;
    FailingMemory& operator=(const FailingMemory&) = delete;
    ~FailingMemory();

    /// Whether an allocation has failed since the last of these was made.
    static bool HasStruck();
};

}  // namespace tsrn::test
