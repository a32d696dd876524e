/*
 * Holds the table of fuzz targets and the steps that run one input through reading and writing.
 * FindTarget picks a row; Read then sets the switches from the input's checksum, writes the input
 * to a file if the row names one, and calls the row's function. That function works on the global
 * library state, reached through g_TsrnBase and the Tsrn_ calls, so the library must have been
 * started. Write takes the model from that same state and must therefore come after Read, before
 * the library is stopped. Scale, switches and skipped formats all follow from the input's bytes.
 */
#include "fuzz/targets.h"

#include <zlib.h>

#include <algorithm>
#include <fstream>
#include <numeric>

#include "core/state.h"
#include "core/text.h"
#include "formats/kmz/kml_document.h"
#include "fuzz/calls.h"
#include "io/formats.h"
#include "io/images/bmp_writer.h"
#include "tools/outlines/drawing_finish.h"
#include "tools/text/ttf_engine.h"
#include "tools/text/ttf_font.h"
#include "tools/uv/uv_mapping.h"
#include "tools/uv/uv_settings_file.h"
#include "tsrn/tsrn.h"

namespace tsrn::fuzz {
namespace {

/// A small file may claim a large grid, which only takes longer to write.
constexpr std::size_t kMostCellsToWrite = 4096;
// One triangle whose layer gives ProjectWithSettings and ReadKml something to work on, since their
// inputs hold no geometry.
constexpr std::string_view kMesh = "v 0 0 0\nv 1 0 1\nv 0 1 2\nusemtl Box\ng Box\nf 1 2 3\n";

/// The switches that lead a read along other paths.
constexpr int kReadSwitches[] = {TSRN_OPTION_ALIGN_NORMALS_ON_READ,
                                 TSRN_OPTION_FIX_INVERTED_TRANSPARENCY,
                                 TSRN_OPTION_3DS_SWAP_NODE_YZ,
                                 TSRN_OPTION_3DS_USE_KEYFRAMER,
                                 TSRN_OPTION_TRUESPACE_MERGE_MATERIALS,
                                 TSRN_OPTION_DXF_SPLIT_LAYERS_BY_PEN,
                                 TSRN_OPTION_DXF_KEEP_HIDDEN_LAYERS,
                                 TSRN_OPTION_VRML_REORIENT_LIGHTS,
                                 TSRN_OPTION_VRML_MITRED_EXTRUSIONS,
                                 TSRN_OPTION_COLLADA_APPLY_KML_PLACEMENT,
                                 TSRN_OPTION_BITMAP_TO_3D_DECODE_COLOR_ZERO,
                                 TSRN_OPTION_CONTOUR_MAP_SEA_LEVEL_AT_COLOR4};

/// Coordinates that overflow or vanish when they are multiplied are rare in changed files.
double ScaleFor(std::string_view bytes) {
    constexpr double kScales[] = {1, 1, 1, 1, 1e-300, 1e80, 1e160, 1e300};
    // The top three bits of the 32-bit checksum give an index from 0 to 7, so half of all
    // checksums leave the scale at 1. A checksum of 0xA0000000 gives index 5, which is 1e80.
    return kScales[ChecksumOf(bytes) >> 29];
}

bool ReadBytes(int format, std::string_view bytes) {
    return Tsrn_BufferRead(format, ScaleFor(bytes), bytes.data(), static_cast<int>(bytes.size()));
}

// Each format makes a function of its own, whose address stands in kTargets and is what
// HaveTargets looks for.
template <int Format>
bool ReadBuffer(const Input& input) {
    return ReadBytes(Format, input.bytes);
}

// Needs a row with a file name, as the path is empty otherwise.
template <int Format>
bool ReadFile(const Input& input) {
    return Tsrn_Read(Format, input.path.c_str(), ScaleFor(input.bytes));
}

/// As a texture, and as a landscape, for which a palette's indices are kept.
bool LoadPicture(const Input& input) {
    TMy_Bitmap picture;
    // The landscape is read only when the picture could be loaded as a texture.
    return g_TsrnBase->LoadTextureImage(input.path, picture) && ReadFile<TSRN_READ_BMP_TO_DEM>(input);
}

/// Flat letters or solid ones.
int TextModeFor(const Input& input) {
    return input.bytes.size() % 2 == 0 ? 1 : 2;
}

/// The input is a font, in which a text is set.
bool SetText(const Input& input) {
    // The layers are built here without a read call, so the old model and errors are cleared
    // first.
    Tsrn_Clear();
    g_TsrnBase->ResetErrors();
    const auto font = TrueTypeFont::Open(AsBytes(input.bytes));
    if (!font) return false;
    TextOptions& options = g_TsrnBase->options.text;
    // The input itself chooses the path: a font with the family name "Blocks" is set without plate
    // and line box, others with both.
    options.borderPlate = options.fontLineBox = !font->HasFamilyName("Blocks");
    g_TsrnBase->engine<TRttf>().BuildTextLayers(*font, u"ABCDE \u00C4");
    return FinishDrawing(*g_TsrnBase);
}

/// The input holds the UV settings of a layer "Box".
bool ProjectWithSettings(const Input& input) {
    // The mesh has to be there first: the settings are read into its layers, and first() is
    // dereferenced below.
    if (!ReadBytes(TSRN_READ_WAVEFRONT, kMesh)) return false;
    LayerList& layers = g_TsrnBase->model().layers;
    ReadUvSettings(AsBytes(input.bytes), layers);
    return CreateUV(*layers.first(), layers.first()->uvKind, g_TsrnBase->options) != 0;
}

// The text mode follows from the input's size, and both options must be set before the read that
// uses them.
bool ReadLetteredDxf(const Input& input) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, TextModeFor(input));
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_TEXT, 1);
    return ReadBytes(TSRN_READ_DXF, input.bytes);
}

