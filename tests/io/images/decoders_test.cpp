/*
 * Checks the image decoders and the BMP writer on tiny files that are built in memory, byte by
 * byte. The helpers pack numbers into file order, small structs and functions wrap pixels in a
 * valid header, and RowsOf turns the decoded bitmap into plain rows of bytes to compare. Expected
 * color pixels are in the order blue, green, red and, where there is one, alpha. The tests share
 * no state, so each can run alone.
 */
#include <gmock/gmock.h>

#include <initializer_list>

#include "io/images/bmp_reader.h"
#include "io/images/bmp_writer.h"
#include "io/images/iff_reader.h"
#include "io/images/image_codecs.h"
#include "io/images/index_raster.h"
#include "io/images/tga_reader.h"
#include "support/file_pieces.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;
using Rows = std::vector<std::vector<int>>;

// The cast to std::int64_t lets arguments of different integer types share one array. Le16(1, 24)
// gives the bytes 1, 0, 24, 0.
std::string Le16(auto... values) {
    return Packed<std::uint16_t>(ByteOrder::little, std::array{std::int64_t(values)...});
}
std::string Le32(auto... values) {
    return Packed<std::uint32_t>(ByteOrder::little, std::array{std::int64_t(values)...});
}
std::string Be16(auto... values) {
    return Packed<std::uint16_t>(ByteOrder::big, std::array{std::int64_t(values)...});
}

/// The bytes of the pixels, top row first.
Rows RowsOf(const std::optional<TMy_Bitmap>& bitmap) {
    Rows rows;
    // An empty optional gives no rows, so a failed decode shows up as a mismatch in a comparison
    // of whole pictures.
    for (int y = 0; bitmap && y < bitmap->Height(); ++y) {
        rows.emplace_back(bitmap->ScanLine(y), bitmap->ScanLine(y) + bitmap->Width() * bitmap->BytesPerPixel());
    }
    return rows;
}

// Builds a BMP file of 54 header bytes, the optional bytes before the pixels, and the pixels. The
// stored pixel offset grows with beforePixels, which can therefore hold channel masks or a plain
// gap. The header size is only a stored number: changing it does not change the bytes that follow.
struct Bmp {
    int width;
    int height;
    int bits;
    std::string pixels;
    int compression = 0;
    std::string beforePixels = {};
    int headerSize = 40;

    std::optional<TMy_Bitmap> Read() const {
        return ReadBmpRaster(AsBytes("BM" + Le32(0, 0, 54 + beforePixels.size(), headerSize, width, height) +
                                     Le16(1, bits) + Le32(compression, 0, 0, 0, 0, 0) + beforePixels + pixels));
    }
};

TEST(BmpReader, TakesPixelsFromTheirOffsetInEitherRowOrder) {
    const std::string pixels = Bytes({1, 2, 3, 0, 4, 5, 6, 0});
    // A positive height stores the bottom row first, and a negative one the top row. One pixel of
    // 24 bits takes 3 bytes and a pad byte. With 5 of the 8 bytes left, the bottom row is whole
    // and the top one gets its 4 and then zeros.
    EXPECT_EQ(RowsOf(Bmp{1, 2, 24, pixels, 0, "a gap"}.Read()), (Rows{{4, 5, 6}, {1, 2, 3}}));
    EXPECT_EQ(RowsOf(Bmp{1, -2, 32, pixels}.Read()), (Rows{{1, 2, 3, 0}, {4, 5, 6, 0}}));
    EXPECT_EQ(RowsOf(Bmp{1, 2, 24, pixels.substr(0, 5)}.Read()), (Rows{{4, 0, 0}, {1, 2, 3}}));
}

TEST(BmpReader, FindsChannelsByTheirMasks) {
    const auto pixel = [](int bits, std::int64_t value, const std::string& masks) {
        return RowsOf(Bmp{1, 1, bits, Le32(value), masks.empty() ? 0 : 3, masks}.Read()).at(0);
    };
    // Without masks 16 bits are split 5-5-5: 0x7C10 has red 31 and blue 16. Blue becomes 16 * 255
    // / 31 = 131, rounded down. The next line has the same red and blue, but its masks give green
    // 6 bits.
    EXPECT_THAT(pixel(16, 0x7C10, ""), ElementsAre(131, 0, 255));
    EXPECT_THAT(pixel(16, 0xF810, Le32(0xF800, 0x7E0, 0x1F)), ElementsAre(131, 0, 255));
    // The masks put red in the lowest byte, so the value gives red 4, green 3 and blue 2. The byte
    // that no mask covers, 1, comes out as alpha.
    EXPECT_THAT(pixel(32, 0x01020304, Le32(0xFF, 0xFF00, 0xFF0000)), ElementsAre(2, 3, 4, 1));
}

