#include "fuzz/targets.h"

#include <algorithm>
#include <fstream>
#include <numeric>

#include "core/state.h"
#include "core/text.h"
#include "io/images/bmp_writer.h"
#include "tools/outlines/drawing_finish.h"
#include "tools/text/ttf_engine.h"
#include "tools/text/ttf_font.h"
#include "tools/uv/uv_mapping.h"
#include "tools/uv/uv_settings_file.h"
#include "tsrn/tsrn.h"

namespace tsrn::fuzz {
namespace {

constexpr int kWriteFormatCount = TSRN_WRITE_XAML + 1;
/// In place of a read number: the input is a picture that is loaded as a texture.
constexpr int kAsTexture = -1;
/// Likewise: the input is a font in which a text is set.
constexpr int kAsFont = -2;
/// Likewise: the input holds the UV settings of a layer "Box".
constexpr int kAsUvSettings = -3;
/// Likewise: the input is a DXF drawing whose texts and dimensions are wanted.
constexpr int kAsLetteredDxf = -4;
/// Likewise: the input gives the heights of a contour map's colours.
constexpr int kAsColorHeights = -5;
/// Likewise: the input is a line of digits that set the XYZ import options, and then an XYZ file.
constexpr int kAsDescribedXyz = -6;

constexpr Target kTargets[] = {
    {"3dmf", TSRN_READ_3D_METAFILE},
    {"3ds", TSRN_READ_3D_STUDIO},
    {"arcinfo", TSRN_READ_ARCINFO_GRID},
    {"bmp", kAsTexture, "input.bmp"},
    {"bmp_to_3d", TSRN_READ_BMP_TO_3D},
    {"bmp_to_dem", TSRN_READ_BMP_TO_DEM},
    {"cablemod", TSRN_READ_CABLEMOD},
    {"cded", TSRN_READ_CDED},
    {"collada", TSRN_READ_COLLADA},
    {"color_heights", kAsColorHeights, "heights.txt"},
    {"csv", TSRN_READ_GEOGRATIS},
    {"dem_ascii", TSRN_READ_DEM_ASCII},
    {"dem_binary", TSRN_READ_DEM_BINARY},
    {"dxf", TSRN_READ_DXF},
    {"dxf_cloud", TSRN_READ_DXF_POINT_CLOUD},
    {"dxf_text", kAsLetteredDxf},
    {"gif", kAsTexture, "input.gif"},
    {"gtopo30", TSRN_READ_GTOPO30},
    {"iff", kAsTexture, "input.iff"},
    {"iff_to_dem", TSRN_READ_IFF_TO_DEM, "input.iff"},
    {"imagine", TSRN_READ_IMAGINE},
    {"jpeg", kAsTexture, "input.jpg"},
    {"kmz", TSRN_READ_KMZ, "input.kmz"},
    {"las", TSRN_READ_LAS},
    {"lightscape", TSRN_READ_LIGHTSCAPE},
    {"lwo", TSRN_READ_LIGHTWAVE},
    {"lxo", TSRN_READ_MODO},
    {"maxnc", TSRN_READ_MAXNC},
    {"microdem", TSRN_READ_MICRODEM},
    {"mtl", TSRN_READ_WAVEFRONT, "input.mtl"},
    {"nastran", TSRN_READ_NASTRAN},
    {"obj", TSRN_READ_WAVEFRONT},
    {"png", kAsTexture, "input.png"},
    {"realimation", TSRN_READ_REALIMATION},
    {"rtg", TSRN_READ_MAYA_RTG},
    {"rwx", TSRN_READ_RENDERWARE},
    {"scenery_animator", TSRN_READ_SCENERY_ANIMATOR},
    {"sculpt", TSRN_READ_SCULPT},
    {"sdts", TSRN_READ_SDTS, "input.ddf"},
    {"shopbot", TSRN_READ_SHOPBOT},
    {"srtm", TSRN_READ_SRTM},
    {"stk", TSRN_READ_STK},
    {"stl", TSRN_READ_STL},
    {"tecplot", TSRN_READ_TECPLOT},
    {"tga", kAsTexture, "input.tga"},
    {"tiff", kAsTexture, "input.tif"},
    {"truespace", TSRN_READ_TRUESPACE},
    {"ttf", kAsFont},
    {"tuv", kAsUvSettings},
    {"usgs_dem", TSRN_READ_USGS_DEM},
    {"videoscape", TSRN_READ_VIDEOSCAPE},
    {"vistapro", TSRN_READ_VISTAPRO},
    {"vrml", TSRN_READ_VRML},
    {"xgl", TSRN_READ_XGL},
    {"xsi", TSRN_READ_SOFTIMAGE},
    {"xyz", TSRN_READ_XYZ},
    {"xyz_options", kAsDescribedXyz},
    {"xyz_points", TSRN_READ_XYZ_NO_MESH},
    {"zgl", TSRN_READ_XGL, "input.zgl"},
};

bool SetText(std::string_view input) {
    Tsrn_Clear();
    g_TsrnBase->ResetErrors();
    const auto font = TrueTypeFont::Open({reinterpret_cast<const std::uint8_t*>(input.data()), input.size()});
    if (!font) return false;
    TextOptions& options = g_TsrnBase->options.text;
    options.borderPlate = options.fontLineBox = !font->HasFamilyName("Blocks");
    g_TsrnBase->engine<TRttf>().BuildTextLayers(*font, u"ABCDE \u00C4");
    return FinishDrawing(*g_TsrnBase);
}

bool ProjectWithSettings(std::string_view input) {
    constexpr std::string_view kMesh = "v 0 0 0\nv 1 0 1\nv 0 1 2\nusemtl Box\ng Box\nf 1 2 3\n";
    if (!Tsrn_BufferRead(TSRN_READ_WAVEFRONT, 1, kMesh.data(), static_cast<int>(kMesh.size()))) return false;
    LayerList& layers = g_TsrnBase->model().layers;
    ReadUvSettings({reinterpret_cast<const std::uint8_t*>(input.data()), input.size()}, layers);
    return CreateUV(*layers.first(), layers.first()->uvKind, g_TsrnBase->options) != 0;
}

bool ReadLetteredDxf(std::string_view input) {
    Tsrn_WriteFlag(TSRN_OPTION_DXF_TEXT_MODE, 1);
    Tsrn_WriteFlag(TSRN_OPTION_DXF_WRITE_TEXT, 1);
    return Tsrn_BufferRead(TSRN_READ_DXF, 1, input.data(), static_cast<int>(input.size()));
}

bool MapContours(const std::filesystem::path& heightsFile) {
    constexpr int kSide = 16;
    TMy_Bitmap everyColor(kSide, kSide, BitmapFormat::pf8bit);
    for (int y = 0; y < kSide; ++y) std::iota(everyColor.ScanLine(y), everyColor.ScanLine(y) + kSide, y * kSide);
    const std::string picture = EncodeBmp(everyColor);
    ContourMapOptions& options = g_TsrnBase->options.contourMap;
    options.variableSpacing = true;
    options.heightsFile = heightsFile.string();
    return Tsrn_BufferRead(TSRN_READ_BMP_TO_DEM, 1, picture.data(), static_cast<int>(picture.size()));
}

bool ReadDescribedXyz(std::string_view input) {
    constexpr int kOptions[] = {TSRN_OPTION_XYZ_IMPORT_TYPE,         TSRN_OPTION_XYZ_IMPORT_BINARY,
                                TSRN_OPTION_XYZ_IMPORT_BIG_ENDIAN,   TSRN_OPTION_XYZ_IMPORT_DOUBLES,
                                TSRN_OPTION_XYZ_IMPORT_BY_COLUMN,    TSRN_OPTION_XYZ_IMPORT_READ_CLIP,
                                TSRN_OPTION_XYZ_IMPORT_AXIS_ORDER,   TSRN_OPTION_XYZ_IMPORT_SCALE_Z,
                                TSRN_OPTION_XYZ_IMPORT_USE_NO_DATA,  TSRN_OPTION_XYZ_IMPORT_NO_DATA_HANDLING,
                                TSRN_OPTION_XYZ_IMPORT_EXTRA_VALUES, TSRN_OPTION_XYZ_IMPORT_ID_AS_LAYER_NAME,
                                TSRN_OPTION_XYZ_IMPORT_RGB_INTEGERS, TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT};
    ByteReader digits(AsBytes(NextToken(input, "\n")), ByteOrder::big);
    const auto next = [&] { return digits.I8() - '0'; };
    const int format = next() == 0 ? TSRN_READ_XYZ : TSRN_READ_XYZ_NO_MESH;
    Tsrn_WriteFlag(TSRN_OPTION_XYZ_IMPORT_SET_BY_HOST, 1);
    for (const int option : kOptions) Tsrn_WriteFlag(option, next());
    std::apply(Tsrn_XYZ_SetRowsColumns, std::array{next(), next()});
    std::apply(Tsrn_XYZ_SetClipRectangle, std::array{next(), next(), next(), next()});
    Tsrn_XYZ_SetScaleFactorZ(next());
    return Tsrn_BufferRead(format, 1, input.data(), static_cast<int>(input.size()));
}

bool Read(const Target& target, std::string_view input, const std::filesystem::path& folder) {
    if (target.readFormat == kAsFont) return SetText(input);
    if (target.readFormat == kAsUvSettings) return ProjectWithSettings(input);
    if (target.readFormat == kAsLetteredDxf) return ReadLetteredDxf(input);
    if (target.readFormat == kAsDescribedXyz) return ReadDescribedXyz(input);
    if (target.fileName.empty())
        return Tsrn_BufferRead(target.readFormat, 1, input.data(), static_cast<int>(input.size()));
    const std::filesystem::path file = folder / target.fileName;
    std::ofstream(file, std::ios::binary) << input;
    if (target.readFormat == kAsColorHeights) return MapContours(file);
    if (TMy_Bitmap picture; target.readFormat == kAsTexture)
        return g_TsrnBase->LoadTextureImage(file.string(), picture);
    return Tsrn_Read(target.readFormat, file.c_str(), 1);
}

}  // namespace

const Target* FindTarget(std::string_view name) {
    const Target* target = std::ranges::find(kTargets, name, &Target::name);
    return target == std::end(kTargets) ? nullptr : target;
}

bool ReadThenWrite(const Target& target, std::string_view input, const std::filesystem::path& folder) {
    if (!Read(target, input, folder)) return false;
    const unsigned checksum = std::accumulate(input.begin(), input.end(), 0u);
    Tsrn_PreBufferWrite(TSRN_WRITE_WAVEFRONT);

    // A picture of the view takes as long as hundreds of other inputs, so it gets a small part of its share.
    constexpr unsigned kTurnsPerPicture = 64;
    const auto format = static_cast<int>(checksum % kWriteFormatCount);
    if (format != TSRN_WRITE_BMP || checksum / kWriteFormatCount % kTurnsPerPicture == 0) Tsrn_PreBufferWrite(format);
    return true;
}

}  // namespace tsrn::fuzz
