// The landscape as an 8-bit picture in which each band of heights has a palette index.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "core/landscape.h"

namespace tsrn {

enum class SeaLevelMode {
    SeaAtColor4 = 0,
    SeaAtColor0 = 1,
    MinimumAtColor0 = 2,
};

struct ContourMapSettings {
    SeaLevelMode mode = SeaLevelMode::MinimumAtColor0;
    bool grey = false;
    double baseHeight = 0;
    double factorBelow = 1;   ///< Height per index below sea level.
    double factorAbove = 10;  ///< Height per index above the base height.

    /// Chooses the mode and the base height that goes with it.
    void SetMode(SeaLevelMode newMode, HeightRange range);
    /// A factor that is not above a millionth becomes 1.
    void SetFactors(double below, double above);
    /// Chooses the factors that spread the range over the palette.
    void ComputeFactors(HeightRange range);

    std::uint8_t IndexOf(double height) const;
};

/// The BMP file of the clip window, with its first row at the bottom.
std::string EncodeContourMap(const tag_LANDSCAPE& landscape, const ContourMapSettings& settings,
                             std::span<const Rgb8> demColors);

}  // namespace tsrn
