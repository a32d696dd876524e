// Heights stored as bare binary numbers, line after line.
#pragma once

#include <cstddef>
#include <cstdint>

#include "formats/dem/dem_settings.h"

namespace tsrn {

class InputFile;
class TTsrnBase;

struct RawGrid {
    BinaryDemLayout layout;
    std::size_t offset = 0;  ///< Of the first sample in the file.
    int columns = 0;
    int rows = 0;
};

constexpr std::size_t SampleSize(const BinaryDemLayout& layout) {
    return layout.floats ? sizeof(float) : sizeof(std::int16_t);
}

/// The side of the largest square of that many samples.
int SquareSide(std::size_t sampleCount);

/// Begins the model's landscape with the samples inside `clip`, which counts rows in the file's order. Those beyond the
/// end of the file are 0. Null, with the error counter set, when there is no such grid.
tag_LANDSCAPE* ReadRawGrid(TTsrnBase& state, const InputFile& file, const RawGrid& grid, const GridClip& clip,
                           double spacingX, double spacingY);

/// Fills the voids, if the settings have any, and completes the landscape.
void FinishBareGrid(TTsrnBase& state, const DemSampleSettings& samples);

}  // namespace tsrn
