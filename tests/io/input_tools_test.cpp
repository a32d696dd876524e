/*
 * Checks the low-level input helpers on short literal texts: splitting into lines, splitting lines
 * into words and numbers, reading binary values in either byte order, and walking IFF chunks on
 * top of the byte reader. Each reader keeps its position, so the order of the calls in a test
 * matters.
 */
#include <gmock/gmock.h>

#include "io/iff_chunk.h"
#include "io/line_reader.h"
#include "io/word_scanner.h"

namespace tsrn {
namespace {

using namespace std::literals;
using testing::ElementsAre;

std::vector<std::string> Lines(std::string_view text) {
    std::vector<std::string> lines;
    // The loop ends when there is no line left. An empty line is still a value and does not end
    // it.
    for (LineReader reader(text); const auto line = reader.ReadTextLine();) lines.emplace_back(*line);
    return lines;
}

TEST(LineReader, EndsLinesAtCrLfOrBoth) {
    EXPECT_THAT(Lines("a\r\nb"), ElementsAre("a", "b"));
    // In this order the two characters are two line ends, with an empty line between them. An end
    // at the very end of the text adds no further line.
    EXPECT_THAT(Lines("a\n\rb\n"), ElementsAre("a", "", "b"));
    EXPECT_THAT(Lines("a\r\rb\r"), ElementsAre("a", "", "b"));
    EXPECT_THAT(Lines("a\xFF\0z\nb"sv), ElementsAre("a\xFF\0z"sv, "b"));
    EXPECT_THAT(Lines(""), ElementsAre());
}

TEST(LineReader, TakesLinesOfAnyLength) {
    for (const std::size_t length : {4095, 4096, 4097, 100000}) {
        const std::string line(length, 'x');
        EXPECT_THAT(Lines(line + "\r\n" + line + "\n" + line), ElementsAre(line, line, line)) << length;
    }
}

TEST(LineReader, SkipsEmptyLinesAndSeeksBack) {
    LineReader reader("one\n \t\n\ttwo \n");
    reader.ReadTextLine();
    // The line of blanks is passed over but counted, and the blanks around the word are removed.
    EXPECT_EQ(reader.ReadFilledLine(), "two");
    EXPECT_EQ(reader.lineNumber(), 3);
    // Seek takes a byte offset, so reading goes on in the middle of the first line.
    reader.Seek(1);
    EXPECT_EQ(reader.ReadTextLine(), "ne");
}

TEST(WordScanner, ReadsWordsAndNumbers) {
    static constexpr CharSet kSeparators(" ,");
    WordScanner words(" v 1.5,,-2e1 x 7/8 the rest", kSeparators);
    EXPECT_EQ(words.Word(), "v");
    // The two commas count as one separator. The x is used up as the third number and gives 0.
    EXPECT_THAT(words.Doubles<3>(), ElementsAre(1.5, -20, 0));
    // The number ends at the slash, but the whole word 7/8 is consumed.
    EXPECT_EQ(words.Int(), 7);
    EXPECT_EQ(words.PeekWord(), "the");
    EXPECT_EQ(words.rest(), "the rest");
}

TEST(ByteReader, ReadsBothOrdersAndStaysInside) {
    ByteReader in(AsBytes("\x01\x02\x01\x02\x7F\xC0\0\0\xC0\0hi\0\x09"sv), ByteOrder::little);
    EXPECT_EQ(in.U16(), 0x0201);
    in.SetOrder(ByteOrder::big);
    EXPECT_EQ(in.U16(), 0x0102);
    EXPECT_EQ(in.F32(), 0) << "NaN";
    // 0xC000 is -16384, and with 14 fraction bits that is -1.
    EXPECT_EQ(in.F2Dot14(), -1);
    EXPECT_EQ(in.TerminatedText(), "hi");
    // One byte is left here. The last count would overflow 64 bits if it were multiplied by 4, and
    // a question alone must not mark the reader as overrun.
    EXPECT_FALSE(in.Holds(-1) || in.Holds(1, 2) || in.Holds(1LL << 62, 4) || in.overran());
    EXPECT_EQ(in.U32(), 0u);
    EXPECT_TRUE(in.overran() && in.atEnd());
}

TEST(IffChunk, SkipsPadBytesAndNoticesACut) {
    // The odd length 3 is followed by a pad byte, which belongs to no chunk. The second chunk
    // claims far more than the two bytes that remain.
    ByteReader in(AsBytes("NAME\0\0\0\3abc\0BODY\xFF\xFF\xFF\xFFxy"sv), ByteOrder::big);
    const auto name = ReadIffChunk(in);
    EXPECT_EQ(name->id, FourCc("NAME"));
    EXPECT_EQ(AsText(name->data.bytes()), "abc");
    const auto body = ReadIffChunk(in);
    EXPECT_TRUE(body->id == FourCc("BODY") && body->cut() && !name->cut());
    EXPECT_FALSE(ReadIffChunk(in));
}

}  // namespace
}  // namespace tsrn
