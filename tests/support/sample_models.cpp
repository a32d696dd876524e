/*
 * Makes small meshes, polylines and point clouds in memory and passes them to the C interface,
 * which needs a layer first, then room, then the data. Corner attributes are derived from the
 * position within the mesh's bounds, so no table of expected values is needed. The finished models
 * end with Tsrn_TransferDone, while the functions that add single parts leave that to the caller.
 */
#include "support/sample_models.h"

#include <gtest/gtest.h>

#include <cmath>

#include "support/model_snapshot.h"
#include "tsrn/tsrn.h"

namespace tsrn::test {
namespace {

// The edges of 2, 4 and 8 differ, so that exchanged axes change the bounds.
constexpr Point kBoxLow = {1, 2, 3};
constexpr Point kBoxHigh = {3, 6, 11};

template <class T>
int Count(const std::vector<T>& items) {
    return static_cast<int>(items.size());
}

/// A value for each corner, made from its place within the mesh's bounds: 0..1 along each axis.
template <class Make>
auto PerCorner(const Mesh& mesh, Make make) {
    Bounds bounds;
    for (const Point& vertex : mesh.vertices) bounds.Add(vertex);
    std::vector<decltype(make(0.0f, 0.0f, 0.0f))> values;
    for (const auto& face : mesh.faces) {
        for (const int corner : face) {
            const auto along = [&](int axis) {
                const double size = bounds.high[axis] - bounds.low[axis];
                // A mesh that is flat along an axis has size 0 there; it gets 0 instead of a
                // division by zero.
                return static_cast<float>(size > 0 ? (mesh.vertices[corner][axis] - bounds.low[axis]) / size : 0.0);
            };
            values.push_back(make(along(0), along(1), along(2)));
        }
    }
    return values;
}

}  // namespace

Mesh BoxMesh(const Point& low, const Point& high) {
    Mesh mesh;
    for (int i = 0; i < 8; ++i) {
        // The bits of the index choose the corner: 5 is binary 101, so high x, low y, high z.
        // `kSides` relies on this numbering.
        mesh.vertices.push_back({(i & 1 ? high : low)[0], (i & 2 ? high : low)[1], (i & 4 ? high : low)[2]});
    }
    // The corners of a side run around it, clockwise from outside. The first side is the bottom:
    // 0, 1, 3, 2 go counterclockwise seen from above, and so clockwise from below. Both triangles
    // share the diagonal from a to c.
    constexpr int kSides[][4] = {{0, 1, 3, 2}, {4, 6, 7, 5}, {0, 4, 5, 1}, {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 5, 7, 3}};
    for (const auto& [a, b, c, d] : kSides) {
        mesh.faces.push_back({a, b, c});
        mesh.faces.push_back({a, c, d});
    }
    return mesh;
}

Mesh GridMesh(int columns, int rows) {
    Mesh mesh;
    for (int y = 0; y <= rows; ++y) {
        for (int x = 0; x <= columns; ++x) mesh.vertices.push_back({1.0 * x, 1.0 * y, std::sin(0.1 * x + 0.2 * y)});
    }
    for (int y = 0; y < rows; ++y) {
        for (int x = 0; x < columns; ++x) {
            // A row has columns + 1 vertices. With 3 columns, the cell at x = 1, y = 2 has near =
            // 2 * 4 + 1 = 9 and far = 13.
            const int near = y * (columns + 1) + x;
            const int far = near + columns + 1;
            mesh.faces.push_back({near, far, far + 1});
            mesh.faces.push_back({near, far + 1, near + 1});
        }
    }
    return mesh;
}

Mesh WithUvs(Mesh mesh) {
    // The share of z tells the top from the bottom, and the sums stay in range: u reaches 0.75 and
    // v 0.625 at the far corner.
    mesh.uvs = PerCorner(mesh, [](float x, float y, float z) { return Uv{x / 2 + z / 4, y / 2 + z / 8}; });
    return mesh;
}

Mesh WithColors(Mesh mesh) {
    mesh.colors = PerCorner(mesh, [](float x, float y, float z) { return ColorAlpha{x, y, z, 1}; });
    return mesh;
}

Mesh WithNormals(Mesh mesh) {
    mesh.normals = PerCorner(mesh, [](float x, float y, float z) {
        const float length = std::hypot(x - 0.5f, y - 0.5f, z - 0.5f);
        // A corner exactly in the middle has no direction away from it and would divide by zero,
        // so it gets straight up.
        return length > 0 ? Direction{(x - 0.5f) / length, (y - 0.5f) / length, (z - 0.5f) / length}
                          : Direction{0, 0, 1};
    });
    return mesh;
}

// Vertices and faces must not be empty, as the address of the first is taken. A failed ASSERT_TRUE
// leaves just this function; the caller goes on.
void AddMesh(const std::string& layer, const Mesh& mesh) {
    const char* name = layer.c_str();
    const int faces = Count(mesh.faces);
    ASSERT_TRUE(Tsrn_CreateLayer(name));
    ASSERT_TRUE(Tsrn_AllocVertexs(name, Count(mesh.vertices)));
    ASSERT_TRUE(Tsrn_SetAllVertices(name, Count(mesh.vertices), mesh.vertices[0].data()));
    ASSERT_TRUE(Tsrn_AllocFaces(name, faces));
    ASSERT_TRUE(Tsrn_SetAllFaces(name, faces, mesh.faces[0].data()));
    // The test for emptiness comes first, so that the first entry is not touched in a mesh without
    // this attribute. The count is that of faces, though the list holds three entries for each.
    ASSERT_TRUE(mesh.uvs.empty() || Tsrn_SetUV_AllFaces(name, faces, mesh.uvs[0].data()));
    ASSERT_TRUE(mesh.normals.empty() || Tsrn_SetVertNorm_AllFaces(name, faces, mesh.normals[0].data(), 0));
    ASSERT_TRUE(mesh.colors.empty() || Tsrn_SetVertColor_AllFaces(name, faces, mesh.colors[0].data()));
}

void AddPolyline(const std::string& layer, const std::vector<Point>& points, bool closed) {
    const char* name = layer.c_str();
    const int count = Count(points);
    std::vector<std::array<int, 2>> edges;
    // Four points give the edges 0-1, 1-2, 2-3 and, if closed, 3-0, where the remainder leads back
    // to the start. An open line needs at least two points, since the first edge is read below.
    for (int i = 0; i < (closed ? count : count - 1); ++i) edges.push_back({i, (i + 1) % count});
    ASSERT_TRUE(Tsrn_CreateLayer(name));
    ASSERT_TRUE(Tsrn_2DAllocVertexs(name, count));
    ASSERT_TRUE(Tsrn_2DSetAllVertices(name, count, points[0].data()));
    ASSERT_TRUE(Tsrn_2DAllocEdges(name, Count(edges)));
    ASSERT_TRUE(Tsrn_2DSetAllEdges(name, Count(edges), edges[0].data()));
}

void AddCloud(const std::string& layer, const std::vector<Point>& points) {
    const char* name = layer.c_str();
    ASSERT_TRUE(Tsrn_CreateLayer(name));
    ASSERT_TRUE(Tsrn_CloudAllocVertexs(name, Count(points)));
    ASSERT_TRUE(Tsrn_CloudSetAllVertices(name, Count(points), points[0].data()));
}

void SetDiffuse(const std::string& layer, const Color& color) {
    ASSERT_TRUE(Tsrn_SetMaterial_F3(layer.c_str(), TSRN_MATERIAL_DIFFUSE_COLOR, color.data()));
    // The pen is looked up from the same colour, so that pen and diffuse colour belong together.
    ASSERT_TRUE(Tsrn_SetMaterial_I1(layer.c_str(), TSRN_MATERIAL_PEN, Tsrn_FindDxfPen(color[0], color[1], color[2])));
}

void BuildCube() {
    AddMesh("Cube", BoxMesh());
    Tsrn_TransferDone();
}

void BuildBox() {
    AddMesh("Box", BoxMesh(kBoxLow, kBoxHigh));
    Tsrn_TransferDone();
}

void BuildTexturedPair(const std::string& texturePath) {
    AddMesh("Box", WithUvs(BoxMesh(kBoxLow, kBoxHigh)));
    SetDiffuse("Box", {1, 0, 0});
    ASSERT_TRUE(texturePath.empty() || Tsrn_SetTextureName("Box", texturePath.c_str()));
    AddMesh("Cube", BoxMesh());
    SetDiffuse("Cube", {0, 0, 1});
    Tsrn_TransferDone();
}

void BuildLines() {
    AddPolyline("Lines", {{0, 0, 0}, {1, 0, 0}, {1, 2, 0}, {1, 2, 3}});
    Tsrn_TransferDone();
}

void BuildPoints() {
    AddCloud("Points", {{1, 2, 3}, {-4, 5, 6}, {7, -8, 9}, {0.5, 0.25, -1}});
    Tsrn_TransferDone();
}

}  // namespace tsrn::test