TEST(BmpReader, DropsAnAlphaThatIsZeroEverywhere) {
    TMy_Bitmap picture(2, 1, BitmapFormat::pf32bit);
    // Bytes 3 and 7 of the row are the alphas. While both are zero the picture comes back with 3
    // bytes per pixel; setting one of them keeps the fourth byte for both pixels.
    picture.ScanLine(0)[0] = 9;
    EXPECT_EQ(RowsOf(ReadBmpBitmap(AsBytes(EncodeBmp(picture)))), (Rows{{9, 0, 0, 0, 0, 0}}));
    picture.ScanLine(0)[7] = 1;
    EXPECT_EQ(RowsOf(ReadBmpBitmap(AsBytes(EncodeBmp(picture)))), (Rows{{9, 0, 0, 0, 0, 0, 0, 1}}));
}

TEST(BmpReader, FollowsRunsDeltasAndLiterals) {
    // The run of nine 7s fills the bottom row of 4 and its excess is dropped, as is the run of 8
    // after it. After the end of line a 5 goes to column 0 of the middle row. The delta of 2 right
    // and 1 up then leads from column 1 to column 3 of the top row, where the 6 lands. The pair
    // after the end mark must have no effect.
    const std::string overlongRunThenDelta = Bytes({9, 7, 1, 8, 0, 0, 1, 5, 0, 2, 2, 1, 1, 6, 0, 1, 4, 4});
    EXPECT_EQ(RowsOf(Bmp{4, 3, 8, overlongRunThenDelta, 1}.Read()), (Rows{{0, 0, 0, 6}, {5, 0, 0, 0}, {7, 7, 7, 7}}));
    // A literal of three 4-bit pixels takes 1, 2 and 3 from two bytes and ignores the spare F. The
    // run of 3 then alternates between the halves of 0xAB: 10, 11, 10.
    const std::string literalThenRun = Bytes({0, 3, 0x12, 0x3F, 3, 0xAB, 0, 1});
    EXPECT_EQ(RowsOf(Bmp{6, 1, 4, literalThenRun, 2}.Read()), (Rows{{1, 2, 3, 10, 11, 10}}));
}

TEST(BmpReader, RefusesWhatItCannotDecode) {
    // In turn: a depth of 2 bits, a header size below 40, a width beyond 23170, a height that
    // cannot be negated in 32 bits, and a large picture with hardly any data. A square of 23170 at
    // 4 bytes per pixel needs 2147395600 bytes, just under 2^31.
    EXPECT_FALSE((Bmp{1, 1, 2, "1234"}.Read()));
    EXPECT_FALSE((Bmp{1, 1, 24, "1234", 0, "", 39}.Read()));
    EXPECT_FALSE((Bmp{23171, 1, 24, "1234"}.Read()));
    EXPECT_FALSE((Bmp{1, INT32_MIN, 24, "1234"}.Read()));
    EXPECT_FALSE((Bmp{23170, 23170, 32, "far too few bytes"}.Read()));
}

TEST(BmpWriter, PadsRowsAndPutsTheBottomOneFirst) {
    TMy_Bitmap bitmap(1, 2);
    bitmap.SetPixel(0, 0, {1, 2, 3});
    bitmap.SetPixel(0, 1, {4, 5, 6});
    // A row is 3 bytes and a pad byte, so two rows take 8 and the file 54 + 8 = 62. The color 4,
    // 5, 6 of the lower row is written first, as 6, 5, 4.
    EXPECT_EQ(EncodeBmp(bitmap), "BM" + Le32(62, 0, 54, 40, 1, 2) + Le16(1, 24) + Le32(0, 8, 0, 0, 0, 0) +
                                     Bytes({6, 5, 4, 0, 3, 2, 1, 0}));
}

// Builds a TGA file of an 18-byte header, a two-byte id that the reader has to skip, and the data.
// The color map fields are the first entry, the count and the bits per entry; a nonzero entry size
// also sets the flag that a map is present. The default descriptor 0x20 puts the first row at the
// top.
struct Tga {
    int type;
    int width;
    int height;
    int bits;
    std::string data;
    int descriptor = 0x20;
    std::string colorMapFields = std::string(5, '\0');

    std::optional<TMy_Bitmap> Read() const {
        return ReadTga(AsBytes(Bytes({2, colorMapFields[4] != 0, type}) + colorMapFields + Le16(0, 0, width, height) +
                               Bytes({bits, descriptor}) + "id" + data));
    }
};

