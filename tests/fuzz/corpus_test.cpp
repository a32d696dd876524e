// Replays the fuzzer's seeds and past findings. It is at its strongest in the sanitize build.
#include <filesystem>

#include "fuzz/repair.h"
#include "fuzz/targets.h"
#include "support/library_test.h"

namespace tsrn::test {
namespace {

namespace fs = std::filesystem;

// Gives the names of the entries in the corpus folder, in the unspecified order of the directory
// iterator. The result serves both as the set to check targets against and as the parameters of
// the suite below.
std::vector<std::string> CorpusNames() {
    std::vector<std::string> names;
    for (const auto& entry : fs::directory_iterator(SourcePath("fuzz/corpus")))
        names.push_back(entry.path().filename());
    return names;
}

TEST(Seeds, AreThereForEveryTarget) {
    // The suite below walks the folders, not the targets, so a target without a folder would pass
    // unnoticed without this check.
    for (const fuzz::Target& target : fuzz::Targets())
        EXPECT_THAT(CorpusNames(), testing::Contains(target.name)) << "make a folder for it in fuzz/corpus";
}

class Corpus : public LibraryTest, public testing::WithParamInterface<std::string> {};

TEST_P(Corpus, IsSurvivedWholeAndCut) {
    constexpr std::size_t kCuts = 8;
    const fuzz::Target* target = fuzz::FindTarget(GetParam());
    ASSERT_NE(target, nullptr) << "no such target in fuzz/targets.cpp";

    bool anyLoads = false;
    for (const auto& entry : fs::directory_iterator(SourcePath("fuzz/corpus/" + GetParam()))) {
        const std::string input = ReadFile(entry.path().string());
        for (std::size_t cut = 1; cut < kCuts; ++cut) {
            // The cuts keep 1/8 to 7/8 of the input, rounded down: 100 bytes give 12, 25, 37, 50
            // and so on.
            std::string part = input.substr(0, input.size() * cut / kCuts);
            // RepairChecks gets the bytes of the copy, so the input stays as it was on disk.
            fuzz::RepairChecks({reinterpret_cast<std::uint8_t*>(part.data()), part.size()});
            const bool loads = fuzz::Read(*target, part, folder());
            // Writing every format takes longest, and what loads of one half stands for the other parts.
            if (loads && cut == kCuts / 2) fuzz::Write(part);
        }
        // A single seed may fail to load; the folder as a whole may not.
        if (!fuzz::Read(*target, input, folder())) continue;
        fuzz::Write(input);
        anyLoads = true;
    }
    EXPECT_TRUE(anyLoads) << "the fuzzer needs a seed that gives a model";
}

// The folder name becomes the test name, so it may hold only letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, Corpus, testing::ValuesIn(CorpusNames()), [](const auto& info) { return info.param; });

}  // namespace
}  // namespace tsrn::test
