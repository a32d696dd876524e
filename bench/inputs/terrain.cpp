/*
 * Writes one smooth square of hills as elevation files and as indexed pictures. Hills computes
 * heights and colours on demand, and the writers differ in byte order, padding, headers and the
 * way rows are split. Sizes and offsets are worked out before the data is written, so a header and
 * the loops after it must change together. The SDTS writer makes several files and lists them in a
 * catalog, which therefore comes last.
 */
#include "inputs/terrain.h"

#include <cmath>
#include <cstdint>
#include <filesystem>
#include <vector>

#include "inputs/generated_file.h"

namespace tsrn::bench {
namespace {

constexpr int kSpacing = 30;
constexpr int kPaletteSize = 256;
constexpr int kBitsPerPixel = 8;

// Keeps one sine per row or column instead of a full square. A height is made from the product of
// two of them, so swapping row and column gives the same value.
class Hills {
public:
    // The side is the rounded root: a size of 1000 gives 32 by 32 samples.
    explicit Hills(int size) : waves_(std::lround(std::sqrt(size))) {
        for (int index = 0; index < side(); ++index) waves_[index] = std::sin(index * kRadiansPerSample);
    }

    int side() const { return static_cast<int>(waves_.size()); }

    std::int16_t Height(int row, int column) const {
        return static_cast<std::int16_t>(kMeanHeight * (1 + waves_[row] * waves_[column]));
    }

    /// 0 beyond the last column too.
    std::uint8_t Color(int row, int column) const {
        // The column is tested first because padded picture rows ask beyond the table. Only ground
        // above the mean is coloured: a height of 27 gives 0, 28 gives 1 and 36 gives 2.
        return column < side() ? std::max(Height(row, column) - kMeanHeight, 0) / kHeightPerColor : 0;
    }

