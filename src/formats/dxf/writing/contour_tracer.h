#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "core/landscape.h"
#include "core/large_vector.h"

namespace tsrn::dxf {

/// Follows the contour lines through the squares between the grid points of a landscape's clip window, level by level
/// from the lowest. A level costs only as much as its lines are long: each square is taken up at the first level that
/// it meets and put down after the last.
///
/// A point on a level counts as above it, and on the lowest level as below, so that a flat area has one line around it.
class ContourTracer {
public:
    using LineVisitor = std::function<void(std::span<const Vec3>)>;

    ContourTracer(const tag_LANDSCAPE& landscape, double interval);

    int levelCount() const { return levelCount_; }
    /// Moves on to the next level that the surface meets, and gives its number.
    std::optional<int> NextLevel();
    /// Gives each line of the level that has two points or more. A closed one ends with its first point.
    void Trace(const LineVisitor& visit);

private:
    /// Anticlockwise, like the corners of a square, of which each side begins at the one with its number.
    enum Side { kSouth, kEast, kNorth, kWest, kSideCount };

    /// A grid point, counted within the window, and the square of which it is the south-western corner.
    struct Cell {
        int column;
        int row;
    };

    struct Arrival {
        int level;
        int square;
        friend auto operator<=>(const Arrival&, const Arrival&) = default;
    };

    double HeightOfLevel(int level) const;
    int FirstLevelFrom(double height) const;
    HeightRange ReachOf(Cell square) const;
    bool IsAbove(Cell point) const;

    /// A bit for each side that the level crosses.
    unsigned CrossedSides(Cell square) const;
    Side ExitFrom(Cell square, Side entry) const;
    std::optional<Cell> SquareBeyond(Cell square, Side side) const;
    /// Adds a line's points from where it enters a square. True when it comes back to its start.
    bool FollowLine(Cell square, Side entry);
    void AddCrossing(Cell square, Side side);

    static constexpr unsigned BitOf(Side side) { return 1u << side; }
    static constexpr Side Opposite(Side side) { return static_cast<Side>((side + 2) % kSideCount); }
    static Cell CornerOf(Cell square, int number);

    bool HasSquare(Cell cell) const {
        return cell.column >= 0 && cell.column < columns_ - 1 && cell.row >= 0 && cell.row < rows_ - 1;
    }
    Cell CellAt(int index) const { return {index % columns_, index / columns_}; }
    int IndexOf(Cell cell) const { return cell.row * columns_ + cell.column; }
    Vec3 PositionOf(Cell point) const;

    const tag_LANDSCAPE& landscape_;
    double interval_;
    double base_;
    int levelCount_;
    int columns_;
    int rows_;

    LargeVector<Arrival> arrivals_;
    std::size_t nextArrival_ = 0;
    int level_ = -1;
    double height_ = 0;
    std::vector<int> active_;             ///< The squares that the level may meet, ascending.
    LargeVector<std::uint8_t> followed_;  ///< For each square, the sides that the level's lines have crossed so far.
    std::vector<Vec3> line_;
};

}  // namespace tsrn::dxf
