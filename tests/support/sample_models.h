// Models for tests, built through the C interface. The axis order must be the default.
#pragma once

#include <array>
#include <string>
#include <vector>

namespace tsrn::test {

using Point = std::array<double, 3>;
using Uv = std::array<float, 2>;
using Color = std::array<float, 3>;
using ColorAlpha = std::array<float, 4>;
using Direction = std::array<float, 3>;

/// A mesh as the interface takes it. Each attribute is empty or has three entries per face.
struct Mesh {
    std::vector<Point> vertices;
    std::vector<std::array<int, 3>> faces;  ///< Clockwise seen from outside.
    std::vector<Uv> uvs;
    std::vector<Direction> normals;
    std::vector<ColorAlpha> colors;
};

/// 8 vertices and 12 triangles; triangles 2i and 2i + 1 make a side.
Mesh BoxMesh(const Point& low = {0, 0, 0}, const Point& high = {1, 1, 1});

/// Unit squares of two triangles each, facing up, gently rolling in z.
Mesh GridMesh(int columns, int rows);

/// The mesh with texture coordinates within 0..1 that follow the position, so that a flip or a swap shows.
Mesh WithUvs(Mesh mesh);

/// The mesh with opaque corner colours that follow the position; those of a box are exact as bytes.
Mesh WithColors(Mesh mesh);

/// The mesh with unit normals that point away from the middle of its bounds.
Mesh WithNormals(Mesh mesh);

// These add to a layer, which they create if need be. Call Tsrn_TransferDone after the last.

void AddMesh(const std::string& layer, const Mesh& mesh);
void AddPolyline(const std::string& layer, const std::vector<Point>& points, bool closed = false);
void AddCloud(const std::string& layer, const std::vector<Point>& points);
void SetDiffuse(const std::string& layer, const Color& color);

// These add a finished model.

/// Layer "Cube": from (0, 0, 0) to (1, 1, 1).
void BuildCube();

/// Layer "Box": from (1, 2, 3) to (3, 6, 11), volume 64. Unlike the cube it shows an exchange or mirror of axes.
void BuildBox();

/// The red "Box" with texture coordinates and, unless the path is empty, a texture; and the plain blue "Cube".
void BuildTexturedPair(const std::string& texturePath);

/// Layer "Lines": the three edges (0, 0, 0), (1, 0, 0), (1, 2, 0), (1, 2, 3).
void BuildLines();

/// Layer "Points": (1, 2, 3), (-4, 5, 6), (7, -8, 9) and (0.5, 0.25, -1).
void BuildPoints();

}  // namespace tsrn::test
