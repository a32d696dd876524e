// A RealiMation file is a header and a run of records, each behind its keyword. Numbers are little-endian 32-bit
// integers and floats. Texts stand in double quotes; where a length goes before one, it counts one quote too. Records
// name each other by id, and ids of different kinds of record may be equal.
#pragma once

#include <cstddef>
#include <string_view>

#include "core/options.h"

namespace tsrn::realimation {

inline constexpr std::string_view kFileHeader = R"("Reality_Database""B"II)";
inline constexpr int kVersion = 1812;
inline constexpr int kRevision = 17;

inline constexpr AxisOrder kAxes = AxisOrder::Xzy;

/// A material's shininess is stored times this.
inline constexpr float kShininessScale = 25;

inline constexpr std::size_t kWordSize = 4;
/// After each corner's vertex index: its normal and texture coordinates.
inline constexpr std::size_t kCornerDataSize = 5 * kWordSize;

}  // namespace tsrn::realimation
