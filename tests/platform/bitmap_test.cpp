/*
 * Checks how a bitmap stores, converts, draws and stretches its pixels, with no screen involved.
 * The drawing tests turn the result into rows of characters, so that a failure shows which pixel
 * is wrong. Pixels that were never drawn are black and come out as '.'.
 */
#include "platform/bitmap.h"

#include <gmock/gmock.h>

namespace tsrn {
namespace {

using testing::ElementsAre;

constexpr PixelColor kRed{255, 0, 0};
constexpr PixelColor kWhite{255, 255, 255};

/// The rows, with '#' for red, 'o' for white and '.' for anything else.
std::vector<std::string> Picture(const TMy_Bitmap& bitmap) {
    std::vector<std::string> rows(bitmap.Height());
    for (int y = 0; y < bitmap.Height(); ++y) {
        for (int x = 0; x < bitmap.Width(); ++x) {
            rows[y] += bitmap.GetPixel(x, y) == kRed ? '#' : bitmap.GetPixel(x, y) == kWhite ? 'o' : '.';
        }
    }
    return rows;
}

TEST(Bitmap, LimitsItsSidesAndPadsItsRows) {
    // The sides are limited separately: the width drops to 23170 while the height stays 2.
    EXPECT_EQ(TMy_Bitmap(30000, 2).Bounds(), (PixelRect{0, 0, 23170, 2}));
    EXPECT_TRUE(TMy_Bitmap(-1, 5).IsEmpty());
    // Three pixels of three bytes take 9 bytes, padded to 12.
    EXPECT_EQ(TMy_Bitmap(3, 1).Stride(), 12U);
}

TEST(Bitmap, KeepsItsColoursThroughEveryFormat) {
    TMy_Bitmap bitmap(3, 1);
    bitmap.SetPixel(1, 0, {1, 2, 3});
    // Pixel 1 starts at byte 3, and its bytes lie in the order blue, green, red.
    EXPECT_THAT(bitmap.pixels().subspan(3, 3), testing::ElementsAreArray({3, 2, 1}));
    for (const BitmapFormat format : {BitmapFormat::pf8bit, BitmapFormat::pf32bit, BitmapFormat::pf24bit}) {
        bitmap.SetPixelFormat(format);
        EXPECT_EQ(bitmap.GetPixel(1, 0), (PixelColor{1, 2, 3}));
        EXPECT_EQ(bitmap.GetPixel(2, 0), PixelColor());
    }
}

TEST(Bitmap, TakesAnEvenSpreadForMoreColoursThanATableHolds) {
    TMy_Bitmap bitmap(256, 2);
    // The two rows hold 512 different colours, twice what an 8-bit index can tell apart, so exact
    // colours cannot survive.
    for (int x = 0; x < 256; ++x) {
        bitmap.SetPixel(x, 0, {std::uint8_t(x), 0, 0});
        bitmap.SetPixel(x, 1, {0, std::uint8_t(x), 255});
    }
    bitmap.SetPixelFormat(BitmapFormat::pf8bit);
    EXPECT_EQ(bitmap.GetPixel(250, 0), (PixelColor{255, 0, 0}));
    // Green 100 moves to 109, which is three sevenths of 255.
    EXPECT_EQ(bitmap.GetPixel(100, 1), (PixelColor{0, 109, 255}));
}

TEST(Bitmap, DrawsClippedLinesWithoutTheirLastPoint) {
    TMy_Bitmap bitmap(4, 3, BitmapFormat::pf8bit);
    bitmap.colorTable()[7] = kRed;
    bitmap.SetPenColor({250, 0, 0});
    // The first line stops before (1, 0), which the second then draws as its own start, followed
    // by (2, 1). The end at (3, 2) stays empty. The far start must neither overflow nor take a
    // step for each pixel outside.
    bitmap.Polyline(std::vector<PixelPoint>{{-2000000000, 0}, {1, 0}, {3, 2}});
    EXPECT_THAT(Picture(bitmap), ElementsAre("##..", "..#.", "...."));
}

TEST(Bitmap, DrawsAndFillsShapes) {
    TMy_Bitmap bitmap(10, 5);
    bitmap.SetPenColor(kRed);
    bitmap.Ellipse({0, 0, 5, 5});
    // The right side lies at x = 11, beyond the last column 9, so the picture shows the rectangle
    // open on the right.
    bitmap.Rectangle({6, 1, 12, 4});
    EXPECT_THAT(Picture(bitmap), ElementsAre(".###......", "#ooo#.####", "#ooo#.#ooo", "#ooo#.####", ".###......"));
    // The fill runs from (5, 0) down column 5 to both sides of the rectangle. The corners (0, 0)
    // and (0, 4) touch the outside only through red pixels and stay black.
    bitmap.FloodFill(5, 0, kRed, TMy_Bitmap::Flood::Border);
    EXPECT_THAT(Picture(bitmap), ElementsAre(".###oooooo", "#ooo#o####", "#ooo#o#ooo", "#ooo#o####", ".###oooooo"));
}

TEST(Bitmap, StretchesByPickingOrAveraging) {
    TMy_Bitmap source(2, 1);
    source.SetPixel(0, 0, kRed);
    TMy_Bitmap target(5, 2, BitmapFormat::pf32bit);
    // Two source pixels cover four columns, so red fills columns 1 and 2 and black columns 3 and
    // 4.
    target.StretchDraw({1, 0, 5, 2}, source);
    EXPECT_THAT(Picture(target), ElementsAre(".##..", ".##.."));
    target.StretchDraw({0, 0, 1, 1}, source, TMy_Bitmap::Stretch::Smooth);
    // The mean of 255 and 0 is 127.5, rounded up.
    EXPECT_EQ(target.GetPixel(0, 0), (PixelColor{128, 0, 0}));
}

}  // namespace
}  // namespace tsrn
