/*
 * Pairs generated sources with the formats of two tables and measures each pair as a write, a read
 * or both. The public functions only choose the source, the budget and the format; `Report`
 * generates the input, has it written, and then reads back the file that the write left. Sources
 * of written formats stay in the folder and are shared between subjects, while a scratch folder is
 * deleted after each subject. Compile-time checks hold the tables against the library's lists of
 * read and write numbers.
 */
#include "every_format.h"

#include <algorithm>

#include "conversion.h"
#include "inputs/meshes.h"
#include "inputs/scans.h"
#include "inputs/terrain.h"

namespace tsrn::bench {
namespace {

namespace fs = std::filesystem;

constexpr Cost kBudget{2, 600};
// For models of very many layers, where neither time nor memory has a limit.
constexpr Cost kGrowthOnly{kNoLimit, kNoLimit};

/// A generated file that a measurement begins with.
struct Source {
    Generator generate;
    Format format;
    int size = kMillion;
    // Appears in the row's title and names the folder that keeps the source. Sources of the same
    // format and size but with different content need different words here, or one would be taken
    // for the other.
    std::string_view items = "triangles";
    // Small models are repeated within one process so that the work outweighs starting the
    // library.
    int times = 1;  ///< How often a process does the work.
};

// The grid sizes are squares of even numbers, so a quarter is again a whole square: 3600 x 3600
// becomes 1800 x 1800.
constexpr int kTileSize = 3600 * 3600;
/// Traced, it makes about a million triangles.
constexpr int kPictureSize = 5000 * 5000;
constexpr int kLargeGridSize = 1600 * 1600;
/// A larger grid is written at an interval, which would hide the growth.
constexpr int kLargestWholeGrid = 600 * 600;

constexpr Source kMesh{WriteObjGrid, kObj};
// 25 times 40,000 triangles is the same million that `kMesh` handles at once, so both can share a
// budget.
constexpr Source kSmallMesh{WriteObjGrid, kObj, 40'000, "triangles", 25};
constexpr Source kLayers{WriteObjTexturedCubes, kObj, 20'000, "layers"};
// 5 times 3,000 makes 15,000 layers in one process, though the file never holds more than 3,000.
constexpr Source kFewLayers{WriteObjTexturedCubes, kObj, 3'000, "layers", 5};
constexpr Source kLandscape{WriteSrtmHills, kSrtm, kLargestWholeGrid, "heights"};
// 100 times 6,400 makes 640,000 heights, in a grid small enough for the formats that refuse a
// large one.
constexpr Source kSmallLandscape{WriteSrtmHills, kSrtm, 80 * 80, "heights", 100};
constexpr Source kRepeatedLandscape{WriteSrtmHills, kSrtm, kLargestWholeGrid, "heights", 25};
constexpr Source kLargeLandscape{WriteSrtmHills, kSrtm, kLargeGridSize, "heights"};

// How much a format can hold, which decides the source that each table gives it. A new value needs
// a look at all three public functions, since each tests for different ones.
enum class Capacity {
    Any,
    SmallLandscapes,  ///< A layer that is too large is divided, but a landscape is refused.
    NoLandscapes,
    SmallFile,  ///< The limits hold for the whole file.
};

struct MeshFormat {
    std::string_view name;
    Format format;
    // With `Any` the format gets the full-size source in all three tables.
    Capacity capacity = Capacity::Any;
};

constexpr MeshFormat kMeshFormats[] = {
    {"Wavefront", {".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT}},
    {"STL text", {".stl", TSRN_READ_STL, TSRN_WRITE_STL_ASCII}},
    {"STL binary", {".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY}},
    {"DXF", {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF}},
    {"LightWave 1", {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE1}, Capacity::SmallFile},
    {"LightWave 2", {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE2}},
    {"MODO", {".lxo", TSRN_READ_MODO, TSRN_WRITE_MODO}},
    {"VideoScape", {".geo", TSRN_READ_VIDEOSCAPE, TSRN_WRITE_VIDEOSCAPE}, Capacity::SmallLandscapes},
    {"3D Studio binary", {".3ds", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_BINARY}, Capacity::SmallLandscapes},
    {"3D Studio text", {".asc", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_ASCII}, Capacity::SmallLandscapes},
    {"3D Metafile text", {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_ASCII}},
    {"3D Metafile binary", {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_BINARY}},
    {"trueSpace binary", {".cob", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_BINARY}},
    {"trueSpace text", {".coa", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_ASCII}},
    {"Imagine 1", {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE1}, Capacity::SmallLandscapes},
    {"Imagine 2", {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE2}},
    {"Turbo Silver", {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_TURBO_SILVER}, Capacity::SmallLandscapes},
    {"Sculpt", {".scene", TSRN_READ_SCULPT, TSRN_WRITE_SCULPT}, Capacity::SmallFile},
    {"Maya ASCII", {".ma", kNone, TSRN_WRITE_MAYA_ASCII}},
    {"RealiMation", {".rbs", TSRN_READ_REALIMATION, TSRN_WRITE_REALIMATION}},
    {"DirectX text", {".x", kNone, TSRN_WRITE_DIRECTX_ASCII}},
    {"DirectX binary", {".x", kNone, TSRN_WRITE_DIRECTX_BINARY}},
    {"POV-Ray", {".pov", kNone, TSRN_WRITE_POVRAY}},
    {"Softimage", {".xsi", kNone, TSRN_WRITE_SOFTIMAGE}},
    {"RenderWare", {".rwx", TSRN_READ_RENDERWARE, TSRN_WRITE_RENDERWARE}},
    {"VRML 1.0", {".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML1}},
    {"VRML 2.0", {".wrl", TSRN_READ_VRML, TSRN_WRITE_VRML2}},
    {"X3D", {".x3d", kNone, TSRN_WRITE_X3D}},
    {"Open Inventor", {".iv", kNone, TSRN_WRITE_INVENTOR}},
    {"XAML", {".xaml", kNone, TSRN_WRITE_XAML}},
    {"Collada", {".dae", TSRN_READ_COLLADA, TSRN_WRITE_COLLADA}},
    {"KMZ", {".kmz", TSRN_READ_KMZ, TSRN_WRITE_KMZ}, Capacity::NoLandscapes},
    {"Kerkythea", {".xml", kNone, TSRN_WRITE_KERKYTHEA}},
    {"CableMod", {".xml", TSRN_READ_CABLEMOD, TSRN_WRITE_CABLEMOD}},
    {"Viewpoint", {".mtx", kNone, TSRN_WRITE_VIEWPOINT}},
    {"Lightscape", {".lp", TSRN_READ_LIGHTSCAPE, TSRN_WRITE_LIGHTSCAPE}},
    {"Satellite Tool Kit", {".mdl", TSRN_READ_STK, TSRN_WRITE_STK}},
    {"XGL", {".xgl", TSRN_READ_XGL, TSRN_WRITE_XGL}},
    {"ZGL", {".zgl", TSRN_READ_XGL, TSRN_WRITE_ZGL}},
    {"BMP of the view", {".bmp", kNone, TSRN_WRITE_BMP}},
};

// A subject that brings its own source, for formats that do not fit the shared mesh, layer and
// landscape sources.
struct SourcedFormat {
    std::string_view name;
    Source source;
    // Its `write` decides the course of `Report`: with `kNone` the source itself is read,
    // otherwise it is converted first.
    Format format = kNothing;  ///< What the source is written as, and read back from. Without one it is only read.
};

// A name may appear twice, once for the writer and once for the reader, as with the ArcInfo grid;
// a word that picks one picks both. Entries that give only a generator and a format take the
// defaults of `Source`: a million triangles, handled once. The extension is simply appended to the
// file name, so SDTS reads `N00E000catd.ddf`.
constexpr SourcedFormat kOtherFormats[] = {
    {"Raw binary elevations", kRepeatedLandscape, {".bin", kNone, TSRN_WRITE_DEM_BINARY}},
    {"ArcInfo grid", kRepeatedLandscape, {".asc", kNone, TSRN_WRITE_ARCINFO_GRID}},
    {"VistaPro", kRepeatedLandscape, {".dem", TSRN_READ_VISTAPRO, TSRN_WRITE_VISTAPRO}},
    {"Scenery Animator", kRepeatedLandscape, {".land", TSRN_READ_SCENERY_ANIMATOR, TSRN_WRITE_SCENERY_ANIMATOR}},
    {"BMP contour map", kLargeLandscape, {".bmp", kNone, TSRN_WRITE_CONTOUR_MAP}},
    {"DXF contour lines", kLargeLandscape, {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF_CONTOURS}},

    {"NASTRAN", {WriteNastranGrid, {".bdf", TSRN_READ_NASTRAN}}},
    {"Tecplot", {WriteTecplotGrid, {".dat", TSRN_READ_TECPLOT}}},
    {"Maya RTG", {WriteRtgGrid, {".rtg", TSRN_READ_MAYA_RTG}}},

    {"XYZ probe scan", {WriteXyzScan, {".xyz", TSRN_READ_XYZ}}},
    {"GeoGratis", {WriteGeoGratisScan, {".csv", TSRN_READ_GEOGRATIS}}},
    {"MaxNC", {WriteMaxNcScan, {".txt", TSRN_READ_MAXNC}}},
    {"ShopBot", {WriteShopBotScan, {".sbp", TSRN_READ_SHOPBOT}}},
    {"DXF points", {WriteDxfScan, {".dxf", TSRN_READ_DXF_POINT_CLOUD}}},
    {"XYZ cloud", {WriteXyzCloud, {".xyz", TSRN_READ_XYZ_NO_MESH}, kMillion, "points"}},
    {"LAS", {WriteLasCloud, {".las", TSRN_READ_LAS}, 5 * kMillion, "points"}},

    {"SRTM", {WriteSrtmHills, kSrtm, kTileSize, "heights"}},
    {"GTOPO30", {WriteSrtmHills, {".dem", TSRN_READ_GTOPO30}, kTileSize, "heights"}},
    {"Raw binary elevations", {WriteRawHills, {".bin", TSRN_READ_DEM_BINARY}, kTileSize, "heights"}},
    {"Text elevations", {WriteTextHills, {".txt", TSRN_READ_DEM_ASCII}, kTileSize, "heights"}},
    {"ArcInfo grid", {WriteArcInfoHills, {".asc", TSRN_READ_ARCINFO_GRID}, kTileSize, "heights"}},
    {"USGS DEM", {WriteUsgsHills, {".dem", TSRN_READ_USGS_DEM}, kTileSize, "heights"}},
    {"CDED", {WriteUsgsHills, {".dem", TSRN_READ_CDED}, kTileSize, "heights"}},
    {"MicroDEM", {WriteMicroDemHills, {".dem", TSRN_READ_MICRODEM}, kTileSize, "heights"}},
    {"SDTS", {WriteSdtsHills, {"catd.ddf", TSRN_READ_SDTS}, kTileSize, "heights"}},

    {"BMP to terrain", {WriteBmpHills, {".bmp", TSRN_READ_BMP_TO_DEM}, kTileSize, "pixels"}},
    {"IFF to terrain", {WriteIffHills, {".iff", TSRN_READ_IFF_TO_DEM}, kTileSize, "pixels"}},
    {"BMP to solids", {WriteBmpHills, {".bmp", TSRN_READ_BMP_TO_3D}, kPictureSize, "pixels"}},
    {"IFF to solids", {WriteIffHills, {".iff", TSRN_READ_IFF_TO_3D}, kPictureSize, "pixels"}},
};

// True when each number occurs in some row, in the direction that the member pointer selects. The
// source's format counts too, because a reader such as NASTRAN or SRTM stands only there.
constexpr bool HasRows(std::initializer_list<int> numbers, int Format::* direction) {
    return std::ranges::all_of(numbers, [&](int number) {
        const auto inMesh = [&](const MeshFormat& row) { return row.format.*direction == number; };
        const auto inOther = [&](const SourcedFormat& row) {
            return row.format.*direction == number || row.source.format.*direction == number;
        };
        return std::ranges::any_of(kMeshFormats, inMesh) || std::ranges::any_of(kOtherFormats, inOther);
    });
}

// A number added to the library's list without a row here stops the build.
static_assert(HasRows({TSRN_EVERY_READ_NUMBER}, &Format::read), "a reader is not measured");
static_assert(HasRows({TSRN_EVERY_WRITE_NUMBER}, &Format::write), "a writer is not measured");

void Report(Table& table, const SourcedFormat& subject, const Cost& budget, const fs::path& folder) {
    // The name alone is tested, before anything is generated, so the write and read rows of a
    // subject are picked together.
    if (!table.Picks(subject.name)) return;
    const Source& source = subject.source;
    const Format& format = subject.format;
    const fs::path scratch = folder / "scratch";
    // What is only read is needed by no other row.
    const fs::path sources = format.write == kNone ? scratch : folder / source.items;
    // Runs in this process before the measured one starts, so generating the source is not part of
    // the cost. A source that is already there is used again.
    const auto input = [&](int size) { return GeneratedModel(sources, source.format, size, source.generate); };
    // The path depends on the size, so each size has its own written file for `readBack` to find.
    const auto output = [&](int size) { return ModelPath(scratch, format, size); };
    const auto report = [&](std::string_view work, auto measure) {
        // For the VistaPro writer the title becomes "VistaPro, 360000 heights, write 25 times".
        const std::string times = source.times > 1 ? fmt::format(" {} times", source.times) : "";
        const std::string title = fmt::format("{}, {} {}, {}{}", subject.name, source.size, source.items, work, times);
        return table.Report({title, measure, source.size, budget});
    };
    const auto readSource = [&](int size) { return RunConversion(source.format, input(size)); };
    const auto write = [&](int size) {
        return RunConversion(source.format, input(size), format, output(size), source.times);
    };
    const auto readBack = [&](int size) { return RunConversion(format, output(size), kNothing, "", source.times); };

    if (format.write == kNone) {
        report("read", readSource);
    } else if (report("write", write) && format.read != kNone) {
        report("read", readBack);
    }
    // Formats that share a reader also share a path, such as VRML 1.0 and VRML 2.0, so the files
    // must go before the next subject. It also keeps only one subject's output on the disk at a
    // time.
    fs::remove_all(scratch);
}

}  // namespace

void ReportEveryFormat(Table& table, const fs::path& folder) {
    for (const auto& [name, format, capacity] : kMeshFormats) {
        // Formats with `SmallLandscapes` still get the large mesh, because a layer that is too
        // large for them is divided.
        Report(table, {name, capacity == Capacity::SmallFile ? kSmallMesh : kMesh, format}, kBudget, folder);
    }
    for (const SourcedFormat& subject : kOtherFormats) Report(table, subject, kBudget, folder);
}

void ReportManyLayers(Table& table, const fs::path& folder) {
    for (const auto& [name, format, capacity] : kMeshFormats) {
        Report(table, {name, capacity == Capacity::SmallFile ? kFewLayers : kLayers, format}, kGrowthOnly, folder);
    }
}

void ReportLandscapeMeshes(Table& table, const fs::path& folder) {
    for (const auto& [name, format, capacity] : kMeshFormats) {
        if (capacity == Capacity::NoLandscapes) continue;
        // Without a read number `Report` stops after the write row, as this table is about writers
        // only.
        const Format written{format.extension, kNone, format.write};
        // Only `Any` gets the grid of 360,000 heights. `SmallLandscapes` and `SmallFile` both get
        // the one of 6,400.
        Report(table, {name, capacity == Capacity::Any ? kLandscape : kSmallLandscape, written}, kBudget, folder);
    }
}

}  // namespace tsrn::bench
