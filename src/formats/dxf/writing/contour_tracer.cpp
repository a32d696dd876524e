#include "formats/dxf/writing/contour_tracer.h"

#include <algorithm>

#include "core/numbers.h"

namespace tsrn::dxf {
namespace {

constexpr double kOnLevelWithin = 0.001;

using CellStep = std::pair<int, int>;

// The cells around one cell, around it and its eastern neighbour, and around it and its northern one, clockwise.
constexpr CellStep kRingOfOne[] = {{-1, 0}, {-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}};
constexpr CellStep kRingOfRowPair[] = {{-1, 0}, {-1, 1}, {0, 1},  {1, 1},  {2, 1},
                                       {2, 0},  {2, -1}, {1, -1}, {0, -1}, {-1, -1}};
constexpr CellStep kRingOfColumnPair[] = {{-1, 0}, {-1, 1}, {-1, 2}, {0, 2},  {1, 2},
                                          {1, 1},  {1, 0},  {1, -1}, {0, -1}, {-1, -1}};

}  // namespace

ContourTracer::ContourTracer(const tag_LANDSCAPE& landscape, double interval)
    : landscape_(landscape),
      interval_(interval),
      base_(DoubleToFloat(landscape.range.min)),
      levelCount_(FloorToInt((landscape.range.max - landscape.range.min) / interval + 1)),
      columns_(landscape.clip.columns()),
      rows_(landscape.clip.rows()),
      marks_(static_cast<std::size_t>(columns_) * rows_) {
    for (int index = 0; index < std::ssize(marks_); ++index) {
        const HeightRange reach = ReachOf(CellAt(index));
        const int level = FirstLevelFrom(reach.min);
        if (level < levelCount_ && HeightOfLevel(level) <= reach.max) arrivals_.push_back({level, index});
    }
    std::ranges::sort(arrivals_);
}

std::optional<int> ContourTracer::NextLevel() {
    height_ = HeightOfLevel(++level_);
    std::erase_if(active_, [this](int index) { return ReachOf(CellAt(index)).max < height_; });
    if (active_.empty()) {
        if (nextArrival_ == arrivals_.size()) return std::nullopt;
        level_ = arrivals_[nextArrival_].level;
        height_ = HeightOfLevel(level_);
    }
    const auto staying = std::ssize(active_);
    for (; nextArrival_ < arrivals_.size() && arrivals_[nextArrival_].level == level_; ++nextArrival_)
        active_.push_back(arrivals_[nextArrival_].cell);
    std::ranges::inplace_merge(active_, active_.begin() + staying);
    return level_ < levelCount_ ? std::optional(level_) : std::nullopt;
}

void ContourTracer::Trace(const LineVisitor& visit) {
    MarkCrossings();
    MarkFlats();
    for (const int index : marked_) {
        if (!StartsLine(CellAt(index))) continue;
        TraceLine(CellAt(index));
        if (line_.size() > 1) visit(line_);
    }
    for (const int index : marked_) marks_[index] = Mark::None;
}

double ContourTracer::HeightOfLevel(int level) const {
    return DoubleToFloat(level * interval_ + base_);
}

int ContourTracer::FirstLevelFrom(double height) const {
    // The levels are rounded to floats, so the quotient is only a guess, though nearly always right.
    const int guess = TruncateWithin(std::ceil((height - base_) / interval_), 0, levelCount_);
    int low = guess > 0 && HeightOfLevel(guess - 1) >= height ? 0 : guess;
    int high = HeightOfLevel(guess) >= height ? guess : levelCount_;
    while (low < high) {
        const int middle = low + (high - low) / 2;
        if (HeightOfLevel(middle) >= height) {
            high = middle;
        } else {
            low = middle + 1;
        }
    }
    return low;
}

HeightRange ContourTracer::ReachOf(Cell cell) const {
    const auto [low, high] =
        std::minmax({PositionOf(cell).z, PositionOf({std::min(cell.column + 1, columns_ - 1), cell.row}).z,
                     PositionOf({cell.column, std::min(cell.row + 1, rows_ - 1)}).z});
    return {low - 2 * kOnLevelWithin, high + 2 * kOnLevelWithin};
}

/// -1 below the level, 0 on it and 1 above.
int ContourTracer::SideOf(Cell cell) const {
    const double above = PositionOf(cell).z - height_;
    return (above > kOnLevelWithin) - (above < -kOnLevelWithin);
}

/// A cell has one mark, and a crossing along its row comes before one along its column.
void ContourTracer::MarkCrossings() {
    marked_.clear();
    const auto mark = [this](int index, Mark kind) {
        if (std::exchange(marks_[index], kind) == Mark::None) marked_.push_back(index);
    };
    const auto crosses = [this](Cell from, Cell to) { return Contains(to) && SideOf(from) * SideOf(to) < 0; };
    const auto isTaken = [this](int index) { return marks_[index] == Mark::East || marks_[index] == Mark::West; };
    for (const int index : active_) {
        const Cell cell = CellAt(index);
        if (SideOf(cell) == 0) mark(index, Mark::OnLevel);
        if (!crosses(cell, {cell.column + 1, cell.row})) continue;
        mark(index, Mark::East);
        mark(index + 1, Mark::West);
    }
    const auto ofRows = std::ssize(marked_);
    for (const int index : active_) {
        const Cell cell = CellAt(index);
        if (!crosses(cell, {cell.column, cell.row + 1}) || isTaken(index) || isTaken(index + columns_)) continue;
        mark(index, Mark::North);
        mark(index + columns_, Mark::South);
    }
    std::sort(marked_.begin() + ofRows, marked_.end());
    std::ranges::inplace_merge(marked_, marked_.begin() + ofRows);
}

/// No line starts at a lone cell on the level, or inside a flat.
void ContourTracer::MarkFlats() {
    for (const int index : marked_) {
        if (marks_[index] != Mark::OnLevel) continue;
        const Cell cell = CellAt(index);
        if (cell.column == 0 || cell.row == 0 || cell.row == rows_ - 1) continue;
        const Mark east = cell.column + 1 < columns_ ? marks_[index + 1] : Mark::None;
        const std::array around{marks_[index - 1], marks_[index - columns_], marks_[index + columns_], east};
        const bool lone = std::ranges::all_of(around, [](Mark mark) { return mark == Mark::None; });
        const bool inside =
            std::ranges::all_of(around, [](Mark mark) { return mark == Mark::OnLevel || mark == Mark::Idle; });
        if (lone || inside) marks_[index] = Mark::Idle;
    }
}

void ContourTracer::TraceLine(Cell start) {
    line_.clear();
    for (std::optional<Cell> cell = start; cell;) {
        const Mark mark = marks_[IndexOf(*cell)];
        const Cell first{cell->column - (mark == Mark::West), cell->row - (mark == Mark::South)};
        const Cell second{cell->column + (mark == Mark::East), cell->row + (mark == Mark::North)};
        marks_[IndexOf(first)] = marks_[IndexOf(second)] = Mark::Used;
        line_.push_back(mark == Mark::OnLevel ? PositionOf(first) : PointBetween(first, second));
        cell = NextOnLine(first, second);
    }
}

std::optional<ContourTracer::Cell> ContourTracer::NextOnLine(Cell first, Cell second) const {
    std::span<const CellStep> ring = kRingOfOne;
    if (second.column != first.column) ring = kRingOfRowPair;
    if (second.row != first.row) ring = kRingOfColumnPair;
    for (const auto& [east, north] : ring) {
        const Cell neighbour{first.column + east, first.row + north};
        if (Contains(neighbour) && StartsLine(neighbour)) return neighbour;
    }
    return std::nullopt;
}

Vec3 ContourTracer::PointBetween(Cell first, Cell second) const {
    const Vec3 from = PositionOf(first);
    const Vec3 to = PositionOf(second);
    const Vec3 point = from + (to - from) * ((from.z - height_) / (from.z - to.z));
    return {point.x, point.y, height_};
}

Vec3 ContourTracer::PositionOf(Cell cell) const {
    return landscape_.Position(landscape_.clip.firstColumn + cell.column, landscape_.clip.firstRow + cell.row);
}

bool ContourTracer::StartsLine(Cell cell) const {
    const Mark mark = marks_[IndexOf(cell)];
    return mark != Mark::None && mark != Mark::Idle && mark != Mark::Used;
}

}  // namespace tsrn::dxf
