// MicroDEM files: a text that gives two offsets, a binary header, and 16-bit heights in columns from the south.
#include <algorithm>

#include "core/state.h"
#include "core/text.h"
#include "formats/dem/dem_engine.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "formats/dem/raw_grid.h"
#include "io/byte_reader.h"
#include "io/input_file.h"
#include "io/line_reader.h"
#include "io/phrases.h"
#include "terrain/void_filling.h"

namespace tsrn {
namespace {

constexpr float kMicroDemVoid = 32767;
/// A grid with a longer side is offered for clipping.
constexpr int kLongestUnaskedSide = 3601;

// By the header's unit codes; any other code stands for metres.
constexpr float kMetresPerHeightCode[] = {1, 0.3048f, 1, 1, 1, 0.1f, 1, 1, 0.03048f, 0.01f};
constexpr double kMetresPerSpacingCode[] = {1, 30, 1800, 1000, 100, 0.3048, 304.8, 108000, 0.3, 100, 100, 10, 3, 10.8};

template <class T, std::size_t N>
T MetresPerCode(const T (&table)[N], std::size_t code) {
    return code < N ? table[code] : 1;
}

bool FirstLineStartsWith(std::string_view text, std::string_view prefix) {
    return StartsWithPhrase(TrimLeft(text), prefix);
}

struct MicroDemOffsets {
    int header = 0;
    int heights = 0;
};

MicroDemOffsets ReadMicroDemOffsets(std::string_view text) {
    MicroDemOffsets offsets;
    LineReader lines(text);
    while (const auto line = lines.ReadFilledLine()) {
        if (StartsWithNoCase(*line, "*END") || EndsWithNoCase(*line, "*END")) break;
        if (FindPhrase(*line, "Offset to Header") == "") offsets.header = TextToInt(*line);
        if (FindPhrase(*line, "Offset to DEM") == "") offsets.heights = TextToInt(*line);
    }
    return offsets;
}

struct MicroDemHeader {
    int columns = 0;
    int rows = 0;
    double spacingX = 0;
    double spacingY = 0;
    float metresPerHeight = 1;
};

MicroDemHeader ReadMicroDemHeader(ByteReader& in) {
    constexpr std::size_t kBeforeSpacings = 4;
    constexpr std::size_t kBeforeHeightUnit = 20;
    constexpr std::size_t kBeforeSpacingUnit = 10;
    const auto [columns, rows] = in.Read<std::int16_t, 2>();
    const std::size_t textLength = in.U8();
    in.Skip(textLength + kBeforeSpacings);
    const auto [wholeY, wholeX] = in.Read<std::uint8_t, 2>();
    const auto [realY, realX] = in.Read<float, 2>();
    in.Skip(kBeforeHeightUnit);
    const float heightUnit = MetresPerCode(kMetresPerHeightCode, in.U8());
    in.Skip(kBeforeSpacingUnit);
    const double spacingUnit = MetresPerCode(kMetresPerSpacingCode, in.U8());
    const bool whole = wholeX != 0 || wholeY != 0;
    return {columns, rows, (whole ? wholeX : realX) * spacingUnit, (whole ? wholeY : realY) * spacingUnit, heightUnit};
}

void ExplainOtherMicroDem(TTsrnBase& state, const InputFile& file) {
    const std::string text = file.path() +
                             "\nis an unsupported MicroDem version.\n\n"
                             "Export from MicroDem using menu command:\n'File -> Save DEM -> USGS ASCII'.\n\n"
                             "In Tessarin 3D use menu command:\n'File -> Open DEM As -> USGS 1-degree (ASCII)'.";
    state.RaiseError(text);
    if (!state.quiet) state.RunMsgBoxDialog(text, "Read MicroDem File", MessageButtons::Ok);
}

}  // namespace

bool TRwdem::IdentifyMicroDem(const InputFile& file) {
    return FirstLineStartsWith(file.text(), "*MICRODEM");
}

void TRwdem::ReadMicroDem(const InputFile& file) {
    if (!FirstLineStartsWith(file.text(), "*MICRODEM DEM")) return ExplainOtherMicroDem(state(), file);
    state().ShowStatusText("Reading MicroDEM File");
    const MicroDemOffsets offsets = ReadMicroDemOffsets(file.text());
    if (offsets.header < 1 || offsets.heights < 1) return state().RaiseError();
    ByteReader in(file.bytes(), ByteOrder::little);
    in.Seek(offsets.header);
    const MicroDemHeader header = ReadMicroDemHeader(in);
    if (in.overran()) return state().RaiseError();

    microDem_ = {header.columns, header.rows, GridClip::Whole(header.columns, header.rows), microDem_.readBuffer};
    if (std::max(header.columns, header.rows) > kLongestUnaskedSide) RunMicrodemDialog(microDem_);
    const RawGrid grid{{.byColumn = true}, static_cast<std::size_t>(offsets.heights), header.columns, header.rows};
    tag_LANDSCAPE* landscape = ReadRawGrid(state(), file, grid, microDem_.clip, header.spacingX, header.spacingY);
    if (!landscape) return;
    ScaleValidHeights(*landscape, header.metresPerHeight, kMicroDemVoid);
    FillVoids(*landscape, kMicroDemVoid);
    state().FinishLandscape();
}

}  // namespace tsrn