/// As a file, the world can also name itself in an Inline.
bool ReadLetteredVrml(const Input& input) {
    Tsrn_WriteFlag(TSRN_OPTION_VRML_TEXT_MODE, TextModeFor(input));
    return ReadFile<TSRN_READ_VRML>(input);
}

/// The input is the placement that a KMZ archive holds beside its model.
bool ReadKml(const Input& input) {
    if (!ReadBytes(TSRN_READ_WAVEFRONT, kMesh)) return false;
    ParseKml(*g_TsrnBase, input.bytes);
    // True whatever the parser made of the input, because the mesh is there to be written in any
    // case.
    return true;
}

/// The input gives the heights of a contour map's colours.
bool MapContours(const Input& input) {
    constexpr int kSide = 16;
    TMy_Bitmap everyColor(kSide, kSide, BitmapFormat::pf8bit);
    // Row y holds the values from 16 * y to 16 * y + 15, so the 256 pixels show each palette index
    // once and each colour's height is asked for.
    for (int y = 0; y < kSide; ++y) std::iota(everyColor.ScanLine(y), everyColor.ScanLine(y) + kSide, y * kSide);
    ContourMapOptions& options = g_TsrnBase->options.contourMap;
    options.variableSpacing = true;
    // The heights come from the file, not from the bytes, so this target needs a file name in its
    // row.
    options.heightsFile = input.path;
    return ReadBytes(TSRN_READ_BMP_TO_DEM, EncodeBmp(everyColor));
}

/// The input is a line of digits that set the XYZ import options, and then an XYZ file.
bool ReadDescribedXyz(const Input& input) {
    // The order is part of the input's format: moving or inserting an option gives the digits of
    // existing inputs another meaning. The line has 22 characters: one for the format, 14 for
    // these options, then two, four and one for the calls below.
    constexpr int kOptions[] = {TSRN_OPTION_XYZ_IMPORT_TYPE,         TSRN_OPTION_XYZ_IMPORT_BINARY,
                                TSRN_OPTION_XYZ_IMPORT_BIG_ENDIAN,   TSRN_OPTION_XYZ_IMPORT_DOUBLES,
                                TSRN_OPTION_XYZ_IMPORT_BY_COLUMN,    TSRN_OPTION_XYZ_IMPORT_READ_CLIP,
                                TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER,   TSRN_OPTION_XYZ_IMPORT_SCALE_Z,
                                TSRN_OPTION_XYZ_IMPORT_USE_NO_DATA,  TSRN_OPTION_XYZ_IMPORT_NO_DATA_HANDLING,
                                TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES, TSRN_OPTION_XYZ_IMPORT_ID_AS_LAYER_NAME,
                                TSRN_OPTION_XYZ_IMPORT_RGB_INTEGERS, TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT};
    std::string_view rest = input.bytes;
    ByteReader digits(AsBytes(NextToken(rest, "\n")), ByteOrder::big);
    // Any byte is accepted, not only a digit: "A" gives 17, and a byte below "0" gives a negative
    // number. Options thus also get values out of their range.
    const auto next = [&] { return digits.I8() - '0'; };
    const int format = next() == 0 ? TSRN_READ_XYZ : TSRN_READ_XYZ_NO_MESH;
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST, 1);
    for (const int option : kOptions) Tsrn_WriteFlag(option, next());
    // A braced list is evaluated from left to right, while the order of a call's arguments is
    // unspecified. Calling next() directly in the arguments could hand out the digits in another
    // order with another compiler.
    std::apply(Tsrn_XYZ_SetRowsColumns, std::array{next(), next()});
    std::apply(Tsrn_XYZ_SetClipRectangle, std::array{next(), next(), next(), next()});
    Tsrn_XYZ_SetScaleFactorZ(next());
    return ReadBytes(format, rest);
}

