// Scenery Animator and VistaPro.
#include "support/model_snapshot.h"
#include "support/sample_landscape.h"
#include "support/terrain_file_test.h"

namespace tsrn::test {
namespace {

using SteppedGridsTest = TerrainFileTest;

std::string Steps(std::initializer_list<double> values) {
    return Big<std::int8_t>(values);
}

std::string SceneryChunk(std::string id, const std::string& data) {
    return id + Big<int>({1.0 * data.size()}) + data + std::string(data.size() % 2, '\0');
}

std::string SceneryHeader(double columns, double rows) {
    std::string header = Big<int>({0, rows, columns, 0, 0}) + Big({0, 45, 1}) + Big<int>({11, 22}) + "Alps";
    header.resize(100);
    return SceneryChunk("DEMH", header);
}

TEST_F(SteppedGridsTest, ReadsSceneryAnimatorStepsJumpsAndLakes) {
    const std::string start = "SANM" + Big<int>({7}) + SceneryHeader(3, 2);
    const std::string rows = Big({100}) + Steps({-5, -128}) + Big({900, -0x7F00}) + Steps({9, 9});
    std::string lakes = Big({0, 0, 77});
    lakes.resize(258);
    ASSERT_TRUE(Load(TSRN_READ_SCENERY_ANIMATOR, "a.land",
                     start + SceneryChunk("DEM ", rows) + SceneryHeader(50, 50) + SceneryChunk("LAKE", lakes)));
    EXPECT_EQ(LoadedHeights(), (Heights{{100, 95, 900}, {77, 77, 77}}));
    EXPECT_EQ(Spacing(), std::pair(45.0, 45.0));
    EXPECT_THAT(Snapshot().names(), testing::ElementsAre("Alps"));
    EXPECT_THAT(Save(TSRN_WRITE_SCENERY_ANIMATOR, "b.land"),
                testing::HasSubstr(Big({0, 30, 1}) + Big<int>({11, 22}) + "Alps"));

    EXPECT_FALSE(Load(TSRN_READ_SCENERY_ANIMATOR, "a.land", start + SceneryChunk("DEM ", "1234")));
}

TEST_F(SteppedGridsTest, ReadsEveryKindOfVistaProBlock) {
    std::string file = "Vista DEM File";
    file.resize(136);
    file += Big<int>({4, 3});
    file.resize(2048);
    file += Big({9}) + Steps({5}) + Big({-10}) + Steps({1, -128}) + Big({500}) + Steps({0, 2});
    file += Big({7}) + Steps({-1}) + Big({20}) + Steps({-4, 3, 0, 99});
    file += Big({4}) + Steps({0, 1, -3, -1});
    ASSERT_TRUE(Load(TSRN_READ_VISTAPRO, "a.dem", file));
    EXPECT_EQ(LoadedHeights(), (Heights{{-10, -9, 500, 502}, {20, 23, 26, 29}, {255, 254, 253, 252}}));
}

TEST_F(SteppedGridsTest, BothAreReadBackFromFilesAndBuffers) {
    for (const auto& [write, read, name] :
         {std::tuple(TSRN_WRITE_SCENERY_ANIMATOR, TSRN_READ_SCENERY_ANIMATOR, "a.land"),
          std::tuple(TSRN_WRITE_VISTAPRO, TSRN_READ_VISTAPRO, "a.dem")}) {
        BuildLandscape(258, 5, [](int x, int y) { return x * x % 101 + 20 * y; });
        const Heights expected = LoadedHeights();
        const std::string file = Save(write, name);
        std::string buffer(Tsrn_PreBufferWrite(write), '\0');
        Tsrn_BufferWrite(write, 1, buffer.data(), static_cast<int>(buffer.size()));
        EXPECT_EQ(buffer, file);
        ASSERT_TRUE(Load(read, name, file));
        EXPECT_EQ(LoadedHeights(), expected);
    }
}

TEST_F(SteppedGridsTest, CliffsAreWornDownAndSceneryIsLiftedAboveZero) {
    const auto cliffs = [](int x, int y) { return std::array{-50, 400, 400, -400}[2 * y + x]; };
    BuildLandscape(2, 2, cliffs);
    ASSERT_TRUE(Load(TSRN_READ_VISTAPRO, "b.dem", Save(TSRN_WRITE_VISTAPRO, "a.dem")));
    EXPECT_EQ(LoadedHeights(), (Heights{{-50, 77}, {77, 204}}));
    BuildLandscape(2, 2, [](int x, int y) { return x + y == 2 ? -100 : 40000; });
    ASSERT_TRUE(Load(TSRN_READ_SCENERY_ANIMATOR, "b.land", Save(TSRN_WRITE_SCENERY_ANIMATOR, "a.land")));
    EXPECT_EQ(LoadedHeights(), (Heights{{32767, 32767}, {32767, 32640}}));
}

}  // namespace
}  // namespace tsrn::test
