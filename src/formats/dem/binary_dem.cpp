// Binary files without a header: of any layout, and the GTOPO30 and SRTM tiles, whose size tells their shape.
#include <algorithm>

#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/dem/dem_engine.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "formats/dem/height_output.h"
#include "formats/dem/raw_grid.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "terrain/void_filling.h"

namespace tsrn {
namespace {

constexpr BinaryDemLayout kTileLayout{.bigEndian = true, .northFirst = true};

constexpr GridTopology kGtopo30Shapes[] = {{4800, 6000}, {7200, 3600}, {5400, 5400}};
constexpr double kGtopo30Spacing = 900;
constexpr float kGtopo30Ocean = -9999;
constexpr float kDeepestSea = -11000, kHighestMountain = 9000;

constexpr int kSrtm3Side = 1201;
constexpr double kSrtm3Spacing = 90;
/// Beyond 50 degrees of latitude, some tiles of one arc second keep every other column.
constexpr GridTopology kNarrowSrtmShape{1801, 3601};
constexpr float kSrtmVoid = -32768;

const GridTopology* FindShape(std::size_t fileSize, std::span<const GridTopology> known) {
    const auto shape = std::ranges::find_if(
        known, [&](GridTopology each) { return each.vertexCount() * SampleSize(kTileLayout) == fileSize; });
    return shape == known.end() ? nullptr : &*shape;
}

/// A square, unless the size is that of one of the `known` shapes.
GridTopology TileShape(std::size_t fileSize, std::span<const GridTopology> known) {
    if (const GridTopology* shape = FindShape(fileSize, known)) return *shape;
    const int side = SquareSide(fileSize / SampleSize(kTileLayout));
    return {side, side};
}

/// Whether the samples can be heights of the Earth in metres. Floats, or integers in the other byte order, soon are
/// not.
bool HoldsTileHeights(ByteSpan bytes) {
    constexpr std::size_t kStep = 1999 * sizeof(std::int16_t);  // The odd number meets both halves of floats.
    for (std::size_t i = 0; i + sizeof(std::int16_t) <= bytes.size(); i += kStep) {
        const auto height = DecodeNumber<std::int16_t>(&bytes[i], ByteOrder::big);
        if (height < kDeepestSea || height > kHighestMountain) return false;
    }
    return true;
}

}  // namespace

void TRwdem::ReadDemBinary(const InputFile& file) {
    if (!RunBinaryDemDialog(state(), file, binary_)) return state().RaiseError();
    state().ShowStatusText("Reading DEM Binary File");
    const DemExtent& extent = binary_.extent;
    const RawGrid grid{binary_.layout, static_cast<std::size_t>(binary_.bytesToSkip), extent.columns, extent.rows};
    const GridClip clip = binary_.readClip ? extent.clip : GridClip::Whole(extent.columns, extent.rows);
    if (!ReadRawGrid(state(), file, grid, clip, binary_.samples.spacingX, binary_.samples.spacingY)) return;
    FinishBareGrid(state(), binary_.samples);
}

bool TRwdem::IdentifyGtopo30(const InputFile& file) {
    // The tiles have no signature, so a user who selected plain binary, which has .dem files too, knows better.
    const bool isPlainBinary =
        state().readerKind == FormatKind::DemBinary && EqualsNoCase(PathExtension(file.path()), ".dem");
    return !isPlainBinary && FindShape(file.size(), kGtopo30Shapes) && HoldsTileHeights(file.bytes());
}

void TRwdem::ReadGtopo30(const InputFile& file) {
    const auto [columns, rows] = TileShape(file.size(), kGtopo30Shapes);
    gtopo30_ = {columns, rows, GridClip::Whole(columns, rows), gtopo30_.readBuffer};
    if (!RunGtopo30Dialog(file, gtopo30_)) return state().RaiseError();
    state().ShowStatusText("Reading GTOPO30/SRTM30 File");
    const RawGrid grid{.layout = kTileLayout, .columns = columns, .rows = rows};
    tag_LANDSCAPE* landscape = ReadRawGrid(state(), file, grid, gtopo30_.clip, kGtopo30Spacing, kGtopo30Spacing);
    if (!landscape) return;
    std::ranges::replace(landscape->heights, kGtopo30Ocean, 0.0f);
    state().FinishLandscape();
}

void TRwdem::ReadSrtm(const InputFile& file) {
    state().ShowStatusText("Reading SRTM-1/SRTM-3 File");
    const auto [columns, rows] = TileShape(file.size(), {&kNarrowSrtmShape, 1});
    const double spacingY = rows == kSrtm3Side ? kSrtm3Spacing : kUsualDemSpacing;
    const double spacingX = columns == rows ? spacingY : 2 * spacingY;
    const RawGrid grid{.layout = kTileLayout, .columns = columns, .rows = rows};
    tag_LANDSCAPE* landscape = ReadRawGrid(state(), file, grid, GridClip::Whole(columns, rows), spacingX, spacingY);
    if (!landscape) return;
    FillVoids(*landscape, kSrtmVoid);
    state().FinishLandscape();
}

void TRwdem::WriteDemBinary(const std::string& path) {
    WriteDem(state(), path, DemOutputMode::BinaryElevations, "Writing DEM Binary File",
             [&](OutputFile& out, const LandscapeOutput& grid) {
                 const BinaryDemLayout layout = state().binaryDemLayout;
                 const ByteOrder order = layout.bigEndian ? ByteOrder::big : ByteOrder::little;
                 ForEachOutputHeight(state(), grid, layout, [&](float height) {
                     if (layout.floats) return out.Binary<float>(order, height);
                     out.Binary<std::int16_t>(order, ToHeight16(height));
                 });
             });
}

}  // namespace tsrn
