/*
 * Sweeps a cross-section along a spine: a row of vertices for each spine point, walls between the
 * rows, and caps at the ends. The steps are tied together by the numbering, row after row with a
 * column for each point of the cross-section, from which MapWalls, AddCap and IsRing work out what
 * they touch. Therefore the record is cleaned only after all of them have run.
 */
#include "core/matrix.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "formats/vrml/read/geometry/vrml_solid.h"
#include "formats/vrml/read/geometry/vrml_spine.h"
#include "processing/drawing/mesh_grid.h"
#include "processing/face_orientation.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/record_placement.h"
#include "processing/triangulation/polygon_intake.h"
#include "processing/vertex_weld.h"

namespace tsrn::vrml {
namespace {

std::vector<Vec3> CrossSectionOf(const NodeFields& fields) {
    const auto values = fields.Reals("crossSection");
    // The default square repeats its first point, so BuildExtrusion sees it as closed and keeps
    // four points.
    if (values.empty()) return {{1, 0, 1}, {1, 0, -1}, {-1, 0, -1}, {-1, 0, 1}, {1, 0, 1}};
    std::vector<Vec3> points;
    // An odd value at the end of the list is ignored.
    for (std::size_t i = 0; i + 1 < values.size(); i += 2) points.push_back({values[i], 0, values[i + 1]});
    return points;
}

std::vector<Vec3> SpineOf(const NodeFields& fields) {
    const auto values = fields.Reals("spine");
    if (values.empty()) return {{0, 0, 0}, {0, 1, 0}};
    std::vector<Vec3> points;
    while (const auto point = TripleAt(values, static_cast<int>(points.size()))) points.push_back(*point);
    return points;
}

/// The `N` values for a row: those of the last entry where the list has run out.
template <std::size_t N>
std::array<double, N> EntryForRow(std::span<const double> values, std::size_t row, std::array<double, N> entry) {
    // With three pairs of scales, row 5 takes pair min(5, 2) = 2, which starts at value 4. A list
    // too short for one entry leaves the default, and the check also keeps the subtraction from
    // wrapping below zero.
    if (values.size() >= N)
        std::ranges::copy(values.subspan(N * std::min(row, values.size() / N - 1), N), entry.begin());
    return entry;
}

void PlaceCrossSections(Geometry& mesh, const NodeFields& fields, std::span<const Vec3> crossSection,
                        std::span<const tag_SPINE_FRAME> frames, SpineMode mode) {
    const auto scales = fields.Reals("scale");
    const auto orientations = fields.Reals("orientation");
    for (std::size_t row = 0; row < frames.size(); ++row) {
        const auto [scaleX, scaleZ] = EntryForRow<2>(scales, row, {1, 1});
        const auto [x, y, z, angle] = EntryForRow<4>(orientations, row, {0, 0, 1, 0});
        // In the mitred mode only the angle of an orientation is used, and the turn is about y.
        const Vec3 axis = mode == SpineMode::Mitred ? Vec3{0, 1, 0} : Vec3{x, y, z};
        // The product works from right to left: a point is scaled, then turned, then placed in its
        // row's frame.
        const Matrix4 shaping = AxisAngleMatrix(axis, angle) * Mat4Scale({scaleX, 1, scaleZ});
        for (const Vec3& point : crossSection) mesh.AddVertex(SanitizeVector(frames[row].Place(shaping * point)));
    }
}

/// A texture goes once across the cross-section and once along the spine, a step for each of their points. The faces
/// that close a tube come last.
void MapWalls(Geometry& mesh, GridTopology grid) {
    const bool closes = mesh.faceCount() > grid.triangleCount();
    // Four points make 4 steps if the section closes, but 3 if it is open.
    const auto steps = static_cast<float>(closes ? grid.columns : grid.columns - 1);
    for (int number = 0; number < mesh.faceCount(); ++number) {
        tag_CONNECT& face = mesh.faces[number];
        face.hasUV = true;
        for (int k = 0; k < 3; ++k) {
            const int column = face.c[k] % grid.columns;
            const int row = face.c[k] / grid.columns;
            // In the closing faces column 0 is the far end of the last step. It gets u = 4 / 4 = 1
            // there, since 0 would run the whole texture backwards across that step.
            const bool isEnd = number >= grid.triangleCount() && column == 0;
            face.uv[k] = {(isEnd ? grid.columns : column) / steps, row / (grid.rows - 1.0f)};
        }
    }
}

/// On a cap a texture fills the longer side of the cross-section, and is centred on the other.
std::vector<Uv> CapTexCoords(std::span<const Vec3> crossSection) {
    BoxBuilder bounds;
    for (const Vec3& point : crossSection) bounds.Add(point);
    const Vec3 size = bounds.box().Size();
    const double longest = std::max(size.x, size.z);
    std::vector<Uv> uvs;
    for (const Vec3& point : crossSection) {
        // A section 4 wide in x and 2 in z gets u from 0 to 1 and v from 0.25 to 0.75. If all
        // points coincide, the divisor 1 puts them at the centre.
        const Vec3 place = (point - bounds.box().Center()) / (longest > 0 ? longest : 1);
        uvs.push_back({DoubleToFloat(place.x + 0.5), DoubleToFloat(place.z + 0.5)});
    }
    return uvs;
}

// The cap uses the row's own vertices, so it is joined to the walls. `uvs` is empty for a node
// without a texture.
void AddCap(TTsrnBase& state, Geometry& mesh, GridTopology grid, int row, std::span<const Uv> uvs) {
    std::vector<int> corners(grid.columns);
    std::iota(corners.begin(), corners.end(), grid.Vertex(0, row));
    const int firstFace = mesh.faceCount();
    PolygonIntake(state, mesh, IntakeEdges::None).AddPolygonToWorkArrays({.corners = corners, .uvs = uvs});
    if (row == 0) return;
    // The caps look opposite ways, and the first runs as the walls do.
    for (int face = firstFace; face < mesh.faceCount(); ++face) FlipTriangle(mesh.faces[face]);
}

/// Whether the last cross-section lies on the first, where caps would be a wall inside the ring.
bool IsRing(const Geometry& mesh, GridTopology grid) {
    const int last = grid.Vertex(0, grid.rows - 1);
    for (int column = 0; column < grid.columns; ++column) {
        if (!AreNear(mesh.vertices[column].position, mesh.vertices[last + column].position, kCoincidentWithin))
            return false;
    }
    return true;
}

}  // namespace

void SolidBuilder::BuildExtrusion(const GeometryNode& node, Solid& solid) {
    TTsrnBase& state = reading_.state;
    const std::vector<Vec3> spine = SpineOf(node.fields);
    std::vector<Vec3> crossSection = CrossSectionOf(node.fields);
    const bool endsMeet = EndsMeet(crossSection);
    // The repeated point is dropped, as the closed grid adds the last wall itself.
    if (endsMeet) crossSection.pop_back();
    if (spine.size() < 2 || crossSection.size() < 2) return;
    // Allows two triangles for each vertex, and is checked before anything is added to the solid.
    if (2 * spine.size() * crossSection.size() > reading_.budget.left()) return reading_.FailForMemory();

    const GridTopology grid{.columns = static_cast<int>(crossSection.size()), .rows = static_cast<int>(spine.size())};
    const bool hasArea = grid.columns >= 3;
    // A section that goes to a second point and back has its ends together but encloses nothing,
    // so it stays an open grid.
    const bool isTube = endsMeet && hasArea;
    const SpineMode mode = state.options.vrml.mitredExtrusions ? SpineMode::Mitred : SpineMode::Plain;
    tag_DXF_DATA& mesh = solid.AddRecord(RecordKind::Mesh);
    PlaceCrossSections(mesh, node.fields, crossSection, ComputeSpineFrames(spine, mode), mode);
    BuildMeshGrid(mesh, grid, isTube ? GridClosure::Columns : GridClosure::Open);
    std::vector<Uv> capUvs;
    if (node.IsTextured()) {
        MapWalls(mesh, grid);
        capUvs = CapTexCoords(crossSection);
    }
    const bool hasEnds = hasArea && !IsRing(mesh, grid);
    if (hasEnds && node.fields.Bool("beginCap")) AddCap(state, mesh, grid, 0, capUvs);
    if (hasEnds && node.fields.Bool("endCap")) AddCap(state, mesh, grid, grid.rows - 1, capUvs);
    if (state.Failed()) return;
    if (node.IsTextured()) ApplyTextureTransform(node.appearance.textureTransform, mesh);
    BuildEdgesFromFaces(mesh);
    state.CleanGeometryRecord(mesh);
    if (isTube) AlignSurfaceNormals(mesh, OpenPatches::Outward);
    // Until it is placed, a solid's faces run anticlockwise.
    if (isTube || node.fields.Bool("ccw")) FlipRecordFaces(mesh);
}

}  // namespace tsrn::vrml
