// The ArcInfo ASCII grid: lines of keyword and value, then the heights from the northern row down.
#include <algorithm>
#include <numbers>

#include "core/state.h"
#include "core/text.h"
#include "formats/dem/dem_engine.h"
#include "formats/dem/dialogs/import_dialogs.h"
#include "formats/dem/height_output.h"
#include "io/input_file.h"
#include "io/line_reader.h"
#include "io/output_file.h"
#include "io/word_scanner.h"
#include "terrain/void_filling.h"

namespace tsrn {
namespace {

/// Where a written grid lies when the landscape has no place of its own.
constexpr int kFallbackUtmX = 424490;
// Used axis by axis: WriteArcInfoAscii takes a coordinate of 0 to mean that the landscape has no
// place on that axis.
constexpr int kFallbackUtmY = 4289050;

/// Two decimals, unless they would change it: the error adds up from cell to cell.
Decimal WrittenCellSize(double size) {
    // The error is the distance to the nearest multiple of the tolerance. It may be at most half a
    // float epsilon of the size, about 0.0000018 for a cell of 30.
    constexpr NumberFormat kUsual{.decimals = 2};
    const double error = std::abs(std::remainder(size, kUsual.Tolerance()));
    const bool staysTheSame = error <= size * std::numeric_limits<float>::epsilon() / 2;
    if (staysTheSame) return kUsual(size);
    // Further digits would show only how a double stores it.
    const int wholeDigits = size < 1 ? 0 : DecimalDigits(FloorToInt(size));
    // The digits before the point use up part of the precision, so a size of 30 gets two decimals
    // fewer than one below 1.
    return NumberFormat{.decimals = kMaxDecimals - wholeDigits}(size);
}

/// A grid of floats may spell its voids "nan".
float TakeArcInfoHeight(WordScanner& words, float noData) {
    // An empty word counts as a void too, so a text that ends early leaves voids in the remaining
    // cells instead of failing.
    const std::string_view word = words.Word();
    return word.empty() || EndsWithNoCase(word, "nan") ? noData : DoubleToFloat(TextWithCommaToDouble(word));
}

// Collects the keyword lines in any order and hands back the text where the heights begin. Read
// must come first. LooksLikeDegrees also needs grid.range, which the header does not hold and the
// caller fills in from the heights.
class ArcInfoHeader {
public:
    ArcInfoGrid grid;

    /// Returns the text from the first line that has no keyword.
    std::string_view Read(std::string_view text) {
        LineReader lines(text);
        // Moves on only after a line was accepted, so the line that ends the loop, normally the
        // first row of heights, stays in the returned text.
        std::string_view rest = text;
        while (const auto line = lines.ReadStatement("#")) {
            if (!TakeLine(WordScanner(*line))) break;
            rest = lines.rest();
        }
        return Trim(rest);
    }

    // Both axes must state their origin, and in the same way: a center for one and a corner for
    // the other is refused. A cell size that is missing, zero or negative fails as well.
    bool IsComplete() const { return originX_ != Origin::Unset && originX_ == originY_ && grid.cellSize > 0; }

    /// A grid in longitude and latitude does not say so. In metres it would be a needle: its heights span many times
    /// its breadth.
    bool LooksLikeDegrees() const {
        constexpr double kLargestCell = 0.05;
        constexpr double kSteepestLand = 10;
        // An origin of exactly 0, 0 is taken as no position at all and so proves nothing.
        const bool isOnGlobe = std::abs(west_) <= 360 && std::abs(south_) <= 90 && (west_ != 0 || south_ != 0);
        const double breadth = std::max(grid.columns, grid.rows) * grid.cellSize;
        // With 1200 columns of 0.001 the breadth is 1.2, so heights that span more than 12 speak
        // for degrees.
        return isOnGlobe && grid.cellSize < kLargestCell && grid.range.max - grid.range.min > kSteepestLand * breadth;
    }

private:
    enum class Origin { Unset, Center, Corner };

    bool TakeLine(WordScanner words) {
        // Taking the key moves the scanner on, so the next word in each branch is the value.
        const auto is = [key = words.Word()](std::string_view keyword) { return EqualsNoCase(key, keyword); };
        if (is("ncols")) {
            grid.columns = words.Int();
        } else if (is("nrows")) {
            grid.rows = words.Int();
        } else if (is("cellsize")) {
            // The cap keeps coordinates finite, since they grow with the cell size times the
            // number of cells.
            grid.cellSize = std::min(TextWithCommaToDouble(words.Word()), kLargestDemSpacing);
        } else if (is("NODATA_value")) {
            // A NODATA value of "nan" keeps the default of -9999. Heights spelled "nan" then
            // become that same number, so the later steps can find voids by comparing with it.
            grid.noData = TakeArcInfoHeight(words, grid.noData);
        } else if (is("xllcenter") || is("xllcorner")) {
            originX_ = is("xllcenter") ? Origin::Center : Origin::Corner;
            west_ = TextWithCommaToDouble(words.Word());
        } else if (is("yllcenter") || is("yllcorner")) {
            originY_ = is("yllcenter") ? Origin::Center : Origin::Corner;
            south_ = TextWithCommaToDouble(words.Word());
        } else if (!is("byteorder")) {
            // An unknown first word, such as the first height, ends the header. The byteorder line
            // is accepted, but its value is not used.
            return false;
        }
        return true;
    }