TEST(TgaReader, HonoursBothOriginBits) {
    const auto corner = [](int descriptor) {
        return RowsOf(Tga{3, 2, 2, 8, Bytes({1, 2, 3, 4}), descriptor}.Read())[0][0];
    };
    // The stored pixels are 1, 2 and 3, 4. Bit 0x20 means top row first and 0x10 means right to
    // left, so the top left corner is in turn the first, second, third and fourth stored pixel.
    EXPECT_THAT((std::array{corner(0x20), corner(0x30), corner(0), corner(0x10)}), ElementsAre(1, 2, 3, 4));
}

TEST(TgaReader, LetsPacketsCrossRowsButNotTheLastOne) {
    // The first packet is one literal pixel. 0xFF then announces a run of 128, of which the 3
    // pixels that remain are used, across the row end.
    EXPECT_EQ(RowsOf(Tga{11, 2, 2, 8, Bytes({0, 1, 0xFF, 9})}.Read()), (Rows{{1, 1, 1, 9, 9, 9}, {9, 9, 9, 9, 9, 9}}));
}

TEST(TgaReader, DecodesColorMapsAndFiveBitChannels) {
    // The map's two entries are numbered 16 and 17. Pixel 17 therefore takes the second one, 4, 5,
    // 6, and pixel 200 lies outside the map and turns black.
    const std::string fromEntry16 = Le16(16, 2) + Bytes({24});
    EXPECT_EQ(RowsOf(Tga{1, 2, 1, 8, Bytes({1, 2, 3, 4, 5, 6, 17, 200}), 0, fromEntry16}.Read()),
              (Rows{{4, 5, 6, 0, 0, 0}}));
    // 0x0441 holds 1, 2 and 1 in its five-bit channels. Scaled by 255 / 31 and rounded down they
    // give 8, 16 and 8.
    EXPECT_EQ(RowsOf(Tga{2, 2, 1, 16, Le16(0xFFFF, 0x0441)}.Read()), (Rows{{255, 255, 255, 8, 16, 8}}));
    // A 16-bit grey pixel is a grey byte followed by an alpha byte.
    EXPECT_EQ(RowsOf(Tga{3, 2, 1, 16, Bytes({7, 100, 8, 200})}.Read()), (Rows{{7, 7, 7, 100, 8, 8, 8, 200}}));
    EXPECT_FALSE((Tga{1, 1, 1, 8, "123", 0, Le16(0, 1) + Bytes({15})}.Read()));
    EXPECT_FALSE((Tga{2, 65535, 1, 24, "123"}.Read()));
}

TEST(TgaReader, KeepsAlphaOnlyWhenItVaries) {
    const auto depth = [](int first, int second) {
        return Tga{2, 2, 1, 32, Bytes({1, 2, 3, first, 4, 5, 6, second})}.Read()->BytesPerPixel();
    };
    // An alpha of 0 throughout or 255 throughout is dropped, which leaves 3 bytes per pixel. A
    // uniform 128 is kept like a varying one.
    EXPECT_THAT((std::array{depth(0, 0), depth(255, 255), depth(0, 255), depth(128, 128)}), ElementsAre(3, 3, 4, 4));
}

/// Two planes of 3 x 2 pixels, on a page of one row.
std::string IffPicture(std::string_view type, int masking, int compression, const std::string& pixels) {
    // After the size and position come the plane count, masking, compression, a pad byte, the
    // transparent color, the aspect and the page of 16 x 1. ACBM keeps its pixels in a chunk named
    // ABIT, the other types in BODY.
    const std::string header = Be16(3, 2, 0, 0) + Bytes({2, masking, compression, 0, 0, 0, 1, 1}) + Be16(16, 1);
    return Iff("FORM", std::string(type) + Iff("BMHD", header) + Iff("CMAP", Bytes({0, 0, 0, 9, 8, 7, 6, 5, 4})) +
                           Iff(type == "ACBM" ? "ABIT" : "BODY", pixels));
}

