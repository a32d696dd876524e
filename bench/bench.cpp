// Measures conversions against their budgets, each in a process of its own. Use the release build.
//
//     tsrn_bench               the main table
//     tsrn_bench WORD...       the rows, of the main table or of the other formats, whose title holds one of the words
//     tsrn_bench --all         every row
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

// Stands for a missing reader or writer. It also travels to the child process as the text "-1" and
// comes back unchanged, where it tells `Convert` to write nothing.
constexpr int kNone = -1;
constexpr int kMillion = 1'000'000;
constexpr int kSizeStep = 4;
constexpr double kMostGrowth = 5;
constexpr int kRuns = 3;
constexpr std::string_view kConvertFlag = "--convert";

struct Format {
    std::string_view name;
    std::string_view extension;
    int read = kNone;
    int write = kNone;
};

constexpr Format kObj{"OBJ", ".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT};
constexpr Format kStl{"binary STL", ".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY};
constexpr Format kCollada{"Collada", ".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA};
constexpr Format kDxf{"DXF", ".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF};
constexpr Format kSrtm{"SRTM", ".hgt", TSRN_READ_SRTM};
constexpr Format kNothing{};

/// Each is written from the OBJ grid and, where it has a reader, read back.
constexpr Format kOtherFormats[] = {
    {"text STL", ".stl", TSRN_READ_STL, TSRN_WRITE_STL_ASCII},
    kObj,
    kDxf,
    {"3D Studio", ".3ds", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_BINARY},
    {"3D Studio text", ".asc", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_ASCII},
    {"3DMF", ".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_BINARY},
    {"3DMF text", ".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_ASCII},
    {"DirectX", ".x", kNone, TSRN_WRITE_DIRECTX_ASCII},
    {"dotXSI", ".xsi", kNone, TSRN_WRITE_SOFTIMAGE},
    {"Imagine", ".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE2},
    {"Inventor", ".iv", kNone, TSRN_WRITE_INVENTOR},
    {"Kerkythea", ".xml", kNone, TSRN_WRITE_KERKYTHEA},
    {"KMZ", ".kmz", TSRN_READ_KMZ, TSRN_WRITE_KMZ},
    {"Lightscape", ".lp", TSRN_READ_LIGHTSCAPE, TSRN_WRITE_LIGHTSCAPE},
    {"LightWave", ".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE2},
    {"Maya", ".ma", kNone, TSRN_WRITE_MAYA_ASCII},
    {"MODO", ".lxo", TSRN_READ_MODO, TSRN_WRITE_MODO},
    {"POV-Ray", ".pov", kNone, TSRN_WRITE_POVRAY},
    {"RealiMation", ".rbs", TSRN_READ_REALIMATION, TSRN_WRITE_REALIMATION},
    {"RenderWare", ".rwx", TSRN_READ_RENDERWARE, TSRN_WRITE_RENDERWARE},
    {"Sculpt", ".scene", TSRN_READ_SCULPT, TSRN_WRITE_SCULPT},
    {"STK", ".mdl", TSRN_READ_STK, TSRN_WRITE_STK},
    {"trueSpace", ".cob", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_BINARY},
    {"VideoScape", ".geo", TSRN_READ_VIDEOSCAPE, TSRN_WRITE_VIDEOSCAPE},
    {"VRML 1", ".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML1},
    {"VRML 2", ".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML2},
    {"X3D", ".x3d", kNone, TSRN_WRITE_X3D},
    {"XAML", ".xaml", kNone, TSRN_WRITE_XAML},
    {"XGL", ".xgl", TSRN_READ_XGL, TSRN_WRITE_XGL},
};

using Generator = std::function<void(const std::string& path, int size)>;

struct Row {
    std::string title;
    Generator generate;
    int size;
    Format from;
    Format to;
    // Without one, time and memory are printed but cannot fail the row; growth still can.
    std::optional<Cost> budget;
    // False where a quarter of the size makes no sense: a single cube would become 1 / 4 = 0
    // cubes, and a tile has a fixed number of samples. Such a row is not judged by growth.
    bool scales = true;
};

/// The work that is measured: start, read, write, stop.
bool Convert(int readFormat, const char* input, int writeFormat, const char* output) {
    if (!Tsrn_Start()) return false;
    // The process runs unattended, so a question about dividing the model would find nobody to
    // answer it.
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    const bool read = Tsrn_Read(readFormat, input, 1);
    if (read && writeFormat != kNone) Tsrn_Write(writeFormat, output, 1);
    Tsrn_Stop();
    // The presence of the file decides whether the write went well. A row that only reads has no
    // file to look for.
    return read && (writeFormat == kNone || fs::exists(output));
}

// The order and number of these arguments must match what `main` unpacks. With any other count the
// child would take them for row words and run the table instead of the conversion.
std::optional<Cost> RunConversion(const Format& from, const std::string& input, const Format& to,
                                  const std::string& output) {
    return RunSelf({std::string(kConvertFlag), std::to_string(from.read), input, std::to_string(to.write), output});
}

// Makes a generator for a format by converting the OBJ grid into it, in a process whose cost is
// dropped. The grid of `N00E000.dae` is `N00E000.dae.obj`, so it cannot clash with the target even
// when the format is OBJ itself. The format is captured by copy because the generator outlives
// this call.
Generator ObjGridAs(const Format& format) {
    return [format](const std::string& path, int size) {
        WriteObjGrid(path + ".obj", size);
        RunConversion(kObj, path + ".obj", format, path);
    };
}

std::vector<Row> MainRows() {
    // 12,967,201 samples, an odd number, so a quarter of it is not a whole tile.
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

void AddOtherFormatRows(std::vector<Row>& rows) {
    constexpr Cost kBudget{2, 600};
    for (const Format& format : kOtherFormats) {
        rows.push_back({fmt::format("1M triangles, write {}", format.name), WriteObjGrid, kMillion, kObj, format, kBudget});
        if (format.read == kNone) continue;
        // The read is measured with `kNothing` as target, so no writer's time or memory is mixed
        // in.
        rows.push_back(
            {fmt::format("1M triangles, read {}", format.name), ObjGridAs(format), kMillion, format, kNothing, kBudget});
    }
}

/// The fastest of a few runs.
std::optional<Cost> Measure(const Row& row, int size, const fs::path& folder) {
    // Each call begins with an empty folder, so the quarter size never meets the files of the full
    // size. The input is then generated here, before the first measured run, and shared by all
    // runs.
    fs::remove_all(folder);
    fs::create_directory(folder);
    // An SRTM tile is placed by its name; the other readers do not mind it.
    const std::string input = folder / fmt::format("N00E000{}", row.from.extension);
    row.generate(input, size);
    std::optional<Cost> best;
    for (int run = 0; run < kRuns; ++run) {
        const auto cost = RunConversion(row.from, input, row.to, folder / fmt::format("out{}", row.to.extension));
        if (!cost) return std::nullopt;
        // Only time decides, and the peak memory comes from that same run. Runs of 1.30 s with 440
        // MiB, 1.10 s with 455 MiB and 1.20 s with 445 MiB give 1.10 s with 455 MiB.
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
    // A row that does not scale gets 0, which passes the limit below, and its column stays empty.
    const double growth = quarter ? cost->seconds / quarter->seconds : 0;
    // A row without a budget is compared with its own cost, which it meets by definition.
    const Cost budget = row.budget.value_or(*cost);
    // With 1.00 s for the full size, a quarter in 0.22 s gives a growth of 4.5 and passes. A
    // quarter in 0.18 s gives 5.6 and misses, even when the time is within its budget.
    const bool kept = cost->seconds <= budget.seconds && cost->peakMiB <= budget.peakMiB && growth <= kMostGrowth;
    fmt::print("| {} | {:.3f} s | {:.0f} MiB | {} | {} | {} |\n", row.title, cost->seconds, cost->peakMiB,
               quarter ? fmt::format("{:.1f}", growth) : "",
               row.budget ? fmt::format("{} s, {} MiB", budget.seconds, budget.peakMiB) : "", kept ? "ok" : "MISSED");
    return kept;
}

bool RunTable(std::span<const std::string> words) {
    std::vector<Row> rows = MainRows();
    if (!words.empty()) AddOtherFormatRows(rows);
    // Without words the main rows all stay. Otherwise one matching word is enough, and case
    // matters: "DXF" keeps the DXF row of the main table and the rows that write and read DXF.
    std::erase_if(rows, [&](const Row& row) {
        const auto picks = [&](const std::string& word) { return word == "--all" || row.title.find(word) != word.npos; };
        return !words.empty() && std::ranges::none_of(words, picks);
    });

    // `mkdtemp` replaces the X's in place, so the path has to be a string that can be changed.
    std::string folder = fs::temp_directory_path() / "tsrn-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return false;
    fmt::print("| work | time | peak memory | growth | budget | |\n|---|---|---|---|---|---|\n");
    bool allKept = true;
    for (const Row& row : rows) {
        // `Report` stands on the left so that the remaining rows still run after one has missed.
        allKept = Report(row, fs::path(folder) / "row") && allKept;
        // Output to a pipe or file is buffered in blocks, which would hold back finished rows
        // while the next ones run.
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
