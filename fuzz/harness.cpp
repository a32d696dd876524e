// The libFuzzer entry for every reader. The variable TSRN_FUZZ_FORMAT names the target; scripts/fuzz sets it.
#include <unistd.h>

#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "fuzz/targets.h"
#include "tsrn/tsrn.h"

namespace {

struct ScratchFolder {
    ScratchFolder() { std::filesystem::create_directories(path); }
    ~ScratchFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path path = std::filesystem::temp_directory_path() / ("tsrn-fuzz-" + std::to_string(getpid()));
};

const tsrn::fuzz::Target* target;

}  // namespace

/// fontconfig keeps parts of its configuration by offsets, which the leak check cannot follow.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions() {
    return "leak:libfontconfig\n";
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
    // A fresh library for each input, so that a finding depends on that input alone.
    Tsrn_Start();
    tsrn::fuzz::ReadThenWrite(*target, {reinterpret_cast<const char*>(data), size}, folder.path);
    Tsrn_Stop();
    return 0;
}
