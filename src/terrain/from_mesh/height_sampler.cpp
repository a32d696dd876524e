/*
 * Projects triangles onto a regular grid and keeps the greatest height found at each grid point.
 * Sample filters out unusable faces, and SampleFace sorts the rest into those with area on the map
 * and upright ones seen edge-on. The first kind is scanned row by row between its left and right
 * edges with heights from its plane, the second takes heights from its edges. Both end in Raise,
 * the one place that changes heights_, so the order of faces and meshes does not affect the
 * result.
 */
#include "terrain/from_mesh/height_sampler.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "core/landscape.h"
#include "core/plane.h"

namespace tsrn {
namespace {

using Triangle = std::array<Vec3, 3>;

constexpr int kAxisX = 0;
constexpr int kAxisY = 1;
/// Coordinates closer than this are level with each other.
constexpr double kLevel = 0.0001;
/// Heights on the map closer than this cannot be told apart at all.
constexpr double kSame = 1e-12;
/// The shortest edge of an upright face along which heights are interpolated.
constexpr double kShortestEdge = 0.001;

struct Interval {
    double low;
    double high;

    bool Contains(double value) const { return value >= low && value <= high; }
};

bool Level(double a, double b) {
    return std::abs(a - b) < kLevel;
}

bool AllLevel(const Triangle& corners, int axis) {
    return Level(corners[0][axis], corners[1][axis]) && Level(corners[1][axis], corners[2][axis]);
}

Interval ExtentOf(const Triangle& corners, int axis) {
    const auto [low, high] = std::minmax({corners[0][axis], corners[1][axis], corners[2][axis]});
    return {low, high};
}

/// Calls `visit(line, coordinate)` for the grid lines that lie within the interval.
template <class Visit>
void ForEachLineIn(const SamplingAxis& axis, Interval interval, Visit visit) {
    // The estimate reaches one line too far on both sides, so rounding cannot lose a line, and
    // Contains makes the decision. With lines at 0, 3, 6 and a stretched last line at 10, the
    // interval 9.5 to 10 yields candidates 2 and 3, of which only the line at 10 is visited.
    const int first = TruncateWithin((interval.low - axis.first) / axis.spacing - 1, 0, axis.count);
    const int last = TruncateWithin((interval.high - axis.first) / axis.spacing + 1, 0, axis.count - 1);
    for (int line = first; line <= last; ++line) {
        if (interval.Contains(axis.At(line))) visit(line, axis.At(line));
    }
}

// Interpolates linearly along the edge, or beyond its ends. The ends must differ in y, because the
// difference is the divisor.
double EdgeXAt(const Vec3& a, const Vec3& b, double y) {
    return a.x - (a.y - y) * (a.x - b.x) / (a.y - b.y);
}

/// The corners with a northmost first, then counter-clockwise; nothing when no rule tells them apart.
std::optional<Triangle> NorthmostFirst(const Triangle& corners) {
    constexpr int kPairsAndThird[][3] = {{0, 1, 2}, {0, 2, 1}, {1, 2, 0}};
    for (const auto& [a, b, third] : kPairsAndThird) {
        const Vec3& apex = corners[third];
        // A level pair with the third corner clearly apart settles the order at once: for (0,0),
        // (4,0) and (2,3) the result is (2,3), (0,0), (4,0).
        if (!Level(corners[a].y, corners[b].y) || std::abs(corners[a].y - apex.y) <= kSame) continue;
        const bool inOrder = corners[b].x >= corners[a].x;
        const Vec3& left = corners[inOrder ? a : b];
        const Vec3& right = corners[inOrder ? b : a];
        return corners[a].y > apex.y ? Triangle{left, apex, right} : Triangle{apex, left, right};
    }
    Triangle sorted = corners;
    std::ranges::sort(sorted, std::greater(), &Vec3::y);
    const auto& [top, middle, bottom] = sorted;
    if (!(top.y > middle.y && middle.y - bottom.y > kSame)) return std::nullopt;
    // A middle corner east of the long edge goes last, which keeps the order counter-clockwise:
    // (0,4), (3,2), (0,0) becomes (0,4), (0,0), (3,2).
    return middle.x >= EdgeXAt(top, bottom, middle.y) ? Triangle{top, bottom, middle} : sorted;
}

/// Where the line at `y` enters and leaves a triangle ordered by NorthmostFirst.
Interval SpanAt(const Triangle& ordered, double y) {
    // In this order the left side runs through the second corner and the right side through the
    // third, so the interval comes out low to high. For (0,4), (0,0), (3,2) at y 1, the left edge
    // gives 0 and the lower right edge 1.5.
    const auto& [top, second, third] = ordered;
    if (Level(second.y, third.y)) {
        if (Level(second.y, y)) return {second.x, third.x};
        return {EdgeXAt(top, second, y), EdgeXAt(top, third, y)};
    }
    if (Level(top.y, third.y)) {
        if (Level(top.y, y)) return {top.x, third.x};
        return {EdgeXAt(top, second, y), EdgeXAt(third, second, y)};
    }
    if (second.y <= third.y) {
        return {EdgeXAt(top, second, y), y <= third.y ? EdgeXAt(third, second, y) : EdgeXAt(top, third, y)};
    }
    return {y <= second.y ? EdgeXAt(second, third, y) : EdgeXAt(top, second, y), EdgeXAt(top, third, y)};
}

}  // namespace

HeightSampler::HeightSampler(const SamplingGrid& grid) : grid_(grid), heights_(topology().vertexCount(), grid.floor) {}

void HeightSampler::Sample(const Geometry& mesh) {
    for (const tag_CONNECT& face : mesh.faces) {
        const auto [a, b, c] = face.c;
        // Repeated corners span no area, and the indices must be known to exist before the
        // positions are read.
        if (a == b || b == c || a == c) continue;
        if (!mesh.vertices.Contains(a) || !mesh.vertices.Contains(b) || !mesh.vertices.Contains(c)) continue;
        SampleFace({mesh.vertices[a].position, mesh.vertices[b].position, mesh.vertices[c].position});
    }
}

void HeightSampler::SampleFace(const Triangle& corners) {
    if (AllLevel(corners, kAxisX)) {
        SampleOutline(corners, kAxisY);
    } else if (const std::optional<Triangle> ordered = NorthmostFirst(corners)) {
        if (!AllLevel(*ordered, kAxisX) && !AllLevel(*ordered, kAxisY)) SampleArea(corners, *ordered);
    } else if (AllLevel(corners, kAxisY)) {
        SampleOutline(corners, kAxisX);
    }
}

void HeightSampler::SampleArea(const Triangle& corners, const Triangle& ordered) {
    const Plane plane = PlaneFromPoints(corners[0], corners[1], corners[2]);
    if (std::abs(plane.c) < kLevel) return;
    const Interval box = ExtentOf(corners, kAxisX);
    ForEachLineIn(grid_.y, ExtentOf(corners, kAxisY), [&](int row, double y) {
        const Interval span = SpanAt(ordered, y);
        // With nearly level edges SpanAt can extrapolate past a corner, so the span is cut to the
        // extent of the face.
        ForEachLineIn(grid_.x, {std::max(span.low, box.low), std::min(span.high, box.high)},
                      [&](int column, double x) { Raise(column, row, PlaneHeightAt(x, y, plane)); });
    });
}

/// For an upright face that runs along `axis`: it has no area on the map, so its edges give the heights.
void HeightSampler::SampleOutline(const Triangle& corners, int axis) {
    constexpr std::pair<int, int> kEdges[] = {{0, 1}, {0, 2}, {1, 2}};
    ForEachLineIn(grid_.y, ExtentOf(corners, kAxisY), [&](int row, double y) {
        ForEachLineIn(grid_.x, ExtentOf(corners, kAxisX), [&](int column, double x) {
            const double along = axis == kAxisX ? x : y;
            for (const auto& [from, to] : kEdges) {
                const Vec3& a = corners[from];
                const Vec3& b = corners[to];
                const Interval edge{std::min(a[axis], b[axis]), std::max(a[axis], b[axis])};
                // Very short edges are skipped because their length is the divisor. An edge from y
                // 0, z 0 to y 4, z 8 gives height 2 at y 1; where several edges cover the point,
                // Raise keeps the highest.
                if (edge.Contains(along) && edge.high - edge.low > kShortestEdge) {
                    Raise(column, row, a.z - (a[axis] - along) * (a.z - b.z) / (a[axis] - b[axis]));
                }
            }
        });
    });
}

void HeightSampler::Raise(int column, int row, double height) {
    double& current = heights_[topology().Vertex(column, row)];
    current = std::max(current, height);
}

}  // namespace tsrn
