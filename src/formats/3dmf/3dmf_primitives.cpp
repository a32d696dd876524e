/*
 * Makes the triangle mesh for one unit shape, chosen by the shape's type. Each builder appends to
 * the same empty mesh: round shapes first lay down a circle of vertices, then refer back to it by
 * index when they add fans, sides or edges. Cap fans reuse the circle of the side and add just a
 * centre. The switch runs first and edges are derived from the faces afterwards, once for whatever
 * was built.
 */
#include "formats/3dmf/3dmf_primitives.h"

#include "core/angles.h"
#include "processing/face_orientation.h"
#include "processing/geometry_append.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/unit_solids.h"

namespace tsrn::metafile {
namespace {

constexpr int kSegments = 32;

/// Vertices that run round in a circle.
struct Ring {
    // Index of the first vertex; the others follow it without a gap, so nothing else may be added
    // to the mesh while a ring is being made.
    int first;
    // The remainder closes the circle: with 32 segments `ring[32]` is `ring[0]`, so loops can ask
    // for `i + 1` freely.
    int operator[](int i) const { return first + i % kSegments; }
};

/// `place` makes a point of the cosine and sine of its angle.
template <class Place>
Ring AddRing(Geometry& mesh, Place place) {
    // Taken before the loop, while the count is still the index of the next vertex.
    const Ring ring{mesh.vertexCount()};
    for (int i = 0; i < kSegments; ++i) {
        const double angle = ToRadians(i * 360.0 / kSegments);
        mesh.AddVertex(place(std::cos(angle), std::sin(angle)));
    }
    return ring;
}

Ring AddRingAboutX(Geometry& mesh, double x) {
    return AddRing(mesh, [x](double cos, double sin) { return Vec3{x, cos, sin}; });
}

Ring AddFlatRing(Geometry& mesh) {
    return AddRing(mesh, [](double cos, double sin) { return Vec3{cos, sin, 0}; });
}

/// Which way a fan looks along the axis about which its ring turns.
enum class Facing { Backward, Forward };

// The ring runs anticlockwise seen from the positive end of its axis, so hub, `i + 1`, `i` is
// clockwise from there, and the other order is clockwise from behind.
void AddFan(Geometry& mesh, Ring ring, const Vec3& point, Facing facing) {
    const int hub = mesh.AddVertex(point);
    for (int i = 0; i < kSegments; ++i) {
        facing == Facing::Forward ? mesh.AddTriangle(hub, ring[i + 1], ring[i])
                                  : mesh.AddTriangle(ring[i], ring[i + 1], hub);
    }
}

void BuildBox(Geometry& mesh) {
    // Bit 0 of a corner's index is its x, bit 1 its z and bit 2 its y: corner 5 is x and y, {1, 1,
    // 0}.
    constexpr Vec3 kCorners[] = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}, {1, 0, 1},
                                 {0, 1, 0}, {1, 1, 0}, {0, 1, 1}, {1, 1, 1}};
    constexpr int kFaces[][3] = {{1, 0, 2}, {1, 2, 3}, {0, 5, 4}, {0, 1, 5}, {0, 4, 6}, {0, 6, 2},
                                 {5, 1, 7}, {7, 1, 3}, {2, 6, 7}, {2, 7, 3}, {4, 5, 6}, {6, 5, 7}};
    for (const Vec3& corner : kCorners) mesh.AddVertex(corner);
    for (const auto& [a, b, c] : kFaces) mesh.AddTriangle(a, b, c);
}

void BuildCone(Geometry& mesh, bool bottomCap) {
    const Ring base = AddRingAboutX(mesh, 0);
    AddFan(mesh, base, {1, 0, 0}, Facing::Forward);
    if (bottomCap) AddFan(mesh, base, {}, Facing::Backward);
}

void BuildCylinder(Geometry& mesh, bool bottomCap, bool topCap) {
    const Ring bottom = AddRingAboutX(mesh, 0);
    const Ring top = AddRingAboutX(mesh, 1);
    for (int i = 0; i < kSegments; ++i) {
        // The two triangles of a side share the diagonal from `top[i + 1]` to `bottom[i]`.
        mesh.AddTriangle(top[i], top[i + 1], bottom[i]);
        mesh.AddTriangle(top[i + 1], bottom[i + 1], bottom[i]);
    }
    if (bottomCap) AddFan(mesh, bottom, {}, Facing::Backward);
    if (topCap) AddFan(mesh, top, {1, 0, 0}, Facing::Forward);
}

void BuildEllipse(Geometry& mesh) {
    const Ring ring = AddFlatRing(mesh);
    for (int i = 0; i < kSegments; ++i) mesh.AddEdge(ring[i], ring[i + 1]);
}

/// Each half has an equator of its own.
void BuildEllipsoid(Geometry& mesh) {
    constexpr int kRingsToEquator = 10;
    constexpr double kStartDegrees = 270;
    AppendGeometry(mesh, UnitSphere(kRingsToEquator, kStartDegrees));
    // The mesh holds nothing but the sphere here, so flipping all its faces is enough to give them
    // the clockwise order of the other shapes.
    FlipRecordFaces(mesh);
}

void BuildDisk(Geometry& mesh) {
    AddFan(mesh, AddFlatRing(mesh), {}, Facing::Forward);
}

}  // namespace

Geometry BuildUnitPrimitive(const tag_3DMF_OBJECT& shape) {
    Geometry mesh;
    switch (shape.type) {
        case Object::Box: BuildBox(mesh); break;
        case Object::Cone: BuildCone(mesh, shape.bottomCap); break;
        case Object::Cylinder: BuildCylinder(mesh, shape.bottomCap, shape.topCap); break;
        case Object::Disk: BuildDisk(mesh); break;
        case Object::Ellipse: BuildEllipse(mesh); break;
        case Object::Ellipsoid: BuildEllipsoid(mesh); break;
        default: break;
    }
    BuildEdgesFromFaces(mesh);
    return mesh;
}

}  // namespace tsrn::metafile
