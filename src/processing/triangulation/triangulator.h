#pragma once

#include <array>
#include <functional>
#include <span>
#include <vector>

#include "processing/triangulation/planar_outline.h"
#include "processing/triangulation/polygon_loops.h"

namespace tsrn {

/// Which diagonals are tried first.
enum class DiagonalOrder {
    /// From corner 0 to every corner it sees, then from corner 1, and so on: a convex polygon becomes a fan.
    ByCorner,
    /// Those nearly parallel to the Y axis, so that an unrolled cylinder wall is cut along its axis.
    SteepFirst,
};

/// A triangle cut from a polygon. Edge k joins corners k and k + 1.
struct CutTriangle {
    std::array<int, 3> corners{};  ///< Positions in the polygon's corner list, in the polygon's winding.
    std::array<int, 3> edges{};    ///< Indices into the polygon's edges.
};

/// Cuts polygons, with or without holes, into triangles. One object serves any number of them and keeps its memory.
class Triangulator {
public:
    /// Told how many percent of the diagonals are found; returns false to give up.
    using Progress = std::function<bool(int percent)>;

    /// `loopEnds` says where each loop ends in `points` and is empty for a single loop.
    void TriangulatePolygon(std::span<const Vec3> points, std::span<const int> loopEnds = {},
                            DiagonalOrder order = DiagonalOrder::ByCorner, const Progress& progress = {});

    /// The sides, then the diagonals in the order they were found.
    std::span<const CornerPair> edges() const { return edges_; }
    std::span<const CutTriangle> triangles() const { return triangles_; }

private:
    /// The directions from a corner in which the inside begins and, turning left, ends.
    struct Wedge {
        PlanePoint first;
        PlanePoint last;
    };

    /// An edge seen from one of its ends; half 2e runs with edge e and half 2e + 1 against it.
    struct Spoke {
        int corner;
        double angle;
        int half;
    };

    enum class Search { Done, Aborted, TooLong };

    void CutTouchingOutline(std::span<const Vec3> points);
    void CutBySweep(std::span<const int> loopEnds);
    void CutBySweep(std::span<const int> corners, std::span<const int> loopEnds);
    void SetUpSides();
    void MarkInsideOfSides();
    void DropTwinSides();
    Search FindDiagonals(const Progress& progress);
    void FindSteepDiagonals();
    bool EntersInside(int from, int to) const;
    bool TryDiagonal(int from, int to);
    void SortSpokes();
    int NextAroundFace(int half) const;
    bool AssembleTriangles();

    PolygonLoops loops_;
    PlanarOutline outline_;
    bool simple_ = true;  ///< Whether the corner order alone tells which diagonals cross.
    double collinearSine_ = kCollinearSine;
    std::vector<int> corners_;  ///< The positions in use, ascending.
    std::vector<Wedge> wedges_;
    std::vector<int> limits_;
    std::vector<CornerPair> edges_;
    std::vector<bool> openHalves_;  ///< Whether the inside lies to the left of a half and has no triangle yet.
    std::vector<Spoke> spokes_;
    std::vector<int> clockwiseNeighbour_;
    std::vector<CutTriangle> triangles_;
};

}  // namespace tsrn
