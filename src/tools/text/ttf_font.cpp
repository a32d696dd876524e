/*
 * Reads the tables of a TrueType file through views, without copying them. `Open` slices the file
 * into its tables and takes from them the counts, the style bits and one character map, on which
 * the later queries rely. From there a character code leads to a glyph index, and the index to
 * metrics through `hmtx_` or to outline data through `loca_` and `glyf_`. Numbers are big-endian,
 * and reading past the end is noticed through the reader's `overran`, which the loops and the
 * glyph readers test.
 */
#include "tools/text/ttf_font.h"

#include <string>

namespace tsrn {
namespace {

constexpr int kMacintoshPlatform = 1;
constexpr int kRomanEncoding = 0;
constexpr int kWindowsPlatform = 3;
constexpr int kSymbolEncoding = 0;
constexpr int kUnicodeEncoding = 1;
constexpr int kByteCodeCount = 256;
constexpr std::size_t kWordSize = 2;

// The two "same or positive" bits have two meanings: for a short coordinate they give the sign,
// for a long one they say that it is unchanged and takes no bytes.
enum PointFlag : std::uint8_t {
    kOnCurve = 0x01,
    kShortX = 0x02,
    kShortY = 0x04,
    kRepeated = 0x08,
    kSameOrPositiveX = 0x10,
    kSameOrPositiveY = 0x20,
};

enum ComponentFlag : std::uint16_t {
    kArgumentsAreWords = 0x01,
    kArgumentsAreOffsets = 0x02,
    kHasScale = 0x08,
    kMoreComponents = 0x20,
    kHasTwoScales = 0x40,
    kHasMatrix = 0x80,
};

ByteReader TableReader(ByteSpan table, std::size_t offset = 0) {
    ByteReader in(table, ByteOrder::big);
    in.Seek(offset);
    return in;
}

int WordAt(ByteSpan table, std::size_t offset) {
    return TableReader(table, offset).U16();
}

bool IsWindowsEncoding(int platform, int encoding) {
    return platform == kWindowsPlatform && (encoding == kUnicodeEncoding || encoding == kSymbolEncoding);
}

bool IsMacintoshEncoding(int platform, int encoding) {
    return platform == kMacintoshPlatform && encoding == kRomanEncoding;
}

/// The first subtable for such an encoding when it has that format; otherwise empty.
ByteSpan FindCharacterMap(ByteSpan cmap, bool (*isWanted)(int platform, int encoding), int format) {
    ByteReader in = TableReader(cmap, kWordSize);
    for (int left = in.U16(); left > 0 && !in.overran(); --left) {
        const auto [platform, encoding] = in.Read<std::uint16_t, 2>();
        // Read before the test, so that a skipped entry still leaves the reader at the start of
        // the next one.
        const std::size_t offset = in.U32();
        if (!isWanted(platform, encoding)) continue;
        return offset < cmap.size() && WordAt(cmap, offset) == format ? cmap.subspan(offset) : ByteSpan{};
    }
    return {};
}

// Finds the segment that holds the code and gets the glyph either from a difference or through an
// array of glyph numbers.
int LookUpInSegments(ByteSpan map, int code) {
    constexpr std::size_t kArraySizeOffset = 6;
    constexpr std::size_t kEndCodesOffset = 14;
    constexpr int kSymbolBase = 0xF000;
    constexpr int kHighByte = 0xFF00;
    // A symbol font is recognised by its first end code. Its characters lie from 0xF000 on, so
    // that code 0x41 is looked up as 0xF041.
    if ((WordAt(map, kEndCodesOffset) & kHighByte) == kSymbolBase && code < kSymbolBase) code += kSymbolBase;

    // Four arrays with a word for each segment follow each other, the first with a spare word after it.
    const std::size_t arraySize = WordAt(map, kArraySizeOffset);
    // The end codes ascend, so the first one that is not below the code belongs to the only
    // segment that can hold it.
    for (std::size_t endAt = kEndCodesOffset; endAt < kEndCodesOffset + arraySize; endAt += kWordSize) {
        if (WordAt(map, endAt) < code) continue;
        // With two segments the arrays are 4 bytes long: ends at 14 and 16, the spare word at 18,
        // starts at 20, differences at 24 and ranges at 28. From an end at 14 this gives 20, and
        // then 28 for the range.
        const std::size_t startAt = endAt + arraySize + kWordSize;
        const std::size_t rangeAt = startAt + 2 * arraySize;
        const int start = WordAt(map, startAt);
        const int delta = WordAt(map, startAt + arraySize);
        const int range = WordAt(map, rangeAt);
        if (start > code) break;
        // A range other than 0 is a distance in bytes from its own position to the glyph number of
        // the segment's first code.
        const int value = range == 0 ? code : WordAt(map, rangeAt + range + kWordSize * (code - start));
        // A 0 in the glyph array means a missing character and must not have the difference added.
        if (range != 0 && value == 0) break;
        // The sum wraps at 65536, which is how differences below zero work: code 65 with 65507
        // gives 36.
        return static_cast<std::uint16_t>(value + delta);
    }
    return TrueTypeFont::kMissingGlyph;
}

/// The box, after the number of contours, which is negative for a composite glyph.
std::pair<int, GlyphBox> ReadGlyphHeader(ByteReader& in) {
    const auto [contourCount, xMin, yMin, xMax, yMax] = in.Read<std::int16_t, 5>();
    return {contourCount, {xMin, yMin, xMax, yMax}};
}

std::vector<std::uint8_t> ReadPointFlags(ByteReader& in, std::size_t pointCount) {
    std::vector<std::uint8_t> flags;
    while (flags.size() < pointCount && !in.overran()) {
        const std::uint8_t flag = in.U8();
        // A repeated flag is followed by the number of further points it holds for: with a count
        // of 3 it is stored four times.
        flags.insert(flags.end(), 1 + ((flag & kRepeated) != 0 ? in.U8() : 0), flag);
    }
    // Cuts off a run that goes past the last point, so that there is one flag for each point.
    flags.resize(pointCount);
    return flags;
}

// A short step is one byte without a sign, which the flag supplies: 20 becomes 20 or -20.
// Otherwise the step is 0 or a signed word.
int ReadCoordinateStep(ByteReader& in, bool isShort, bool sameOrPositive) {
    if (isShort) return sameOrPositive ? in.U8() : -in.U8();
    return sameOrPositive ? 0 : in.I16();
}

// Needs a positive contour count, as the last end gives the number of points.
bool ReadContours(ByteReader& in, int contourCount, tag_TTF_GLYPH& glyph) {
    std::vector<int> ends;
    // The file holds the index of each contour's last point; one more makes it an exclusive end.
    // Indexes 3 and 7 become 4 and 8, for the points 0 to 3 and 4 to 7.
    for (int i = 0; i < contourCount && !in.overran(); ++i) ends.push_back(in.U16() + 1);
    // Jumps over the hinting instructions, which stand between the ends and the flags.
    in.Skip(in.U16());
    // Ends that go down would make a contour stop before it begins. Equal ones pass and give an
    // empty contour.
    if (in.overran() || !std::ranges::is_sorted(ends)) return false;

    glyph.pointCount = ends.back();
    const std::vector<std::uint8_t> flags = ReadPointFlags(in, glyph.pointCount);
    tag_TTF_CONTOUR points;
    // The file has the x steps of all points before the first y step, hence two passes. Each step
    // is relative to the point before, across contours too.
    for (double x = 0; const std::uint8_t flag : flags) {
        x += ReadCoordinateStep(in, flag & kShortX, flag & kSameOrPositiveX);
        points.push_back({.x = x, .onCurve = (flag & kOnCurve) != 0});
    }
    double y = 0;
    for (std::size_t i = 0; i < flags.size(); ++i) {
        points[i].y = y += ReadCoordinateStep(in, flags[i] & kShortY, flags[i] & kSameOrPositiveY);
    }
    // The exchange hands over the old begin and sets it to this end for the next contour.
    for (int begin = 0; const int end : ends) {
        glyph.contours.emplace_back(points.begin() + std::exchange(begin, end), points.begin() + end);
    }
    return !in.overran();
}

bool ReadComponents(ByteReader& in, tag_TTF_GLYPH& glyph) {
    // The starting value lets the first component be read; after that, the flags of each one tell
    // whether another follows.
    for (int flags = kMoreComponents; (flags & kMoreComponents) != 0 && !in.overran();) {
        flags = in.U16();
        tag_TTF_COMPONENT& part = glyph.components.emplace_back(tag_TTF_COMPONENT{.glyph = in.U16()});
        for (double* offset : {&part.dx, &part.dy}) {
            // Arguments that are no offsets name points to be matched, which is not done.
            const int argument = (flags & kArgumentsAreWords) != 0 ? in.I16() : in.I8();
            // Both arguments are read even when they are not used, because the scale comes after
            // them.
            if ((flags & kArgumentsAreOffsets) != 0) *offset = argument;
        }
        // At most one of the three forms is present, and without any the factors keep the defaults
        // of an unscaled part. The numbers have 14 binary places, so that 0x4000 is 1.
        if ((flags & kHasScale) != 0) {
            part.xscale = part.yscale = in.F2Dot14();
        } else if ((flags & kHasTwoScales) != 0) {
            for (double* factor : {&part.xscale, &part.yscale}) *factor = in.F2Dot14();
        } else if ((flags & kHasMatrix) != 0) {
            for (double* factor : {&part.xscale, &part.scale01, &part.scale10, &part.yscale}) *factor = in.F2Dot14();
        }
    }
    return !in.overran();
}

}  // namespace

// The directory comes first, since everything else reads from the tables that it finds.
std::optional<TrueTypeFont> TrueTypeFont::Open(ByteSpan file) {
    TrueTypeFont font;
    if (!font.ReadTableDirectory(file) || !font.ReadCounts()) return std::nullopt;
    font.ReadHead();
    font.ReadCmap();
    return font;
}

bool TrueTypeFont::ReadTableDirectory(ByteSpan file) {
    constexpr std::uint32_t kTrueTypeVersion = 0x00010000;
    constexpr std::size_t kEntriesOffset = 12;
    const std::pair<std::string_view, ByteSpan*> tables[] = {{"cmap", &cmap_}, {"glyf", &glyf_}, {"head", &head_},
                                                             {"hhea", &hhea_}, {"hmtx", &hmtx_}, {"loca", &loca_},
                                                             {"maxp", &maxp_}, {"name", &name_}};
    ByteReader in = TableReader(file);
    // Font collections and fonts with CFF outlines start with other values and are turned away
    // here.
    if (in.U32() != kTrueTypeVersion) return false;
    int left = in.U16();
    // Goes past the search fields of the header, which a plain walk through the entries does not
    // need.
    for (in.Seek(kEntriesOffset); left > 0 && !in.overran(); --left) {
        const std::string_view tag = in.Text(4);
        const auto [checksum, offset, length] = in.Read<std::uint32_t, 3>();
        for (const auto& [name, table] : tables) {
            if (tag == name) *table = TableReader(file, offset).Bytes(length);
        }
    }
    return std::ranges::none_of(tables, [](const auto& table) { return table.second->empty(); });
}

void TrueTypeFont::ReadHead() {
    constexpr std::size_t kMacStyleOffset = 44;
    constexpr std::size_t kIndexFormatOffset = 50;
    constexpr int kBoldStyle = 1;
    constexpr int kItalicStyle = 2;
    bold_ = (WordAt(head_, kMacStyleOffset) & kBoldStyle) != 0;
    italic_ = (WordAt(head_, kMacStyleOffset) & kItalicStyle) != 0;
    // Tells whether the offsets in `loca_` are double words or words.
    longOffsets_ = WordAt(head_, kIndexFormatOffset) != 0;
}

bool TrueTypeFont::ReadCounts() {
    constexpr std::size_t kGlyphCountOffset = 4;
    constexpr std::size_t kMetricCountOffset = 34;
    glyphCount_ = WordAt(maxp_, kGlyphCountOffset);
    metricCount_ = WordAt(hhea_, kMetricCountOffset);
    // At least one metric pair must exist, because `Metrics` falls back on the last one; checking
    // here that all of them fit spares it that test.
    return glyphCount_ > 0 && metricCount_ > 0 && TableReader(hmtx_).Holds(metricCount_, 2 * kWordSize);
}

// Prefers the Windows map. The byte map is filled only without it, so at most one of the two is in
// use.
void TrueTypeFont::ReadCmap() {
    constexpr int kSegmentFormat = 4;
    constexpr int kByteFormat = 0;
    constexpr std::size_t kByteMapOffset = 6;
    segmentMap_ = FindCharacterMap(cmap_, IsWindowsEncoding, kSegmentFormat);
    if (!segmentMap_.empty()) return;
    const ByteSpan subtable = FindCharacterMap(cmap_, IsMacintoshEncoding, kByteFormat);
    byteMap_ = TableReader(subtable, kByteMapOffset).Bytes(kByteCodeCount);
}

bool TrueTypeFont::HasFamilyName(std::string_view face, NameOn system) const {
    constexpr int kFamilyNameId = 1;
    constexpr int kWindowsEnglish = 0x409;
    constexpr int kMacintoshEnglish = 0;
    ByteReader in = TableReader(name_);
    const auto [format, count, stringsOffset] = in.Read<std::uint16_t, 3>();
    for (int i = 0; i < count && !in.overran(); ++i) {
        const auto [platform, encoding, language, nameId, length, offset] = in.Read<std::uint16_t, 6>();
        const bool wide = IsWindowsEncoding(platform, encoding) && language == kWindowsEnglish;
        const bool narrow =
            system == NameOn::AnySystem && IsMacintoshEncoding(platform, encoding) && language == kMacintoshEnglish;
        // Lengths are in bytes, and Windows names take two for a letter: "Arial" matches a length
        // of 10 there and of 5 on the Macintosh. Other lengths are passed over without decoding.
        if (nameId != kFamilyNameId || !(wide || narrow) || length / (wide ? kWordSize : 1) != face.size()) continue;

        ByteReader text = TableReader(name_, stringsOffset + offset);
        std::string family(face.size(), '\0');
        for (char& letter : family) letter = static_cast<char>(wide ? text.U16() : text.U8());
        if (EqualsNoCase(family, face)) return true;
    }
    return false;
}

int TrueTypeFont::GlyphIndex(char16_t code) const {
    const int glyph = code < byteMap_.size() ? byteMap_[code] : LookUpInSegments(segmentMap_, code);
    // Indexes that the font does not have become the missing glyph, so the result is always below
    // the glyph count.
    return glyph < glyphCount_ ? glyph : kMissingGlyph;
}

tag_TTF_HMETRIC TrueTypeFont::Metrics(int glyph) const {
    // The glyphs after the last pair share its advance and have only a bearing each.
    const int pair = std::min(glyph, metricCount_ - 1);
    ByteReader in = TableReader(hmtx_, 2 * kWordSize * pair);
    const int advance = in.U16();
    // With three pairs, glyph 5 takes its advance from pair 2 at byte 8 and skips 6 bytes to its
    // bearing at 16. A glyph with a pair of its own skips nothing.
    in.Skip(kWordSize * (glyph - pair));
    return {advance, in.I16()};
}

std::optional<ByteReader> TrueTypeFont::GlyphData(int glyph) const {
    ByteReader offsets = TableReader(loca_, glyph * (longOffsets_ ? 2 * kWordSize : kWordSize));
    // Word offsets are stored halved: 100 stands for byte 200.
    const auto nextOffset = [&]() -> std::size_t { return longOffsets_ ? offsets.U32() : kWordSize * offsets.U16(); };
    const std::size_t begin = nextOffset();
    // A glyph ends where the next one begins, so the table has one entry more than there are
    // glyphs.
    const std::size_t end = nextOffset();
    if (glyph >= glyphCount_ || offsets.overran()) return std::nullopt;
    // Equal offsets mark a blank glyph, which is valid and differs from a damaged one.
    if (begin == end) return ByteReader();
    if (begin >= glyf_.size()) return std::nullopt;
    return TableReader(glyf_.subspan(begin));
}

// The sign of the contour count chooses the form: positive for contours, negative for components.
// Components are only listed here; the glyphs that they name are not read.
std::optional<tag_TTF_GLYPH> TrueTypeFont::ReadGlyph(int index) const {
    std::optional<ByteReader> in = GlyphData(index);
    if (!in) return std::nullopt;
    const auto [contourCount, box] = ReadGlyphHeader(*in);
    tag_TTF_GLYPH glyph{.box = box};
    if (contourCount > 0 && !ReadContours(*in, contourCount, glyph)) return std::nullopt;
    if (contourCount < 0 && !ReadComponents(*in, glyph)) return std::nullopt;
    return glyph;
}

// Reads just the header of each glyph, not its points. The box starts at 0, so it includes the
// baseline, and a damaged glyph is read as an empty one instead of ending the search.
GlyphBox TrueTypeFont::GetLineBox() const {
    GlyphBox line;
    for (char16_t code = 0; code < kByteCodeCount; ++code) {
        ByteReader in = GlyphData(GlyphIndex(code)).value_or(ByteReader());
        const GlyphBox box = ReadGlyphHeader(in).second;
        line.yMin = std::min(line.yMin, box.yMin);
        line.yMax = std::max(line.yMax, box.yMax);
    }
    return line;
}

}  // namespace tsrn
