#include "every_format.h"

#include <fmt/format.h>

#include "conversion.h"
#include "generated_models.h"

namespace tsrn::bench {
namespace {

namespace fs = std::filesystem;

constexpr Cost kBudget{2, 600};

/// A generated file that a measurement begins with.
struct Source {
    void (*generate)(const std::string& path, int size);
    Format format;
    int size;
    std::string_view items;
};

constexpr Source kMesh{WriteObjGrid, kObj, kMillion, "triangles"};
/// For the formats whose limits hold for the whole file, so that dividing a layer does not help.
constexpr Source kSmallMesh{WriteObjGrid, kObj, 40'000, "triangles"};
/// A larger grid would be written at an interval, which would hide the growth.
constexpr Source kTerrain{WriteSrtmHills, kSrtm, 600 * 600, "heights"};
constexpr Source kNastran{WriteNastranGrid, {".bdf", TSRN_READ_NASTRAN}, kMillion, "triangles"};
constexpr Source kTecplot{WriteTecplotGrid, {".dat", TSRN_READ_TECPLOT}, kMillion, "triangles"};
constexpr Source kScan{WriteXyzScan, {".xyz", TSRN_READ_XYZ}, kMillion, "triangles"};

/// The source is written in the format, and that is read back. Where the format is not written, the source is read.
struct Subject {
    std::string_view name;
    Format format;
    Source source = kMesh;
};

constexpr Subject kSubjects[] = {
    {"Wavefront", {".obj", TSRN_READ_WAVEFRONT, TSRN_WRITE_WAVEFRONT}},
    {"STL text", {".stl", TSRN_READ_STL, TSRN_WRITE_STL_ASCII}},
    {"STL binary", {".stl", TSRN_READ_STL, TSRN_WRITE_STL_BINARY}},
    {"DXF", {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF}},
    {"LightWave 1", {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE1}, kSmallMesh},
    {"LightWave 2", {".lwo", TSRN_READ_LIGHTWAVE, TSRN_WRITE_LIGHTWAVE2}},
    {"MODO", {".lxo", TSRN_READ_MODO, TSRN_WRITE_MODO}},
    {"VideoScape", {".geo", TSRN_READ_VIDEOSCAPE, TSRN_WRITE_VIDEOSCAPE}},
    {"3D Studio binary", {".3ds", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_BINARY}},
    {"3D Studio text", {".asc", TSRN_READ_3D_STUDIO, TSRN_WRITE_3D_STUDIO_ASCII}},
    {"3D Metafile text", {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_ASCII}},
    {"3D Metafile binary", {".3dmf", TSRN_READ_3D_METAFILE, TSRN_WRITE_3D_METAFILE_BINARY}},
    {"trueSpace binary", {".cob", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_BINARY}},
    {"trueSpace text", {".coa", TSRN_READ_TRUESPACE, TSRN_WRITE_TRUESPACE_ASCII}},
    {"Imagine 1", {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE1}},
    {"Imagine 2", {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_IMAGINE2}},
    {"Turbo Silver", {".iob", TSRN_READ_IMAGINE, TSRN_WRITE_TURBO_SILVER}},
    {"Sculpt", {".scene", TSRN_READ_SCULPT, TSRN_WRITE_SCULPT}, kSmallMesh},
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
    {"KMZ", {".kmz", TSRN_READ_KMZ, TSRN_WRITE_KMZ}},
    {"Kerkythea", {".xml", kNone, TSRN_WRITE_KERKYTHEA}},
    {"CableMod", {".xml", TSRN_READ_CABLEMOD, TSRN_WRITE_CABLEMOD}},
    {"Viewpoint", {".mtx", kNone, TSRN_WRITE_VIEWPOINT}},
    {"Lightscape", {".lp", TSRN_READ_LIGHTSCAPE, TSRN_WRITE_LIGHTSCAPE}},
    {"Satellite Tool Kit", {".mdl", TSRN_READ_STK, TSRN_WRITE_STK}},
    {"XGL", {".xgl", TSRN_READ_XGL, TSRN_WRITE_XGL}},
    {"ZGL", {".zgl", TSRN_READ_XGL, TSRN_WRITE_ZGL}},
    {"BMP of the view", {".bmp", kNone, TSRN_WRITE_BMP}},
    {"Raw binary elevations", {".bin", TSRN_READ_DEM_BINARY, TSRN_WRITE_DEM_BINARY}, kTerrain},
    {"ArcInfo grid", {".asc", TSRN_READ_ARCINFO_GRID, TSRN_WRITE_ARCINFO_GRID}, kTerrain},
    {"VistaPro", {".dem", TSRN_READ_VISTAPRO, TSRN_WRITE_VISTAPRO}, kTerrain},
    {"Scenery Animator", {".land", TSRN_READ_SCENERY_ANIMATOR, TSRN_WRITE_SCENERY_ANIMATOR}, kTerrain},
    {"BMP contour map", {".bmp", TSRN_READ_BMP_TO_DEM, TSRN_WRITE_CONTOUR_MAP}, kTerrain},
    {"DXF contour lines", {".dxf", TSRN_READ_DXF, TSRN_WRITE_DXF_CONTOURS}, kTerrain},
    {"SRTM", kSrtm, kTerrain},
    {"NASTRAN", kNastran.format, kNastran},
    {"Tecplot", kTecplot.format, kTecplot},
    {"XYZ probe scan", kScan.format, kScan},
};

struct Costs {
    std::optional<Cost> write;
    std::optional<Cost> read;
};

/// Each file is generated once.
fs::path SourceFile(const Source& source, int size, const fs::path& folder) {
    fs::path path = folder / fmt::format("{}{}", size, source.format.extension);
    if (!fs::exists(path)) source.generate(path, size);
    return path;
}

Costs Measure(const Subject& subject, int size, const fs::path& folder) {
    const auto& [name, format, source] = subject;
    const fs::path input = SourceFile(source, size, folder);
    if (format.write == kNone) return {std::nullopt, RunConversion(format, input, kNothing, "")};

    const fs::path output = folder / "written" / fmt::format("model{}", format.extension);
    fs::create_directory(output.parent_path());
    Costs costs{RunConversion(source.format, input, format, output), std::nullopt};
    if (costs.write && format.read != kNone) costs.read = RunConversion(format, output, kNothing, "");
    fs::remove_all(output.parent_path());
    return costs;
}

bool Report(const Subject& subject, const fs::path& folder) {
    const auto& [name, format, source] = subject;
    const Costs full = Measure(subject, source.size, folder);
    const Costs smaller = Measure(subject, source.size / kSizeStep, folder);
    const std::string title = fmt::format("{}, {} {}", name, source.size, source.items);
    const bool writeKept = format.write == kNone || PrintRow(title + ", write", full.write, smaller.write, kBudget);
    const bool readKept = format.read == kNone || PrintRow(title + ", read", full.read, smaller.read, kBudget);
    return writeKept && readKept;
}

}  // namespace

bool ReportEveryFormat(std::span<const std::string> words, const fs::path& folder) {
    bool allKept = true;
    for (const Subject& subject : kSubjects) {
        if (IsPicked(subject.name, words)) allKept = Report(subject, folder) && allKept;
    }
    return allKept;
}

}  // namespace tsrn::bench
