// USGS DEM and CDED: text in fixed columns and blocks of 1024 bytes. An A record heads the file; each B record is a
// profile, a column of heights from the south.
#include <algorithm>
#include <cmath>

#include "core/state.h"
#include "core/text.h"
#include "formats/dem/dem_engine.h"
#include "io/input_file.h"
#include "io/line_reader.h"
#include "io/read_progress.h"
#include "terrain/void_filling.h"

namespace tsrn {
namespace {

struct DemField {
    std::size_t offset;
    std::size_t width;
};

constexpr std::size_t kUsgsBlockSize = 1024;
constexpr std::size_t kUsgsIntWidth = 6;
constexpr std::size_t kUsgsRealWidth = 24;
/// The integers that fit into a block; the four bytes after them are padding.
constexpr int kUsgsIntsPerBlock = kUsgsBlockSize / kUsgsIntWidth;
constexpr float kUsgsVoid = -32767;
constexpr float kVoidOfMicroDemExport = 32767;

namespace a_record {
/// A producer's name is looked for within this part of the free text.
constexpr DemField kTitle{0, 79};
constexpr DemField kGroundUnit{528, kUsgsIntWidth};
constexpr DemField kAccuracy{810, kUsgsIntWidth};
constexpr DemField kResolutionX{816, 12};
constexpr DemField kResolutionY{828, 12};
constexpr DemField kResolutionZ{840, 12};
constexpr DemField kRows{852, kUsgsIntWidth};
constexpr DemField kColumns{858, kUsgsIntWidth};
/// From the ground unit to the columns there are only numbers.
constexpr DemField kNumbers{528, 336};
}  // namespace a_record

namespace b_record {
constexpr DemField kRow{0, kUsgsIntWidth};
constexpr DemField kColumn{6, kUsgsIntWidth};
constexpr DemField kLength{12, kUsgsIntWidth};
constexpr DemField kFirstY{48, kUsgsRealWidth};
constexpr DemField kDatum{72, kUsgsRealWidth};
constexpr DemField kMaximum{120, kUsgsRealWidth};
/// The room of that many heights is taken by the fields above.
constexpr int kHeaderInts = 24;
}  // namespace b_record

enum class GroundUnit { Radians = 0, Feet = 1, Metres = 2 };

/// Empty beyond the end of the file.
std::string_view ReadDemField(std::string_view record, DemField field) {
    return record.substr(std::min(field.offset, record.size()), field.width);
}

int ReadDemInt(std::string_view record, DemField field) {
    return TextToInt(ReadDemField(record, field));
}

/// A number in Fortran's notation, whose exponent may follow a 'D'.
double ParseDemReal(std::string_view record, DemField field) {
    std::string text(ReadDemField(record, field));
    std::ranges::replace_if(text, [](char c) { return ToLower(c) == 'd'; }, 'e');
    return TextToDouble(text);
}

double UsgsSpacing(std::string_view header, DemField resolutionField) {
    constexpr double kThreeArcSeconds = 3 * kUsualDemSpacing;
    const double resolution =
        std::clamp(ParseDemReal(header, resolutionField), -kLargestDemSpacing, kLargestDemSpacing);
    switch (static_cast<GroundUnit>(ReadDemInt(header, a_record::kGroundUnit))) {
        case GroundUnit::Radians:
            return ParseDemReal(header, a_record::kResolutionX) == 0 ? kThreeArcSeconds : kUsualDemSpacing;
        case GroundUnit::Feet: return resolution * kMetresPerFoot;
        case GroundUnit::Metres: return resolution;
    }
    return resolution * kUsualDemSpacing;
}

/// Binary grids have the same extension.
bool HoldsText(std::string_view field) {
    return std::ranges::all_of(field, [](char c) { return IsSpace(c) || (c > ' ' && c <= '~'); });
}

using UsgsBlocks = std::vector<std::string_view>;

/// Some programs end each block with a line end, and may then leave out its last blanks. Empty for any other file.
UsgsBlocks BlocksOnLines(std::string_view text) {
    UsgsBlocks blocks;
    for (LineReader lines(text); const auto line = lines.ReadTextLine();) {
        const std::string_view block = TrimRight(*line);
        const bool cutsHeader = blocks.empty() && block.size() <= a_record::kColumns.offset;
        if (cutsHeader || block.size() > kUsgsBlockSize) return {};
        if (!block.empty()) blocks.push_back(block);
    }
    return blocks;
}

UsgsBlocks SplitIntoBlocks(std::string_view text) {
    UsgsBlocks blocks = BlocksOnLines(text);
    if (!blocks.empty()) return blocks;
    for (std::size_t at = 0; at + kUsgsIntWidth <= text.size(); at += kUsgsBlockSize) {
        blocks.push_back(text.substr(at, kUsgsBlockSize));
    }
    return blocks;
}

struct UsgsProfile {
    std::span<const std::string_view> blocks;  ///< From its first to the end of the file.
    int row;                                   ///< Of the first height; this and the column count from 1.
    int column;
    int length;

    std::string_view head() const { return blocks.front(); }

