/*
 * Checks the helpers that read and write text: comparison, tokens, numbers, paths, dates and
 * characters. Most tests are tables of input and expected output, chosen so that malformed,
 * overlong or out-of-range text gives a defined result instead of an error.
 */
#include "core/text.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <limits>

#include "core/date_text.h"
#include "core/numbers.h"
#include "core/path.h"
#include "core/utf8.h"

namespace tsrn {
namespace {

TEST(Text, ComparesWithoutRegardToCase) {
    EXPECT_EQ(SafeStrICompare("Layer", "LAYER"), 0);
    // The underscore is 95, between A at 65 and a at 97, so folding to upper case would reverse
    // this order.
    EXPECT_LT(SafeStrICompare("_", "A"), 0) << "letters compare in lower case";
    EXPECT_LT(SafeStrICompare("ab", "ABC"), 0);
    // Bytes must compare as unsigned: \xe9 is 233 and above z, but negative as a signed char.
    EXPECT_GT(SafeStrICompare("\xe9", "z"), 0);
    // Names that compare equal must hash alike, or a hash table would miss them.
    EXPECT_EQ(NoCaseHash()("Wall"), NoCaseHash()("WALL"));
    EXPECT_FALSE(StartsWithNoCase("RW", "rwx_"));
    EXPECT_TRUE(EndsWithNoCase("car.OBJ", ".obj"));
    EXPECT_EQ(FindNoCase("a SOLID b", "solid"), 2u);
}

TEST(Text, TokensSkipRunsOfDelimiters) {
    EXPECT_EQ(SplitTokens(",,a, b;;c,", ", ;"), (std::vector<std::string_view>{"a", "b", "c"}));
    std::string_view rest = "\tusemtl  red paint";
    EXPECT_EQ(NextToken(rest), "usemtl");
    // Leading delimiters are skipped, but only one is taken after the token, so the second space
    // stays in the rest.
    EXPECT_EQ(rest, " red paint");
}

TEST(Text, CopyThatDoesNotFitChangesNothing) {
    char buffer[10] = "old";
    // Nine characters and the terminator need ten places, so a size of 9 must fail and leave the
    // old text whole.
    EXPECT_FALSE(SafeStrCopy(buffer, 9, "123456789"));
    EXPECT_STREQ(buffer, "old");
    EXPECT_TRUE(SafeStrCopy(buffer, 10, "123456789"));
    EXPECT_STREQ(buffer, "123456789");
}

TEST(Numbers, ReadsTheLeadingNumber) {
    // Reading stops at the first character that cannot continue the number, so "7e" is 7 and
    // "0x10" is 0. Overflow and the words for infinity and NaN give 0, which keeps such values out
    // of the geometry.
    const std::pair<const char*, double> cases[] = {{"12.5abc", 12.5}, {" \t+.5", 0.5}, {"-3.e2", -300}, {"7e", 7},
                                                    {"1,5", 1},        {"abc", 0},      {"", 0},         {"+-1", 0},
                                                    {"1e999", 0},      {"nan", 0},      {"-inf", 0},     {"0x10", 0}};
    for (const auto& [text, value] : cases) EXPECT_EQ(TextToDouble(text), value) << text;
    EXPECT_EQ(TextToDouble("-1234567.89012345"), -1234567.89012345);
    EXPECT_EQ(TextToDouble("0.12345678901234567890123"), 0.12345678901234567890123);
    EXPECT_EQ(TextToInt(" +12.9"), 12);
    EXPECT_EQ(TextToInt("-99999999999"), std::numeric_limits<int>::min());

    std::string_view rest = "1.5 x";
    EXPECT_EQ(TakeDouble(rest), 1.5);
    // A failed read takes nothing, not even the space, so the caller can try to read something
    // else there.
    EXPECT_EQ(TakeDouble(rest), std::nullopt);
    EXPECT_EQ(rest, " x");
}

TEST(Numbers, ConversionsClamp) {
    // Too large a value is held at 3e38, and one too close to zero is pushed out to 3e-37 with its
    // sign kept. A true zero stays zero.
    EXPECT_EQ(TextToFloat("1e39"), 3e38f);
    EXPECT_EQ(TextToFloat("-1e-40"), -3e-37f);
    EXPECT_EQ(TextToFloat("0"), 0.0f);
    EXPECT_EQ(FloorToInt(-0.5), -1);
    EXPECT_EQ(FloorToInt(3e9), 2'000'000'000);
    // In 16.16 fixed point -1.5 is -1.5 × 65536 = -98304, while 40000 × 65536 exceeds 32 bits and
    // is clamped.
    EXPECT_EQ(DoubleToFixed16(-1.5), -98304);
    EXPECT_EQ(DoubleToFixed16(40000), std::numeric_limits<std::int32_t>::max());
}

TEST(Numbers, ColourBytesSurviveTheRoundTrip) {
    for (int byte = 0; byte <= kMaxColorByte; ++byte) EXPECT_EQ(UnitToByte(ByteToUnit(byte)), byte);
    // Half of 255 is 127.5 and goes down to 127, yet the loop above demands that no byte loses a
    // step on its way back.
    EXPECT_EQ(UnitToByte(0.5f), 127);
    EXPECT_EQ(UnitToByte(2.0f), 255);
    EXPECT_EQ(UnitToByte(std::nanf("")), 0);
}

TEST(Path, SplitsPathsOfAnySystem) {
    // The first entry is the whole path, followed by its drive, directory, name and extension.
    // Only the last dot of the name splits it, and ".." counts as a name without extension.
    const std::vector<std::string_view> cases[] = {{"c:\\models\\car.obj", "c:", "\\models\\", "car", ".obj"},
                                                   {"archive.tar.gz", "", "", "archive.tar", ".gz"},
                                                   {"/a.b/c", "", "/a.b/", "c", ""},
                                                   {"a/..", "", "a/", "..", ""},
                                                   {"d:f.x", "d:", "", "f", ".x"},
                                                   {"", "", "", "", ""}};
    for (const auto& expected : cases) {
        const PathParts parts = SafeSplitPath(expected[0]);
        EXPECT_EQ((std::vector{expected[0], parts.drive, parts.directory, parts.name, parts.extension}), expected);
    }
}

TEST(Path, Composes) {
    // The missing dot is added here, and the next case shows that an existing one is not doubled.
    EXPECT_EQ(SafeMakePath("/out", "car", "dxf"), "/out/car.dxf");
    EXPECT_EQ(SafeMakePath("", "car", ".dxf"), "car.dxf");
    EXPECT_EQ(ReplaceExtension("a.b/car.obj", "mtl"), "a.b/car.mtl");
    EXPECT_EQ(PathToForwardSlashes("c:\\d\\f"), "c:/d/f");
    // The device form also drops the slash after the drive.
    EXPECT_EQ(PathToForwardSlashes("c:\\d\\f", DriveForm::Device), "c:d/f");
}

TEST(DateText, HasFixedForms) {
    constexpr std::time_t kTime = 1'000'000'000;
    EXPECT_EQ(FormatIsoTimeUtc(kTime), "2001-09-09T01:46:40Z");
    // The second format depends on the local time zone, so it is fixed first; tzset makes the C
    // library take up the change.
    setenv("TZ", "UTC", 1);
    tzset();
    EXPECT_EQ(FormatCurrentDateTime(kTime), "Sun Sep 9 01:46:40 2001");
}

// One invalid sequence makes the whole text count as single bytes, each giving the character of
// its own value. So \xC3\xBC is one character alone but two when a stray \xFC follows. Overlong
// forms such as \xC0\xAF and encoded surrogates such as \xED\xA0\x80 count as invalid too.
TEST(Characters, AreThoseOfUtf8WhereAllOfATextIsValidAsThat) {
    const std::pair<std::string_view, std::u32string_view> texts[] = {
        {"T\xC3\xBCr", U"T\u00FCr"},
        {"T\xFCr", U"T\u00FCr"},
        {"\xC5\x81\xE2\x82\xAC\xF0\x9F\x8F\xA0", U"\u0141\u20AC\U0001F3E0"},
        {"\xC3\xBC\xFC", U"\u00C3\u00BC\u00FC"},
        {"a\xC3", U"a\u00C3"},
        {"\xC0\xAF", U"\u00C0\u00AF"},
        {"\xED\xA0\x80", U"\u00ED\u00A0\u0080"},
    };
    for (const auto& [text, characters] : texts) EXPECT_EQ(CharactersOf(text), characters) << text;
}

}  // namespace
}  // namespace tsrn
