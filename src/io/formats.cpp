/*
 * Holds what is known of the formats in three tables and answers questions from them. kInputs and
 * kOutputs describe formats as the interface offers them, by name and number, and lead to a
 * FormatKind; kKinds gives that kind's extensions and traits. A lookup by key indexes a table
 * directly, which relies on the static_asserts, while a lookup by number searches. A read number
 * thus goes through InputFormatOfNumber to a format, through ReaderKindOf to a kind, and from
 * there to ReadFilter or TraitsOf.
 */
#include "io/formats.h"

#include <algorithm>

#include "core/text.h"
#include "io/word_scanner.h"
#include "tsrn/formats.h"

namespace tsrn {
namespace {

// One kind of file, shared by the read and write formats that use the same engine. `readFilter`
// lists patterns such as "*.3ds;*.asc;*.prj", whereas `writeExtension` is a single extension with
// its dot and no star. Rows that leave out `traits` get the defaults of FormatTraits.
struct KindRow {
    FormatKind key;
    std::string_view readFilter;
    std::string_view writeExtension;
    FormatTraits traits;
};

/// Grids of heights.
constexpr FormatTraits kTerrain{.scaled = false, .standsAlone = true, .needsLandscape = true};
/// Pictures and probe scans, from which the reader itself makes surfaces.
constexpr FormatTraits kSamples{.scaled = false, .welded = true, .standsAlone = true};

// The rows stand in the order of FormatKind, since RowOf uses the enumerator as an index; a new
// kind needs its row at the same place. Extensions are not unique: "*.dem" stands in the filters
// of VistaPro, DemBinary, UsgsDem, MicroDem, Gtopo30 and Cded, and "*.xml" in those of CableMod
// and Kerkythea. An extension alone therefore does not settle the kind.
constexpr KindRow kKinds[] = {
    {FormatKind::Dxf, "*.dxf", ".dxf", {.welded = true, .frontless = true}},
    {FormatKind::Imagine, "*.iob", ".iob", {.frontless = true}},
    {FormatKind::LightWave, "*.lwo", ".lwo", {.keepsPivots = true}},
    {FormatKind::VideoScape, "*.geo", ".geo"},
    {FormatKind::Sculpt, "*.scene", ".scene", {.cornersFromEdges = true, .welded = true, .frontless = true}},
    {FormatKind::Studio3d, "*.3ds;*.asc;*.prj", ".3ds", {.keepsPivots = true, .textures = Textures::ByName}},
    {FormatKind::TrueSpace, "*.cob;*.coa;*.scn", ".cob", {.keepsPivots = true}},
    {FormatKind::Wavefront, "*.obj", ".obj"},
    {FormatKind::Stl, "*.stl", ".stl"},
    {FormatKind::SceneryAnimator, "*.land", ".land", kTerrain},
    {FormatKind::VistaPro, "*.dem", ".dem", kTerrain},
    {FormatKind::DemBinary, "*.bil;*.bin;*.dem;*.flt;*.hgt", ".bin", kTerrain},
    {FormatKind::UsgsDem, "*.dem", ".dem", kTerrain},
    {FormatKind::Iff, "*.iff", ".iff", kSamples},
    {FormatKind::Bmp, "*.bmp", ".bmp", kSamples},
    {FormatKind::Vrml, "*.wrl", ".wrl", {.keepsPivots = true}},
    {FormatKind::PovRay, "*.pov", ".pov", {.textures = Textures::ByName}},
    {FormatKind::Xyz, "*.xyz", ".xyz", {.welded = true, .standsAlone = true}},
    {FormatKind::RealiMation, "*.rbs", ".rbs"},
    {FormatKind::Lightscape, "*.lp;*.blk", ".lp", {.textures = Textures::ByFullPath}},
    {FormatKind::RenderWare, "*.rwx", ".rwx", {.keepsPivots = true, .textures = Textures::ByName}},
    {FormatKind::DemAscii, "*.txt", ".txt", kTerrain},
    {FormatKind::Metafile3d, "*.3dm;*.3dmf", ".3dmf", {.scaled = false, .welded = true, .textures = Textures::Inside}},
    {FormatKind::Viewpoint, "*.mtx", ".mtx", {.textures = Textures::ByName}},
    {FormatKind::MayaRtg, "*.rtg", ".rtg", {.welded = true}},
    {FormatKind::MayaAscii, "*.ma", ".ma"},
    {FormatKind::Sdts, "*.ddf", ".ddf", kTerrain},
    {FormatKind::DirectX, "*.x", ".x"},
    {FormatKind::Softimage, "*.xsi", ".xsi"},
    {FormatKind::Xgl, "*.xgl;*.zgl", ".xgl", {.scaled = false, .textures = Textures::Inside}},
    {FormatKind::MicroDem, "*.dem", ".dem", kTerrain},
    {FormatKind::Gtopo30, "*.dem", ".dem", kTerrain},
    {FormatKind::Srtm, "*.hgt", ".hgt", kTerrain},
    {FormatKind::Cded, "*.dem", ".dem", kTerrain},
    {FormatKind::X3d, "*.x3d", ".x3d"},
    {FormatKind::MaxNc, "*.txt", ".txt", kSamples},
    {FormatKind::ShopBot, "*.sbp", ".sbp", kSamples},
    {FormatKind::Inventor, "*.iv", ".iv"},
    {FormatKind::ArcInfoGrid, "*.asc", ".asc", kTerrain},
    {FormatKind::Bitmap, "*.bmp", "", kSamples},
    {FormatKind::Nastran, "*.bdf", ".bdf", {.scaled = false, .welded = true, .frontless = true}},
    {FormatKind::Collada, "*.dae", ".dae", {.scaled = false, .cornersFromEdges = true}},
    {FormatKind::Tecplot, "*.dat", ".dat", {.scaled = false, .welded = true, .frontless = true}},
    {FormatKind::Stk, "*.mdl", ".mdl", {.scaled = false, .keepsPivots = true, .textures = Textures::ByName}},
    {FormatKind::CableMod, "*.xml", ".xml", {.scaled = false}},
    {FormatKind::Kerkythea, "*.xml", ".xml"},
    {FormatKind::Modo, "*.lxo;*.lxl", ".lxo", {.keepsPivots = true, .keepsGroups = true}},
    {FormatKind::Kmz, "*.kmz", ".kmz", {.scaled = false, .cornersFromEdges = true, .textures = Textures::Inside}},
    {FormatKind::OrdnanceSurvey, "*.ntf", ".ntf", kTerrain},
    {FormatKind::Las, "*.las", ".las", {.keepsPivots = true}},
    {FormatKind::Xaml, "*.xaml", ".xaml"},
    {FormatKind::GeoGratis, "*.csv", ".csv", kSamples},
};

// For a format that cannot be chosen by number. Code may still set it, as file detection does with
// BitmapToDem.
constexpr std::optional<int> kNoNumber;

// A format as it is selected for reading. `kind` leads to the reader and is empty when there is
// none; `number` is the one the interface uses, empty when the format is not offered there.
struct InputRow {
    InputFormat key;
    std::string_view name;
    std::optional<ReaderKind> kind;
    std::optional<int> number;
};

// The rows stand in the order of InputFormat. Several can lead to one reader: Dxf, DxfToDxf and
// DxfPointCloud all have FormatKind::Dxf, and SetReaderKind sets the flags that tell them apart.
// Viewpoint and MayaAscii have neither reader nor number, but need their rows, because the index
// of all later ones would shift without them. DxfToDxf, BitmapTo3d, BitmapToDem and Xaml have a
// reader kind but no number.
constexpr InputRow kInputs[] = {
    {InputFormat::Dxf, "DXF", FormatKind::Dxf, TSRN_READ_DXF},
    {InputFormat::DxfToDxf, "_DXF To DXF", FormatKind::Dxf, kNoNumber},
    {InputFormat::Imagine, "Imagine/Turbo Silver 3.0", FormatKind::Imagine, TSRN_READ_IMAGINE},
    {InputFormat::LightWave, "LightWave", FormatKind::LightWave, TSRN_READ_LIGHTWAVE},
    {InputFormat::VideoScape, "VideoScape", FormatKind::VideoScape, TSRN_READ_VIDEOSCAPE},
    {InputFormat::Sculpt, "Sculpt 3D/4D (Amiga)", FormatKind::Sculpt, TSRN_READ_SCULPT},
    {InputFormat::Studio3d, "3D Studio", FormatKind::Studio3d, TSRN_READ_3D_STUDIO},
    {InputFormat::TrueSpace, "trueSpace", FormatKind::TrueSpace, TSRN_READ_TRUESPACE},
    {InputFormat::Wavefront, "Wavefront", FormatKind::Wavefront, TSRN_READ_WAVEFRONT},
    {InputFormat::Stl, "StereoLithography", FormatKind::Stl, TSRN_READ_STL},
    {InputFormat::SceneryAnimator, "Scenery Animator", FormatKind::SceneryAnimator, TSRN_READ_SCENERY_ANIMATOR},
    {InputFormat::VistaPro, "VistaPro", FormatKind::VistaPro, TSRN_READ_VISTAPRO},
    {InputFormat::DemBinary, "Binary To DEM", FormatKind::DemBinary, TSRN_READ_DEM_BINARY},
    {InputFormat::UsgsDem, "USGS 1-degree (ASCII)", FormatKind::UsgsDem, TSRN_READ_USGS_DEM},
    {InputFormat::Gtopo30, "USGS GTOPO30 / SRTM30", FormatKind::Gtopo30, TSRN_READ_GTOPO30},
    {InputFormat::IffTo3d, "IFF to 3D", FormatKind::Iff, TSRN_READ_IFF_TO_3D},
    {InputFormat::IffToDem, "IFF to DEM", FormatKind::Iff, TSRN_READ_IFF_TO_DEM},
    {InputFormat::BmpTo3d, "BMP to 3D", FormatKind::Bmp, TSRN_READ_BMP_TO_3D},
    {InputFormat::BmpToDem, "BMP to DEM", FormatKind::Bmp, TSRN_READ_BMP_TO_DEM},
    {InputFormat::Vrml, "VRML", FormatKind::Vrml, TSRN_READ_VRML},
    {InputFormat::Xyz, "XYZ", FormatKind::Xyz, TSRN_READ_XYZ},
    {InputFormat::RealiMation, "RealiMation", FormatKind::RealiMation, TSRN_READ_REALIMATION},
    {InputFormat::Lightscape, "Lightscape", FormatKind::Lightscape, TSRN_READ_LIGHTSCAPE},
    {InputFormat::RenderWare, "RenderWare", FormatKind::RenderWare, TSRN_READ_RENDERWARE},
    {InputFormat::DemAscii, "ASCII To DEM", FormatKind::DemAscii, TSRN_READ_DEM_ASCII},
    {InputFormat::Metafile3d, "3D Metafile", FormatKind::Metafile3d, TSRN_READ_3D_METAFILE},
    {InputFormat::Viewpoint, "Viewpoint Scene", std::nullopt, kNoNumber},
    {InputFormat::MayaRtg, "Maya RTG", FormatKind::MayaRtg, TSRN_READ_MAYA_RTG},
    {InputFormat::MayaAscii, "Maya MA", std::nullopt, kNoNumber},
    {InputFormat::DxfPointCloud, "_DXF Point Cloud", FormatKind::Dxf, TSRN_READ_DXF_POINT_CLOUD},
    {InputFormat::Sdts, "USGS SDTS", FormatKind::Sdts, TSRN_READ_SDTS},
    {InputFormat::XyzNoMesh, "XYZ (No Mesh)", FormatKind::Xyz, TSRN_READ_XYZ_NO_MESH},
    {InputFormat::DirectX, "DirectX", FormatKind::DirectX, TSRN_READ_DIRECTX},
    {InputFormat::Softimage, "Softimage", FormatKind::Softimage, TSRN_READ_SOFTIMAGE},
    {InputFormat::Xgl, "XGL, ZGL", FormatKind::Xgl, TSRN_READ_XGL},
    {InputFormat::MicroDem, "MicroDEM", FormatKind::MicroDem, TSRN_READ_MICRODEM},
    {InputFormat::Srtm, "USGS SRTM-1 / SRTM-3", FormatKind::Srtm, TSRN_READ_SRTM},
    {InputFormat::Cded, "CDED", FormatKind::Cded, TSRN_READ_CDED},
    {InputFormat::X3d, "X3D", FormatKind::X3d, TSRN_READ_X3D},
    {InputFormat::MaxNc, "MaxNC Probe", FormatKind::MaxNc, TSRN_READ_MAXNC},
    {InputFormat::ShopBot, "ShopBot Probe", FormatKind::ShopBot, TSRN_READ_SHOPBOT},
    {InputFormat::Inventor, "Open Inventor", FormatKind::Inventor, TSRN_READ_INVENTOR},
    {InputFormat::ArcInfoGrid, "ArcInfo ASCII Grid", FormatKind::ArcInfoGrid, TSRN_READ_ARCINFO_GRID},
    {InputFormat::BitmapTo3d, "Bitmap to 3D", FormatKind::Bitmap, kNoNumber},
    {InputFormat::BitmapToDem, "Bitmap to DEM", FormatKind::Bitmap, kNoNumber},
    {InputFormat::Nastran, "NASTRAN", FormatKind::Nastran, TSRN_READ_NASTRAN},
    {InputFormat::Collada, "Collada", FormatKind::Collada, TSRN_READ_COLLADA},
    {InputFormat::Tecplot, "Tecplot ASCII", FormatKind::Tecplot, TSRN_READ_TECPLOT},
    {InputFormat::Stk, "Satellite Tool Kit", FormatKind::Stk, TSRN_READ_STK},
    {InputFormat::CableMod, "CableMod", FormatKind::CableMod, TSRN_READ_CABLEMOD},
    {InputFormat::Kerkythea, "Kerkythea", FormatKind::Kerkythea, TSRN_READ_KERKYTHEA},
    {InputFormat::Modo, "MODO", FormatKind::Modo, TSRN_READ_MODO},
    {InputFormat::Kmz, "Google Earth KMZ", FormatKind::Kmz, TSRN_READ_KMZ},
    {InputFormat::OrdnanceSurvey, "Ordnance Survey DTM", FormatKind::OrdnanceSurvey, TSRN_READ_ORDNANCE_SURVEY},
    {InputFormat::Las, "LiDAR", FormatKind::Las, TSRN_READ_LAS},
    {InputFormat::Xaml, "XAML", FormatKind::Xaml, kNoNumber},
    {InputFormat::GeoGratis, "GeoGratis Canada", FormatKind::GeoGratis, TSRN_READ_GEOGRATIS},
};

// The counterpart of InputRow for writing. The text and binary forms of a format, or its versions,
// are rows of their own with the same kind.
struct OutputRow {
    OutputFormat key;
    std::string_view name;
    std::optional<WriterKind> kind;
    std::optional<int> number;
};

// The rows stand in the order of OutputFormat. MayaRtg is the one row without a writer, and
// FormatSelection::writerKind falls back to Dxf for it. DemAscii, Thumbnail, Xyz and Las have a
// writer kind but no number, so OutputFormatOfNumber cannot yield them. The numbers for contour
// maps and DXF contours have no row; that function handles them itself.
constexpr OutputRow kOutputs[] = {
    {OutputFormat::Dxf, "DXF", FormatKind::Dxf, TSRN_WRITE_DXF},
    {OutputFormat::Imagine1, "Imagine 1 (original)", FormatKind::Imagine, TSRN_WRITE_IMAGINE1},
    {OutputFormat::Imagine2, "Imagine 2 (huge objects)", FormatKind::Imagine, TSRN_WRITE_IMAGINE2},
    {OutputFormat::TurboSilver, "Turbo Silver 3.0", FormatKind::Imagine, TSRN_WRITE_TURBO_SILVER},
    {OutputFormat::LightWave1, "LightWave 1 (original)", FormatKind::LightWave, TSRN_WRITE_LIGHTWAVE1},
    {OutputFormat::LightWave2, "LightWave 2 (huge objects)", FormatKind::LightWave, TSRN_WRITE_LIGHTWAVE2},
    {OutputFormat::VideoScape, "VideoScape (ASCII)", FormatKind::VideoScape, TSRN_WRITE_VIDEOSCAPE},
    {OutputFormat::Sculpt, "Sculpt 3D/4D (Amiga)", FormatKind::Sculpt, TSRN_WRITE_SCULPT},
    {OutputFormat::Studio3dBinary, "3D Studio (Binary)", FormatKind::Studio3d, TSRN_WRITE_3D_STUDIO_BINARY},
    {OutputFormat::Studio3dAscii, "3D Studio (ASCII)", FormatKind::Studio3d, TSRN_WRITE_3D_STUDIO_ASCII},
    {OutputFormat::TrueSpaceBinary, "trueSpace (Binary)", FormatKind::TrueSpace, TSRN_WRITE_TRUESPACE_BINARY},
    {OutputFormat::TrueSpaceAscii, "trueSpace (ASCII)", FormatKind::TrueSpace, TSRN_WRITE_TRUESPACE_ASCII},
    {OutputFormat::Wavefront, "Wavefront", FormatKind::Wavefront, TSRN_WRITE_WAVEFRONT},
    {OutputFormat::StlAscii, "StereoLithography (ASCII)", FormatKind::Stl, TSRN_WRITE_STL_ASCII},
    {OutputFormat::StlBinary, "StereoLithography (Binary)", FormatKind::Stl, TSRN_WRITE_STL_BINARY},
    {OutputFormat::SceneryAnimator, "Scenery Animator", FormatKind::SceneryAnimator, TSRN_WRITE_SCENERY_ANIMATOR},
    {OutputFormat::VistaPro, "VistaPro", FormatKind::VistaPro, TSRN_WRITE_VISTAPRO},
    {OutputFormat::DemBinary, "DEM To Binary", FormatKind::DemBinary, TSRN_WRITE_DEM_BINARY},
    {OutputFormat::Bmp, "BMP", FormatKind::Bmp, TSRN_WRITE_BMP},
    {OutputFormat::Vrml1, "VRML 1.0", FormatKind::Vrml, TSRN_WRITE_VRML1},
    {OutputFormat::Vrml2, "VRML 2.0 (97)", FormatKind::Vrml, TSRN_WRITE_VRML2},
    {OutputFormat::PovRay, "POV-Ray 3.5", FormatKind::PovRay, TSRN_WRITE_POVRAY},
    {OutputFormat::RealiMation, "RealiMation V4.1", FormatKind::RealiMation, TSRN_WRITE_REALIMATION},
    {OutputFormat::Lightscape, "Lightscape", FormatKind::Lightscape, TSRN_WRITE_LIGHTSCAPE},
    {OutputFormat::RenderWare, "RenderWare", FormatKind::RenderWare, TSRN_WRITE_RENDERWARE},
    {OutputFormat::DemAscii, "DEM To ASCII", FormatKind::DemAscii, kNoNumber},
    {OutputFormat::Metafile3dAscii, "3D Metafile (ASCII)", FormatKind::Metafile3d, TSRN_WRITE_3D_METAFILE_ASCII},
    {OutputFormat::Metafile3dBinary, "3D Metafile (Binary)", FormatKind::Metafile3d, TSRN_WRITE_3D_METAFILE_BINARY},
    {OutputFormat::Viewpoint, "Viewpoint Scene", FormatKind::Viewpoint, TSRN_WRITE_VIEWPOINT},
    {OutputFormat::MayaRtg, "Maya RTG", std::nullopt, kNoNumber},
    {OutputFormat::MayaAscii, "Maya MA", FormatKind::MayaAscii, TSRN_WRITE_MAYA_ASCII},
    {OutputFormat::DirectXAscii, "DirectX (ASCII)", FormatKind::DirectX, TSRN_WRITE_DIRECTX_ASCII},
    {OutputFormat::DirectXBinary, "DirectX (Binary)", FormatKind::DirectX, TSRN_WRITE_DIRECTX_BINARY},
    {OutputFormat::Softimage, "Softimage", FormatKind::Softimage, TSRN_WRITE_SOFTIMAGE},
    {OutputFormat::Xgl, "XGL", FormatKind::Xgl, TSRN_WRITE_XGL},
    {OutputFormat::X3d, "X3D", FormatKind::X3d, TSRN_WRITE_X3D},
    {OutputFormat::Zgl, "ZGL", FormatKind::Xgl, TSRN_WRITE_ZGL},
    {OutputFormat::Inventor, "Open Inventor", FormatKind::Inventor, TSRN_WRITE_INVENTOR},
    {OutputFormat::ArcInfoGrid, "ArcInfo ASCII Grid", FormatKind::ArcInfoGrid, TSRN_WRITE_ARCINFO_GRID},
    {OutputFormat::Thumbnail, "Thumbnail", FormatKind::Bitmap, kNoNumber},
    {OutputFormat::Xyz, "XYZ", FormatKind::Xyz, kNoNumber},
    {OutputFormat::Collada, "Collada", FormatKind::Collada, TSRN_WRITE_COLLADA},
    {OutputFormat::Stk, "Satellite Tool Kit", FormatKind::Stk, TSRN_WRITE_STK},
    {OutputFormat::CableMod, "CableMod", FormatKind::CableMod, TSRN_WRITE_CABLEMOD},
    {OutputFormat::Kerkythea, "Kerkythea", FormatKind::Kerkythea, TSRN_WRITE_KERKYTHEA},
    {OutputFormat::Modo, "MODO", FormatKind::Modo, TSRN_WRITE_MODO},
    {OutputFormat::Kmz, "Google Earth KMZ", FormatKind::Kmz, TSRN_WRITE_KMZ},
    {OutputFormat::Las, "LiDAR", FormatKind::Las, kNoNumber},
    {OutputFormat::Xaml, "XAML", FormatKind::Xaml, TSRN_WRITE_XAML},
};

// Checks that row i has the enumerator of value i and that the table is as long as its
// enumeration. Without this, two swapped rows would compile and quietly give one format the name
// and reader of the other.
template <class Row, std::size_t N>
constexpr bool IsIndexedByKey(const Row (&rows)[N]) {
    for (std::size_t i = 0; i < N; ++i) {
        if (static_cast<std::size_t>(rows[i].key) != i) return false;
    }
    // The loop alone would pass a table that lacks its last rows; the comparison with `Count`
    // catches that.
    return N == static_cast<std::size_t>(decltype(Row::key)::Count);
}
// A table that falls out of step with its enumeration stops the build here.
static_assert(IsIndexedByKey(kKinds));
static_assert(IsIndexedByKey(kInputs));
static_assert(IsIndexedByKey(kOutputs));

// `key` must be an enumerator that names a row, not `Count` or an arbitrary number cast to the
// type, since the index is not checked. The reference is to a static row and may be kept.
template <class Row, std::size_t N>
const Row& RowOf(const Row (&rows)[N], decltype(Row::key) key) {
    return rows[static_cast<std::size_t>(key)];
}

// The format with an interface number, or nothing. Rows without a number hold an empty optional,
// which never equals the wrapped `number`, so no input can pick them, not even 0 or a negative
// one.
template <class Row, std::size_t N>
std::optional<decltype(Row::key)> KeyOfNumber(const Row (&rows)[N], int number) {
    const Row* row = std::ranges::find(rows, std::optional(number), &Row::number);
    return row == std::end(rows) ? std::nullopt : std::optional(row->key);
}

// One more than the highest number in the table, which is the count of numbers as long as they run
// from 0 without gaps. At least one row must have a number, or there would be nothing to
// dereference.
template <class Row, std::size_t N>
int CountNumbers(const Row (&rows)[N]) {
    // An empty optional compares less than any number, so rows without one cannot win. If the rows
    // held 0, 5 and nothing, the maximum would be 5 and the result 6.
    return *std::ranges::max(rows, {}, &Row::number).number + 1;
}

// With the star as a separator too, "*.3ds;*.asc" splits into ".3ds" and ".asc", ready to be
// compared with an extension.
constexpr CharSet kPatternSeparators("*;");

}  // namespace

std::string_view InputFormatName(InputFormat format) {
    return RowOf(kInputs, format).name;
}

std::string_view OutputFormatName(OutputFormat format) {
    return RowOf(kOutputs, format).name;
}

// Empty for Viewpoint and MayaAscii. A caller that dereferences the result unchecked, as file
// detection does, must hold a format with a reader.
std::optional<ReaderKind> ReaderKindOf(InputFormat format) {
    return RowOf(kInputs, format).kind;
}

std::optional<WriterKind> WriterKindOf(OutputFormat format) {
    return RowOf(kOutputs, format).kind;
}

// The reference points into kKinds and stays valid for the whole run.
const FormatTraits& TraitsOf(FormatKind kind) {
    return RowOf(kKinds, kind).traits;
}

std::string_view ReadFilter(ReaderKind kind) {
    return RowOf(kKinds, kind).readFilter;
}

// Compares whole extensions, dot included and without regard to case: ".ASC" fits
// "*.3ds;*.asc;*.prj" at the second word, while "asc" fits none.
bool FilterHasExtension(std::string_view filter, std::string_view extension) {
    for (WordScanner patterns(filter, kPatternSeparators); !patterns.atEnd();) {
        if (EqualsNoCase(patterns.Word(), extension)) return true;
    }
    return false;
}

// Takes the first pattern of the filter, so the order of patterns within a kKinds row matters:
// Studio3d gives ".3ds" and Lightscape ".lp".
std::string_view ReadExtension(ReaderKind kind) {
    return WordScanner(ReadFilter(kind), kPatternSeparators).Word();
}

// May differ from ReadExtension: DemBinary has ".bil" there but ".bin" here, and Metafile3d has
// ".3dm" and ".3dmf". For Bitmap it is empty.
std::string_view WriteExtension(WriterKind kind) {
    return RowOf(kKinds, kind).writeExtension;
}

// A number that no row holds gives nothing, which SelectReadFormat turns into false without
// touching the selection.
std::optional<InputFormat> InputFormatOfNumber(int readNumber) {
    return KeyOfNumber(kInputs, readNumber);
}

std::optional<OutputFormat> OutputFormatOfNumber(int writeNumber) {
    // Contours are ways of writing BMP and DXF, not formats with rows, so their numbers are caught
    // before the search. The result no longer says that contours were asked for; SelectWriteFormat
    // looks at the number again for the contour map.
    if (writeNumber == TSRN_WRITE_CONTOUR_MAP) return OutputFormat::Bmp;
    if (writeNumber == TSRN_WRITE_DXF_CONTOURS) return OutputFormat::Dxf;
    return KeyOfNumber(kOutputs, writeNumber);
}

// A number below this can still name no format if the numbers have gaps; InputFormatOfNumber
// tells.
int ReadNumberCount() {
    return CountNumbers(kInputs);
}

int WriteNumberCount() {
    return CountNumbers(kOutputs);
}

}  // namespace tsrn
