#include "platform/file_mapping.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdint>

namespace tsrn::platform {
namespace {

constexpr std::size_t kMostMappings = 32;

/// The handler may run on any of the host's threads, and at any time.
struct Mapping {
    std::atomic<std::byte*> data;
    std::atomic<std::size_t> size;
};

std::array<Mapping, kMostMappings> g_mappings;
std::atomic<unsigned> g_losses;
std::size_t g_systemPageSize = 0;
struct sigaction g_hostBusAction;
bool g_handlesBusErrors = false;

Mapping* FindMapping(const std::byte* data) {
    const auto found = std::ranges::find_if(g_mappings, [&](const Mapping& mapping) { return mapping.data == data; });
    return found == g_mappings.end() ? nullptr : &*found;
}

/// Fills the mapping that holds `address` with zeros from there on; false when it lies in none.
bool ZeroLostPages(const void* address) {
    for (const Mapping& mapping : g_mappings) {
        std::byte* data = mapping.data;
        const std::size_t size = mapping.size;
        const std::size_t offset = reinterpret_cast<std::uintptr_t>(address) - reinterpret_cast<std::uintptr_t>(data);
        if (!data || offset >= size || mapping.data != data) continue;
        const std::size_t kept = offset - offset % g_systemPageSize;
        ++g_losses;
        return mmap(data + kept, size - kept, PROT_READ, MAP_PRIVATE | MAP_ANONYMOUS | MAP_FIXED, -1, 0) != MAP_FAILED;
    }
    return false;
}

bool HasHandler(const struct sigaction& action) {
    return action.sa_handler != SIG_DFL && action.sa_handler != SIG_IGN;
}

/// Does what the system would have done without the library's handler.
void PassOnToHost(int signal, siginfo_t* info, void* context) {
    const struct sigaction host = g_hostBusAction;
    // A crash reporter that asks to be called once counts on the repeated fault ending the process.
    if (!HasHandler(host) || host.sa_flags & SA_RESETHAND) std::signal(signal, SIG_DFL);
    if (!HasHandler(host)) {
        std::raise(signal);
    } else if (host.sa_flags & SA_SIGINFO) {
        host.sa_sigaction(signal, info, context);
    } else {
        host.sa_handler(signal);
    }
}

void OnBusError(int signal, siginfo_t* info, void* context) {
    const int interruptedError = errno;
    const bool isFault = info->si_code > 0;
    const bool settled = isFault ? ZeroLostPages(info->si_addr) : g_hostBusAction.sa_handler == SIG_IGN;
    errno = interruptedError;
    if (!settled) PassOnToHost(signal, info, context);
}

/// False on a thread that blocks the signal, where a fault ends the process whatever handler is set.
bool HandleBusErrors() {
    sigset_t blocked;
    struct sigaction action{};
    if (pthread_sigmask(SIG_BLOCK, nullptr, &blocked) != 0 || sigismember(&blocked, SIGBUS)) return false;
    if (sigaction(SIGBUS, nullptr, &action) != 0) return false;
    // A handler that the host has set on top of this one may pass signals down, and must not get them back.
    if (g_handlesBusErrors && HasHandler(action)) return true;

    // Known before the handler is set, since another thread may enter that at once. The host's mask and flags stay.
    g_hostBusAction = action;
    g_systemPageSize = static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
    action.sa_sigaction = OnBusError;
    action.sa_flags = static_cast<int>(action.sa_flags & ~SA_RESETHAND) | SA_SIGINFO;
    return g_handlesBusErrors = sigaction(SIGBUS, &action, nullptr) == 0;
}

void LeaveBusErrorsToHost() {
    struct sigaction current{};
    // A handler that the host has set meanwhile stays, and may pass signals on to this one.
    if (sigaction(SIGBUS, nullptr, &current) != 0 || current.sa_sigaction != OnBusError) return;
    sigaction(SIGBUS, &g_hostBusAction, nullptr);
    g_handlesBusErrors = false;
}

}  // namespace

std::byte* MapFile(int descriptor, std::size_t size) {
    Mapping* unused = FindMapping(nullptr);
    void* data = unused ? mmap(nullptr, size, PROT_READ, MAP_PRIVATE, descriptor, 0) : MAP_FAILED;
    if (data == MAP_FAILED) return nullptr;
    if (!HandleBusErrors()) {
        munmap(data, size);
        return nullptr;
    }
    unused->size = size;
    return unused->data = static_cast<std::byte*>(data);
}

void UnmapFile(std::byte* data, std::size_t size) {
    FindMapping(data)->data = nullptr;
    munmap(data, size);
    if (std::ranges::all_of(g_mappings, [](const Mapping& mapping) { return !mapping.data; })) LeaveBusErrorsToHost();
}

unsigned MappedFileLosses() {
    return g_losses;
}

}  // namespace tsrn::platform
