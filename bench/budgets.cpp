// Prints the speed and memory budgets as measured, each piece of work in a process of its own. Use the release build.
//
//     tsrn_budgets [TABLE] [WORD...]
//
// Without a table it measures the most used conversions; `kTables` names the others. Words pick the rows whose title
// holds one of them. Each row is also run at a quarter of its size; "growth" is how many times longer the full size
// takes.
#include <algorithm>
#include <cstdlib>
#include <vector>

#include "conversion.h"
#include "every_format.h"
#include "inputs/meshes.h"
#include "inputs/terrain.h"
#include "table.h"
#include "tools.h"

namespace tsrn::bench {
namespace {

namespace fs = std::filesystem;

constexpr int kRuns = 3;

constexpr Format kStl{".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY};
constexpr Format kCollada{".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA};
constexpr Format kDxf{".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF};

struct UsualConversion {
    std::string_view title;
    Generator generate;
    int size;
    Format from;
    Format to;
    Cost budget;
    bool scales = true;
};

void WriteColladaGrid(const std::string& path, int size) {
    WriteObjGrid(path + ".obj", size);
    RunConversion(kObj, path + ".obj", kCollada, path);
}

constexpr UsualConversion kUsualConversions[] = {
    {"1M triangles, OBJ with UVs and normals to binary STL", WriteObjGrid, kMillion, kObj, kStl, {1.2, 450}},
    {"1M triangles, binary STL to OBJ", WriteStlGrid, kMillion, kStl, kObj, {1.2, 550}},
    {"1M triangles, Collada to OBJ", WriteColladaGrid, kMillion, kCollada, kObj, {1.8, 550}},
    {"1M triangles, OBJ to Collada", WriteObjGrid, kMillion, kObj, kCollada, {1.8, 550}},
    {"1M 3DFACE entities, DXF to OBJ", WriteDxfGrid, kMillion, kDxf, kObj, {2.5, 650}},
    {"3601 x 3601 SRTM tile, read", WriteSrtmHills, 3601 * 3601, kSrtm, kNothing, {0.15, 100}, false},
    {"start, convert a cube, stop", WriteObjCubes, 1, kObj, kStl, {0.04, 30}, false},
    {"40,000 layers, OBJ to OBJ", WriteObjCubes, 40'000, kObj, kObj, {kNoLimit, kNoLimit}},
};

void ReportUsualConversions(Table& table, const fs::path& folder) {
    for (const UsualConversion& row : kUsualConversions) {
        if (!table.Picks(row.title)) continue;
        const auto measure = [&](int size) {
            return RunConversion(row.from, GeneratedModel(folder / "row", row.from, size, row.generate), row.to,
                                 ModelPath(folder / "row" / "written", row.to, size));
        };
        table.Report({std::string(row.title), measure, row.size, row.budget, row.scales, kRuns});
        fs::remove_all(folder / "row");
    }
}

struct NamedTable {
    std::string_view flag;
    void (*report)(Table& table, const fs::path& folder);
};

constexpr NamedTable kTables[] = {
    {"--formats", ReportEveryFormat},
    {"--layers", ReportManyLayers},
    {"--landscapes", ReportLandscapeMeshes},
    {"--tools", ReportTools},
};

bool RunTable(std::span<const std::string> words) {
    std::string folder = fs::temp_directory_path() / "tsrn-bench-XXXXXX";
    if (!mkdtemp(folder.data())) return false;
    const NamedTable* named = std::ranges::find(kTables, words.empty() ? "" : words.front(), &NamedTable::flag);
    const bool isNamed = named != std::end(kTables);
    Table table(isNamed ? words.subspan(1) : words);
    (isNamed ? named->report : ReportUsualConversions)(table, folder);
    fs::remove_all(folder);
    return table.allKept();
}

}  // namespace
}  // namespace tsrn::bench

int main(int argc, char** argv) {
    const std::vector<std::string> words(argv + 1, argv + argc);
    const std::optional<bool> converted = tsrn::bench::ConvertIfAsked(words);
    const bool done = converted ? *converted : tsrn::bench::RunTable(words);
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
