#include "formats/dem/raw_grid.h"

#include <cmath>

#include "core/numbers.h"
#include "core/state.h"
#include "io/input_file.h"
#include "io/read_progress.h"
#include "terrain/void_filling.h"

namespace tsrn {
namespace {

template <class Sample, ByteOrder Order>
void DecodeSamples(ByteSpan bytes, float* first, std::ptrdiff_t stride) {
    const std::ptrdiff_t count = std::ssize(bytes) / sizeof(Sample);
    for (std::ptrdiff_t i = 0; i < count; ++i) {
        const float height = DecodeNumber<Sample>(&bytes[i * sizeof(Sample)], Order);
        first[i * stride] = std::is_floating_point_v<Sample> ? SanitizeFloat(height) : height;
    }
}

auto* SampleDecoder(const BinaryDemLayout& layout) {
    constexpr ByteOrder kBig = ByteOrder::big;
    constexpr ByteOrder kLittle = ByteOrder::little;
    if (layout.floats) return layout.bigEndian ? &DecodeSamples<float, kBig> : &DecodeSamples<float, kLittle>;
    return layout.bigEndian ? &DecodeSamples<std::int16_t, kBig> : &DecodeSamples<std::int16_t, kLittle>;
}

}  // namespace

int SquareSide(std::size_t sampleCount) {
    return static_cast<int>(std::sqrt(static_cast<double>(sampleCount)));
}

tag_LANDSCAPE* ReadRawGrid(TTsrnBase& state, const InputFile& file, const RawGrid& grid, const GridClip& clip,
                           double spacingX, double spacingY) {
    const std::size_t sampleSize = SampleSize(grid.layout);
    tag_LANDSCAPE* landscape =
        state.BeginClaimedLandscape(file.size() / sampleSize, clip.columns(), clip.rows(), spacingX, spacingY);
    if (!landscape) return nullptr;

    const bool byColumn = grid.layout.byColumn;
    const int lineCount = byColumn ? clip.columns() : clip.rows();
    const std::size_t lineSize = (byColumn ? clip.rows() : clip.columns()) * sampleSize;
    const std::size_t linePitch = (byColumn ? grid.rows : grid.columns) * sampleSize;
    const std::size_t rowPitch = byColumn ? sampleSize : linePitch;
    const std::size_t columnPitch = byColumn ? linePitch : sampleSize;
    std::size_t offset = grid.offset + (clip.firstRow - 1) * rowPitch + (clip.firstColumn - 1) * columnPitch;

    float* const corner = &landscape->Height(0, grid.layout.northFirst ? landscape->rows - 1 : 0);
    const std::ptrdiff_t toNextRow = grid.layout.northFirst ? -landscape->columns : landscape->columns;
    const auto decode = SampleDecoder(grid.layout);
    ReadProgress progress(state, file.bytes());
    for (int line = 0; line < lineCount && offset < file.size() && progress.Continue(offset); ++line) {
        const ByteSpan samples = file.bytes().subspan(offset, std::min(lineSize, file.size() - offset));
        decode(samples, corner + line * (byColumn ? 1 : toNextRow), byColumn ? toNextRow : 1);
        offset += linePitch;
    }
    return landscape;
}

void FinishBareGrid(TTsrnBase& state, const DemSampleSettings& samples) {
    if (samples.useNoData) FillVoids(state.model().landscape, DoubleToFloat(samples.noData));
    state.FinishLandscape();
}

}  // namespace tsrn
