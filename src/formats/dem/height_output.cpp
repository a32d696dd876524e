#include "formats/dem/height_output.h"

#include <algorithm>

#include "core/state.h"
#include "io/output_file.h"

namespace tsrn {

void WriteDem(TTsrnBase& state, const std::string& path, DemOutputMode mode, std::string_view caption,
              const std::function<void(OutputFile&, const LandscapeOutput&)>& write) {
    const std::unique_ptr<OutputFile> out = state.OpenFileForWrite(path);
    if (!out) return;
    const std::optional<LandscapeOutput> grid = state.BeginLandscapeOutput(mode);
    if (!grid) return;
    state.ShowStatusText(caption);
    write(*out, *grid);
    out->Close();
    state.ClearStatusText();
}

void ForEachOutputHeight(TTsrnBase& state, const LandscapeOutput& grid, const BinaryDemLayout& layout,
                         const std::function<void(float)>& visit) {
    const int lineCount = layout.byColumn ? grid.columns : grid.rows;
    const int lineLength = layout.byColumn ? grid.rows : grid.columns;
    for (int line = 0; line < lineCount && !state.Failed(); ++line) {
        for (int place = 0; place < lineLength; ++place) {
            const int column = layout.byColumn ? line : place;
            const int row = layout.byColumn ? place : line;
            visit(grid.landscape().Height(grid.GridColumn(column),
                                          grid.GridRow(layout.northFirst ? grid.rows - 1 - row : row)));
        }
        state.CheckForUserAbort();
    }
}

SteppedHeights::SteppedHeights(const LandscapeOutput& grid, Negatives negatives)
    : columns_((grid.landscape().clip.columns() - 1) / grid.step() + 1),
      rows_((grid.landscape().clip.rows() - 1) / grid.step() + 1) {
    heights_.reserve(static_cast<std::size_t>(columns_) * rows_);
    for (int row = 0; row < rows_; ++row) {
        const std::span<const float> source = grid.landscape().Row(grid.GridRow(row));
        for (int column = 0; column < columns_; ++column) {
            heights_.push_back(ToHeight16(source[grid.GridColumn(column)]));
        }
    }
    if (negatives == Negatives::Lift) LiftAboveZero();
    LimitHeights16();
}

void SteppedHeights::LiftAboveZero() {
    const int lowest = std::ranges::min(heights_);
    if (lowest >= 0) return;
    for (std::int16_t& height : heights_) height = ToHeight16(height - lowest);
}

void SteppedHeights::LimitHeights16() {
    constexpr int kLargestStep = std::numeric_limits<std::int8_t>::max();
    const auto limit = [](std::int16_t& height, int neighbour) {
        height = static_cast<std::int16_t>(std::clamp<int>(height, neighbour - kLargestStep, neighbour + kLargestStep));
    };
    for (std::size_t rowStart = 0; rowStart < heights_.size(); rowStart += columns_) {
        for (std::size_t i = rowStart + 1; i < rowStart + columns_; ++i) limit(heights_[i], heights_[i - 1]);
    }
    // Holding a row close to another that is already limited cannot widen its own steps.
    for (std::size_t i = columns_; i < heights_.size(); ++i) limit(heights_[i], heights_[i - columns_]);
}

void WriteHeightSteps(OutputFile& out, std::span<const std::int16_t> heights) {
    for (std::size_t i = 1; i < heights.size(); ++i) out.Be<std::int8_t>(heights[i] - heights[i - 1]);
}

}  // namespace tsrn
