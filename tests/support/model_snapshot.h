// The model as the C interface reports it, and comparisons that ignore the order and numbering of its elements.
#pragma once

#include <gtest/gtest.h>

#include <cmath>
#include <string_view>

#include "support/sample_models.h"

namespace tsrn::test {

inline constexpr double kTolerance = 1e-4;

struct Bounds {
    Point low = {INFINITY, INFINITY, INFINITY};
    Point high = {-INFINITY, -INFINITY, -INFINITY};

    void Add(const Point& point);
};

/// The texture coordinates and the colour are zero in a layer that has none.
struct Corner {
    Point position{};
    Uv uv{};
    Direction normal{};
    ColorAlpha color{};
};

void PrintTo(const Corner& corner, std::ostream* out);

using Triangle = std::array<Corner, 3>;
using Line = std::array<Point, 2>;

struct Geometry {
    std::vector<Triangle> triangles;
    std::vector<Line> lines;
    std::vector<Point> points;

    Bounds bounds() const;
    double area() const;
    /// Positive for a closed mesh that faces outwards, negative for one that is inside out.
    double volume() const;
    /// The sum of the triangles' areas, each along the way it faces: (0, 0, area) for a sheet that faces up.
    Point facing() const;
};

struct LayerSnapshot : Geometry {
    std::string name;
    std::string parent;
    int meshVertexCount = 0;
    bool hasUvs = false;
    bool hasNormals = false;
    bool hasColors = false;
    int pen = 0;
    Color diffuse{};
    float transparency = 0;
    std::string texture;
};

/// The geometry of all layers together, and each layer by itself.
struct ModelSnapshot : Geometry {
    std::vector<LayerSnapshot> layers;

    /// Throws, which fails the test, when there is no such layer.
    const LayerSnapshot& layer(std::string_view name) const;
    std::vector<std::string> names() const;
};

LayerSnapshot SnapshotLayer(const std::string& name);
ModelSnapshot Snapshot();

/// What a comparison looks at besides positions.
struct Compare {
    bool uvs = false;
    bool normals = false;
    bool colors = false;
    double tolerance = kTolerance;
};

/// The same triangles, facing the same way, and the same lines and points. Quadratic: for small models.
testing::AssertionResult SameGeometry(const Geometry& actual, const Geometry& expected, const Compare& compare = {});

/// The same corners, area, volume and facing, however polygons were cut into triangles. Quadratic too.
testing::AssertionResult SameSurface(const Geometry& actual, const Geometry& expected, const Compare& compare = {});

testing::AssertionResult HasBounds(const Geometry& actual, const Point& low, const Point& high,
                                   double tolerance = kTolerance);

/// Whether two points, colours or the like agree in every component.
template <class T, std::size_t N>
testing::AssertionResult Near(const std::array<T, N>& actual, const std::array<T, N>& expected,
                              double tolerance = kTolerance) {
    for (std::size_t i = 0; i < N; ++i) {
        if (!(std::abs(actual[i] - expected[i]) <= tolerance)) {
            return testing::AssertionFailure()
                   << testing::PrintToString(actual) << " is not " << testing::PrintToString(expected);
        }
    }
    return testing::AssertionSuccess();
}

}  // namespace tsrn::test
