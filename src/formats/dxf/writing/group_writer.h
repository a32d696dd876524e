#pragma once

#include <string_view>

#include "core/vector.h"
#include "formats/dxf/group_codes.h"
#include "io/output_file.h"

namespace tsrn::dxf {

/// Spells groups. Codes are right-aligned in three columns, integers in six.
class GroupWriter {
public:
    GroupWriter(OutputFile& out, int decimals);

    /// Line ends in the text become blanks.
    void WriteGroupString(int code, std::string_view text);
    /// Of a name that is too long, the end is kept.
    void WriteGroupName(int code, std::string_view name);
    void WriteGroupInt(int code, int value);
    /// With the chosen decimals; a tiny value, and an extrusion direction, get sixteen.
    void WriteGroupReal(int code, double value);
    void WriteGroupReal(int code, double value, int decimals);
    /// As short as fifteen decimals allow.
    void WriteGroupRealCompact(int code, double value);

    void Start(std::string_view kind) { WriteGroupString(group::kStart, kind); }
    /// The start of an entity, and its layer.
    void Start(std::string_view kind, std::string_view layer);
    /// The point of that number, from 0, with its first `axes` coordinates.
    void Point(const Vec3& point, int number = 0, int axes = 3);
    void Extrusion(const Vec3& direction);

private:
    void WriteCode(int code);

    OutputFile& out_;
    int decimals_;
};

}  // namespace tsrn::dxf
