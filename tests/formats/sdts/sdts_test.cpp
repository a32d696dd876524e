/*
 * Assembles a small SDTS elevation transfer module by module and checks the heights and spacing
 * loaded from it. The fixture's constructor writes the modules that stay the same; LoadTransfer
 * adds the schema and the cells, and last hands the catalogue that names them to Load. It replaces
 * its files on each call, so one test can load several transfers in turn.
 */
#include "support/terrain_file_test.h"

namespace tsrn::test {
namespace {

/// An ISO 8211 record of one field, in which '|' stands for the unit terminator.
std::string IsoRecord(char role, std::string_view tag, std::string field) {
    // Binary rows pass through here too, so their bytes must not include 0x7C, the code of '|'.
    std::ranges::replace(field, '|', '\x1F');
    // A leader of 24 bytes, a directory entry of 10 and a terminator put the data at 35, and the
    // closing terminator makes 36 bytes besides the field. The tag needs four characters, and the
    // field may have at most 998, since its length gets three digits.
    return fmt::format("{:05}2{}   0600035   3304{}{:03}000\x1E{}\x1E", 36 + field.size(), role, tag, field.size() + 1,
                       field);
}

std::string SdtsModule(std::string_view tag, std::string_view description, std::vector<std::string> records) {
    std::string file = IsoRecord('L', tag, fmt::format("1600;&Name|{}", description));
    for (const std::string& record : records) file += IsoRecord('D', tag, fmt::format("{}{}", tag, record));
    return file;
}

class SdtsTest : public TerrainFileTest {
protected:
    SdtsTest() {
        WriteFile("XDDOM.DDF",
                  SdtsModule("DDOM", "MODN!RAVA!DVAL!DVDF|(2A,I(6),A)",
                             {"|MIN|   -10Lowest", "|VALUE|-32767Void area in DEM", "|VALUE|-32766Fill value"}));
        WriteFile("xiref.ddf", SdtsModule("IREF", "MODN!XHRS!YHRS|(A(4),2R)", {"30.5|10"}));
        WriteFile("xldef.ddf", SdtsModule("LDEF", "MODN!NROW!NCOL|(A,2I)", {"|2|3"}));
    }

    bool LoadTransfer(const std::string& schema, const std::vector<std::string>& rows) {
        WriteFile("xddsh.ddf", SdtsModule("DDSH", "MODN!FMT!UNIT|(3A)", {schema}));
        std::string cells = IsoRecord('L', "CVLS", "2600;&Cell Values|*ELEVATION|(B(16))");
        // Role R means that later rows reuse the leader and directory of the first, so they are
        // bare data with a terminator and must match its length.
        for (const std::string& row : rows) cells += &row == &rows[0] ? IsoRecord('R', "CVLS", row) : row + '\x1E';
        WriteFile("xcel0.ddf", cells);
        std::vector<std::string> entries;
        for (const char* name : {"CEL0", "DDOM", "DDSH", "IDEN", "IREF", "LDEF"}) {
            // The directory is not one the fixture creates, so the modules have to be found beside
            // the catalogue, whatever the case of their names.
            entries.push_back(fmt::format("|{0}|../elsewhere/X{0}.DDF", name));
        }
        return Load(TSRN_READ_SDTS, "xcatd.ddf", SdtsModule("CATD", "MODN!NAME!FILE|(3A)", entries));
    }
};

TEST_F(SdtsTest, ReadsFeetAsMetresWithVoidsAtTheMinimum) {
    ASSERT_TRUE(LoadTransfer("|BI16|FEET", {Big({100, -32767, 0}), Big({-32766, -100, 1000}), Big({7, 7, 7})}));
    // Rows come out last first, and the third lies beyond the NROW of 2. Both void values become
    // the declared minimum, -10 ft * 0.3048 = -3.048 m, although a real cell is lower.
    EXPECT_EQ(LoadedHeights(), (Heights{{-3.048f, -30.48f, 304.8f}, {30.48f, -3.048f, 0}}));
    EXPECT_EQ(Spacing(), std::pair(30.5, 10.0));
    ASSERT_TRUE(LoadTransfer("|BFP32|METERS", {Big<float>({1.5, 2}), Big<float>({4, 5})}));
    // Each row has two cells for three columns, so the third column takes the minimum, here -10 m.
    EXPECT_EQ(LoadedHeights(), (Heights{{4, 5, -10}, {1.5, 2, -10}}));
}

TEST_F(SdtsTest, FailsWithoutReadableCells) {
    EXPECT_FALSE(LoadTransfer("|BI16|METERS", {}));
    EXPECT_FALSE(LoadTransfer("|BI16|METERS", {Big({1, 2, 3}), "cut"}));
    EXPECT_FALSE(LoadTransfer("|BI8|METERS", {Big({1, 2, 3})}));
}

}  // namespace
}  // namespace tsrn::test