TEST(IffReader, EveryLayoutGivesTheSamePicture) {
    for (const std::string& file : {
             // A row takes 2 bytes in each plane. 0xA000 gives the low bits 1, 0, 1 and 0x6000 the
             // high bits 0, 1, 1, which make the indexes 1, 2, 3. The second file has a mask row
             // of 0x1234 after each pair of planes, to be skipped. In the third, 3 copies four
             // bytes, -128 does nothing and -1 repeats a byte twice. The last stores plane by
             // plane instead of row by row.
             IffPicture("ILBM", 0, 0, Be16(0xA000, 0x6000, 0xFFFF, 0)),
             IffPicture("ILBM", 1, 0, Be16(0xA000, 0x6000, 0x1234, 0xFFFF, 0, 0x1234)),
             IffPicture("ILBM", 0, 1, Bytes({3, 0xA0, 0, 0x60, 0, -128, -1, 0xFF, -1, 0})),
             IffPicture("ACBM", 0, 0, Be16(0xA000, 0xFFFF, 0x6000, 0)),
         }) {
        const std::optional<TMy_Bitmap> bitmap = ReadIff(AsBytes(file), IffExtent::Image);
        ASSERT_EQ(RowsOf(bitmap), (Rows{{1, 2, 3}, {1, 1, 1}}));
        EXPECT_EQ(bitmap->GetPixel(0, 0), (PixelColor{9, 8, 7}));
        // The page is one row high, so the second row stays zero while the size of the picture is
        // kept.
        EXPECT_EQ(RowsOf(ReadIff(AsBytes(file), IffExtent::Page)), (Rows{{1, 2, 3}, {0, 0, 0}}));
    }
}

TEST(IffReader, RefusesWhatItCannotDecode) {
    // The eight bytes are what the two planes of two rows need, so the first four files are not
    // refused for being short but for an unknown type, an unknown compression, and an ACBM that is
    // compressed or masked.
    for (const std::string& file : {IffPicture("ANIM", 0, 0, "12345678"), IffPicture("ILBM", 0, 2, "12345678"),
                                    IffPicture("ACBM", 0, 1, "12345678"), IffPicture("ACBM", 1, 0, "12345678"),
                                    Iff("FORM", "ILBM" + Iff("BODY", "no header"))}) {
        EXPECT_FALSE(ReadIff(AsBytes(file), IffExtent::Image));
    }
}

TEST(GifReader, PaintsTheFirstImageOnTheBackground) {
    const auto gif = [](int left) {
        // The flag byte 0x80 announces a table of two colors, and the background is the second
        // one, 4, 5, 6.
        const std::string screen = "GIF89a" + Le16(2, 1) + Bytes({0x80, 1, 0, 1, 2, 3, 4, 5, 6});
        const std::string comment = Bytes({'!', 0xFE, 1, 'x', 0});
        // The data bytes 0x44 and 1 hold the three-bit codes 4, 0 and 5, lowest bits first: clear,
        // color 0, end. The image is one pixel wide, so on a screen of width 2 it fits at left 1
        // and falls outside at left 2.
        return screen + comment + "," + Le16(left, 0, 1, 1) + Bytes({0, 2, 2, 0x44, 1, 0, ';'});
    };
    EXPECT_EQ(RowsOf(TRwpng::ReadGif(AsBytes(gif(1)))), (Rows{{6, 5, 4, 3, 2, 1}}));
    EXPECT_FALSE(TRwpng::ReadGif(AsBytes(gif(2))));
}

TEST(TiffReader, GivesColorsThatAreNotMultipliedByTheirAlpha) {
    const auto pixel = [](const std::vector<int>& extraSamples, const std::string& pixels) {
        const int samples = 3 + static_cast<int>(extraSamples.size());
        // The numbers are TIFF tags: 273 points to the pixels at byte 8, right behind the file
        // header, 279 is their length and 338 describes the samples beyond red, green and blue.
        const std::string file = Tiff({{256, {2}},
                                       {257, {1}},
                                       {258, std::vector<int>(samples, 8)},
                                       {262, {2}},
                                       {273, {8}},
                                       {277, {samples}},
                                       {279, {2 * samples}},
                                       {338, extraSamples}},
                                      pixels);
        return RowsOf(TRwpng::ReadTiff(AsBytes(file))).at(0);
    };
    constexpr int kMultiplied = 1;
    constexpr int kStraight = 2;
    constexpr int kMask = 0;
    // Multiplied colors are divided by alpha / 255 and rounded: 25 * 255 / 128 gives 50 and 100
    // gives 199. Straight ones pass unchanged, and a further sample that is no alpha is skipped.
    EXPECT_THAT(pixel({kMultiplied}, Bytes({50, 100, 25, 128, 1, 2, 3, 255})),
                ElementsAre(50, 199, 100, 128, 3, 2, 1, 255));
    EXPECT_THAT(pixel({kStraight}, Bytes({50, 100, 25, 128, 1, 2, 3, 255})),
                ElementsAre(25, 100, 50, 128, 3, 2, 1, 255));
    EXPECT_THAT(pixel({kStraight, kMask}, Bytes({50, 100, 25, 128, 7, 1, 2, 3, 255, 7})),
                ElementsAre(25, 100, 50, 128, 3, 2, 1, 255));
}

