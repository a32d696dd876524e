/*
 * Turns an errno into a thrown or counted failure, and tests for free resources by briefly taking
 * them and giving them back.
 */
#include "platform/shortage.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <cstddef>
#include <new>

#include "platform/task.h"

namespace tsrn::platform {
namespace {

// Each level of the recursion holds its descriptor until the deeper ones have returned, so a count
// of 16 needs 16 free at once. An open that fails for another reason counts as enough.
bool HasDescriptors(int count) {
    if (count == 0) return true;
    const int descriptor = open("/", O_PATH | O_CLOEXEC);
    if (descriptor < 0) return errno != EMFILE && errno != ENFILE;
    const bool hasOthers = HasDescriptors(count - 1);
    close(descriptor);
    return hasOthers;
}

bool HasAddressSpace(std::size_t size) {
    void* space = mmap(nullptr, size, PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    return space != MAP_FAILED && munmap(space, size) == 0;
}

}  // namespace

void FailOnShortage(int error) {
    if (error == ENOMEM) throw std::bad_alloc();
    if (error == EMFILE || error == ENFILE) ++Task::status.errorCounter;
}

bool HasRoomForPlugIns() {
    constexpr int kDescriptors = 16;
    constexpr std::size_t kAddressSpace = std::size_t{64} << 20;
    return HasDescriptors(kDescriptors) && HasAddressSpace(kAddressSpace);
}

}  // namespace tsrn::platform