    Origin originX_ = Origin::Unset;
    Origin originY_ = Origin::Unset;
    // The position serves only the test for degrees.
    double west_ = 0;
    double south_ = 0;
};

HeightRange ValidHeightRange(const tag_LANDSCAPE& landscape, float noData) {
    // Starts inside out, so the first valid height sets both ends. If every cell is a void it
    // stays that way, and the default range is returned instead of infinities.
    HeightRange range{INFINITY, -INFINITY};
    for (const float height : landscape.heights) {
        if (IsVoidHeight(height, noData)) continue;
        range = {std::min<double>(range.min, height), std::max<double>(range.max, height)};
    }
    return range.min <= range.max ? range : HeightRange{};
}

}  // namespace

double ArcInfoUnits::MetresPerCellUnit() const {
    constexpr double kMinute = 60 * kUsualDemSpacing;
    constexpr double kDegree = 60 * kMinute;
    // In the order of the CellSize enumerators, which index it. An arc second counts as 30 metres,
    // so a minute is 1800 and a degree 108000; a cell of 0.01 degrees becomes 1080 metres. The
    // same factor serves both axes, whatever the latitude.
    constexpr double kMetres[] = {kDegree, kMinute, kUsualDemSpacing, kDegree * 180 / std::numbers::pi, 1};
    return kMetres[static_cast<int>(cellSize)];
}

float ArcInfoUnits::MetresPerHeightUnit() const {
    // In the order of the Height enumerators. 1000 decifeet become 30.48 metres.
    constexpr float kMetres[] = {1, 0.1f, 0.01f, 0.3048f, 0.03048f};
    return kMetres[static_cast<int>(height)];
}

void TRwdem::ReadArcInfoAscii(const InputFile& file) {
    state().ShowStatusText("Reading ArcInfo ASCII Grid File");
    ArcInfoHeader header;
    WordScanner heights(header.Read(WithoutByteOrderMark(file.text())));
    if (!header.IsComplete() || heights.atEnd()) return state().RaiseError();
    ArcInfoGrid& grid = header.grid;
    // The spacing given here is still in the file's unit. It is replaced once the user has
    // confirmed the unit.
    tag_LANDSCAPE* landscape =
        state().BeginClaimedLandscape(file.size(), grid.columns, grid.rows, grid.cellSize, grid.cellSize);
    if (!landscape) return;

    ReadProgress progress(state(), file.bytes());
    // The file starts with the northern row, while row 0 of the landscape is the southern one.
    for (int row = grid.rows - 1; row >= 0; --row) {
        if (!progress.Continue(AsBytes(heights.rest()))) return;
        for (float& height : landscape->Row(row)) height = TakeArcInfoHeight(heights, grid.noData);
    }

    // Must precede LooksLikeDegrees and the dialog, which both use the range.
    grid.range = ValidHeightRange(*landscape, grid.noData);
    // The dialog edits a copy, so cancelling leaves the remembered units as they were.
    ArcInfoUnits units = arcInfoUnits_;
    // Degrees are proposed only over the choice of metres; another unit chosen earlier stands.
    const bool proposesDegrees = units.cellSize == ArcInfoUnits::CellSize::Meters && header.LooksLikeDegrees();
    if (proposesDegrees) units.cellSize = ArcInfoUnits::CellSize::ArcDegrees;
    if (!RunArcInfoAsciiDialog(state(), file, grid, units)) return state().RaiseError();
    landscape->spacingX = landscape->spacingY = grid.cellSize * units.MetresPerCellUnit();
    // Voids have to keep their marker until FillVoids has run: -9999 scaled by 0.1 would be -999.9
    // and no longer match.
    ScaleValidHeights(*landscape, units.MetresPerHeightUnit(), grid.noData);
    // What this file alone suggested is no choice for the next.
    if (proposesDegrees) units.cellSize = arcInfoUnits_.cellSize;
    // The height unit is remembered in either case; only the cell size can fall back to the
    // earlier choice.
    arcInfoUnits_ = units;
    FillVoids(*landscape, grid.noData);
    state().FinishLandscape();
}

void TRwdem::WriteArcInfoAscii(const std::string& path) {
    WriteDem(state(), path, DemOutputMode::Interval, "Writing ArcInfo ASCII File",
             [&](OutputFile& out, const LandscapeOutput& grid) {
                 using Limits = std::numeric_limits<int>;
                 const tag_LANDSCAPE& landscape = grid.landscape();
                 out.Print("ncols {}\r\nnrows {}\r\n", grid.columns, grid.rows);
                 out.Print("xllcenter {}\r\n", landscape.utmX != 0 ? landscape.utmX : kFallbackUtmX);
                 out.Print("yllcenter {}\r\n", landscape.utmY != 0 ? landscape.utmY : kFallbackUtmY);
                 // The format has a single cell size, so the spacing along X stands for both axes.
                 // A step of 2 over a spacing of 30 gives 60.
                 out.Print("cellsize {}\r\n", WrittenCellSize(grid.step() * landscape.spacingX));
                 out.Put("NODATA_value -9999\r\n");
                 std::string_view separator;
                 ForEachOutputHeight(state(), grid, {.northFirst = true}, [&](float height) {
                     // Heights are written as whole numbers. The separator is empty before the
                     // first one and a blank from then on, so none is left over at either end.
                     out.Put(std::exchange(separator, " "), TruncateWithin(height, Limits::min(), Limits::max()));
                 });
             });
}

}  // namespace tsrn
