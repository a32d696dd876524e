#include "formats/dxf/entities/width_strip.h"

namespace tsrn::dxf {
namespace {

/// A slight turn needs no mitre, and that of a sharp one would reach too far.
bool IsMitred(const PolylineSegment& before, const PolylineSegment& after) {
    constexpr double kSlightTurn = 10;
    constexpr double kSharpTurnFrom = 160;
    constexpr double kSharpTurnTo = 200;
    const double turn = std::abs(before.Direction() - after.Direction());
    return turn > kSlightTurn && (turn < kSharpTurnFrom || turn > kSharpTurnTo);
}

/// Moves the end of one line and the start of the next to where the lines cross, unless they are parallel.
void Mitre(const Vec3& from, Vec3& end, Vec3& start, const Vec3& to) {
    constexpr double kParallelSine = 1e-9;
    const Vec3 first = end - from;
    const Vec3 second = to - start;
    const double area = CrossProduct(first, second).z;
    if (!(std::abs(area) > kParallelSine * VectorLength(first) * VectorLength(second))) return;

    Vec3 crossing = end + first * (CrossProduct(start - end, second).z / area);
    for (const int axis : {0, 1}) {
        if (std::abs(first[axis]) < kAxisParallel && std::abs(second[axis]) < kAxisParallel) return;
        if (std::abs(first[axis]) < kAxisParallel) crossing[axis] = end[axis];
        if (std::abs(second[axis]) < kAxisParallel) crossing[axis] = start[axis];
    }
    end = {crossing.x, crossing.y, end.z};
    start = {crossing.x, crossing.y, start.z};
}

/// `side` is 1 for the right border and -1 for the left.
std::vector<Vec3> BorderOf(std::span<const PolylineSegment> segments, ChainEnds ends, double side) {
    std::vector<Vec3> border;
    for (std::size_t index = 0; index < segments.size(); ++index) {
        const PolylineSegment& segment = segments[index];
        const std::size_t column = border.size();
        for (int step = 0; step <= segment.steps(); ++step)
            border.push_back(segment.PointAt(step, side * segment.WidthAt(step) / 2));
        if (index == 0 || segment.IsArc() || segments[index - 1].start().bulge != 0) continue;

        // Both joints of the closing segment go by its turn into the first.
        const bool closes = ends == ChainEnds::Closed && index + 1 == segments.size();
        if (!IsMitred(segments[closes ? 0 : index - 1], segment)) continue;
        Mitre(border[column - 2], border[column - 1], border[column], border[column + 1]);
        if (closes) Mitre(border[column], border[column + 1], border[0], border[1]);
    }
    return border;
}

}  // namespace

void AddWidthStrip(std::span<const PolylineSegment> segments, ChainEnds ends, Geometry& geometry) {
    for (const double side : {1, -1}) {
        for (const Vec3& point : BorderOf(segments, ends, side)) geometry.AddVertex(point);
    }
}

}  // namespace tsrn::dxf
