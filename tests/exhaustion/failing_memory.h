#pragma once

namespace tsrn::test {

enum class Shortage {
    Passing,  ///< One allocation fails, as when it is a large one.
    Lasting,  ///< So do all after it.
};

/// While it lives, memory runs out after so many allocations: those of `new`, of the library's pools and, unless a
/// sanitizer has the heap, those of `malloc`.
class FailingMemory {
public:
    FailingMemory(int successes, Shortage shortage);
    FailingMemory(const FailingMemory&) = delete;
    FailingMemory& operator=(const FailingMemory&) = delete;
    ~FailingMemory();

    /// Whether an allocation has failed since the last of these was made.
    static bool HasStruck();
};

}  // namespace tsrn::test