bool MakeCalls(const Input& input) {
    // The folder is taken from the path of the input's own file, so the row must have a file name.
    RunCalls(input.bytes, std::filesystem::path(input.path).parent_path());
    return g_TsrnBase->model().HasGeometry();
}

// A row without a file name leaves Input::path empty, so a function that uses the path needs the
// third value. The file's extension matters as well: "mtl" and "obj" share a read number.
constexpr Target kTargets[] = {
    {"3dmf", ReadBuffer<TSRN_READ_3D_METAFILE>},
    {"3ds", ReadBuffer<TSRN_READ_3D_STUDIO>},
    {"arcinfo", ReadBuffer<TSRN_READ_ARCINFO_GRID>},
    {"bmp", LoadPicture, "input.bmp"},
    {"bmp_to_3d", ReadBuffer<TSRN_READ_BMP_TO_3D>},
    {"bmp_to_dem", ReadBuffer<TSRN_READ_BMP_TO_DEM>},
    {"cablemod", ReadBuffer<TSRN_READ_CABLEMOD>},
    {"calls", MakeCalls, "calls.txt", MutateCalls},
    {"cded", ReadBuffer<TSRN_READ_CDED>},
    {"collada", ReadBuffer<TSRN_READ_COLLADA>},
    {"color_heights", MapContours, "heights.txt"},
    {"csv", ReadBuffer<TSRN_READ_GEOGRATIS>},
    {"dem_ascii", ReadBuffer<TSRN_READ_DEM_ASCII>},
    {"dem_binary", ReadBuffer<TSRN_READ_DEM_BINARY>},
    {"dxf", ReadBuffer<TSRN_READ_DXF>},
    {"dxf_cloud", ReadBuffer<TSRN_READ_DXF_POINT_CLOUD>},
    {"dxf_text", ReadLetteredDxf},
    {"gif", LoadPicture, "input.gif"},
    {"gtopo30", ReadBuffer<TSRN_READ_GTOPO30>},
    {"iff", LoadPicture, "input.iff"},
    {"iff_to_3d", ReadBuffer<TSRN_READ_IFF_TO_3D>},
    {"iff_to_dem", ReadFile<TSRN_READ_IFF_TO_DEM>, "input.iff"},
    {"imagine", ReadBuffer<TSRN_READ_IMAGINE>},
    {"jpeg", LoadPicture, "input.jpg"},
    {"kml", ReadKml},
    {"kmz", ReadFile<TSRN_READ_KMZ>, "input.kmz"},
    {"las", ReadBuffer<TSRN_READ_LAS>},
    {"lightscape", ReadBuffer<TSRN_READ_LIGHTSCAPE>},
    {"lwo", ReadBuffer<TSRN_READ_LIGHTWAVE>},
    {"lxo", ReadBuffer<TSRN_READ_MODO>},
    {"maxnc", ReadBuffer<TSRN_READ_MAXNC>},
    {"microdem", ReadBuffer<TSRN_READ_MICRODEM>},
    {"mtl", ReadFile<TSRN_READ_WAVEFRONT>, "input.mtl"},
    {"nastran", ReadBuffer<TSRN_READ_NASTRAN>},
    {"obj", ReadBuffer<TSRN_READ_WAVEFRONT>},
    {"png", LoadPicture, "input.png"},
    {"realimation", ReadBuffer<TSRN_READ_REALIMATION>},
    {"recognition", ReadFile<TSRN_READ_DIRECTX>, "input.unknown"},
    {"rtg", ReadBuffer<TSRN_READ_MAYA_RTG>},
    {"rwx", ReadBuffer<TSRN_READ_RENDERWARE>},
    {"scenery_animator", ReadBuffer<TSRN_READ_SCENERY_ANIMATOR>},
    {"sculpt", ReadBuffer<TSRN_READ_SCULPT>},
    {"sdts", ReadFile<TSRN_READ_SDTS>, "input.ddf"},
    {"shopbot", ReadBuffer<TSRN_READ_SHOPBOT>},
    {"srtm", ReadBuffer<TSRN_READ_SRTM>},
    {"stk", ReadBuffer<TSRN_READ_STK>},
    {"stl", ReadBuffer<TSRN_READ_STL>},
    {"tecplot", ReadBuffer<TSRN_READ_TECPLOT>},
    {"tga", LoadPicture, "input.tga"},
    {"tiff", LoadPicture, "input.tif"},
    {"truespace", ReadBuffer<TSRN_READ_TRUESPACE>},
    {"ttf", SetText},
    {"tuv", ProjectWithSettings},
    {"usgs_dem", ReadBuffer<TSRN_READ_USGS_DEM>},
    {"videoscape", ReadBuffer<TSRN_READ_VIDEOSCAPE>},
    {"vistapro", ReadBuffer<TSRN_READ_VISTAPRO>},
    {"vrml", ReadBuffer<TSRN_READ_VRML>},
    {"vrml_text", ReadLetteredVrml, "input.wrl"},
    {"xgl", ReadBuffer<TSRN_READ_XGL>},
    {"xyz", ReadBuffer<TSRN_READ_XYZ>},
    {"xyz_options", ReadDescribedXyz},
    {"xyz_points", ReadBuffer<TSRN_READ_XYZ_NO_MESH>},
    {"zgl", ReadFile<TSRN_READ_XGL>, "input.zgl"},
};

