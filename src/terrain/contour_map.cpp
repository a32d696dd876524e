/*
 * Turns the heights of the clip window into an 8-bit BMP. SetMode fixes the base height,
 * ComputeFactors derives the height per index from it, SetFactors can replace the result, and
 * IndexOf only reads what they left. MakePalette goes by the same mode, so colours and indices
 * match.
 */
#include "terrain/contour_map.h"

#include <algorithm>

#include "io/images/bmp_writer.h"
#include "io/images/image_decoding.h"

namespace tsrn {
namespace {

constexpr double kSmallestFactor = 0.000001;
constexpr int kLastIndex = 255;
constexpr int kSeaLevelIndex = DemColorScale::kSeaLevelIndex;
constexpr int kFirstLandIndex = kSeaLevelIndex + 1;

/// They stand where the DEM colour map has its background and the colours of the view's own marks.
constexpr PixelColor kTopColors[] = {
    {120, 56, 28},  {128, 60, 32},  {136, 64, 32},  {144, 68, 36},  {152, 72, 36}, {160, 76, 40},
    {168, 80, 40},  {176, 84, 44},  {184, 88, 44},  {192, 92, 48},  {200, 96, 48}, {208, 100, 52},
    {212, 104, 52}, {216, 108, 56}, {220, 112, 56}, {224, 116, 60},
};

TMy_Bitmap::ColorTable MakePalette(const ContourMapSettings& settings, std::span<const Rgb8> demColors) {
    if (settings.grey) return GreyRamp();
    // Without water the bands below sea level are skipped, which moves the sea level colour to
    // index 0.
    const auto bands =
        demColors.first(kDemBackground).subspan(settings.mode == SeaLevelMode::SeaAtColor4 ? 0 : kSeaLevelIndex);
    TMy_Bitmap::ColorTable palette;
    const auto top =
        std::ranges::transform(bands, palette.begin(), [](Rgb8 c) { return PixelColor{c.r, c.g, c.b}; }).out;
    // Fills what the bands leave of the table; that may be at most the 16 entries of kTopColors.
    std::copy_n(kTopColors, palette.end() - top, top);
    return palette;
}

}  // namespace

void ContourMapSettings::SetMode(SeaLevelMode newMode, HeightRange range) {
    mode = newMode;
    // A minimum below zero gives a base of 0, so all water then falls to index 0.
    baseHeight = mode == SeaLevelMode::MinimumAtColor0 ? std::max(range.min, 0.0) : 0;
}

void ContourMapSettings::SetFactors(double below, double above) {
    factorBelow = below > kSmallestFactor ? below : 1;
    factorAbove = above > kSmallestFactor ? above : 1;
}

void ContourMapSettings::ComputeFactors(HeightRange range) {
    const bool hasWater = mode == SeaLevelMode::SeaAtColor4;
    if (hasWater) factorBelow = range.min < 0 ? -range.min / kSeaLevelIndex : 1;
    // Without water a span of 510 gives a factor of 510 / 255 = 2.
    factorAbove = range.SpanAbove(baseHeight) / (hasWater ? kLastIndex - kFirstLandIndex : kLastIndex);
}

std::uint8_t ContourMapSettings::IndexOf(double height) const {
    const auto landIndex = [&](int first) {
        // With base 100, factor 2 and first index 1, a height of 105 gives 1 + 2 = 3; greater
        // heights stop at 255.
        return first + TruncateWithin((height - baseHeight) / factorAbove, 0, kLastIndex - first);
    };
    if (mode != SeaLevelMode::SeaAtColor4) return height > baseHeight ? landIndex(1) : 0;
    // Has to precede the tests of sign, which would take the marker for a real height.
    if (height == kNoDataHeight) return kSeaLevelIndex;
    if (height > 0) return landIndex(kFirstLandIndex);
    return kSeaLevelIndex + TruncateWithin(height / factorBelow, -kSeaLevelIndex, 0);
}

std::string EncodeContourMap(const tag_LANDSCAPE& landscape, const ContourMapSettings& settings,
                             std::span<const Rgb8> demColors) {
    const GridWindow clip = landscape.clip;
    return EncodeBmp({clip.columns(), clip.rows()}, BitmapFormat::pf8bit, MakePalette(settings, demColors),
                     [&](int row, std::span<std::uint8_t> indices) {
                         const auto heights =
                             landscape.Row(clip.firstRow + row).subspan(clip.firstColumn, clip.columns());
                         std::ranges::transform(heights, indices.begin(), [&](float h) { return settings.IndexOf(h); });
                     });
}

}  // namespace tsrn
