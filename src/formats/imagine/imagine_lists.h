// The chunks that hold a count and that many items.
#pragma once

#include <string_view>

namespace tsrn::imagine {

inline constexpr std::string_view kFormType = "TDDD";

/// Each list has an id for counts and indices of 16 bits, and one for those of 32.
struct ListId {
    std::string_view narrow;
    std::string_view wide;
};

inline constexpr ListId kPoints{"PNTS", "PNT2"};
inline constexpr ListId kEdges{"EDGE", "EDG2"};
inline constexpr ListId kFaces{"FACE", "FAC2"};
inline constexpr ListId kFaceColors{"CLST", "CLS2"};
inline constexpr ListId kFaceReflects{"RLST", "RLS2"};
inline constexpr ListId kFaceFilters{"TLST", "TLS2"};

}  // namespace tsrn::imagine
