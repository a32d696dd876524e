/*
 * Makes memory run out at a chosen allocation, so that tests can drive the code through its
 * failure paths. While a FailingMemory object lives, operator new, the block pool and, if asked
 * for, the C functions share one countdown; when it is used up, the next request fails in the
 * manner of its own interface.
 */
#include "exhaustion/failing_memory.h"

#include <cerrno>
#include <cstdlib>
#include <new>

#include "core/scope_guard.h"
#include "platform/large_memory.h"

namespace tsrn::test {
namespace {

// Armed per thread, so other threads neither fail nor touch the shared countdown.
thread_local bool g_armed = false;
int g_successesLeft = 0;
Shortage g_shortage = Shortage::Passing;
Malloc g_malloc = Malloc::Fails;

bool NextFails() {
    // With two successes the count runs 1, 0, -1, so the third request is the first to fail.
    if (!g_armed || --g_successesLeft >= 0) return false;
    // A passing shortage disarms itself after one failure, while a lasting one keeps failing.
    g_armed = g_shortage == Shortage::Lasting;
    errno = ENOMEM;
    return true;
}

// Without the C replacements below nothing calls this, hence the attribute.
[[maybe_unused]] bool MallocFails() {
    return g_malloc == Malloc::Fails && NextFails();
}

/// For an allocation that has been counted already.
void* Allocate(std::size_t size) {
    // The malloc called here may be the replacement below, which would count the same request
    // twice, so counting pauses until the block is handed out.
    const ScopedValue counted(g_armed, false);
    return std::malloc(size);
}

void ThrowIfNextFails() {
    if (NextFails()) throw std::bad_alloc();
}

}  // namespace

FailingMemory::FailingMemory(int successes, Shortage shortage, Malloc malloc) {
    g_malloc = malloc;
    platform::BlockPool::onAllocate = ThrowIfNextFails;
    g_successesLeft = successes;
    g_shortage = shortage;
    // Set last, so that nothing done during the setup is counted.
    g_armed = true;
}

FailingMemory::~FailingMemory() {
    g_armed = false;
}

bool FailingMemory::HasStruck() {
    // The count drops below zero only when a request fails, so the answer holds even after
    // disarming.
    return g_successesLeft < 0;
}

}  // namespace tsrn::test

// The shared libraries must find these in the program.
#define REPLACEMENT [[gnu::visibility("default"), gnu::used, gnu::noinline]]

REPLACEMENT void* operator new(std::size_t size) {
    tsrn::test::ThrowIfNextFails();
    return tsrn::test::Allocate(size);
}

REPLACEMENT void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
    return tsrn::test::NextFails() ? nullptr : tsrn::test::Allocate(size);
}

REPLACEMENT void operator delete(void* block) noexcept {
    std::free(block);
}

REPLACEMENT void operator delete(void* block, std::size_t) noexcept {
    std::free(block);
}

#ifndef TSRN_SANITIZED

// NOLINTBEGIN: the C library chose these names.
extern "C" {

// The C library's own entry points; forwarding to plain malloc would make the replacement call
// itself without end.
void* __libc_malloc(std::size_t size);
void* __libc_calloc(std::size_t count, std::size_t size);
void* __libc_realloc(void* block, std::size_t size);

REPLACEMENT void* malloc(std::size_t size) noexcept {
    return tsrn::test::MallocFails() ? nullptr : __libc_malloc(size);
}

REPLACEMENT void* calloc(std::size_t count, std::size_t size) noexcept {
    return tsrn::test::MallocFails() ? nullptr : __libc_calloc(count, size);
}

REPLACEMENT void* realloc(void* block, std::size_t size) noexcept {
    return tsrn::test::MallocFails() ? nullptr : __libc_realloc(block, size);
}
}
// NOLINTEND

#endif
