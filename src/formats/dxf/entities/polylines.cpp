#include "formats/dxf/entities/polylines.h"

#include "core/geometry_measures.h"
#include "core/state.h"
#include "formats/dxf/entities/curves.h"
#include "formats/dxf/entities/width_strip.h"
#include "formats/dxf/regions/loops.h"
#include "processing/drawing/object_axes.h"
#include "processing/face_normals.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"
#include "processing/vertex_weld.h"
#include "tools/extrusion/extrude.h"

namespace tsrn::dxf {
namespace {

using Nodes = std::vector<tag_VERTEX_NODE>;

constexpr int kBevelArcSegments = 8;

bool NodesMatch(const tag_VERTEX_NODE& a, const tag_VERTEX_NODE& b, double tolerance) {
    return AreNear(a.position, b.position, tolerance) &&
           AreNear({a.startWidth, a.endWidth, a.bulge}, {b.startWidth, b.endWidth, b.bulge}, tolerance);
}

/// The outlines of regions return to their start instead of saying that they are closed. Returns whether this one is
/// closed, in either way. An open one keeps its vertices.
bool DropReturnsToStart(Nodes& nodes, bool saysClosed) {
    BoxBuilder box;
    for (const tag_VERTEX_NODE& node : nodes) box.Add(node.position);
    const auto returns = [first = nodes.front(), within = RegionToleranceOf(box.box())](const tag_VERTEX_NODE& node) {
        return NodesMatch(first, node, within);
    };
    const bool closes = saysClosed || (nodes.size() > 1 && returns(nodes.back()));
    if (closes) nodes.erase(std::remove_if(nodes.begin() + 1, nodes.end(), returns), nodes.end());
    return closes;
}

void DropIdleNodes(Nodes& nodes) {
    std::erase_if(nodes, [](const tag_VERTEX_NODE& node) { return node.flags & kSplineFrameVertex; });
    const auto repeats = [](const tag_VERTEX_NODE& kept, const tag_VERTEX_NODE& node) {
        constexpr double kRepeatWithin = 1e-6;
        return NodesMatch(kept, node, kRepeatWithin);
    };
    nodes.erase(std::unique(nodes.begin(), nodes.end(), repeats), nodes.end());
}

/// Gives every vertex both its widths. False when neither the polyline nor a vertex names one, not even 0. Where all
/// are 0 it is also false for a thick one, which is a wall and not a tube, and for one that will be extruded.
bool CompleteWidths(Entity& polyline, bool forExtrusion) {
    double start = polyline.startWidth();
    double end = polyline.endWidth();
    if (start <= kNoWidth && end <= kNoWidth) start = end = polyline.constantWidth();
    bool hasWidths = start > kNoWidth || end > kNoWidth;
    for (tag_VERTEX_NODE& node : polyline.nodes) {
        hasWidths = hasWidths || node.startWidth > kNoWidth || node.endWidth > kNoWidth;
        if (node.startWidth < 0) node.startWidth = std::max(start, 0.0);
        if (node.endWidth < 0) node.endWidth = std::max(end, 0.0);
    }
    const auto isWide = [](const tag_VERTEX_NODE& node) { return node.startWidth > 0 || node.endWidth > 0; };
    return polyline.IsThick() || forExtrusion ? std::ranges::any_of(polyline.nodes, isWide) : hasWidths;
}

std::vector<PolylineSegment> SegmentsOf(const Nodes& nodes, ChainEnds ends, int arcSegments) {
    std::vector<PolylineSegment> segments;
    const std::size_t count = ends == ChainEnds::Closed ? nodes.size() : nodes.size() - 1;
    segments.reserve(count);
    for (std::size_t index = 0; index < count; ++index)
        segments.emplace_back(nodes[index], nodes[(index + 1) % nodes.size()].position, arcSegments);
    return segments;
}

void AddCenterLine(std::span<const PolylineSegment> segments, Geometry& geometry) {
    for (const PolylineSegment& segment : segments) {
        geometry.AddVertex(segment.start().position);
        for (int step = 1; step < segment.steps(); ++step) geometry.AddVertex(segment.PointAt(step));
    }
}

void AddRaisedRow(Geometry& geometry, int firstVertex, int columns, double thickness) {
    for (int column = 0; column < columns; ++column)
        geometry.AddVertex(geometry.vertices[firstVertex + column].position + Vec3{0, 0, thickness});
}

/// Whether a wall that stands open looks out of what it half surrounds: a ray from its first face with an area, along
/// the axis nearest to the normal, leaves the outline when it crosses the rest an even number of times.
bool OpenWallLooksOut(const Geometry& wall) {
    constexpr float kMostlyAlongY = 0.8f;
    const int stretches = wall.vertexCount() / 2 - 1;
    const auto normalOf = [&](int stretch) { return FaceNormalF(wall, wall.faces[2 * stretch]); };
    int first = 0;
    while (first + 1 < stretches && normalOf(first) == Vec3f{}) ++first;
    const Vec3f normal = normalOf(first);
    const int along = std::abs(normal.y) > kMostlyAlongY ? 1 : 0;
    const int across = 1 - along;
    const Vec3 origin = (wall.vertices[first].position + wall.vertices[first + 1].position) / 2;

    bool outsideIsBelow = true;
    for (int column = first + 1; column < stretches; ++column) {
        const Vec3 p = wall.vertices[column].position - origin;
        const Vec3 q = wall.vertices[column + 1].position - origin;
        if ((p[across] < 0) == (q[across] < 0)) continue;
        const double crossing = std::lerp(p[along], q[along], p[across] / (p[across] - q[across]));
        if (crossing <= 0) outsideIsBelow = !outsideIsBelow;
    }
    return outsideIsBelow ? normal[along] < 0 : normal[along] > 0;
}

/// Strips look up, tubes and walls outwards.
bool FacesRightWay(const Geometry& mesh, const Entity& polyline, bool hasWidths) {
    SurfaceSums sums;
    sums.Add(mesh);
    if (!polyline.IsThick()) return sums.facing().z > 0;
    return hasWidths || sums.IsBalanced() ? sums.volume() > 0 : OpenWallLooksOut(mesh);
}

void OrientPolylineFaces(Geometry& mesh, const Entity& polyline, bool hasWidths) {
    constexpr int kVerticesOfOneQuad = 4;
    if (mesh.faces.empty() || (!hasWidths && mesh.vertexCount() <= kVerticesOfOneQuad)) return;
    // This makes the seams and caps agree with the rest.
    FlipPatch(mesh, 0);
    if (!FacesRightWay(mesh, polyline, hasWidths)) FlipPatch(mesh, 0);
}

void BuildWide(std::span<const PolylineSegment> segments, const Entity& polyline, ChainEnds ends, Geometry& mesh) {
    constexpr int kTubeRows = 4;
    AddWidthStrip(segments, ends, mesh);
    const int columns = mesh.vertexCount() / 2;
    if (!polyline.IsThick()) {
        // With a width of 0 it will collapse into a line.
        NoteIfClosed(mesh, ChainCorners(columns, ends));
        return BuildCountedGrid(mesh, 2, GridClosure::Open);
    }
    AddRaisedRow(mesh, columns, columns, polyline.thickness);
    AddRaisedRow(mesh, 0, columns, polyline.thickness);
    // The clean-up joins the ends of a ring, where caps would be a wall inside it.
    const auto endMeetsStart = [&](int row) {
        const int first = row * columns;
        return AreNear(mesh.vertices[first].position, mesh.vertices[first + columns - 1].position, kCoincidentWithin);
    };
    const bool isRing = ends == ChainEnds::Closed && endMeetsStart(0) && endMeetsStart(1);
    BuildCountedGrid(mesh, kTubeRows, isRing ? GridClosure::Rows : GridClosure::CappedTube);
}

void BuildThin(std::span<const PolylineSegment> segments, const Entity& polyline, ChainEnds ends, Geometry& geometry) {
    AddCenterLine(segments, geometry);
    if (ends == ChainEnds::Open) geometry.AddVertex(polyline.nodes.back().position);
    if (!polyline.IsThick()) return BuildChain(geometry, ends);
    AddRaisedRow(geometry, 0, geometry.vertexCount(), polyline.thickness);
    BuildCountedGrid(geometry, 2, ends == ChainEnds::Closed ? GridClosure::Columns : GridClosure::Open);
}

}  // namespace

void ConvertPolyline(TTsrnBase& state, Entity& polyline, PolylinePlace place, tag_DXF_DATA& record) {
    Nodes& nodes = polyline.nodes;
    if (nodes.empty()) return;
    const bool saysClosed = polyline.flags() & kClosed;
    const bool isClosed = place.inAnonymousBlock ? DropReturnsToStart(nodes, saysClosed) : saysClosed;
    const ChainEnds ends = isClosed ? ChainEnds::Closed : ChainEnds::Open;
    DropIdleNodes(nodes);
    const bool forExtrusion = state.model().extrusionMode;
    const bool hasWidths = CompleteWidths(polyline, forExtrusion);
    if (ends == ChainEnds::Closed && !nodes.empty() &&
        AreNear(nodes.front().position, nodes.back().position, kSameValue))
        nodes.pop_back();
    if (nodes.size() < 2) return;

    const bool isBevel = forExtrusion && IsBevelLayer(place.layer);
    const std::vector<PolylineSegment> segments = SegmentsOf(nodes, ends, isBevel ? kBevelArcSegments : 0);
    (hasWidths ? BuildWide : BuildThin)(segments, polyline, ends, record);

    if (forExtrusion) {
        record.extrusion = polyline.extrusion;
        if (!record.closedLines.empty() && !isBevel && record.IsOutline() && record.vertexCount() > 2)
            record.entityCode = kClosedOutlineCode;
        return;
    }
    OrientPolylineFaces(record, polyline, hasWidths);
    if (polyline.extrusion) ApplyExtrusion(record, *polyline.extrusion);
    state.CleanGeometryRecord(record);
    // Where the width reaches the middle of a round body, the clean-up leaves a line along its axis.
    if (hasWidths && polyline.IsThick()) DiscardLineEdges(record);
}

}  // namespace tsrn::dxf