    std::string_view HeightField(int index) const {
        const std::size_t place = b_record::kHeaderInts + index;
        if (place / kUsgsIntsPerBlock >= blocks.size()) return {};
        return ReadDemField(blocks[place / kUsgsIntsPerBlock],
                            {place % kUsgsIntsPerBlock * kUsgsIntWidth, kUsgsIntWidth});
    }
};

std::vector<UsgsProfile> FindProfiles(std::span<const std::string_view> blocks) {
    const bool endsWithAccuracyRecord = !blocks.empty() && ReadDemInt(blocks.front(), a_record::kAccuracy) != 0;
    std::vector<UsgsProfile> profiles;
    for (std::size_t block = 1; block + endsWithAccuracyRecord < blocks.size();) {
        const std::string_view head = blocks[block];
        const int length = std::max(ReadDemInt(head, b_record::kLength), 0);
        if (length > 0) {
            profiles.push_back(
                {blocks.subspan(block), ReadDemInt(head, b_record::kRow), ReadDemInt(head, b_record::kColumn), length});
        }
        block += (b_record::kHeaderInts + length + kUsgsIntsPerBlock - 1) / kUsgsIntsPerBlock;
    }
    return profiles;
}

/// A quadrangle lies askew in the UTM grid, so its profiles begin at different northings, though each calls its first
/// row 1. Gives them their true rows and returns how many they span; 0, with nothing changed, where they name rows
/// themselves or the northings make no sense.
int StaggerProfiles(std::span<UsgsProfile> profiles, double resolutionY) {
    // The slivers at a quadrangle's sides begin up to its whole height apart, and may be all that a cut file has.
    constexpr int kAlwaysBelievedShift = 2048;
    const auto namesRow = [](const UsgsProfile& profile) { return profile.row != 1; };
    if (resolutionY <= 0 || std::ranges::any_of(profiles, namesRow)) return 0;

    std::vector<double> northings;
    for (const UsgsProfile& profile : profiles) northings.push_back(ParseDemReal(profile.head(), b_record::kFirstY));
    const auto [south, north] = std::ranges::minmax(northings);
    const int longest = std::ranges::max(profiles, {}, &UsgsProfile::length).length;
    if (!((north - south) / resolutionY <= std::max(longest, kAlwaysBelievedShift))) return 0;

    int rows = 0;
    for (std::size_t i = 0; i < profiles.size(); ++i) {
        const auto shift = static_cast<int>(std::lround((northings[i] - south) / resolutionY));
        profiles[i].row += shift;
        rows = std::max(rows, shift + profiles[i].length);
    }
    return rows;
}

class UsgsProfileReader {
public:
    UsgsProfileReader(std::string_view header, tag_LANDSCAPE& landscape)
        : landscape_(landscape),
          scale_(DoubleToFloat(ParseDemReal(header, a_record::kResolutionZ))),
          fromMicroDem_(FindNoCase(ReadDemField(header, a_record::kTitle), "PETMAR Trilobites MicroDEM") !=
                        header.npos) {}

    void Read(const UsgsProfile& profile) {
        if (profile.row < 1 || profile.column < 1) return;
        const float datum = DoubleToFloat(ParseDemReal(profile.head(), b_record::kDatum));
        const double maximum = ParseDemReal(profile.head(), b_record::kMaximum);
        const int count = std::min(profile.length, landscape_.rows - (profile.row - 1));
        for (int i = 0; i < count; ++i) {
            const std::string_view field = profile.HeightField(i);
            if (field.size() < kUsgsIntWidth) return;
            const float raw = TextToFloat(field);
            const float rise = scale_ * raw;
            const bool isVoid = raw == kUsgsVoid || (fromMicroDem_ && raw == kVoidOfMicroDemExport && rise > maximum);
            landscape_.Height(profile.column - 1, profile.row - 1 + i) =
                isVoid ? kUsgsVoid : DoubleToFloat(datum + rise);
        }
    }

private:
    tag_LANDSCAPE& landscape_;
    float scale_;
    bool fromMicroDem_;
};

}  // namespace

void TRwdem::ReadUsgsDem(const InputFile& file) {
    state().ShowStatusText(state().readerKind == ReaderKind::Cded ? "Reading CDED DEM File" : "Reading USGS DEM File");
    const UsgsBlocks blocks = SplitIntoBlocks(file.text());
    std::vector<UsgsProfile> profiles = FindProfiles(blocks);
    if (profiles.empty()) return state().RaiseError();
    const std::string_view header = blocks.front();
    if (!HoldsText(ReadDemField(header, a_record::kNumbers))) return state().RaiseError();
    int columns = ReadDemInt(header, a_record::kColumns);
    int rows = std::max(ReadDemInt(header, a_record::kRows),
                        StaggerProfiles(profiles, ParseDemReal(header, a_record::kResolutionY)));
    for (const UsgsProfile& profile : profiles) {
        columns = std::max(columns, profile.column);
        rows = std::max(rows, profile.length);
    }
    tag_LANDSCAPE* landscape =
        state().BeginClaimedLandscape(file.size(), columns, rows, UsgsSpacing(header, a_record::kResolutionX),
                                      UsgsSpacing(header, a_record::kResolutionY));
    if (!landscape) return;

    std::ranges::fill(landscape->heights, kUsgsVoid);
    UsgsProfileReader reader(header, *landscape);
    ReadProgress progress(state(), file.bytes());
    for (const UsgsProfile& profile : profiles) {
        if (!progress.Continue(AsBytes(profile.head()))) return;
        reader.Read(profile);
    }
    FillVoids(*landscape, kUsgsVoid);
    state().FinishLandscape();
}

void TRwdem::ReadOsDtm(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Read Ordnace Survey DTM File", MessageIcon::Information);
}

}  // namespace tsrn
