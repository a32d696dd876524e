/*
 * Tests the reading of LAS point clouds: positions, point counts, colours and the pens derived
 * from them. LasFile builds a small file by writing fields at fixed offsets into a zeroed header,
 * and a test may overwrite more bytes before loading it. The results are read from the global
 * model, so ColorOf needs a successful Load before it.
 */
#include "core/state.h"
#include "formats/las/las_engine.h"
#include "processing/writing/cloud_color_layers.h"
#include "support/gl_picture.h"
#include "support/model_snapshot.h"
#include "support/terrain_file_test.h"

namespace tsrn::test {
namespace {

class LasTest : public TerrainFileTest {
protected:
    /// Two points; the first is red and the second blue at `colorOffset`.
    static std::string LasFile(char minor, char format, int recordSize, int colorOffset = 0, double count = 2) {
        std::string file = "LASF" + std::string(396, '\0');
        const auto put = [&](std::size_t at, const std::string& bytes) { file.replace(at, bytes.size(), bytes); };
        put(24, {1, minor});
        put(96, Little<int>({400}));
        put(104, format + Little({1.0 * recordSize}));
        // Version 1.4 has a 64-bit count at 247. Older versions have 32 bits at 107; the four
        // further zero bytes written there fall into the counts by return.
        put(minor == 4 ? 247 : 107, Little<std::uint64_t>({count}));
        // Three scales, then three offsets. The first point's 12345, -10, 5 becomes 1000 + 123.45,
        // -10 * 0.1 and 5 - 5, that is (1123.45, -1, 0).
        put(131, Little<double>({0.01, 0.1, 1, 1000, 0, -5}));
        file.resize(400 + 2 * recordSize);
        put(400, Little<int>({12345, -10, 5}));
        put(400 + recordSize, Little<int>({0, 0, 15}));
        if (colorOffset == 0) return file;
        put(400 + colorOffset, Little<std::uint16_t>({65280, 0, 0}));
        put(400 + recordSize + colorOffset, Little<std::uint16_t>({0, 0, 65280}));
        return file;
    }

    static tag_CLOUD_COLOR ColorOf(int point) { return g_TsrnBase->model().dxfDataList.first()->cloudColors[point]; }
};

TEST_F(LasTest, ScalesPositionsAndKeepsColours) {
    // The second file has 30-byte records where format 2 needs 26, so the reader must step by the
    // record size in the header.
    for (const std::string& file : {LasFile(2, 3, 34, 28), LasFile(0, 2, 30, 20), LasFile(4, 7, 36, 30)}) {
        ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", file));
        EXPECT_TRUE(HasBounds(Snapshot(), {1000, -1, 0}, {1123.45, 0, 10}));
        EXPECT_EQ(ColorOf(0).color, (Rgb{1, 0, 0}));
        EXPECT_EQ(ColorOf(1).pen, 5);
    }
}

TEST_F(LasTest, TheOlderCountServesWhereTheLongOneIsEmpty) {
    for (const double longCount : {0, 1}) {
        std::string file = LasFile(4, 6, 30, 0, longCount);
        file.replace(107, 4, Little<int>({2}));
        ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", file));
        EXPECT_EQ(Snapshot().points.size(), longCount == 0 ? 2u : 1u);
    }
}

TEST_F(LasTest, ColoursAreBytesUnlessAnyWordIsLarger) {
    // While no word exceeds 255, 51 means 51 / 255 = 0.2. One larger word, here in the last point,
    // changes the scale for the whole file: 255 / 65280 = 1 / 256, and 65535 is capped at 1.
    const std::tuple<double, double, float> cases[] = {{51, 255, 0.2f}, {255, 65280, 1 / 256.0f}, {65535, 0, 1}};
    for (const auto& [firstRed, lastBlue, expected] : cases) {
        std::string file = LasFile(2, 2, 26);
        file.replace(420, 2, Little<std::uint16_t>({firstRed})).replace(450, 2, Little<std::uint16_t>({lastBlue}));
        ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", file));
        EXPECT_FLOAT_EQ(ColorOf(0).color.r, expected);
    }
}

TEST_F(LasTest, ColoursByHeightWithoutRealColours) {
    // No colour fields, fields that are all zero, and records too short for the fields their
    // format promises: in each case height decides.
    for (const std::string& file : {LasFile(4, 6, 30), LasFile(2, 2, 26), LasFile(2, 3, 12)}) {
        ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", file));
        EXPECT_EQ(ColorOf(0).color, ToRgb(BuiltInDemColorMap()[5]));
        EXPECT_EQ(ColorOf(1).color, ToRgb(BuiltInDemColorMap()[243]));
    }
}

TEST_F(LasTest, IsNotWritten) {
    ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", LasFile(4, 6, 30)));
    g_TsrnBase->engine<TRwlas>().Write(Path("b.las"));
    EXPECT_THAT(user.messages, testing::ElementsAre("Writing LiDAR file: Not currently supported."));
}

TEST_F(LasTest, TheViewShowsTheColours) {
    StartGlView();
    ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", LasFile(2, 3, 34, 28)));
    EXPECT_GT(CountPixels(GlPicture(), {255, 0, 0}), 0);
    ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", LasFile(4, 6, 30)));
    const Rgb8 lowland = BuiltInDemColorMap()[5];
    EXPECT_GT(CountPixels(GlPicture(), {lowland.r, lowland.g, lowland.b}), 0);
}

TEST_F(LasTest, EveryColourGetsItsNearestPen) {
    tsrn::Geometry cloud;
    // The odd step makes all three channels vary and gives 13563 colours, enough to compare the
    // search for a whole cloud with the one for a single colour.
    for (int rgb = 0; rgb < 1 << 24; rgb += 1237) {
        cloud.cloudColors.Append({{ByteToUnit(rgb >> 16), ByteToUnit(rgb >> 8 & 255), ByteToUnit(rgb & 255)}});
    }
    FindCloudDxfPens(*g_TsrnBase, cloud);
    for (const auto& [color, pen] : cloud.cloudColors) ASSERT_EQ(pen, SetCloudColorPen(*g_TsrnBase, color).pen);
}

TEST_F(LasTest, KeepsThePointsThatAreThereAndRefusesWhatItCannotRead) {
    // Cut to 32 bits this count would be 1; two points show that the full count was read and then
    // limited to the records present.
    ASSERT_TRUE(Load(TSRN_READ_LAS, "a.las", LasFile(4, 6, 30, 0, 0x1'0000'0001)));
    EXPECT_EQ(Snapshot().points.size(), 2u);
    // Refused are a format with the high bit that marks compressed points, records too short for
    // three coordinates, a count of zero, and a file that ends inside its header.
    for (const std::string& file :
         {LasFile(2, '\x83', 34), LasFile(2, 0, 11), LasFile(2, 0, 20, 0, 0), LasFile(2, 0, 20).substr(0, 150)}) {
        EXPECT_FALSE(Load(TSRN_READ_LAS, "a.las", file));
    }
}

}  // namespace
}  // namespace tsrn::test
