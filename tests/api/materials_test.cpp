/*
 * Writes material, texture, mask and pen values through the C calls and reads them back, to settle
 * which are accepted, brought into range or refused. The fixture builds the layer "Cube" before
 * each test, and the tests address it by that name. A refused texture name returns false and
 * leaves the one set before it.
 */
#include "support/library_test.h"
#include "support/model_snapshot.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class MaterialCallsTest : public LibraryTest {
protected:
    MaterialCallsTest() { BuildCube(); }

    static Color ColorOf(int id) {
        Color color{};
        EXPECT_TRUE(Tsrn_GetMaterial_F3("Cube", id, color.data()));
        return color;
    }
};

TEST_F(MaterialCallsTest, PropertiesAreHeldWithinTheirRanges) {
    // Each row holds an id, the value written and the value read back: 300 comes back as 255 and
    // -3 as 1, while id 106 keeps its -2.
    constexpr int kInts[][3] = {{100, 0, 1},  {100, 300, 255}, {101, -3, 1},      {102, 9, 2},
                                {103, -1, 0}, {104, 7, 4},     {105, 0x10005, 5}, {106, -2, -2}};
    for (const auto& [id, written, stored] : kInts) {
        // No row expects 99, so a getter that returns true without writing the value fails here.
        int value = 99;
        EXPECT_TRUE(Tsrn_SetMaterial_I1("Cube", id, written) && Tsrn_GetMaterial_I1("Cube", id, &value));
        EXPECT_EQ(value, stored) << id;
    }
    for (const int id : {0, 2, 4, 7, 8, 9, 11, 12}) {
        float value = 99;
        EXPECT_TRUE(Tsrn_SetMaterial_F1("Cube", id, 1.5f) && Tsrn_GetMaterial_F1("Cube", id, &value));
        EXPECT_EQ(value, id >= 11 ? 1.5f : 1.0f) << id;
    }
    for (const int id : {1, 3, 5, 6, 10, 15}) {
        // The outer parts lie below 0 and above 1 and must be limited. The middle one is exact in
        // a float, so id 3 has to give 0.1875 without a tolerance.
        EXPECT_TRUE(Tsrn_SetMaterial_F3("Cube", id, Color{-1, id / 16.0f, 2}.data()));
        EXPECT_THAT(ColorOf(id), ElementsAre(0, id / 16.0f, 1)) << id;
    }

    Color color{};
    EXPECT_FALSE(Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_DIFFUSE_COLOR, 1));
    EXPECT_TRUE(Tsrn_SetMaterial_F3("Cube", TSRN_MATERIAL_REFLECT_COLOR, color.data()));
    EXPECT_FALSE(Tsrn_GetMaterial_F3("Cube", TSRN_MATERIAL_REFLECT_COLOR, color.data()));
    EXPECT_FALSE(Tsrn_GetMaterial_I1("Cube", TSRN_MATERIAL_PEN, nullptr));
    EXPECT_FALSE(Tsrn_SetDefaultMaterial_F3(TSRN_MATERIAL_DIFFUSE_COLOR, color.data()));
    // The refused write above passed black, so white means that the default was not touched.
    EXPECT_TRUE(Tsrn_GetDefaultMaterial_F3(TSRN_MATERIAL_DIFFUSE_COLOR, color.data()));
    EXPECT_THAT(color, ElementsAre(1, 1, 1));
}

TEST_F(MaterialCallsTest, TheDiffuseFractionWaitsForTheBaseColor) {
    Tsrn_SetMaterial_F1("Cube", TSRN_MATERIAL_DIFFUSE_FRACTION, 0.5f);
    EXPECT_THAT(ColorOf(TSRN_MATERIAL_DIFFUSE_COLOR), ElementsAre(1, 1, 1));
    Tsrn_SetMaterial_F3("Cube", TSRN_MATERIAL_BASE_COLOR, Color{1, 0.5, 0}.data());
    // This is half of (1, 0.5, 0). Without a base color the same fraction left the diffuse color
    // white.
    EXPECT_THAT(ColorOf(TSRN_MATERIAL_DIFFUSE_COLOR), ElementsAre(0.5, 0.25, 0));
}

TEST_F(MaterialCallsTest, AnImagePathNeedsAFileName) {
    const std::string wood = WriteFile("wood.png", "");
    ASSERT_TRUE(Tsrn_SetTextureName("Cube", wood.c_str()));
    for (const std::string& bad : {std::string(), Path("maps/"), std::string(260, 'x')}) {
        EXPECT_FALSE(Tsrn_SetTextureName("Cube", bad.c_str()));
    }
    EXPECT_EQ(SnapshotLayer("Cube").texture, wood);
    char mask[TSRN_PATH_SIZE] = "x";
    EXPECT_TRUE(Tsrn_GetMaskName("Cube", mask));
    EXPECT_STREQ(mask, "");
}

TEST_F(MaterialCallsTest, PensFollowTheColorMap) {
    EXPECT_EQ(Tsrn_FindDxfPen(2, 1, 1), 7);
    Color color = {0.2f, 0.4f, 0.6f};
    ASSERT_TRUE(Tsrn_SetColorMap(3, color.data()));
    EXPECT_EQ(Tsrn_FindDxfPen(0.2f, 0.4f, 0.6f), 3);
    ASSERT_TRUE(Tsrn_GetColorMap(1, color.data()));
    EXPECT_THAT(color, ElementsAre(1, 0, 0));
    EXPECT_FALSE(Tsrn_GetColorMap(TSRN_COLOR_MAP_SIZE, color.data()));

    EXPECT_FALSE(Tsrn_SetDrawPen(0, 256));
    EXPECT_TRUE(Tsrn_SetDrawPen(1, 200));
    // Pen 0 still gives 2 after the refused 256, and index 26 gives 0.
    EXPECT_THAT((std::array{Tsrn_GetDrawPen(0), Tsrn_GetDrawPen(1), Tsrn_GetDrawPen(25), Tsrn_GetDrawPen(26)}),
                ElementsAre(2, 200, 20, 0));
}

}  // namespace
}  // namespace tsrn::test
