// Prints the speed and memory budgets as measured, each conversion in a process of its own. Use the release build.
//
//     tsrn_budgets [WORD...]              the most used conversions, or those whose title holds one of the words
//     tsrn_budgets --formats [WORD...]    every writer and reader, or those whose name holds one of the words
//
// Each row is also run at a quarter of its size; "growth" is how many times longer the full size takes.
#include <fmt/format.h>

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "conversion.h"
#include "every_format.h"
#include "generated_models.h"

namespace tsrn::bench {
namespace {

namespace fs = std::filesystem;

constexpr int kRuns = 3;
constexpr std::string_view kFormatsFlag = "--formats";

constexpr Format kStl{".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY};
constexpr Format kCollada{".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA};
constexpr Format kDxf{".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF};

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

bool Report(const Row& row, const fs::path& folder) {
    const std::optional<Cost> cost = Measure(row, row.size, folder);
    const std::optional<Cost> smaller = cost && row.scales ? Measure(row, row.size / kSizeStep, folder) : std::nullopt;
    return PrintRow(row.title, cost, smaller, row.budget);
}

bool ReportBudgets(std::span<const std::string> words, const fs::path& folder) {
    bool allKept = true;
    for (const Row& row : Rows()) {
        if (IsPicked(row.title, words)) allKept = Report(row, folder / "row") && allKept;
    }
    return allKept;
}

bool RunTable(std::span<const std::string> words) {
    std::string folder = fs::temp_directory_path() / "tsrn-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return false;
    PrintTableHead();
    const bool everyFormat = !words.empty() && words.front() == kFormatsFlag;
    const bool allKept = everyFormat ? ReportEveryFormat(words.subspan(1), folder) : ReportBudgets(words, folder);
    fs::remove_all(folder);
    return allKept;
}

}  // namespace
}  // namespace tsrn::bench

int main(int argc, char** argv) {
    const std::vector<std::string> words(argv + 1, argv + argc);
    const std::optional<bool> converted = tsrn::bench::ConvertIfAsked(words);
    const bool done = converted ? *converted : tsrn::bench::RunTable(words);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
