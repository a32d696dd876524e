/*
 * Writes DXF groups as text, each a line with the code followed by a line with the value. The
 * typed writers put the code out through WriteCode and then their own value, while names, points
 * and extrusions are built on the string and real writers. Padding, decimals and line ends are
 * therefore settled here for the callers.
 */
#include "formats/dxf/writing/group_writer.h"

#include "core/layer.h"

namespace tsrn::dxf {
namespace {

constexpr int kFineDecimals = 16;
constexpr int kCodeColumns = 3;
constexpr int kIntegerColumns = 6;

// A minus sign takes a column too: -7 has length 2 and gets four of six blanks, while a number
// wider than its columns gets none. The widening keeps the absolute value of the smallest int
// defined.
std::string_view BlanksBefore(int value, int columns) {
    constexpr std::string_view kBlanks = "      ";
    const int length = DecimalDigits(std::abs(std::int64_t{value})) + (value < 0);
    return kBlanks.substr(0, std::max(columns - length, 0));
}

}  // namespace

GroupWriter::GroupWriter(OutputFile& out, int decimals)
    : out_(out), decimals_(decimals < 0 ? NumberFormat().decimals : std::min(decimals, kFineDecimals)) {}

void GroupWriter::WriteGroupString(int code, std::string_view text) {
    WriteCode(code);
    for (const char c : text) out_.Put(c == '\r' || c == '\n' ? ' ' : c);
    out_.EndLine();
}

void GroupWriter::WriteGroupName(int code, std::string_view name) {
    WriteGroupString(code, name.substr(name.size() - std::min(name.size(), kMaxLayerNameLength)));
}

void GroupWriter::WriteGroupInt(int code, int value) {
    WriteCode(code);
    out_.Put(BlanksBefore(value, kIntegerColumns), value, out_.layout.lineEnd);
}

void GroupWriter::WriteGroupReal(int code, double value) {
    constexpr double kTiny = 1e-6;
    // A value such as 0.0000004 would come out as zero with six decimals. The first test covers
    // every code from kExtrusionX upwards.
    const bool isFine = code >= group::kExtrusionX || (value != 0 && std::abs(value) < kTiny);
    WriteGroupReal(code, value, isFine ? kFineDecimals : decimals_);
}

void GroupWriter::WriteGroupReal(int code, double value, int decimals) {
    WriteCode(code);
    // Sixteen decimals exceed what Fixed is used for, so such values are formatted by Print.
    if (decimals > kMaxDecimals) {
        out_.Print("{:.{}f}", value, decimals);
    } else {
        out_.Put(Fixed(value, decimals));
    }
    out_.EndLine();
}

void GroupWriter::WriteGroupRealCompact(int code, double value) {
    WriteCode(code);
    if (value == 0) return out_.Put("0.0", out_.layout.lineEnd);
    out_.Put(NumberFormat{kMaxDecimals}(value), out_.layout.lineEnd);
}

void GroupWriter::Start(std::string_view kind, std::string_view layer) {
    Start(kind);
    WriteGroupName(group::kLayer, layer);
}

void GroupWriter::Point(const Vec3& point, int number, int axes) {
    for (int axis = 0; axis < axes; ++axis) WriteGroupReal(group::kX + axis * group::kAxisStep + number, point[axis]);
}

void GroupWriter::Extrusion(const Vec3& direction) {
    for (int axis = 0; axis < 3; ++axis) WriteGroupReal(group::kExtrusionX + axis * group::kAxisStep, direction[axis]);
}

void GroupWriter::WriteCode(int code) {
    out_.Put(BlanksBefore(code, kCodeColumns), code, out_.layout.lineEnd);
}

}  // namespace tsrn::dxf
