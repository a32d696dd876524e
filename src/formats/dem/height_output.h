// What the writers of the elevation formats share.
#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <string>
#include <string_view>

#include "core/large_vector.h"
#include "io/mesh/landscape_output.h"
#include "terrain/landscapes.h"

namespace tsrn {

class OutputFile;

/// Opens the output, runs the landscape output dialog, shows `caption` and lets `write` fill the file.
void WriteDem(TTsrnBase& state, const std::string& path, DemOutputMode mode, std::string_view caption,
              const std::function<void(OutputFile&, const LandscapeOutput&)>& write);

/// The heights of the output grid in the order of `layout`, until the write fails or is aborted.
void ForEachOutputHeight(TTsrnBase& state, const LandscapeOutput& grid, const BinaryDemLayout& layout,
                         const std::function<void(float)>& visit);

constexpr std::int16_t ToHeight16(double height) {
    using Limits = std::numeric_limits<std::int16_t>;
    return static_cast<std::int16_t>(TruncateWithin(height, Limits::min(), Limits::max()));
}

/// In a row of differences, this byte announces a whole 16-bit height.
inline constexpr std::int8_t kAbsoluteHeight = -128;

/// Whole heights whose neighbours differ by no more than a signed byte, as Scenery Animator and VistaPro store them.
class SteppedHeights {
public:
    enum class Negatives { Keep, Lift };

    /// Samples at the output's step alone: a last column or row that lies closer is left out.
    SteppedHeights(const LandscapeOutput& grid, Negatives negatives);

    int columns() const { return columns_; }
    int rows() const { return rows_; }
    std::span<const std::int16_t> heights() const { return heights_; }
    std::span<const std::int16_t> Row(int row) const {
        return heights().subspan(static_cast<std::size_t>(row) * columns_, columns_);
    }

private:
    void LiftAboveZero();
    void LimitHeights16();

    int columns_;
    int rows_;
    LargeVector<std::int16_t> heights_;
};

/// The difference of each of `heights` but the first to the one before it, a byte each.
void WriteHeightSteps(OutputFile& out, std::span<const std::int16_t> heights);

}  // namespace tsrn
