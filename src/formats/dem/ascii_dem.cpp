// A text of nothing but heights.
#include "core/state.h"
#include "core/text.h"
#include "formats/dem/dem_engine.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "formats/dem/raw_grid.h"
#include "io/input_file.h"
#include "io/word_scanner.h"

namespace tsrn {
namespace {

// There is no comma and no exponent here, so "1,5" or "1e5" makes CountHeights refuse the whole
// text.
constexpr CharSet kHeightCharacters("0123456789+-.");
constexpr CharSet kHeightSeparators(" \t\r\n");

struct HeightCounts {
    int numbers = 0;
    int lines = 0;  ///< Only those that hold a number.
};

/// Nothing when the text holds anything else.
std::optional<HeightCounts> CountHeights(std::string_view text) {
    HeightCounts counts;
    bool inNumber = false;
    bool hasPoint = false;
    bool lineCounted = false;
    for (const char c : text) {
        // Digits inside a number change none of the flags, so they can be passed over early.
        if (inNumber && IsDigit(c)) continue;
        const bool isNumeric = kHeightCharacters.Contains(c);
        if (!isNumeric && !kHeightSeparators.Contains(c)) return std::nullopt;
        // A date or a job number, such as "12.03.2021" or "2021-034".
        if (inNumber && (c == '+' || c == '-' || (c == '.' && hasPoint))) return std::nullopt;
        // A separator clears the flag, so each number may have one point of its own.
        hasPoint = c == '.' || (hasPoint && isNumeric);
        // A number counts at its first character, and so does its line. "1 2", an empty line and
        // "3" give three numbers on two lines.
        counts.numbers += isNumeric && !inNumber;
        counts.lines += isNumeric && !lineCounted;
        lineCounted = (lineCounted || isNumeric) && c != '\r' && c != '\n';
        inNumber = isNumeric;
    }
    return counts;
}

// Twelve numbers on three lines give 3 rows of 4, and nine numbers on nine lines give 3 by 3. Ten
// numbers on ten lines form no square and stay 10 rows of 1.
void ProposeShape(HeightCounts counts, AsciiDemSettings& settings) {
    settings.totalNumbers = counts.numbers;
    const int side = SquareSide(counts.numbers);
    // All numbers on one line, or each on its own, say nothing of the shape.
    const bool isSquare = counts.lines <= 1 || (counts.lines == counts.numbers && side * side == counts.numbers);
    settings.rows = isSquare ? side : counts.lines;
    settings.columns = isSquare ? side : counts.numbers / counts.lines;
    // The shape was worked out as if each line were a row. When the lines are columns, the two
    // counts change places.
    if (settings.byColumn) std::swap(settings.columns, settings.rows);
}

}  // namespace

void TRwdem::ReadDemAscii(const InputFile& file) {
    const std::string_view text = WithoutByteOrderMark(file.text());
    const std::optional<HeightCounts> counts = CountHeights(text);
    if (!counts) return state().RaiseError();
    // Writes into the remembered settings, so the earlier choice of byColumn already shapes this
    // proposal.
    ProposeShape(*counts, ascii_);
    if (!RunAsciiDemDialog(state(), file, ascii_)) return state().RaiseError();

    state().ShowStatusText("Reading DEM ASCII File");
    tag_LANDSCAPE* landscape =
        state().BeginLandscape(ascii_.columns, ascii_.rows, ascii_.samples.spacingX, ascii_.samples.spacingY);
    if (!landscape) return;
    WordScanner heights(text);
    // From here on the line breaks of the file no longer matter: heights are taken word by word,
    // and the confirmed shape alone decides where a line ends.
    const int lineCount = ascii_.byColumn ? ascii_.columns : ascii_.rows;
    const int lineLength = ascii_.byColumn ? ascii_.rows : ascii_.columns;
    for (int line = 0; line < lineCount && !state().Failed(); ++line) {
        for (int place = 0; place < lineLength; ++place) {
            const int row = ascii_.byColumn ? place : line;
            // With 4 rows and the north first, the first height of a column goes to row 3 and the
            // last to row 0.
            landscape->Height(ascii_.byColumn ? line : place, ascii_.northFirst ? ascii_.rows - 1 - row : row) =
                heights.Float();
        }
        state().CheckForUserAbort();
    }
    FinishBareGrid(state(), ascii_.samples);
}

}  // namespace tsrn
