// The HEADER variables that are carried from one drawing to another: those of releases 10 to 12.
#pragma once

#include <span>
#include <string_view>

#include "formats/dxf/group_codes.h"

namespace tsrn::dxf {

struct HeaderVariable {
    enum class Releases { All, Flatland, Newer };

    static constexpr int kPoint2d = 12;
    static constexpr int kPoint3d = 13;

    std::string_view name;
    int kind;  ///< The group code of its value, or one of the two kinds of point.
    Releases releases = Releases::All;

    bool IsText() const { return kind < group::kX; }
    bool IsPoint() const { return kind == kPoint2d || kind == kPoint3d; }
    bool IsInteger() const { return kind >= group::kInvisible; }
};

/// In the order in which they are written.
std::span<const HeaderVariable> HeaderVariables();

}  // namespace tsrn::dxf