// Only rows with ReadBuffer or ReadFile themselves count. A format reached just through a function
// such as ReadLetteredDxf would still be reported as lacking a target.
template <int... Formats>
constexpr bool HaveTargets() {
    const auto hasTarget = [](auto read) {
        return std::ranges::find(kTargets, read, &Target::read) != std::end(kTargets);
    };
    return ((hasTarget(ReadBuffer<Formats>) || hasTarget(ReadFile<Formats>)) && ...);
}
// A number added to the list of readers stops the build until kTargets has a row for it.
static_assert(HaveTargets<TSRN_EVERY_READ_NUMBER>(), "a reader is not fuzzed");

}  // namespace

bool HasLongContours(const tag_LANDSCAPE& landscape) {
    constexpr double kMostCrossings = 20'000;
    constexpr double kRefusedLevels = 1e6;
    const double levels = landscape.range.max - landscape.range.min;
    // The product estimates the crossings: 200 cells over a range of 100 give 20,000, which still
    // passes, and 201 cells give 20,100, which is too many. A range of 1e6 or more gives false,
    // however many cells there are.
    return levels < kRefusedLevels && levels * static_cast<double>(landscape.heights.size()) > kMostCrossings;
}

std::span<const Target> Targets() {
    return kTargets;
}

// The pointer is into the constant table, so it stays valid and must not be freed.
const Target* FindTarget(std::string_view name) {
    const Target* target = std::ranges::find(kTargets, name, &Target::name);
    return target == std::end(kTargets) ? nullptr : target;
}

// This has to stay CRC-32: RepairPng and RepairZipMember write it into files as their checksum.
// Another function would also change the scale and switches under which an earlier input is
// repeated.
unsigned ChecksumOf(std::string_view bytes) {
    return static_cast<unsigned>(crc32_z(0, AsBytes(bytes).data(), bytes.size()));
}

bool Read(const Target& target, std::string_view bytes, const std::filesystem::path& folder) {
    // Each switch takes one bit, lowest first, and is written as 0 or 1, so none keeps an earlier
    // value. A checksum ending in binary 101 turns on the first and third. The 12 switches use
    // bits 0 to 11, apart from the three top bits that choose the scale.
    for (unsigned bits = ChecksumOf(bytes); const int option : kReadSwitches) {
        Tsrn_WriteFlag(option, static_cast<int>(bits & 1));
        bits >>= 1;
    }
    Input input{.bytes = bytes};
    if (!target.fileName.empty()) {
        input.path = folder / target.fileName;
        // The stream is a temporary, so the file is flushed and closed at the end of this
        // statement, before the target opens it.
        std::ofstream(input.path, std::ios::binary) << bytes;
    }
    return target.read(input);
}

void Write(std::string_view bytes) {
    const tag_LANDSCAPE& landscape = g_TsrnBase->model().landscape;
    // A large grid skips every format, not only those for landscapes.
    if (landscape.heights.size() > kMostCellsToWrite) return;
    // A picture of the view takes longer than all the others.
    constexpr unsigned kTurnsPerPicture = 64;
    for (int format = 0; format < WriteNumberCount(); ++format) {
        // The harness already writes only when the checksum is divisible by 7, so there a picture
        // is drawn for about one input in 448 at most.
        if (format == TSRN_WRITE_BMP && ChecksumOf(bytes) % kTurnsPerPicture != 0) continue;
        if (format == TSRN_WRITE_DXF_CONTOURS && HasLongContours(landscape)) continue;
        // The result is not looked at: a format that refuses the model does not keep the next ones
        // from being tried.
        Tsrn_PreBufferWrite(format);
    }
}

}  // namespace tsrn::fuzz
