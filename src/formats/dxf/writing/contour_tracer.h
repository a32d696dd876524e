#pragma once

#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "core/landscape.h"
#include "core/large_vector.h"

namespace tsrn::dxf {

/// Follows the contour lines through a landscape's clip window, level by level from the lowest. A level costs only as
/// much as its lines are long: each cell is taken up at the first level that it meets and put down after the last.
class ContourTracer {
public:
    using LineVisitor = std::function<void(std::span<const Vec3>)>;

    ContourTracer(const tag_LANDSCAPE& landscape, double interval);

    int levelCount() const { return levelCount_; }
    /// Moves on to the next level that the surface meets, and gives its number.
    std::optional<int> NextLevel();
    /// Gives each line of the level that has two points or more. A closed one does not repeat its first point.
    void Trace(const LineVisitor& visit);

private:
    /// What the level does at a cell; the directions name the neighbour towards which it is crossed.
    enum class Mark : std::uint8_t { None, OnLevel, Idle, East, West, North, South, Used };

    /// Counted within the window.
    struct Cell {
        int column;
        int row;
    };

    struct Arrival {
        int level;
        int cell;
        friend auto operator<=>(const Arrival&, const Arrival&) = default;
    };

    double HeightOfLevel(int level) const;
    int FirstLevelFrom(double height) const;
    /// Of a cell and its neighbours to the east and the north.
    HeightRange ReachOf(Cell cell) const;
    int SideOf(Cell cell) const;

    void MarkCrossings();
    void MarkFlats();
    void TraceLine(Cell start);
    std::optional<Cell> NextOnLine(Cell first, Cell second) const;
    Vec3 PointBetween(Cell first, Cell second) const;

    bool Contains(Cell cell) const {
        return cell.column >= 0 && cell.column < columns_ && cell.row >= 0 && cell.row < rows_;
    }
    Cell CellAt(int index) const { return {index % columns_, index / columns_}; }
    int IndexOf(Cell cell) const { return cell.row * columns_ + cell.column; }
    Vec3 PositionOf(Cell cell) const;
    bool StartsLine(Cell cell) const;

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
    std::vector<int> active_;  ///< The cells that the level may meet, ascending.
    std::vector<int> marked_;
    LargeVector<Mark> marks_;
    std::vector<Vec3> line_;
};

}  // namespace tsrn::dxf
