/*
 * Traces level lines through a grid of heights from square to square. The constructor gives each
 * square the first level that it meets and sorts these arrivals. NextLevel sets the height, drops
 * the squares that lie below it and takes up new ones; Trace then follows the lines through the
 * active squares. NextLevel must come first, since the crossing tests use its height. The bits in
 * followed_ keep a line from being given twice within a level.
 */
#include "formats/dxf/writing/contour_tracer.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "core/numbers.h"

namespace tsrn::dxf {

// The lowest height is itself a level, hence the added one: heights from 0 to 10 at interval 4
// give 3.5, so three levels at 0, 4 and 8.
ContourTracer::ContourTracer(const tag_LANDSCAPE& landscape, double interval)
    : landscape_(landscape),
      interval_(interval),
      base_(DoubleToFloat(landscape.range.min)),
      levelCount_(FloorToInt((landscape.range.max - landscape.range.min) / interval + 1)),
      columns_(landscape.clip.columns()),
      rows_(landscape.clip.rows()),
      followed_(static_cast<std::size_t>(columns_) * rows_) {
    for (int index = 0; index < std::ssize(followed_); ++index) {
        if (!HasSquare(CellAt(index))) continue;
        const HeightRange reach = ReachOf(CellAt(index));
        const int level = FirstLevelFrom(reach.min);
        // A square between two levels is never taken up. With levels at 4 and 8, one that reaches
        // from 5 to 7 gets level 2, whose height of 8 is above it.
        if (level < levelCount_ && HeightOfLevel(level) <= reach.max) arrivals_.push_back({level, index});
    }
    // Sorted by level and then by square, so NextLevel can take them in one pass and each level's
    // squares are ascending, as its merge needs.
    std::ranges::sort(arrivals_);
}

std::optional<int> ContourTracer::NextLevel() {
    height_ = HeightOfLevel(++level_);
    std::erase_if(active_, [this](int index) { return ReachOf(CellAt(index)).max < height_; });
    if (active_.empty()) {
        // With no square active, the empty levels are skipped. Otherwise the level rises by one,
        // so no arrival is passed over.
        if (nextArrival_ == arrivals_.size()) return std::nullopt;
        level_ = arrivals_[nextArrival_].level;
        height_ = HeightOfLevel(level_);
    }
    const auto staying = std::ssize(active_);
    for (; nextArrival_ < arrivals_.size() && arrivals_[nextArrival_].level == level_; ++nextArrival_)
        active_.push_back(arrivals_[nextArrival_].square);
    std::ranges::inplace_merge(active_, active_.begin() + staying);
    return level_ < levelCount_ ? std::optional(level_) : std::nullopt;
}

void ContourTracer::Trace(const LineVisitor& visit) {
    for (const int index : active_) {
        const Cell square = CellAt(index);
        const unsigned crossed = CrossedSides(square);
        for (const Side side : {kSouth, kEast, kNorth, kWest}) {
            if (!(crossed & ~followed_[index] & BitOf(side))) continue;
            line_.clear();
            AddCrossing(square, side);
            // A line that leaves the window is open, and its start may lie in its middle. It is
            // turned round and followed from the starting side the other way, which joins both
            // halves into one line.
            if (!FollowLine(square, side)) {
                std::ranges::reverse(line_);
                if (const auto before = SquareBeyond(square, side)) FollowLine(*before, Opposite(side));
            }
            if (line_.size() > 1) visit(line_);
        }
    }
    // Clearing the active squares is enough, because a square that a line crosses always has the
    // level within its reach.
    for (const int index : active_) followed_[index] = 0;
}

double ContourTracer::HeightOfLevel(int level) const {
    // Searching and tracing share this rounding, so a level compares alike in both.
    return DoubleToFloat(level * interval_ + base_);
}

int ContourTracer::FirstLevelFrom(double height) const {
    // The levels are rounded to floats, so the quotient is only a guess, though nearly always right.
    const int guess = TruncateWithin(std::ceil((height - base_) / interval_), 0, levelCount_);
    // When the guess is right, both bounds equal it and the search below does not run. Otherwise
    // the wrong bound falls back to the end of the range. With base 0, interval 4 and height 5 the
    // guess is 2: level 1 lies at 4, level 2 at 8. The result is levelCount_ when no level is high
    // enough.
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

HeightRange ContourTracer::ReachOf(Cell square) const {
    const auto height = [&](int corner) { return PositionOf(CornerOf(square, corner)).z; };
    const auto [low, high] = std::minmax({height(0), height(1), height(2), height(3)});
    return {low, high};
}

bool ContourTracer::IsAbove(Cell point) const {
    const double above = PositionOf(point).z - height_;
    // If points on the lowest level counted as above, none would be below it and it would have no
    // lines.
    return above > 0 || (above == 0 && height_ > base_);
}

unsigned ContourTracer::CrossedSides(Cell square) const {
    unsigned crossed = 0;
    for (const Side side : {kSouth, kEast, kNorth, kWest}) {
        // Going round the corners ends where it began, so zero, two or four sides are crossed.
        // ExitFrom relies on this.
        if (IsAbove(CornerOf(square, side)) != IsAbove(CornerOf(square, side + 1))) crossed |= BitOf(side);
    }
    return crossed;
}

/// Where all four sides are crossed, the lines cut off the south-western and the north-eastern corner. The choice is
/// the same on every level, or lines of different levels could cross.
ContourTracer::Side ContourTracer::ExitFrom(Cell square, Side entry) const {
    const unsigned others = CrossedSides(square) & ~BitOf(entry);
    // With two crossed sides the exit is the other one. With four, 3 - entry pairs south (0) with
    // west (3) and east (1) with north (2).
    return static_cast<Side>(std::has_single_bit(others) ? std::countr_zero(others) : kWest - entry);
}

std::optional<ContourTracer::Cell> ContourTracer::SquareBeyond(Cell square, Side side) const {
    const Cell next{square.column + (side == kEast) - (side == kWest),
                    square.row + (side == kNorth) - (side == kSouth)};
    return HasSquare(next) ? std::optional(next) : std::nullopt;
}

bool ContourTracer::FollowLine(Cell square, Side entry) {
    while (!(followed_[IndexOf(square)] & BitOf(entry))) {
        const Side exit = ExitFrom(square, entry);
        // Both sides are marked in this square only; the neighbour marks the shared side when it
        // is entered.
        followed_[IndexOf(square)] |= BitOf(entry) | BitOf(exit);
        AddCrossing(square, exit);
        const std::optional<Cell> next = SquareBeyond(square, exit);
        if (!next) return false;
        square = *next;
        entry = Opposite(exit);
    }
    return true;
}

/// A line through a grid point crosses several sides there. Each gives the same point from either of its squares.
void ContourTracer::AddCrossing(Cell square, Side side) {
    Vec3 low = PositionOf(CornerOf(square, side));
    Vec3 high = PositionOf(CornerOf(square, side + 1));
    // Both squares of a side then interpolate from the same end and get the identical point, which
    // the comparison below needs.
    if (low.z > high.z) std::swap(low, high);
    // The ends of a crossed side differ in height, so the divisor is not zero. Ends at 2 and 6
    // with a level of 5 give 0.75.
    const double share = (height_ - low.z) / (high.z - low.z);
    const Vec3 point{std::lerp(low.x, high.x, share), std::lerp(low.y, high.y, share), height_};
    if (line_.empty() || line_.back() != point) line_.push_back(point);
}

ContourTracer::Cell ContourTracer::CornerOf(Cell square, int number) {
    // Corner 4 wraps round to 0, so the west side ends where the south side begins.
    const int corner = number % kSideCount;
    return {square.column + (corner == 1 || corner == 2), square.row + (corner >= 2)};
}

Vec3 ContourTracer::PositionOf(Cell point) const {
    return landscape_.Position(landscape_.clip.firstColumn + point.column, landscape_.clip.firstRow + point.row);
}

}  // namespace tsrn::dxf
