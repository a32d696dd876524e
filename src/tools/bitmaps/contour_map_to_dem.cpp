/*
 * Builds a landscape from a palette picture by way of a table that holds one height for each
 * palette index. The table is filled either with evenly spaced steps or from a text file of
 * heights. It has to be ready before the landscape is begun, so a refused heights file stops the
 * work early. The heights file is scanned word by word, and its root line must come before the
 * palette lines.
 */
#include "tools/bitmaps/contour_map_to_dem.h"

#include "core/numbers.h"
#include "core/state.h"
#include "core/text.h"
#include "io/line_reader.h"
#include "platform/files.h"

namespace tsrn {
namespace {

using HeightTable = std::array<float, std::tuple_size_v<TMy_Bitmap::ColorTable>>;
/// What is wrong with a heights file; empty for nothing.
using HeightsError = std::string_view;

// The equals sign and the quote separate words too, so `index="4"` gives `index` and then `4`. An
// empty word marks the end of the line.
std::string_view NextHeightsToken(std::string_view& line) {
    return NextToken(line, " ,=\"");
}

/// Whether the attribute `name` of the root line has that value; other words between the two are passed over.
bool HasRootMark(std::string_view line, std::string_view name, std::string_view value) {
    bool selected = false;
    for (std::string_view token; !(token = NextHeightsToken(line)).empty();) {
        if (selected && EqualsNoCase(token, value)) return true;
        // Either name moves the selection, so a value counts only for the name before it: in
        // `type="A" version="1.0"` the word `1.0` matches for `version` but not for `type`.
        if (EqualsNoCase(token, "type") || EqualsNoCase(token, "version")) selected = EqualsNoCase(token, name);
    }
    return false;
}

void ReadPaletteEntry(std::string_view line, HeightTable& heights) {
    std::string_view index;
    std::string_view height;
    std::string_view* selected = nullptr;
    for (std::string_view token; !(token = NextHeightsToken(line)).empty();) {
        if (EqualsNoCase(token, "index")) {
            selected = &index;
        } else if (EqualsNoCase(token, "height")) {
            selected = &height;
        } else if (selected) {
            *std::exchange(selected, nullptr) = token;
        }
    }
    // A negative index becomes a huge unsigned number, so the one comparison with the table size
    // refuses both ends of the range. If the index or the height is missing, the table stays as it
    // was.
    const auto entry = static_cast<std::size_t>(TextToInt(index));
    if (!index.empty() && !height.empty() && entry < heights.size()) heights[entry] = TextToFloat(height);
}

HeightsError ParseColorMapHeights(std::string_view text, HeightTable& heights) {
    bool rootSeen = false;
    LineReader lines(text);
    while (std::optional<std::string_view> line = lines.ReadFilledLine()) {
        const std::string_view tag = NextHeightsToken(*line);
        if (rootSeen) {
            if (EqualsNoCase(tag, "<Palette")) ReadPaletteEntry(*line, heights);
        } else if (EqualsNoCase(tag, "<Tessarin_3D")) {
            // The line is passed by value, so both checks search all of it and the two attributes
            // may come in either order.
            if (!HasRootMark(*line, "type", "Contour_Map_Heights"))
                return "Error:  File is NOT type Contour_Map_Heights.";
            if (!HasRootMark(*line, "version", "1.0")) return "Error:  File version is wrong.";
            rootSeen = true;
        } else if (!tag.empty()) {
            // Before the root line only lines without a word are passed over; any other first word
            // ends the scan with the last message.
            break;
        }
    }
    return rootSeen ? "" : "Error:  File is NOT a Tessarin_3D file.";
}

HeightsError ReadColorMapHeights(const std::string& path, HeightTable& heights) {
    if (path.empty()) return "Error:  NO file name.";
    const auto file = platform::FileContents::Load(path);
    if (!file) return "Error:  File did NOT open.";
    if (file->size() == 0) return "Error:  File is empty.";
    return ParseColorMapHeights(file->text(), heights);
}

double EvenlySpacedHeight(const ContourMapOptions& options, int index) {
    constexpr int kSeaLevelColor = DemColorScale::kSeaLevelIndex;
    // With a multiplier of 10 and a minimum of 50, index 3 gives 80. With a sea level the minimum
    // is not used: two colours below it at a multiplier of 5 give -10.
    if (!options.seaLevelAtColor4) return index * options.multiplierAbove + options.minimumHeight;
    return (index - kSeaLevelColor) * (index < kSeaLevelColor ? options.multiplierBelow : options.multiplierAbove);
}

}  // namespace

void ContourMapToDem(TTsrnBase& state, const TMy_Bitmap& picture) {
    const ContourMapOptions& options = state.options.contourMap;
    if (!options.noDialog && !RunDemMultDialog(state, picture)) return state.RaiseError();

    // Starts at zero, which remains the height of an index that the file does not list.
    HeightTable heights{};
    if (!options.variableSpacing) {
        for (int index = 0; float& height : heights) height = DoubleToFloat(EvenlySpacedHeight(options, index++));
    } else if (const HeightsError error = ReadColorMapHeights(options.heightsFile, heights); !error.empty()) {
        state.ShowMessageBox(error, "Read Color Map Heights File", MessageIcon::Information);
        return state.RaiseError();
    }

    tag_LANDSCAPE* landscape =
        state.BeginLandscape(picture.Width(), picture.Height(), options.spacing, options.spacing);
    if (!landscape) return;
    for (int row = 0; row < picture.Height(); ++row) {
        const std::uint8_t* index = picture.ScanLine(picture.Height() - 1 - row);
        for (float& cell : landscape->Row(row)) cell = heights[*index++];
    }
    state.CheckForUserAbort();
    state.FinishLandscape();
}

}  // namespace tsrn
