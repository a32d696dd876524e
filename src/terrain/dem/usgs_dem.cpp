// USGS DEM and CDED: text in fixed columns and blocks of 1024 bytes. An A record heads the file; each B record is a
// profile, a column of heights from the south.
#include <algorithm>

#include "core/state.h"
#include "core/text.h"
#include "io/input_file.h"
#include "io/read_progress.h"
#include "terrain/dem/dem_engine.h"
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
// Marks an absent height in the file, and also in the landscape until FillVoids has run.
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
}  // namespace a_record

namespace b_record {
constexpr DemField kRow{0, kUsgsIntWidth};
constexpr DemField kColumn{6, kUsgsIntWidth};
constexpr DemField kLength{12, kUsgsIntWidth};
constexpr DemField kDatum{72, kUsgsRealWidth};
constexpr DemField kMaximum{120, kUsgsRealWidth};
/// The room of that many heights is taken by the fields above.
constexpr int kHeaderInts = 24;

// Skips the four padding bytes at the end of each block. Height 0 has place 24 and byte 144;
// height 145 has place 169 and byte 1014; height 146 has place 170 and starts the next block at
// byte 1024.
DemField Height(int index) {
    const std::size_t place = kHeaderInts + index;
    return {place / kUsgsIntsPerBlock * kUsgsBlockSize + place % kUsgsIntsPerBlock * kUsgsIntWidth, kUsgsIntWidth};
}
}  // namespace b_record

enum class GroundUnit { Radians = 0, Feet = 1, Metres = 2 };

/// Empty beyond the end of the file.
std::string_view ReadDemField(std::string_view record, DemField field) {
    // An offset beyond the end would make substr throw. A field cut off by the end comes back
    // short, which Read uses to notice the end of the file.
    return record.substr(std::min(field.offset, record.size()), field.width);
}

int ReadDemInt(std::string_view record, DemField field) {
    return TextToInt(ReadDemField(record, field));
}

/// A number in Fortran's notation, whose exponent may follow a 'D'.
double ParseDemReal(std::string_view record, DemField field) {
    // Works on a copy in which 1.5D+01 becomes 1.5e+01, that is 15.
    std::string text(ReadDemField(record, field));
    std::ranges::replace_if(
        text, [](char c) { return ToLower(c) == 'd'; }, 'e');
    return TextToDouble(text);
}

double UsgsSpacing(std::string_view header, DemField resolutionField) {
    constexpr double kThreeArcSeconds = 3 * kUsualDemSpacing;
    const double resolution =
        std::clamp(ParseDemReal(header, resolutionField), -kLargestDemSpacing, kLargestDemSpacing);
    // A unit code outside the enumeration matches no case and reaches the last return, where a
    // resolution of 3 gives three times the usual spacing. With radians only a zero X resolution
    // matters, for both axes.
    switch (static_cast<GroundUnit>(ReadDemInt(header, a_record::kGroundUnit))) {
        case GroundUnit::Radians:
            return ParseDemReal(header, a_record::kResolutionX) == 0 ? kThreeArcSeconds : kUsualDemSpacing;
        case GroundUnit::Feet: return resolution * kMetresPerFoot;
        case GroundUnit::Metres: return resolution;
    }
    return resolution * kUsualDemSpacing;
}

struct UsgsProfile {
    std::string_view record;
    int row;  ///< Of the first height; this and the column count from 1.
    int column;
    int length;
};

