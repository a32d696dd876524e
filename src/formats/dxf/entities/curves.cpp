/*
 * Turns circles, arcs and ellipses into chains of edges, or into walls where a circle or arc has a
 * thickness. A Sweep first settles the start, the span and the number of segments in radians, and
 * the converters then place one vertex for each of its angles. The edges or quads come after the
 * vertices, because they are built from the vertices already in the record.
 */
#include "formats/dxf/entities/curves.h"

#include "core/angles.h"
#include "core/matrix.h"
#include "core/numbers.h"
#include "formats/dxf/entities/plain_entities.h"
#include "processing/drawing/object_axes.h"
#include "processing/quad_counts.h"

namespace tsrn::dxf {
namespace {

/// The angles, in radians, at which a curve gets its vertices.
struct Sweep {
    double start;
    double span;
    int segments;
    ChainEnds ends;

    // A closed curve does not repeat its first vertex, so a circle has 32 vertices where an open
    // arc of 32 segments has 33.
    int vertexCount() const { return ends == ChainEnds::Closed ? segments : segments + 1; }
    double AngleAt(int vertex) const { return start + vertex * (span / segments); }
};

constexpr Sweep kFullSweep{0, ToRadians(kFullTurn), kCircleSegments, ChainEnds::Closed};

Sweep SweepOfArc(const Entity& arc) {
    // Brings the start below the end: from 350 to 10 degrees becomes from -10 to 10, a span of 20.
    // Equal angles give a full turn that stays open.
    const double start = arc.startAngle() < arc.endAngle() ? arc.startAngle() : arc.startAngle() - kFullTurn;
    const double span = std::abs(arc.endAngle() - start);
    return {ToRadians(start), ToRadians(span), ArcSegments(span), ChainEnds::Open};
}

Sweep SweepOfEllipse(const Entity& ellipse) {
    constexpr double kFullWithin = 1e-6;
    const double end = ellipse.endParameter();
    double start = ellipse.startParameter();
    if (start == 0 && std::abs(end - kFullSweep.span) <= kFullWithin)
        return {0, end, kCircleSegments, ChainEnds::Closed};
    if (end <= start) start -= kFullSweep.span;
    return {start, end - start, ArcSegments(ToDegrees(end - start)), ChainEnds::Open};
}

}  // namespace

int ArcSegments(double degrees) {
    constexpr int kEighths = 8;
    constexpr int kDegreesPerEighth = 45;
    // Taking one off keeps a full eighth in its own step: 45 degrees give 4 segments and 46 give
    // 8. The clamp holds tiny arcs at 4 and full turns at 32.
    const int eighth = std::clamp((FloorToInt(degrees) - 1) / kDegreesPerEighth, 0, kEighths - 1);
    return (eighth + 1) * (kCircleSegments / kEighths);
}

void BuildCountedGrid(Geometry& mesh, int rows, GridClosure closure) {
    BuildMeshGrid(mesh, {.columns = mesh.vertexCount() / rows, .rows = rows}, closure);
    CountTrianglesAndQuads(mesh);
}

void ConvertCircleArc(const Entity& arc, Geometry& geometry) {
    const Sweep sweep = arc.code == EntityCode::Circle ? kFullSweep : SweepOfArc(arc);
    for (int vertex = 0; vertex < sweep.vertexCount(); ++vertex)
        geometry.AddVertex(PointOnCircle(arc.points[0], arc.radius(), sweep.AngleAt(vertex)));
    if (arc.IsThick()) {
        AddUpperRing(geometry, arc.thickness);
        BuildCountedGrid(geometry, 2, sweep.ends == ChainEnds::Closed ? GridClosure::Columns : GridClosure::Open);
    } else {
        BuildChain(geometry, sweep.ends);
    }
    // Comes last, since the circle and its thickness are laid out along the object's own axes.
    if (arc.extrusion) ApplyExtrusion(geometry, *arc.extrusion);
}

void ConvertEllipse(const Entity& ellipse, Geometry& geometry) {
    const Vec3 normal = ArbitraryAxes(ellipse.extrusion.value_or(Vec3{})) * Vec3{0, 0, 1};
    const Vec3& major = ellipse.points[1];
    // The major axis is relative to the centre. With the normal along z, a major axis of (2, 0, 0)
    // and a ratio of 0.5 give the minor axis (0, 1, 0).
    const Vec3 minor = CrossProduct(normal, major) * ellipse.axisRatio();
    const Sweep sweep = SweepOfEllipse(ellipse);
    for (int vertex = 0; vertex < sweep.vertexCount(); ++vertex) {
        const double angle = sweep.AngleAt(vertex);
        geometry.AddVertex(ellipse.points[0] + major * std::cos(angle) + minor * std::sin(angle));
    }
    BuildChain(geometry, sweep.ends);
}

}  // namespace tsrn::dxf
