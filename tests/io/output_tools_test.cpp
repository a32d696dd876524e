/*
 * Checks the building blocks that writers share: number formatting, the buffered OutputFile,
 * size-prefixed IFF chunks, zlib compression and text escaping. The OutputFile tests write into a
 * string through a sink and compare the bytes after Close, which is what completes the output.
 * Number and escape functions are called directly with edge cases.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "io/compression.h"
#include "io/escape.h"
#include "io/iff_chunk.h"
#include "io/output_file.h"
#include "support/string_sink.h"

namespace tsrn {
namespace {

using namespace std::literals;

TEST(NumberFormat, RoundsHalfUpAndDropsZeros) {
    // Rounding is seen in 0.125, which becomes 0.13, and in 1.005, which becomes 1.0 because the
    // stored double lies slightly below. A value that rounds to zero loses its sign, and 9.9999996
    // carries into a new digit. From 1e18 on, the cases switch to an exponent.
    const struct {
        double value;
        int decimals;
        const char* plain;
        // The compact form drops the zero before the point and a trailing ".0".
        const char* compact;
    } cases[] = {
        {2, 6, "2.0", "2"},
        {-0.25, 6, "-0.25", "-.25"},
        {-0.0000004, 6, "0", "0"},
        {0.0000006, 6, "0.000001", ".000001"},
        {0.125, 2, "0.13", ".13"},
        {1.005, 2, "1.0", "1"},
        {9.9999996, 6, "10.0", "10"},
        {2.5, 0, "3", "3"},
        {0.4, 0, "0", "0"},
        {1234567.1, 15, "1234567.10000000009", "1234567.10000000009"},
        {17.937853, 15, "17.937853000000001", "17.937853000000001"},
        {-0.9999999999999999, 15, "-1.0", "-1"},
        {100.0000152587890625, 15, "100.000015258789062", "100.000015258789062"},
        {1e17, 6, "100000000000000000.0", "100000000000000000"},
        {1e18, 6, "1E18", "1E18"},
        {-1.5e20, 6, "-1.5E20", "-1.5E20"},
        {-INFINITY, 6, "-INF", "-INF"},
        {NAN, 6, "NAN", "NAN"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(NumberToText({c.decimals, false}, c.value), c.plain);
        EXPECT_EQ(NumberToText({c.decimals, true}, c.value), c.compact);
    }
    EXPECT_EQ(FormatFloatGrouped(false, 2, -123456.789), "-123,456.79");
    // The two texts are joined into one comparison: the large number gets separators and -5000
    // gets none.
    EXPECT_EQ(FormatIntGrouped(2147483647) + FormatIntGrouped(-5000), "2,147,483,647-5000");
}

TEST(NumberFormat, FixedAgreesWithPrintf) {
    // The fixed seed repeats the same values on each run, so a failure can be reproduced.
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        // Subtracting 45.0 instead of 45 matters: the random number is unsigned and would wrap
        // below zero. The exponents reach from -45 to 24.
        const double value = std::ldexp(static_cast<int>(random() % 2000001) - 1000000, random() % 70 - 45.0);
        const int decimals = i % (kMaxDecimals + 1);
        char expected[Decimal::kMaxLength];
        std::snprintf(expected, sizeof expected, "%.*f", decimals, value);
        ASSERT_EQ(fmt::to_string(Fixed(value, decimals)), expected);
    }
    EXPECT_EQ(fmt::format("{:>7}", Fixed(1.5, 2)), "   1.50");
    // The length is made up of a sign, 309 digits, a point and kMaxDecimals digits, which gives
    // 326 for 15 decimals.
    EXPECT_EQ(fmt::to_string(Fixed(-1.7e308, kMaxDecimals)).size(), 326u);
}

class OutputFileTest : public testing::Test {
protected:
    // Declared before out, so that the string outlives the file whose sink writes into it.
    std::string text;
    OutputFile out{std::make_unique<StringSink>(text)};
};

TEST_F(OutputFileTest, IndentsBlocks) {
    // Block texts are format strings, so a literal brace is doubled. LineAt takes its own level,
    // here 2 with two spaces per level, instead of the current depth.
    out.OpenBlock("{} {{", "Group");
    out.PutLine("point ", NumberFormat{}(0.5), ' ', -3);
    out.LineAt(2, "deep");
    out.CloseBlock("}}");
    ASSERT_TRUE(out.Close());
    EXPECT_EQ(text, "Group {\r\n  point 0.5 -3\r\n    deep\r\n}\r\n");
}

TEST_F(OutputFileTest, PatchesSizesThatWerePassedOnOrStillWait) {
    {
        // The scopes write their sizes when they are destroyed, in reverse order, so NAME is
        // finished before FORM. They must end before Close.
        const IffChunkScope form(out, "FORM");
        out.WriteBytes(AsBytes(std::string(0x20000, 'x')));
        const IffChunkScope name(out, "NAME", IffSize::Short);
        out.Le<std::uint8_t>(1, 2, 3);
    }
    ASSERT_TRUE(out.Close());
    // FORM holds 0x20000 bytes plus the NAME chunk of 4 + 2 + 3 + 1 = 10 bytes, hence 0x2000A. The
    // size of NAME is 3, because the byte that pads it to an even length is not counted.
    EXPECT_EQ(text.substr(0, 9), "FORM\0\2\0\x0Ax"sv);
    EXPECT_EQ(text.substr(0x20008), "NAME\0\3\1\2\3\0"sv);
}

TEST_F(OutputFileTest, CompressesIntoOneZlibStream) {
    std::string plain;
    for (int i = 0; i < 100000; ++i) plain += std::to_string(i * 7919);
    out.BeginDeflate();
    out.Put(plain);
    ASSERT_TRUE(out.Close());

    const Inflated whole = InflateFile(AsBytes(text), plain.size());
    EXPECT_TRUE(whole.complete && whole.text() == plain);
    // Half a stream still yields the text decoded so far, but it is not marked complete. The same
    // goes for a limit of 10 bytes below.
    const Inflated cut = InflateFile(AsBytes(text).first(text.size() / 2), plain.size());
    EXPECT_TRUE(!cut.complete && !cut.text().empty() && plain.starts_with(cut.text()));
    const Inflated limited = InflateFile(AsBytes(text), 10);
    EXPECT_TRUE(!limited.complete && limited.text() == plain.substr(0, 10));
}

TEST_F(OutputFileTest, CompressesRepetitiveTextAtTheBestLevelAndInflatesItWhole) {
    const std::string plain(3'000'000, 'x');
    out.BeginDeflate();
    out.Put(plain);
    ASSERT_TRUE(out.Close());

    // These two bytes are the zlib header for the best compression level.
    EXPECT_TRUE(text.starts_with("\x78\xDA"));
    const Inflated whole = InflateFile(AsBytes(text), plain.size());
    EXPECT_TRUE(whole.complete && whole.text() == plain);
}

TEST(Escape, MakesAnyBytesSafe) {
    EXPECT_EQ(EscapeXml("a<b & \"c\"\x01"), "a&lt;b &amp; &quot;c&quot; ");
    // Valid UTF-8 passes through. A stray E9 is taken as Latin-1 and encoded, and the overlong C0
    // 80 becomes two characters instead of a zero.
    EXPECT_EQ(EscapeXml("\xC3\xA9 \xE9 \xC0\x80"), "\xC3\xA9 \xC3\xA9 \xC3\x80\xC2\x80");
    // Entities that name no usable character stay as they are, including the zero character and a
    // lone ampersand.
    EXPECT_EQ(UnescapeXml("&lt;&#65;&#x20AC;&#0;&#;&odd;&"), "<A\xE2\x82\xAC&#0;&#;&odd;&");
    EXPECT_EQ(EscapeQuoted("a\"b\\\nc"), "a\\\"b\\\\ c");
}

}  // namespace
}  // namespace tsrn
