// Geometry for the tests that work below the C interface.
#pragma once

#include "core/geometry.h"
#include "core/geometry_measures.h"
#include "core/state.h"
#include "processing/mesh_edges.h"
#include "support/library_test.h"
#include "support/sample_models.h"

namespace tsrn {

using Triple = std::array<int, 3>;

/// Every face has three edges of its own.
inline Geometry MakeMesh(const std::vector<Vec3>& positions, const std::vector<Triple>& faces) {
    Geometry mesh;
    for (const Vec3& position : positions) mesh.AddVertex(position);
    for (const auto [a, b, c] : faces) mesh.AddTriangle(a, b, c);
    return mesh;
}

inline Geometry MakeMesh(const test::Mesh& sample) {
    std::vector<Vec3> positions;
    for (const auto [x, y, z] : sample.vertices) positions.push_back({x, y, z});
    Geometry mesh = MakeMesh(positions, sample.faces);
    BuildEdgesFromFaces(mesh);
    return mesh;
}

inline Geometry MakeTriangle(double x = 0) {
    return MakeMesh({{x, 0, 0}, {x, 1, 0}, {x + 1, 0, 2}}, {{0, 1, 2}});
}

/// The sum of every face's cone. For a closed mesh it is the volume inside, negative when the faces look inward, and
/// the apex matters only to the rounding.
inline double EnclosedVolume(const Geometry& mesh, const Vec3& apex) {
    double volume = 0;
    for (const tag_CONNECT& face : mesh.faces) volume += ConeVolume(mesh, face, apex);
    return volume;
}

/// The same faces, each with vertices of its own.
inline Geometry Unwelded(const Geometry& mesh) {
    Geometry soup;
    for (const tag_CONNECT& face : mesh.faces) {
        const int first = soup.vertexCount();
        for (int corner = 0; corner < 3; ++corner) soup.AddVertex(mesh.CornerPosition(face, corner));
        soup.AddTriangle(first, first + 1, first + 2);
    }
    return soup;
}

/// Triangles around a hub, vertex 0, that stands `height` above a unit circle.
inline Geometry MakeFan(int count, double height) {
    Geometry fan;
    fan.AddVertex({0, 0, height});
    for (int i = 0; i < count; ++i) {
        const double angle = 2 * std::numbers::pi * i / count;
        fan.AddVertex({std::cos(angle), std::sin(angle), 0});
        fan.AddTriangle(0, (i + 1) % count + 1, i + 1);
    }
    return fan;
}

inline void PairFaces(Geometry& mesh, int first, int second) {
    mesh.faces[first].quadHead = QuadHead::First;
    mesh.faces[first].partner = second + 1;
    mesh.faces[second].quadHead = QuadHead::Second;
    mesh.faces[second].partner = first + 1;
    ++mesh.quadCount;
}

inline std::vector<Triple> CornersOf(const Geometry& mesh) {
    std::vector<Triple> corners;
    for (const tag_CONNECT& face : mesh.faces) corners.push_back(face.c);
    return corners;
}

/// Vertices, edges and faces.
inline Triple SizesOf(const Geometry& mesh) {
    return {mesh.vertexCount(), mesh.edgeCount(), mesh.faceCount()};
}

inline bool EdgesFollowCorners(const Geometry& mesh) {
    return std::ranges::all_of(mesh.faces, [&](tag_CONNECT face) {
        const Triple corners = face.c;
        SetFaceCornersFromEdges(mesh, face);
        const tag_EDGE& last = mesh.edges[face.e[2]];
        return face.c == corners && std::minmax(last.vertex0, last.vertex1) == std::minmax(corners[2], corners[0]);
    });
}

class ProcessingTest : public test::LibraryTest {
protected:
    tag_LAYER_DATA& Layer(std::string_view name) {
        tag_LAYER_DATA& layer = state.AddLayer(name, LayerReuse::ReuseExisting);
        layer.hasData = layer.output = true;
        return layer;
    }

    tag_DXF_DATA& Add(std::string_view layerName, Geometry geometry) {
        tag_DXF_DATA& record = state.AddGeometryRecord(&Layer(layerName));
        record.geometry() = std::move(geometry);
        return record;
    }

    TTsrnBase& state = *g_TsrnBase;
    tag_OBJECT_DATA& model = state.model();
};

}  // namespace tsrn
