/*
 * Builds unit solids as vertices first, then faces that copy the texture coordinates of their
 * corners, then edges. Ring wraps its indices so that a round closes on its first vertex, and
 * MendSeam corrects u there. Bottom caps and hemispheres are wound like the top ones and flipped
 * at the end; a sphere joins two finished hemispheres.
 */
#include "processing/primitives/unit_solids.h"

#include "core/angles.h"
#include "processing/face_orientation.h"
#include "processing/geometry_append.h"
#include "processing/mesh_edges.h"

namespace tsrn {
namespace {

constexpr Uv kTextureMiddle{0.5f, 0.5f};
constexpr int kQuadrants = 4;

// Wraps a step round the ring: with first = 1 and size = 4, step 4 gives vertex 1 again. The
// default ring gives vertex 0 for every step.
struct Ring {
    int first = 0;
    int size = 1;

    int operator[](int step) const { return first + step % size; }
};

Ring AddRing(Geometry& mesh, int size, double startDegrees, double radius, double y, double v) {
    const Ring ring{mesh.vertexCount(), size};
    for (int step = 0; step < size; ++step) {
        const double fraction = static_cast<double>(step) / size;
        const double angle = ToRadians(std::fmod(startDegrees + kFullTurn * fraction, kFullTurn));
        mesh.vertices.Append({.position = {radius * std::cos(angle), y, radius * std::sin(angle)},
                              .uv = {static_cast<float>(1 - fraction), static_cast<float>(v)}});
    }
    return ring;
}

tag_CONNECT& AddSolidFace(Geometry& mesh, std::array<int, 3> corners) {
    tag_CONNECT& face = mesh.faces.Append();
    face.c = corners;
    for (int k = 0; k < 3; ++k) face.uv[k] = mesh.vertices[corners[k]].uv;
    return face;
}

/// Where a face closes a ring, the ring's first vertex stands for u = 0.
void MendSeam(tag_CONNECT& face) {
    for (Uv& uv : face.uv) {
        // The exact comparison works because step 0 stores 1 - 0. Faces that open a round need
        // that 1, so they must not come here.
        if (uv.u == 1) uv.u = 0;
    }
}

/// The texture coordinates with which a side of the box, named by the way it faces, shows a corner.
Uv BoxUv(const Vec3& facing, const Vec3& corner) {
    // Across runs to the right for a viewer outside, so no side shows the texture mirrored. Facing
    // +x, corner (1, -1, 1) has across = -1 and up = -1, hence (0, 0).
    const double across = facing.y != 0 ? corner.x : corner.x * facing.z - corner.z * facing.x;
    const double up = facing.y != 0 ? -corner.z * facing.y : corner.y;
    return {static_cast<float>((across + 1) / 2), static_cast<float>((up + 1) / 2)};
}

/// Joins a ring to the one nearer the pole, which has one vertex fewer in each quadrant.
void AddBand(Geometry& mesh, Ring inner, Ring outer) {
    const int perQuadrant = outer.size / kQuadrants;
    int p = 0;
    // The inner index p advances once less per quadrant than q. Between rings of 4 and 8, q = 0
    // adds two faces and moves p to 1, and q = 1 adds one and leaves p: 3 faces per quadrant, 12
    // in all.
    for (int q = 0; q < outer.size; ++q) {
        // The whole last quadrant is mended, because the second face of a step can reach the inner
        // ring's first vertex before the outer ring closes.
        const bool inLastQuadrant = q >= outer.size - perQuadrant;
        const auto add = [&](std::array<int, 3> corners) {
            tag_CONNECT& face = AddSolidFace(mesh, corners);
            if (inLastQuadrant) MendSeam(face);
        };
        add({inner[p], outer[q + 1], outer[q]});
        if ((q + 1) % perQuadrant == 0) continue;
        add({inner[p], inner[p + 1], outer[q + 1]});
        ++p;
    }
}

}  // namespace

Geometry UnitBox() {
    // In a corner's index bit 0 stands for +x, bit 1 for +z and bit 2 for +y, so corner 5 is (1,
    // 1, -1).
    constexpr Vec3 kCorners[] = {{-1, -1, -1}, {1, -1, -1}, {-1, -1, 1}, {1, -1, 1},
                                 {-1, 1, -1},  {1, 1, -1},  {-1, 1, 1},  {1, 1, 1}};
    constexpr struct {
        Vec3 facing;
        std::array<int, 3> halves[2];
    } kSides[] = {{{0, -1, 0}, {{2, 0, 1}, {3, 2, 1}}}, {{0, 0, -1}, {{4, 5, 0}, {5, 1, 0}}},
                  {{-1, 0, 0}, {{6, 4, 0}, {2, 6, 0}}}, {{1, 0, 0}, {{7, 1, 5}, {3, 1, 7}}},
                  {{0, 0, 1}, {{7, 6, 2}, {3, 7, 2}}},  {{0, 1, 0}, {{6, 5, 4}, {7, 5, 6}}}};
    Geometry box;
    for (const Vec3& corner : kCorners) box.AddVertex(corner);
    for (const auto& side : kSides) {
        for (const auto& corners : side.halves) {
            tag_CONNECT& face = AddSolidFace(box, corners);
            for (int k = 0; k < 3; ++k) face.uv[k] = BoxUv(side.facing, kCorners[corners[k]]);
        }
    }
    BuildEdgesFromFaces(box);
    return box;
}

Geometry UnitCap(SolidEnd end, int sides, double startDegrees) {
    const double y = end == SolidEnd::Top ? 1 : -1;
    Geometry cap;
    cap.AddVertex({0, y, 0});
    const Ring rim = AddRing(cap, sides, startDegrees, 1, y, 0);
    // Replaces the ring's coordinates by a flat projection, which must happen before the faces
    // copy them.
    for (tag_FVECTOR& vertex : cap.vertices) vertex.uv = BoxUv({0, y, 0}, vertex.position);
    for (int i = 0; i < sides; ++i) AddSolidFace(cap, {rim[i + 1], rim[i], 0});
    BuildEdgesFromFaces(cap);
    if (end == SolidEnd::Bottom) FlipRecordFaces(cap);
    return cap;
}

Geometry UnitConeSide(int sides, double startDegrees) {
    Geometry cone;
    cone.AddVertex({0, 1, 0});
    const Ring rim = AddRing(cone, sides, startDegrees, 1, -1, 0);
    for (int i = 0; i < sides; ++i) {
        tag_CONNECT& face = AddSolidFace(cone, {rim[i + 1], rim[i], 0});
        if (i == sides - 1) MendSeam(face);
        // Must follow the mending: with 4 sides the last face has u = 0 and 0.25 at the rim, so
        // the apex gets 0.125, where unmended values would give 0.625.
        face.uv[2] = {(face.uv[0].u + face.uv[1].u) / 2, 1};
    }
    BuildEdgesFromFaces(cone);
    return cone;
}

Geometry UnitCylinderSide(int sides, double startDegrees) {
    Geometry tube;
    const Ring top = AddRing(tube, sides, startDegrees, 1, 1, 1);
    const Ring bottom = AddRing(tube, sides, startDegrees, 1, -1, 0);
    for (int i = 0; i < sides; ++i) {
        for (const std::array corners :
             {std::array{top[i], bottom[i + 1], bottom[i]}, std::array{top[i], top[i + 1], bottom[i + 1]}}) {
            tag_CONNECT& face = AddSolidFace(tube, corners);
            if (i == sides - 1) MendSeam(face);
        }
    }
    BuildEdgesFromFaces(tube);
    return tube;
}

Geometry UnitHemisphere(SolidEnd end, int level, double startDegrees) {
    const double pole = end == SolidEnd::Top ? 1 : -1;
    const auto vAt = [&](double latitude) { return kTextureMiddle.v + pole * latitude / kHalfTurn; };
    Geometry dome;
    dome.vertices.Append({.position = {0, pole, 0}, .uv = {kTextureMiddle.u, static_cast<float>(vAt(kQuarterTurn))}});
    // The default ring stands for the pole, vertex 0, so the first band is four triangles that
    // meet there.
    Ring inner;
    for (int ring = 1; ring <= level; ++ring) {
        const double latitude = kQuarterTurn * (level - ring) / level;
        const Ring outer = AddRing(dome, kQuadrants * ring, startDegrees, std::cos(ToRadians(latitude)),
                                   pole * std::sin(ToRadians(latitude)), vAt(latitude));
        AddBand(dome, inner, outer);
        inner = outer;
    }
    BuildEdgesFromFaces(dome);
    // With y negated the bands are mirror images of the top ones, so their faces run the wrong way
    // until flipped.
    if (end == SolidEnd::Bottom) FlipRecordFaces(dome);
    return dome;
}

Geometry UnitSphere(int level, double startDegrees) {
    Geometry sphere = UnitHemisphere(SolidEnd::Top, level, startDegrees);
    AppendGeometry(sphere, UnitHemisphere(SolidEnd::Bottom, level, startDegrees));
    return sphere;
}

}  // namespace tsrn
