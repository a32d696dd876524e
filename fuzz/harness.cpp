// The libFuzzer entry for every target. The variable TSRN_FUZZ_FORMAT names the target; scripts/fuzz sets it.
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "fuzz/repair.h"
#include "fuzz/targets.h"
#include "tsrn/tsrn.h"

namespace {

struct ScratchFolder {
    ScratchFolder() { std::filesystem::create_directories(path); }
    ~ScratchFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path path = std::filesystem::temp_directory_path() / ("tsrn-fuzz-" + std::to_string(getpid()));
};

const tsrn::fuzz::Target* target;

/// Writing every format takes longer than reading, and it is the readers that meet hostile input.
bool IsWorthWriting(std::string_view input) {
    constexpr unsigned kReadsPerWrite = 7;
    return tsrn::fuzz::ChecksumOf(input) % kReadsPerWrite == 0;
}

}  // namespace

/// fontconfig keeps parts of its configuration by offsets, which the leak check cannot follow.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
}

/// Fresh pages are what the sanitizer spends most time on, so freed memory is kept and used again soon.
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options() {
    return "quarantine_size_mb=16:allocator_release_to_os_interval_ms=-1:malloc_context_size=8";
}

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* data, std::size_t size, std::size_t maxSize);

extern "C" __attribute__((visibility("default"))) std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data,
                                                                                      std::size_t size,
                                                                                      std::size_t maxSize,
                                                                                      unsigned seed) {
    constexpr unsigned kTurnsPerUnrepaired = 16;
    if (target->mutate) {
        const std::string changed = target->mutate({reinterpret_cast<const char*>(data), size}, seed);
        return changed.copy(reinterpret_cast<char*>(data), maxSize);
    }
    size = LLVMFuzzerMutate(data, size, maxSize);
    if (seed % kTurnsPerUnrepaired != 0) tsrn::fuzz::RepairChecks({data, size});
    return size;
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    const char* name = std::getenv("TSRN_FUZZ_FORMAT");
    target = tsrn::fuzz::FindTarget(name ? name : "");
    if (!target) {
        std::fputs("TSRN_FUZZ_FORMAT must name a target of fuzz/targets.cpp\n", stderr);
        std::exit(EXIT_FAILURE);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const ScratchFolder folder;
    const std::string_view input(reinterpret_cast<const char*>(data), size);
    // A fresh library for each input, so that a finding depends on that input alone.
    Tsrn_Start();
    if (tsrn::fuzz::Read(*target, input, folder.path) && IsWorthWriting(input)) tsrn::fuzz::Write(input);
    Tsrn_Stop();
    return 0;
}