    template <class Visit>
    void ForEachHeight(Visit visit) const {
        for (int row = 0; row < side(); ++row) {
            for (int column = 0; column < side(); ++column) visit(Height(row, column), column + 1 == side());
        }
    }

private:
    static constexpr int kMeanHeight = 20;
    static constexpr int kHeightPerColor = 8;
    static constexpr double kRadiansPerSample = 0.02;
    std::vector<double> waves_;
};

void PutHeights(GeneratedFile& file, const Hills& hills) {
    hills.ForEachHeight([&](std::int16_t height, bool) { file.Put(height); });
}

void PrintHeights(GeneratedFile& file, const Hills& hills) {
    hills.ForEachHeight([&](int height, bool endsRow) { file.Print("{}{}", height, endsRow ? '\n' : ' '); });
}

/// The leader and directory of an ISO 8211 record that has one field.
void PrintRecordHead(GeneratedFile& file, char role, std::string_view tag, std::size_t fieldSize) {
    // 24 bytes of leader, 14 for the single directory entry and its terminator. This holds only
    // for tags of four characters.
    constexpr std::size_t kHeadSize = 39;
    // Both lengths count the field's terminator, which the caller writes. A field of 10 bytes
    // gives a record of 50 and a field length of 11.
    file.Print("{:05}2{}   06{:05}   5504{}{:05}00000\x1E", kHeadSize + fieldSize + 1, role, kHeadSize, tag,
               fieldSize + 1);
}

/// '|' stands for the unit terminator.
void PrintRecord(GeneratedFile& file, char role, std::string_view tag, std::string field) {
    // One byte replaces another, so the size measured next stays right.
    std::ranges::replace(field, '|', '\x1F');
    PrintRecordHead(file, role, tag, field.size());
    file.Print("{}\x1E", field);
}

void WriteSdtsModule(const std::string& path, std::string_view tag, std::string_view description,
                     const std::vector<std::string>& records) {
    GeneratedFile file(path);
    PrintRecord(file, 'L', tag, fmt::format("1600;&Name|{}", description));
    for (const std::string& record : records) PrintRecord(file, 'D', tag, fmt::format("{}{}", tag, record));
}

// For positive numbers: 5 in steps of 4 becomes 8, while 8 stays 8.
int RoundedUp(int count, int step) {
    return (count + step - 1) / step * step;
}

}  // namespace

void WriteSrtmHills(const std::string& path, int size) {
    GeneratedFile file(path);
    Hills(size).ForEachHeight([&](std::int16_t height, bool) { file.PutBigEndian(height); });
}

void WriteRawHills(const std::string& path, int size) {
    GeneratedFile file(path);
    PutHeights(file, Hills(size));
}

void WriteTextHills(const std::string& path, int size) {
    GeneratedFile file(path);
    PrintHeights(file, Hills(size));
}

void WriteArcInfoHills(const std::string& path, int size) {
    GeneratedFile file(path);
    const Hills hills(size);
    file.Print("ncols {0}\nnrows {0}\nxllcorner 0\nyllcorner 0\ncellsize {1}\n", hills.side(), kSpacing);
    PrintHeights(file, hills);
}

void WriteUsgsHills(const std::string& path, int size) {
    constexpr int kBlockSize = 1024;
    constexpr int kFieldsPerBlock = 170;
    constexpr int kFieldsOfProfileHead = 24;
    GeneratedFile file(path);
    const Hills hills(size);
    file.Print("{:528}{:6}{:276}{:6}{:12}{:12}{:12}{:6}{:6}", "Hills", 2, "", 2, kSpacing, kSpacing, 1, 1,
               hills.side());
    for (int column = 0; column < hills.side(); ++column) {
        // Each profile starts a new block; the first time round, this fills up the 864 bytes of
        // the file's header.
        file.Pad(kBlockSize, ' ');
        file.Print("{:6}{:6}{:6}{:6}{:48}{:24}{:48}", 1, column + 1, hills.side(), 1, "", 0, "");
        for (int row = 0; row < hills.side(); ++row) {
            // The profile's head takes 144 bytes, as much as 24 heights, so the first block has
            // room for 146 heights and later ones for 170. Their 1020 bytes leave 4 blanks at the
            // end of a block.
            if ((kFieldsOfProfileHead + row) % kFieldsPerBlock == 0) file.Pad(kBlockSize, ' ');
            file.Print("{:6}", hills.Height(row, column));
        }
    }
    file.Pad(kBlockSize, ' ');
}

void WriteMicroDemHills(const std::string& path, int size) {
    constexpr int kSectionSize = 100;
    constexpr std::array<char, 5> kNoText{};
    GeneratedFile file(path);
    const Hills hills(size);
    const auto side = static_cast<std::int16_t>(hills.side());
    // The offsets promised here are kept by the two calls of Pad below.
    file.Print("*MICRODEM DEM\r\n{} Offset to Header\r\n{} Offset to DEM\r\n*END\r\n", kSectionSize, 2 * kSectionSize);
    file.Pad(kSectionSize);
    file.Put(side, side, kNoText, char{kSpacing}, char{kSpacing});
    file.Pad(kSectionSize);
    PutHeights(file, hills);
}

void WriteSdtsHills(const std::string& path, int size) {
    const Hills hills(size);
    std::vector<std::string> entries;
    // Notes the module for the catalog and returns its path, so a module opened without it would
    // be absent from the catalog.
    const auto listed = [&](std::string_view module) {
        entries.push_back(fmt::format("|{0}|{0}.DDF", module));
        return std::filesystem::path(path).replace_filename(fmt::format("{}.DDF", module));
    };
    WriteSdtsModule(listed("DDOM"), "DDOM", "MODN!RAVA!DVAL!DVDF|(2A,I(6),A)", {"|MIN|     0Lowest"});
    WriteSdtsModule(listed("DDSH"), "DDSH", "MODN!FMT!UNIT|(3A)", {"|BI16|METERS"});
    WriteSdtsModule(listed("IDEN"), "IDEN", "MODN!TITL|(2A)", {"|Hills"});
    WriteSdtsModule(listed("IREF"), "IREF", "MODN!XHRS!YHRS|(A,2R)", {fmt::format("|{0}|{0}", kSpacing)});
    WriteSdtsModule(listed("LDEF"), "LDEF", "MODN!NROW!NCOL|(A,2I)", {fmt::format("|{0}|{0}", hills.side())});

    GeneratedFile cells(listed("CEL0"));
    PrintRecord(cells, 'L', "CVLS", "2600;&Cell Values|*ELEVATION|(B(16))");
    // A record holds one row. Its head is written first, so the length comes from the side: 100
    // heights give 200 bytes.
    PrintRecordHead(cells, 'R', "CVLS", hills.side() * sizeof(std::int16_t));
    hills.ForEachHeight([&](std::int16_t height, bool endsRow) {
        cells.PutBigEndian(height);
        // The terminator that PrintRecordHead has already counted.
        if (endsRow) cells.Put('\x1E');
    });
    // Must stay last, when `entries` has all the modules.
    WriteSdtsModule(path, "CATD", "MODN!NAME!FILE|(3A)", entries);
}

void WriteBmpHills(const std::string& path, int size) {
    constexpr std::int32_t kInfoSize = 40;
    // File header, info header and a palette of four bytes a colour: 14 + 40 + 1024 = 1078.
    constexpr std::int32_t kPixelsAt = 14 + kInfoSize + 4 * kPaletteSize;
    GeneratedFile file(path);
    const Hills hills(size);
    // BMP rows fill whole groups of four bytes; Color gives 0 for the added columns.
    const int rowSize = RoundedUp(hills.side(), sizeof(std::int32_t));
    // The plain 0 is an int and fills the four reserved bytes; a narrower type would shift what
    // follows.
    file.Put('B', 'M', kPixelsAt + rowSize * hills.side(), 0, kPixelsAt);
    file.Put(kInfoSize, hills.side(), hills.side(), std::int16_t{1}, std::int16_t{kBitsPerPixel}, std::array<int, 6>{});
    // Entries are stored blue first, so on a little-endian machine the number itself is a shade of
    // blue.
    for (std::int32_t blue = 0; blue < kPaletteSize; ++blue) file.Put(blue);
    for (int row = 0; row < hills.side(); ++row) {
        for (int column = 0; column < rowSize; ++column) file.Put(hills.Color(row, column));
    }
}

void WriteIffHills(const std::string& path, int size) {
    constexpr int kPixelsPerWord = 16;
    constexpr std::int32_t kHeaderSize = 20;
    constexpr std::int32_t kColorMapSize = 3 * kPaletteSize;
    // The form's type takes 4 bytes, and the tag and length of three chunks take 8 each.
    constexpr std::int32_t kTagsSize = 28;
    GeneratedFile file(path);
    const Hills hills(size);
    const auto side = static_cast<std::int16_t>(hills.side());
    // Rows are padded to 16 pixels. Eight planes of one bit make a byte per pixel, so this is also
    // a row's size in bytes.
    const int rowPixels = RoundedUp(side, kPixelsPerWord);
    const auto beginChunk = [&](std::string_view tag, std::int32_t chunkSize) {
        file.Print("{}", tag);
        file.PutBigEndian(chunkSize);
    };
    beginChunk("FORM", kTagsSize + kHeaderSize + kColorMapSize + rowPixels * side);
    // The form's type has no length of its own, so it is written together with the first chunk's
    // tag.
    beginChunk("ILBMBMHD", kHeaderSize);
    file.PutBigEndian(side, side, 0, char{kBitsPerPixel}, std::array<char, 7>{}, side, side);
    beginChunk("CMAP", kColorMapSize);
    for (std::int32_t blue = 0; blue < kPaletteSize; ++blue) file.Put('\0', '\0', static_cast<char>(blue));
    beginChunk("BODY", rowPixels * side);
    for (int row = 0; row < side; ++row) {
        for (int plane = 0; plane < kBitsPerPixel; ++plane) {
            std::uint16_t word = 0;
            for (int column = 0; column < rowPixels; ++column) {
                // Takes one bit of each colour, with the leftmost pixel ending up highest. The
                // word needs no clearing, as 16 shifts push out the old bits.
                word = static_cast<std::uint16_t>(word << 1 | (hills.Color(row, column) >> plane & 1));
                if ((column + 1) % kPixelsPerWord == 0) file.PutBigEndian(word);
            }
        }
    }
}

}  // namespace tsrn::bench
