/*
 * Pins down the settings of the library: their defaults, the form in which a written value is
 * kept, and which of them move together. Numbered options are written and read as flags through
 * the C calls, while settings with calls of their own are mostly checked in the options structure
 * behind g_TsrnBase. Many expectations depend on the state left by the lines before them, so the
 * order of the calls within a test matters. The last tests cover the KML texts and placement,
 * including what survives when the model is cleared.
 */
#include <climits>
#include <map>
#include <set>

#include "core/state.h"
#include "formats/xyz/xyz_clip.h"
#include "support/library_test.h"

namespace tsrn::test {
namespace {

using testing::ElementsAre;

class OptionsTest : public LibraryTest {
protected:
    Options& options() { return g_TsrnBase->options; }

    // The index in the result is the option number, so two readings can be compared as a whole,
    // and a difference in one place names the option.
    static std::vector<int> ReadAll() {
        std::vector<int> values;
        for (int option = 0; option <= TSRN_OPTION_LAST; ++option) values.push_back(Tsrn_ReadFlag(option));
        return values;
    }
};

TEST_F(OptionsTest, EveryStartGivesTheDefaults) {
    // Options that appear in neither list below must start at 0.
    std::vector<int> defaults(TSRN_OPTION_LAST + 1);
    for (const int option :
         {5,   12,  17,  18,  22,  24,  26,  28,  34,  36,  37,  38,  39,  43,  49,  50,  55,  56,  57,  58,  71,  74,
          75,  76,  77,  78,  81,  82,  83,  85,  87,  88,  93,  99,  109, 110, 111, 113, 114, 117, 121, 122, 124, 125,
          130, 133, 134, 137, 143, 148, 154, 157, 178, 179, 183, 184, 185, 188, 191, 193, 196, 198, 199, 200, 221, 222,
          223, 224, 225, 226, 227, 228, 229, 230, 231, 232, 244, 245, 248, 253, 260, 262, 263, 264, 275}) {
        defaults[option] = 1;
    }
    const std::map<int, int> others = {
        {20, 6},   {23, 31},  {30, 2},  {35, 6},  {40, 2},  {41, 2},  {52, 3},    {65, 6},  {67, 6},  {68, 24},
        {69, 24},  {72, 255}, {79, 8},  {94, 6},  {97, 6},  {101, 5}, {102, 6},   {105, 6}, {126, 6}, {129, 255},
        {131, 10}, {132, 4},  {136, 5}, {138, 4}, {151, 6}, {153, 4}, {160, 127}, {213, 2}, {254, 7}, {286, 3}};
    for (const auto& [option, value] : others) defaults[option] = value;
    EXPECT_EQ(ReadAll(), defaults);

    // Moves the options away from their defaults, so that the comparison after the restart cannot
    // succeed merely because nothing had changed.
    for (int option = 0; option <= TSRN_OPTION_LAST; ++option)
        Tsrn_WriteFlag(option, option == TSRN_OPTION_VIEW_OPENGL ? 0 : 2);
    Tsrn_WriteFlag(TSRN_OPTION_DEBUG_MESSAGES, 0);
    Tsrn_Stop();
    // Once the library is stopped a read gives 0, although the loop has just written 2 to this
    // option.
    EXPECT_EQ(Tsrn_ReadFlag(TSRN_OPTION_DEFAULT_PEN), 0);
    Tsrn_Start();
    EXPECT_EQ(ReadAll(), defaults);
}

TEST_F(OptionsTest, ValuesAreStoredInTheFormOfTheirOption) {
    // These give back both 1000 and -4 as written, so they have neither a limit nor a fixed sign.
    const std::set<int> unchanged = {
        0,  1,  2,  3,  4,  5,  6,   7,   8,   9,   10,  11,  12,  13,  14,  15,  16,  17,  18,  19,  20,  21,  22,
        23, 24, 25, 26, 27, 28, 29,  30,  31,  32,  33,  34,  35,  36,  37,  38,  39,  40,  41,  42,  43,  44,  46,
        47, 48, 49, 50, 51, 55, 56,  57,  58,  59,  60,  61,  64,  65,  66,  67,  68,  69,  70,  71,  72,  73,  79,
        80, 94, 95, 97, 98, 99, 100, 101, 102, 103, 105, 106, 120, 126, 127, 128, 129, 131, 132, 138, 151, 153, 160};
    // What 1000 and -4 become. Every other option is 0 or 1.
    const std::map<int, std::pair<int, int>> limited = {
        {52, {1000, 3}}, {62, {2, 0}},  {90, {2, 0}},     {91, {0, 0}},  {92, {0, 0}},  {119, {2, 0}}, {136, {1000, 1}},
        {165, {2, 2}},   {172, {2, 2}}, {191, {5, 0}},    {196, {2, 0}}, {198, {2, 0}}, {199, {2, 0}}, {200, {2, 0}},
        {205, {1, 1}},   {211, {2, 0}}, {213, {2, 0}},    {215, {2, 0}}, {217, {3, 0}}, {237, {1, 0}}, {254, {7, 7}},
        {262, {1, 1}},   {276, {3, 0}}, {278, {1000, 4}}, {282, {3, 0}}, {286, {3, 0}}, {287, {1, 0}}};
    // Reads straight after the write, before another option that shares the field can replace the
    // value.
    const auto store = [](int option, int value) {
        Tsrn_WriteFlag(option, value);
        return Tsrn_ReadFlag(option);
    };
    for (int option = 0; option <= TSRN_OPTION_LAST; ++option) {
        if (option == TSRN_OPTION_VIEW_OPENGL || option == TSRN_OPTION_DEBUG_MESSAGES) continue;
        // An option in neither table is a switch: any value but 0 counts as on, so both 1000 and
        // -4 read back as 1. In the limited table the pair for 217 is (3, 0), which means 1000
        // falls to 3 and -4 rises to 0.
        const std::pair expected = unchanged.contains(option) ? std::pair(1000, -4)
                                   : limited.contains(option) ? limited.at(option)
                                                              : std::pair(1, 1);
        EXPECT_EQ(store(option, 1000), expected.first) << option;
        EXPECT_EQ(store(option, -4), expected.second) << option;
    }
    EXPECT_EQ(store(TSRN_OPTION_DEFAULT_PEN, 255), 255);
    // The magnitude of INT_MIN is one more than an int can hold, so the result has to stop at
    // INT_MAX.
    EXPECT_EQ(store(TSRN_OPTION_XYZ_IMPORT_SKIP_COUNT, INT_MIN), INT_MAX);
    // Numbers beyond either end of the option range are ignored when written and read as 0.
    EXPECT_EQ(store(301, 1), 0);
    EXPECT_EQ(store(-1, 1), 0);
}

TEST_F(OptionsTest, WritingOneChangesOnlyThoseThatShareItsField) {
    // Each set lists options that are views of one stored field. Option 20 starts at 6, so the
    // test writes 1 to it, and all nine members of its set must then read 1.
    const std::vector<std::set<int>> shared = {{20, 35, 65, 94, 97, 102, 105, 126, 151},
                                               {45, 89},
                                               {96, 104, 107, 187, 190, 249, 259},
                                               {159, 161},
                                               {188, 260},
                                               {217, 276}};
    // Writing 56, 57 or 61 can switch other text stages along with it, which has a test of its own
    // below. Options 91 and 92 read 0 after either value in the test above, so they would show no
    // change here.
    const std::set<int> skipped = {56, 57, 61, TSRN_OPTION_VIEW_OPENGL, 91, 92};
    for (int option = 0; option <= TSRN_OPTION_LAST; ++option) {
        if (skipped.contains(option)) continue;
        const std::vector<int> before = ReadAll();
        // The new value must differ from the one held, or the set of changes would be empty: a 1
        // becomes 0 and other values become 1.
        Tsrn_WriteFlag(option, option == TSRN_OPTION_TEXT_CURVE_STEPS ? 4 : before[option] == 1 ? 0 : 1);
        std::set<int> changed;
        for (int other = 0; other <= TSRN_OPTION_LAST; ++other) {
            if (Tsrn_ReadFlag(other) != before[other]) changed.insert(other);
        }
        const auto group = std::ranges::find_if(shared, [&](const std::set<int>& set) { return set.contains(option); });
        EXPECT_EQ(changed, group == shared.end() ? std::set{option} : *group);
        // Puts the old value back so that the next option starts from the same state. For a shared
        // field this one write restores the whole group.
        Tsrn_WriteFlag(option, before[option]);
    }
}

TEST_F(OptionsTest, TextStagesImplyTheOnesBefore) {
    // Returns options 56, 57, 58, 60 and 61 in that order. Each expectation below builds on what
    // the call before it left.
    const auto after = [](int option, int value) {
        Tsrn_WriteFlag(option, value);
        return std::vector{Tsrn_ReadFlag(56), Tsrn_ReadFlag(57), Tsrn_ReadFlag(58), Tsrn_ReadFlag(60),
                           Tsrn_ReadFlag(61)};
    };
    EXPECT_THAT(after(56, 0), ElementsAre(0, 0, 0, 0, 0));
    // A later stage switches on the ones before it: 58 brings 56 and 57 with it and keeps its own
    // 5. In the other direction, clearing 57 clears 58 but leaves 56 on. Options 60 and 61 behave
    // alike, without touching 57.
    EXPECT_THAT(after(58, 5), ElementsAre(1, 1, 5, 0, 0));
    EXPECT_THAT(after(57, 0), ElementsAre(1, 0, 0, 0, 0));
    EXPECT_THAT(after(61, 1), ElementsAre(1, 0, 0, 1, 1));
    EXPECT_THAT(after(60, 0), ElementsAre(1, 0, 0, 0, 0));
}

TEST_F(OptionsTest, NumericSettingsAreBroughtIntoRange) {
    float value = 0;
    // Only the sign is dropped here. The next getter is given 7 as its kind of light and still
    // delivers a value, 130.
    Tsrn_Kerkythea_SetMultiplier(TSRN_LIGHTS_POINT, -2.5f);
    Tsrn_Kerkythea_GetMultiplier(TSRN_LIGHTS_POINT, &value);
    EXPECT_EQ(value, 2.5f);
    Tsrn_Kerkythea_GetSpotFallOff(7, &value);
    EXPECT_EQ(value, 130);

    // A multiplier of 0 becomes 1 and one of 500 becomes 127, the height of -20 loses its sign,
    // and the spacing of -1 is replaced by 30.
    Tsrn_SetBitmapToLandscapeValues(0, 500, -20, -1);
    const ContourMapOptions& map = options().contourMap;
    EXPECT_THAT((std::array{map.multiplierBelow, map.multiplierAbove, map.minimumHeight, map.spacing}),
                ElementsAre(1, 127, 20, 30));

    Tsrn_SetTriQuadAngle(-200);
    Tsrn_SetTriQuadEdgeAngle(-45);
    Tsrn_TTF_SetHeight(5);
    Tsrn_TTF_SetDepth(NAN);
    // Index 3 lies past the three stored angles and must change none of them. The 4 for the
    // cylinder is cut to pi, the largest angle in radians that makes sense for a crease.
    Tsrn_SetPrimitiveCreaseAngle(3, 1);
    Tsrn_SetPrimitiveCreaseAngle(TSRN_PRIMITIVE_CYLINDER, 4);
    EXPECT_EQ(options().triQuadAngle, 180);
    EXPECT_EQ(options().triQuadEdgeAngle, 90);
    EXPECT_EQ(options().text.depth, 0.5);
    EXPECT_THAT(options().vrml.creaseAngles, ElementsAre(0.25, 3.14159265f, 0.5));

    Tsrn_SetStageGrid(-1, 1e6, 1e6, 2e6, -3);
    const StageOptions& stage = options().stage;
    EXPECT_THAT((std::array{stage.spacing, stage.offsetX, stage.offsetY}), ElementsAre(5000, 1e6, 3));

    Tsrn_XYZ_SetRowsColumns(-100, 50);
    Tsrn_XYZ_SetClipRectangle(0, 10, -5, 2);
    // The clip is brought into range by this call. First row 0 and first column -5 both become 1,
    // while the last row 10 and last column 2 stay, even though the row count was given as -100.
    ClampXyzClipRange(options().xyzImport);
    const GridClip& clip = options().xyzImport.clip;
    EXPECT_THAT((std::array{clip.firstRow, clip.lastRow, clip.firstColumn, clip.lastColumn}), ElementsAre(1, 10, 1, 2));
}

TEST_F(OptionsTest, TextsThatAreBlankOrTooLongAreNotStored) {
    // The word "Null" counts as no text at all, and 80 characters are too many. Both return 0 and
    // leave "6.0" in place.
    EXPECT_EQ(Tsrn_Set_Maya_Version("Null"), 0);
    EXPECT_EQ(Tsrn_Set_Maya_Version(std::string(80, '7').c_str()), 0);
    EXPECT_EQ(options().mayaVersion, "6.0");
    EXPECT_EQ(Tsrn_Set_Maya_Version("7.0"), 1);

    // The call reports success, yet with its switch at 0 the prefix "X_" is not kept.
    EXPECT_EQ(Tsrn_Set_DirectX_Frame_Prefix(0, "X_"), 1);
    EXPECT_FALSE(options().dxUseFramePrefix);
    EXPECT_EQ(options().dxFramePrefix, "Frame_");

    Tsrn_SetVrmlSerifFontName("Other");
    Tsrn_SetVrmlSerifFontName(nullptr);
    EXPECT_EQ(options().vrml.serifFont, "Times New Roman");
    Tsrn_TTF_SetFaceName(std::string(40, 'f').c_str());
    EXPECT_EQ(options().text.faceName.size(), 31u);
    Tsrn_TTF_SetFontPath("/fonts");
    EXPECT_EQ(options().text.fontFolder, "/fonts/");
    // Fifteen characters go in and the first ten are kept. Unlike the Maya version, names that are
    // too long are cut here and not refused.
    Tsrn_SetDefaultLayerName("FifteenLetters!");
    EXPECT_EQ(options().defaultLayerName, "FifteenLet");
}

TEST_F(OptionsTest, KmlTextsReadBackIntoBuffersThatAreLargeEnough) {
    char name[6] = "x", description[6] = "x";
    // Six bytes are just enough for "Model" and its terminator, and one byte is enough for an
    // empty description.
    ASSERT_TRUE(Tsrn_Get_KML_Placemark(name, 6, description, 1));
    EXPECT_STREQ(name, "Model");
    EXPECT_STREQ(description, "");

    Tsrn_Set_KML_Folder("NULL", "About");
    unsigned nameSize = 9, descriptionSize = 9;
    ASSERT_TRUE(Tsrn_Get_KML_Length_Folder(&nameSize, &descriptionSize));
    // Lengths count the terminator, so "About" needs 6, but a text that is not set gives 0.
    EXPECT_EQ(std::pair(nameSize, descriptionSize), std::pair(0u, 6u));
    EXPECT_FALSE(Tsrn_Get_KML_Folder(name, 6, description, 5));
    // The folder name is blank by now, so the "Model" left from the first call shows that a failed
    // read does not write to the name buffer, even though only the description was too small.
    EXPECT_STREQ(name, "Model");
    EXPECT_TRUE(Tsrn_Get_KML_Folder(name, 6, description, 6));
    EXPECT_STREQ(description, "About");

    char models[TSRN_KML_FOLDER_SIZE], images[TSRN_KML_FOLDER_SIZE];
    unsigned useModels = 0, useImages = 1;
    Tsrn_Set_KML_ModelImage_Folders(1, "models", 1, "");
    ASSERT_TRUE(Tsrn_Get_KML_ModelImage_Folders(&useModels, models, &useImages, images));
    // The switch for images was passed as 1, but it reads 0 because no folder was given with it.
    EXPECT_EQ(std::pair(useModels, useImages), std::pair(1u, 0u));
    EXPECT_STREQ(models, "models");
}

TEST_F(OptionsTest, KmlPlacementOutlastsAClearButNamesDoNot) {
    // The fourth argument is the altitude mode. 5 is not a valid one and reads back as relative to
    // ground.
    Tsrn_Set_KML_LookAt(1, 2, 3, 5, 4, 5, 6);
    Tsrn_Set_KML_ModelEx(7, 8, 9, TSRN_KML_ABSOLUTE, 10, 11, 12, 13, 14, 15);
    g_TsrnBase->ClearObject();

    std::array<double, 9> v{};
    unsigned mode = 0;
    ASSERT_TRUE(Tsrn_Get_KML_LookAt(&v[0], &v[1], &v[2], &mode, &v[3], &v[4], &v[5]));
    // A look-at has six numbers, so the last three of the nine stay 0.
    EXPECT_THAT(v, ElementsAre(1, 2, 3, 4, 5, 6, 0, 0, 0));
    EXPECT_EQ(mode, TSRN_KML_RELATIVE_TO_GROUND);
    ASSERT_TRUE(Tsrn_Get_KML_Model(&v[0], &v[1], &v[2], &mode, &v[3], &v[4], &v[5], &v[6], &v[7], &v[8]));
    EXPECT_THAT(v, ElementsAre(7, 8, 9, 10, 11, 12, 13, 14, 15));
    EXPECT_EQ(mode, TSRN_KML_ABSOLUTE);
    EXPECT_FALSE(Tsrn_Get_KML_LookAt(&v[0], &v[1], &v[2], &mode, &v[3], &v[4], nullptr));

    unsigned nameSize = 9, descriptionSize = 9;
    Tsrn_Get_KML_Length_Placemark(&nameSize, &descriptionSize);
    // The placemark name starts as "Model", so a length of 0 shows that the clear removed it.
    EXPECT_EQ(nameSize, 0u);
}

}  // namespace
}  // namespace tsrn::test
