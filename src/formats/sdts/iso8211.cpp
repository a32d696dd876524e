/*
 * Walks a text as a chain of ISO 8211 records and hands out the data fields together with their
 * subfield formats. WalkRecords does all the parsing: leader, directory, then field area, until
 * something does not fit. IsIso8211 runs it with an empty visitor just for the verdict, while
 * ForEachIso8211Field collects the descriptions from descriptive records and matches later fields
 * to them by tag. Tags, labels and data are views into the text, which therefore has to outlive
 * them.
 */
#include "formats/sdts/iso8211.h"

#include <algorithm>
#include <climits>
#include <optional>
#include <unordered_map>

#include "core/numbers.h"
#include "core/text.h"
#include "io/byte_reader.h"

namespace tsrn {
namespace {

constexpr char kUnitTerminator = 0x1F;
constexpr char kFieldTerminator = 0x1E;
constexpr int kLeaderSize = 24;
constexpr int kShortestRecord = kLeaderSize + 2;

enum class RecordRole : char {
    Descriptive = 'L',
    Data = 'D',
    Repeating = 'R',  ///< Its leader and directory hold for all the rest of the file.
};

struct Leader {
    RecordRole role{};
    int fieldControlLength = 0;
    int lengthSize = 0;
    int positionSize = 0;
    int tagSize = 0;
    int entryCount = 0;
};

struct DirectoryEntry {
    std::string_view tag;
    std::size_t length;  ///< With the terminator.
};

/// Takes the text up to `delimiter`, and that, off the front of `rest`. Unlike a token it may be empty.
std::string_view TakeUnit(std::string_view& rest, char delimiter) {
    // Without a delimiter the whole rest is the unit, and the minimum keeps the cut from going
    // past the end: "abc" gives "abc" and leaves nothing.
    const std::string_view unit = rest.substr(0, rest.find(delimiter));
    rest.remove_prefix(std::min(unit.size() + 1, rest.size()));
    return unit;
}

bool IsOneOf(char c, std::string_view choices) {
    return choices.find(c) != choices.npos;
}

bool SuitsInterchangeLevel(int fieldControlLength, char level) {
    switch (fieldControlLength) {
        case 0:
        case 3: return level == '1';
        case 6:
        case 9: return IsOneOf(level, "23");
        default: return false;
    }
}

// The reads cover the 24 bytes of the leader in their order, 5 + 5 + 2 + 5 + 3 + 4, so even the
// unused ones must stay in place.
std::optional<Leader> ReadLeader(ByteReader& in) {
    constexpr std::size_t kNumberSize = 5;
    constexpr std::size_t kCharacterSetSize = 3;
    const std::string_view length = in.Text(kNumberSize);
    const auto [level, role, codeExtension, version, application] = in.Read<char, 5>();
    const int controlLength = TextToInt(in.Text(2));
    const int baseAddress = TextToInt(in.Text(kNumberSize));
    in.Skip(kCharacterSetSize);
    const auto [lengthSize, positionSize, reserved, tagSize] = in.Read<char, 4>();
    // The sizes are single digits. A blank gives 32 - 48 = -16, which the test for at least 1
    // below refuses.
    Leader leader{static_cast<RecordRole>(role), controlLength, lengthSize - '0', positionSize - '0', tagSize - '0'};

    // The record length is only checked here. The walk goes on by the lengths of the fields, not
    // by this number.
    if (in.overran() || !std::ranges::all_of(length, IsDigit) || TextToInt(length) < kShortestRecord) return {};
    if (!IsOneOf(role, "LDR") || std::min({leader.lengthSize, leader.positionSize, leader.tagSize}) < 1) return {};
    // Only a descriptive record is held to these choices; other records may have different
    // characters here.
    if (leader.role == RecordRole::Descriptive &&
        !(IsOneOf(codeExtension, " EhH") && IsOneOf(version, " 1") && SuitsInterchangeLevel(controlLength, level))) {
        return {};
    }
    // The base address counts from the start of the record, so the leader and the terminator of
    // the directory come off. Base 64 with sizes 4, 5 and 4 leaves 39 bytes, which is three
    // entries of 13. The sizes are at least 1 each, so the division is never by zero.
    const int directorySize = baseAddress - kLeaderSize - 1;
    const int entrySize = leader.lengthSize + leader.positionSize + leader.tagSize;
    if (directorySize < entrySize || directorySize % entrySize != 0) return {};
    leader.entryCount = directorySize / entrySize;
    return leader;
}

/// Leaves out the entries without a field. The fields follow each other, so their positions are not needed.
std::optional<std::vector<DirectoryEntry>> ReadDirectory(ByteReader& in, const Leader& leader) {
    std::vector<DirectoryEntry> directory;
    for (int entry = 0; entry < leader.entryCount; ++entry) {
        const std::string_view tag = in.Text(leader.tagSize);
        const int length = TextToInt(in.Text(leader.lengthSize));
        in.Skip(leader.positionSize);
        if (length > 0) directory.push_back({tag, static_cast<std::size_t>(length)});
    }
    // The terminator has to stand right after the last entry; anything else there means that the
    // sizes in the leader do not fit the directory.
    if (in.Read<char>() != kFieldTerminator) return std::nullopt;
    return directory;
}

template <class Visit>
bool ReadFieldArea(ByteReader& in, const Leader& leader, std::span<const DirectoryEntry> directory, Visit& visit) {
    for (const auto& [tag, length] : directory) {
        const std::string_view field = in.Text(length);
        // The length counts the terminator, so a wrong length shows up here. Fields before the bad
        // one have already been visited. ReadDirectory keeps only lengths above 0, so length - 1
        // cannot wrap.
        if (!field.ends_with(kFieldTerminator)) return false;
        visit(leader, tag, field.substr(0, length - 1));
    }
    return true;
}

/// Calls `visit(leader, tag, data)` for every field. False at the first thing that is not well-formed.
template <class Visit>
bool WalkRecords(std::string_view text, Visit visit) {
    ByteReader in(AsBytes(text), ByteOrder::big);
    // The end is tested only after a record, so an empty text is not well-formed.
    do {
        const std::optional<Leader> leader = ReadLeader(in);
        const auto directory = leader ? ReadDirectory(in, *leader) : std::nullopt;
        if (!directory) return false;
        // A repeating record uses its leader and directory again for each further field area up to
        // the end of the text. With an empty directory a round would read nothing and the loop
        // would not end, hence the test for it.
        do {
            if (!ReadFieldArea(in, *leader, *directory, visit)) return false;
        } while (leader->role == RecordRole::Repeating && !directory->empty() && !in.atEnd());
    } while (!in.atEnd());
    return true;
}

/// Gives the subfields their formats from a text such as "(A,I(6),3R(8))".
void ApplyFormatControls(std::string_view controls, std::span<Iso8211Subfield> subfields) {
    TakeUnit(controls, '(');
    controls = controls.substr(0, controls.rfind(')'));
    while (!controls.empty()) {
        std::string_view item = TakeUnit(controls, ',');
        if (item.starts_with('(')) item.remove_prefix(1);
        // A missing count means 1. A count beyond the subfields that are left is cut down, as
        // first and subspan must not go past the end.
        const std::size_t count = std::min<std::size_t>(TakeInt(item).value_or(1), subfields.size());
        const std::string_view letter = TrimLeft(TakeUnit(item, '('));
        const std::size_t width = std::max(TextToInt(item), 0);
        for (Iso8211Subfield& subfield : subfields.first(count)) {
            if (!letter.empty()) subfield.format = letter.front();
            // Widths of bit fields are given in bits: B(16) becomes 2 bytes.
            subfield.width = subfield.format == 'B' ? width / CHAR_BIT : width;
        }
        subfields = subfields.subspan(count);
    }
}

/// A description is the field controls, then the name, the labels and the formats as three units.
std::vector<Iso8211Subfield> ParseFieldDescription(std::string_view text, std::size_t fieldControlLength) {
    text.remove_prefix(std::min(fieldControlLength, text.size()));
    TakeUnit(text, kUnitTerminator);
    std::string_view labels = TakeUnit(text, kUnitTerminator);
    if (labels.starts_with('*')) labels.remove_prefix(1);
    std::vector<Iso8211Subfield> subfields;
    while (!labels.empty()) subfields.push_back({.label = TakeUnit(labels, '!')});
    ApplyFormatControls(TakeUnit(text, kUnitTerminator), subfields);
    return subfields;
}

}  // namespace

void Iso8211Field::ForEachValue(const Visitor& visit) const {
    std::string_view rest = data;
    for (const Iso8211Subfield& subfield : subfields) {
        // Data that ends early leaves the remaining subfields unvisited.
        if (rest.empty()) return;
        const std::string_view value =
            Trim(subfield.width == 0 ? TakeUnit(rest, kUnitTerminator) : rest.substr(0, subfield.width));
        // Takes off a value of fixed width. For width 0 this removes nothing, because TakeUnit has
        // already moved past the value and its terminator.
        rest.remove_prefix(std::min(subfield.width, rest.size()));
        // Bits are not text, so they are skipped, but only after their bytes have been taken off,
        // which keeps the next subfield in place.
        if (!value.empty() && subfield.format != 'B') visit(subfield, value);
    }
}

bool IsIso8211(std::string_view text) {
    return WalkRecords(text, [](const Leader&, std::string_view, std::string_view) {});
}

void ForEachIso8211Field(std::string_view text, const std::function<void(const Iso8211Field&)>& visit) {
    std::unordered_map<std::string_view, std::vector<Iso8211Subfield>> descriptions;
    WalkRecords(text, [&](const Leader& leader, std::string_view tag, std::string_view data) {
        if (leader.role == RecordRole::Descriptive) {
            descriptions[tag] = ParseFieldDescription(data, leader.fieldControlLength);
        } else if (const auto described = descriptions.find(tag); described != descriptions.end()) {
            // The subfields live in the map of this call, so a visitor must not keep pointers to
            // them after the walk. The tag and the data belong to the text.
            visit({tag, data, described->second});
        }
    });
}

}  // namespace tsrn