std::vector<UsgsProfile> FindProfiles(std::string_view text) {
    const bool endsWithAccuracyRecord = ReadDemInt(text, a_record::kAccuracy) != 0;
    const std::size_t blockCount = text.size() / kUsgsBlockSize;
    std::vector<UsgsProfile> profiles;
    // Block 0 is the header, and the flag counts as 1 to leave out a closing record. Of 10 blocks
    // with such a record, blocks 1 to 8 are searched; an incomplete last block is not counted.
    for (std::size_t block = 1; block + endsWithAccuracyRecord < blockCount;) {
        // The view runs on to the end of the text, since a long profile continues in the blocks
        // that follow.
        const std::string_view record = text.substr(block * kUsgsBlockSize);
        // A negative length becomes 0, so that the step below still advances by one block.
        const int length = std::max(ReadDemInt(record, b_record::kLength), 0);
        profiles.push_back({record, ReadDemInt(record, b_record::kRow), ReadDemInt(record, b_record::kColumn), length});
        // Rounds up to whole blocks: 146 heights and the header fill one block exactly, 147 take
        // two.
        block += (b_record::kHeaderInts + length + kUsgsIntsPerBlock - 1) / kUsgsIntsPerBlock;
    }
    return profiles;
}

class UsgsProfileReader {
public:
    UsgsProfileReader(std::string_view header, tag_LANDSCAPE& landscape)
        : landscape_(landscape),
          scale_(DoubleToFloat(ParseDemReal(header, a_record::kResolutionZ))),
          fromMicroDem_(FindNoCase(ReadDemField(header, a_record::kTitle), "PETMAR Trilobites MicroDEM") !=
                        header.npos) {}

    void Read(const UsgsProfile& profile) {
        // Both numbers count from 1, so anything lower would lie outside the grid.
        if (profile.row < 1 || profile.column < 1) return;
        const float datum = DoubleToFloat(ParseDemReal(profile.record, b_record::kDatum));
        const double maximum = ParseDemReal(profile.record, b_record::kMaximum);
        // Keeps the profile inside the grid: one that starts at row 3 of 10 gives at most 8
        // heights.
        const int count = std::min(profile.length, landscape_.rows - (profile.row - 1));
        for (int i = 0; i < count; ++i) {
            const std::string_view field = ReadDemField(profile.record, b_record::Height(i));
            // The text has ended within the profile; the heights not reached keep the void value
            // they were filled with.
            if (field.size() < kUsgsIntWidth) return;
            const float raw = TextToFloat(field);
            const float rise = scale_ * raw;
            // Voids are recognised by the raw number, before scale and datum change it. In a
            // MicroDEM export 32767 is a void only if it also rises above the maximum stated by
            // the profile.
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
    const std::string_view header = file.text().substr(0, kUsgsBlockSize);
    const std::vector<UsgsProfile> profiles = FindProfiles(file.text());
    if (profiles.empty()) return state().RaiseError();
    int columns = ReadDemInt(header, a_record::kColumns);
    int rows = ReadDemInt(header, a_record::kRows);
    // The header may state less than the profiles hold, so the larger count wins and the column of
    // each profile fits the grid.
    for (const UsgsProfile& profile : profiles) {
        columns = std::max(columns, profile.column);
        rows = std::max(rows, profile.length);
    }
    tag_LANDSCAPE* landscape =
        state().BeginClaimedLandscape(file.size(), columns, rows, UsgsSpacing(header, a_record::kResolutionX),
                                      UsgsSpacing(header, a_record::kResolutionY));
    if (!landscape) return;

    // Profiles may be short or start above the first row, so cells that none of them reaches must
    // already count as voids.
    std::ranges::fill(landscape->heights, kUsgsVoid);
    UsgsProfileReader reader(header, *landscape);
    ReadProgress progress(state(), file.bytes());
    for (const UsgsProfile& profile : profiles) {
        // Stopping here leaves the landscape without FillVoids and FinishLandscape.
        if (!progress.Continue(AsBytes(profile.record))) return;
        reader.Read(profile);
    }
    // Waits for the last profile, since columns not yet read would look like gaps.
    FillVoids(*landscape, kUsgsVoid);
    state().FinishLandscape();
}

void TRwdem::ReadOsDtm(const InputFile&) {
    state().ReportFailure("Not currently supported.", "Read Ordnace Survey DTM File", MessageIcon::Information);
}

}  // namespace tsrn
