// Prints the speed and memory budgets as measured, each conversion in a process of its own. Use the release build.
//
//     tsrn_budgets [WORD...]     all rows, or those whose title holds one of the words
//
// Each row is also run at a quarter of its size; "growth" is how many times longer the full size takes.
#include <fmt/format.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "generated_models.h"
#include "measured_process.h"
#include "tsrn/tsrn.h"

namespace tsrn::bench {
namespace {

namespace fs = std::filesystem;

constexpr int kNone = -1;
constexpr int kMillion = 1'000'000;
constexpr int kSizeStep = 4;
constexpr double kMostGrowth = 5;
constexpr int kRuns = 3;
constexpr std::string_view kConvertFlag = "--convert";

struct Format {
    std::string_view extension;
    int read = kNone;
    int write = kNone;
};

constexpr Format kObj{".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT};
constexpr Format kStl{".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY};
constexpr Format kCollada{".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA};
constexpr Format kDxf{".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF};
constexpr Format kSrtm{".hgt", TSRN_READ_SRTM};
constexpr Format kNothing{};

using Generator = std::function<void(const std::string& path, int size)>;

struct Row {
    std::string title;
    Generator generate;
    int size;
    Format from;
    Format to;
    std::optional<Cost> budget;
    bool scales = true;
};

/// The work that is measured: start, read, write, stop.
bool Convert(int readFormat, const char* input, int writeFormat, const char* output) {
    if (!Tsrn_Start()) return false;
    const bool read = Tsrn_Read(readFormat, input, 1);
    if (read && writeFormat != kNone) Tsrn_Write(writeFormat, output, 1);
    Tsrn_Stop();
    return read && (writeFormat == kNone || fs::exists(output));
}

std::optional<Cost> RunConversion(const Format& from, const std::string& input, const Format& to,
                                  const std::string& output) {
    return RunSelf({std::string(kConvertFlag), std::to_string(from.read), input, std::to_string(to.write), output});
}

Generator ObjGridAs(const Format& format) {
    return [format](const std::string& path, int size) {
        WriteObjGrid(path + ".obj", size);
        RunConversion(kObj, path + ".obj", format, path);
    };
}

std::vector<Row> Rows() {
    constexpr int kSrtmSamples = 3601 * 3601;
    return {
        {"1M triangles, OBJ with UVs and normals to binary STL", WriteObjGrid, kMillion, kObj, kStl, Cost{1.2, 450}},
        {"1M triangles, binary STL to OBJ", WriteStlGrid, kMillion, kStl, kObj, Cost{1.2, 550}},
        {"1M triangles, Collada to OBJ", ObjGridAs(kCollada), kMillion, kCollada, kObj, Cost{1.8, 550}},
        {"1M triangles, OBJ to Collada", WriteObjGrid, kMillion, kObj, kCollada, Cost{1.8, 550}},
        {"1M 3DFACE entities, DXF to OBJ", WriteDxfGrid, kMillion, kDxf, kObj, Cost{2.5, 650}},
        {"3601 x 3601 SRTM tile, read", WriteSrtmTile, kSrtmSamples, kSrtm, kNothing, Cost{0.15, 100}, false},
        {"start, convert a cube, stop", WriteObjCubes, 1, kObj, kStl, Cost{0.04, 30}, false},
        {"40,000 layers, OBJ to OBJ", WriteObjCubes, 40'000, kObj, kObj, std::nullopt},
    };
}

/// The fastest of a few runs.
std::optional<Cost> Measure(const Row& row, int size, const fs::path& folder) {
    fs::remove_all(folder);
    fs::create_directory(folder);
    // An SRTM tile is placed by its name; the other readers do not mind it.
    const std::string input = folder / fmt::format("N00E000{}", row.from.extension);
    row.generate(input, size);
    std::optional<Cost> best;
    for (int run = 0; run < kRuns; ++run) {
        const auto cost = RunConversion(row.from, input, row.to, folder / fmt::format("out{}", row.to.extension));
        if (!cost) return std::nullopt;
        if (!best || cost->seconds < best->seconds) best = cost;
    }
    return best;
}

/// Prints the row's line of the table. False when it fails or misses its budget.
bool Report(const Row& row, const fs::path& folder) {
    const std::optional<Cost> cost = Measure(row, row.size, folder);
    if (!cost) {
        fmt::print("| {} | | | | | FAILED |\n", row.title);
        return false;
    }
    const std::optional<Cost> quarter = row.scales ? Measure(row, row.size / kSizeStep, folder) : std::nullopt;
    const double growth = quarter ? cost->seconds / quarter->seconds : 0;
    const Cost budget = row.budget.value_or(*cost);
    const bool kept = cost->seconds <= budget.seconds && cost->peakMiB <= budget.peakMiB && growth <= kMostGrowth;
    fmt::print("| {} | {:.3f} s | {:.0f} MiB | {} | {} | {} |\n", row.title, cost->seconds, cost->peakMiB,
               quarter ? fmt::format("{:.1f}", growth) : "",
               row.budget ? fmt::format("{} s, {} MiB", budget.seconds, budget.peakMiB) : "", kept ? "ok" : "MISSED");
    return kept;
}

bool RunTable(std::span<const std::string> words) {
    std::vector<Row> rows = Rows();
    std::erase_if(rows, [&](const Row& row) {
        const auto picks = [&](const std::string& word) { return row.title.find(word) != word.npos; };
        return !words.empty() && std::ranges::none_of(words, picks);
    });

    std::string folder = fs::temp_directory_path() / "tsrn-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return false;
    fmt::print("| work | time | peak memory | growth | budget | |\n|---|---|---|---|---|---|\n");
    bool allKept = true;
    for (const Row& row : rows) {
        allKept = Report(row, fs::path(folder) / "row") && allKept;
        std::fflush(stdout);
    }
    fs::remove_all(folder);
    return allKept;
}

}  // namespace
}  // namespace tsrn::bench

int main(int argc, char** argv) {
    using namespace tsrn::bench;
    const std::vector<std::string> words(argv + 1, argv + argc);
    const bool converts = words.size() == 5 && words[0] == kConvertFlag;
    const bool done = converts ? Convert(std::stoi(words[1]), words[2].c_str(), std::stoi(words[3]), words[4].c_str())
                               : RunTable(words);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