TEST(TiffReader, TurnsThePictureAsItsOrientationSays) {
    // The entries stand for orientations 1 to 8 in order. From the fifth on, width and height are
    // swapped, so the 3 x 2 picture comes out as three rows of two.
    const char* const upright[] = {"123 456",  "321 654",  "654 321",  "456 123",
                                   "14 25 36", "41 52 63", "63 52 41", "36 25 14"};
    for (int orientation = 1; const char* const expected : upright) {
        const auto picture = TRwpng::ReadTiff(AsBytes(
            Tiff({{256, {3}}, {257, {2}}, {258, {8}}, {262, {1}}, {273, {8}}, {274, {orientation++}}, {279, {6}}},
                 "123456")));
        std::string rows;
        for (const std::vector<int>& row : RowsOf(picture)) {
            if (!rows.empty()) rows += ' ';
            // A grey pixel comes out as three equal bytes, so one of three is enough.
            for (std::size_t x = 0; x < row.size(); x += 3) rows += static_cast<char>(row[x]);
        }
        EXPECT_EQ(rows, expected);
    }
}

TEST(TiffReader, ReadsTilesOfAnySize) {
    const std::string file = Tiff({{256, {16}},
                                   {257, {16}},
                                   {258, {8, 8, 8}},
                                   {262, {2}},
                                   {277, {3}},
                                   {322, {16}},
                                   {323, {16}},
                                   {324, {8}},
                                   {325, {768}}},
                                  Repeated("abc", 256));
    const Rows rows = RowsOf(TRwpng::ReadTiff(AsBytes(file)));
    ASSERT_EQ(rows.size(), 16);
    // Byte 45 is the first of the sixteenth pixel, its blue, which is the third stored sample.
    EXPECT_EQ(rows[15][45], 'c');
}

TEST(TiffReader, ReadsSixteenBitGreysInTilesThatReachBeyondThePicture) {
    std::string tile;
    // The second byte of each sample is the high one, and it alone makes the 8-bit grey: row y
    // gives 10 * y. The tile is 16 x 16 for a picture of 2 x 3, so most of it must be cut off.
    for (int y = 0; y < 16; ++y) tile += Repeated(Bytes({0, 10 * y}), 16);
    const std::string file = Tiff({{256, {2}},
                                   {257, {3}},
                                   {258, {16}},
                                   {262, {1}},
                                   {277, {1}},
                                   {322, {16}},
                                   {323, {16}},
                                   {324, {8}},
                                   {325, {512}}},
                                  tile);
    EXPECT_EQ(RowsOf(TRwpng::ReadTiff(AsBytes(file))),
              (Rows{{0, 0, 0, 0, 0, 0}, {10, 10, 10, 10, 10, 10}, {20, 20, 20, 20, 20, 20}}));
}

TEST(TiffReader, ReadsALastStripThatClaimsToBeAsLongAsTheOthers) {
    const std::string directory = Tiff({{256, {1}},
                                        {257, {3}},
                                        {258, {8}},
                                        {259, {1}},
                                        {262, {1}},
                                        {273, {122, 124}},
                                        {277, {1}},
                                        {278, {2}},
                                        {279, {2, 2}}},
                                       "");
    // The strip offsets 122 and 124 hold only if the directory ends here: 8 header bytes, 2 for
    // the count, nine entries of 12 and 4 for the next directory. The second strip claims 2 bytes,
    // but the third row needs one and the file has just one left.
    ASSERT_EQ(directory.size(), 122);
    EXPECT_THAT(RowsOf(TRwpng::ReadTiff(AsBytes(directory + "abc"))),
                ElementsAre(ElementsAre('a', 'a', 'a'), ElementsAre('b', 'b', 'b'), ElementsAre('c', 'c', 'c')));
}

TEST(IndexRaster, IndexesByBrightnessAndKeepsTheLastColorOfEach) {
    TMy_Bitmap picture(1, 2);
    picture.SetPixel(0, 0, {255, 0, 0});
    picture.SetPixel(0, 1, {76, 76, 76});
    const TMy_Bitmap raster = ToIndexRaster(picture);
    // Red 255 has a brightness of 0.299 * 255, about 76, so both pixels share entry 76. The upper
    // pixel's color wins it, and the unused entry 77 stays grey.
    EXPECT_EQ(RowsOf(raster), (Rows{{76}, {76}}));
    EXPECT_EQ(raster.colorTable()[76], (PixelColor{255, 0, 0}));
    EXPECT_EQ(raster.colorTable()[77], (PixelColor{77, 77, 77}));
}

}  // namespace
}  // namespace tsrn::test
