/*
 * Recognises the header at the start of a file and turns it into import options and the span of
 * point data behind it. The signature gives a type and an encoding, and the encoding decides
 * whether the settings that follow are walked as text lines or as binary chunks. Both walks match
 * words or ids against tables and stop at a data marker; what lies after it is the result. Row,
 * column, order and axis settings are taken for the mesh type alone.
 */
#include "formats/xyz/xyz_header.h"

#include <algorithm>

#include "core/numbers.h"
#include "core/text.h"
#include "io/byte_reader.h"
#include "io/line_reader.h"

namespace tsrn {
namespace {

constexpr std::size_t kXyzSignatureSize = 24;  ///< In a binary file.
constexpr std::size_t kLongestXyzSignature = 256;
constexpr std::string_view kXyzHeaderSeparators = ",; \t\r\n";

// In the order of the values that they stand for.
constexpr std::string_view kXyzTypeWords[] = {"Mesh", "Scan", "XYZZ"};
constexpr std::string_view kXyzEncodingWords[] = {"A", "I4", "I8", "M4", "M8"};
constexpr std::string_view kXyzOrderWords[] = {"By_Row", "By_Column"};
constexpr std::string_view kXyzAxisWords[] = {"CRHS", "LHS", "RHS"};
constexpr std::uint32_t kXyzOrderIds[] = {FourCc("BROW"), FourCc("BCOL")};
constexpr std::uint32_t kXyzAxisIds[] = {FourCc("CRHS"), FourCc("LHS "), FourCc("RHS ")};

/// Sets `setting` to the place of `found` among `choices`. False, with nothing set, when it is none of them.
template <class Setting, class Choice, std::size_t N>
bool Choose(Setting& setting, const Choice (&choices)[N], Choice found) {
    const Choice* choice = std::ranges::find_if(choices, [&](Choice each) {
        if constexpr (std::is_integral_v<Choice>) {
            return each == found;
        } else {
            return EqualsNoCase(each, found);
        }
    });
    if (choice == std::end(choices)) return false;
    // The place in the table becomes the value, so reordering a table changes what files mean:
    // "By_Column" is at place 1 and makes `byColumn` true.
    setting = static_cast<Setting>(choice - choices);
    return true;
}

/// The default options with the file's type and encoding.
std::optional<XyzImportOptions> ParseXyzSignature(std::string_view file) {
    std::string_view rest = TextBeforeZero(file.substr(0, kLongestXyzSignature));
    const auto next = [&] { return NextToken(rest, kXyzHeaderSeparators); };
    XyzImportOptions xyz;
    int encoding = 0;
    // Each `next()` takes one token off `rest`, so the tests must stay in the order in which the
    // words stand in the file.
    if (!EqualsNoCase(next(), "TSRN_XYZ") || !EqualsNoCase(next(), "V01.00") ||
        !Choose(xyz.type, kXyzTypeWords, next()) || !Choose(encoding, kXyzEncodingWords, next())) {
        return std::nullopt;
    }
    // "M8" gives binary, big-endian doubles, "I4" binary, little-endian floats, and "A" leaves all
    // three flags false.
    const std::string_view word = kXyzEncodingWords[encoding];
    xyz.binary = word != "A";
    xyz.bigEndian = word.starts_with('M');
    xyz.doubles = word.ends_with('8');
    return xyz;
}

void TakeGridLine(std::string_view key, std::string_view rest, XyzImportOptions& xyz) {
    if (EqualsNoCase(key, "Delimiters")) {
        // Delimiters are quoted because they may themselves be header separators, such as a comma.
        // Without a quote `find` gives npos, the minimum empties `rest`, and the delimiters stay
        // as they were.
        rest.remove_prefix(std::min(rest.find('"'), rest.size()));
        const std::string_view quoted = NextToken(rest, "\"");
        if (!quoted.empty()) xyz.delimiters = quoted.substr(0, kMaxXyzDelimiters);
        return;
    }
    const std::string_view value = NextToken(rest, kXyzHeaderSeparators);
    if (EqualsNoCase(key, "Rows")) xyz.rows = TextToInt(value);
    if (EqualsNoCase(key, "Columns")) xyz.columns = TextToInt(value);
    if (EqualsNoCase(key, "Order")) Choose(xyz.byColumn, kXyzOrderWords, value);
    if (EqualsNoCase(key, "AxisSystem")) Choose(xyz.axisOrder, kXyzAxisWords, value);
}

std::optional<ByteSpan> ReadXyzHeaderLines(std::string_view file, XyzImportOptions& xyz) {
    LineReader lines(file);
    while (std::optional<std::string_view> line = lines.ReadTextLine()) {
        const std::string_view key = NextToken(*line, kXyzHeaderSeparators);
        if (EqualsNoCase(key, "Data")) return AsBytes(lines.rest());
        if (xyz.type == XyzImportOptions::Type::Mesh) TakeGridLine(key, *line, xyz);
    }
    return std::nullopt;
}

void TakeGridChunk(std::uint32_t id, std::uint32_t value, XyzImportOptions& xyz) {
    if (id == FourCc("ROWS")) xyz.rows = static_cast<int>(value);
    if (id == FourCc("COLS")) xyz.columns = static_cast<int>(value);
    if (id == FourCc("ORDR")) Choose(xyz.byColumn, kXyzOrderIds, value);
    if (id == FourCc("AXIS")) Choose(xyz.axisOrder, kXyzAxisIds, value);
}

/// Names are numbers in the file's byte order, so an Intel file shows them backwards.
std::optional<ByteSpan> ReadXyzHeaderChunks(std::string_view file, XyzImportOptions& xyz) {
    ByteReader in(AsBytes(file), xyz.bigEndian ? ByteOrder::big : ByteOrder::little);
    // Chunks begin at this fixed offset, even where a zero byte ends the signature text sooner.
    in.Skip(kXyzSignatureSize);
    while (!in.atEnd()) {
        const std::uint32_t id = in.U32();
        const std::size_t size = in.U32();
        // The stated size of the data is not used: all that remains is returned. The overrun test
        // refuses a marker whose size field is cut off.
        if (id == FourCc("DATA") && !in.overran()) return in.Bytes(in.remaining());
        // Chunks are padded to an even length, so one of 5 bytes takes up 6. A size beyond the end
        // moves `in` to the end, which finishes the loop.
        ByteReader chunk = in.Sub(size + size % 2);
        if (size == sizeof(std::uint32_t) && xyz.type == XyzImportOptions::Type::Mesh)
            TakeGridChunk(id, chunk.U32(), xyz);
    }
    return std::nullopt;
}

}  // namespace

// Tests the signature alone, so `ReadXyzHeader` can still return nothing for such a file.
bool HasXyzHeader(std::string_view file) {
    return ParseXyzSignature(file).has_value();
}

std::optional<ByteSpan> ReadXyzHeader(std::string_view file, XyzImportOptions& xyz) {
    std::optional<XyzImportOptions> stated = ParseXyzSignature(file);
    if (!stated) return std::nullopt;
    // These are carried over because the header has no setting for them; other options fall back
    // to their defaults or to what the file states. Without a signature `xyz` stays untouched, but
    // without a data marker it has already been replaced.
    stated->setByHost = xyz.setByHost;
    stated->rgbIntegers = xyz.rgbIntegers;
    stated->skipCount = xyz.skipCount;
    stated->dxfFileName = xyz.dxfFileName;
    stated->dxfScale = xyz.dxfScale;
    xyz = *stated;
    return xyz.binary ? ReadXyzHeaderChunks(file, xyz) : ReadXyzHeaderLines(file, xyz);
}

}  // namespace tsrn
