/*
 * Copies the model out through the library's public getters into plain values, then measures and
 * compares those copies. Snapshot walks the layers, SnapshotLayer reads each one, and their
 * triangles, lines and points are also gathered for the whole model. Comparisons ignore the order
 * of items: SameGeometry wants the same triangles, lines and points, while SameSurface accepts
 * another triangulation of the same shape. A snapshot does not follow later changes, so one taken
 * before an operation can be held against one taken after it.
 */
#include "support/model_snapshot.h"

#include <algorithm>
#include <stdexcept>

#include "tsrn/tsrn.h"

namespace tsrn::test {
namespace {

using testing::AssertionFailure;
using testing::AssertionResult;
using testing::AssertionSuccess;
using testing::PrintToString;

/// Calls a getter of the interface that fills an array of `count` times `perElement` items.
template <class Item, class Getter, class... Extra>
std::vector<Item> Fetch(Getter getter, const char* layer, int count, std::size_t perElement, Extra... extra) {
    std::vector<Item> items(count * perElement);
    // An empty array has no first item to point at, so the getter is not called then. A failing
    // getter is reported, but the test goes on with the array as it stands.
    EXPECT_TRUE(items.empty() || getter(layer, count, items[0].data(), extra...));
    return items;
}

void ReadTriangles(LayerSnapshot& layer) {
    const char* name = layer.name.c_str();
    const int count = Tsrn_FaceCount(name);
    // The vertex count and the two flags used here must already be set, as SnapshotLayer does.
    const auto vertices = Fetch<Point>(Tsrn_GetAllVertices, name, layer.meshVertexCount, 1);
    const auto faces = Fetch<std::array<int, 3>>(Tsrn_GetAllFaces, name, count, 1);
    const auto normals = Fetch<Direction>(Tsrn_GetVertNorm_AllFaces, name, count, 3, 0);
    const auto uvs = Fetch<Uv>(Tsrn_GetUV_AllFaces, name, layer.hasUvs ? count : 0, 3);
    const auto colors = Fetch<ColorAlpha>(Tsrn_GetVertColor_AllFaces, name, layer.hasColors ? count : 0, 3);
    layer.triangles.resize(count);
    // Corners lie flat, three to a triangle: index 7 is corner 1 of triangle 2. Normals are
    // fetched for every layer, so their number drives the loop, while UVs and colours may be
    // empty. A face that names a vertex out of range throws at `at`.
    for (std::size_t i = 0; i < normals.size(); ++i) {
        layer.triangles[i / 3][i % 3] = {vertices.at(faces[i / 3][i % 3]), layer.hasUvs ? uvs[i] : Uv{}, normals[i],
                                         layer.hasColors ? colors[i] : ColorAlpha{}};
    }
}

void ReadLines(LayerSnapshot& layer) {
    const char* name = layer.name.c_str();
    const auto vertices = Fetch<Point>(Tsrn_2DGetAllVertices, name, Tsrn_2DVertexCount(name), 1);
    for (const auto& [from, to] : Fetch<std::array<int, 2>>(Tsrn_2DGetAllEdges, name, Tsrn_2DEdgeCount(name), 1)) {
        layer.lines.push_back({vertices.at(from), vertices.at(to)});
    }
}

/// The triangle's area along the direction from which its corners run clockwise.
Point AreaVector(const Triangle& triangle) {
    Point result{};
    for (int axis = 0; axis < 3; ++axis) {
        const auto side = [&](int corner, int step) {
            return triangle[corner].position[(axis + step) % 3] - triangle[0].position[(axis + step) % 3];
        };
        // Half the cross product of the sides, second by first. The corners (0, 0, 0), (1, 0, 0),
        // (0, 1, 0) give (0, 0, -0.5).
        result[axis] = (side(2, 1) * side(1, 2) - side(2, 2) * side(1, 1)) / 2;
    }
    return result;
}

template <class T, std::size_t N>
bool Close(const std::array<T, N>& a, const std::array<T, N>& b, const Compare& compare) {
    // A difference equal to the tolerance still passes; a NaN never does.
    return std::ranges::equal(a, b, [&](T x, T y) { return std::abs(x - y) <= compare.tolerance; });
}

// A point is an array too, but this overload is preferred to the template below, which would turn
// its coordinates round.
bool Same(const Point& a, const Point& b, const Compare& compare) {
    return Close(a, b, compare);
}

bool Same(const Corner& a, const Corner& b, const Compare& compare) {
    return Close(a.position, b.position, compare) && (!compare.uvs || Close(a.uv, b.uv, compare)) &&
           (!compare.normals || Close(a.normal, b.normal, compare)) &&
           (!compare.colors || Close(a.color, b.color, compare));
}

/// Lines and triangles are the same when they are from some starting corner on.
template <class T, std::size_t N>
bool Same(const std::array<T, N>& a, std::array<T, N> b, const Compare& compare) {
    // A triangle ABC matches BCA and CAB but not ACB, so winding counts. A line has just two
    // turns, so it matches its reverse.
    for (std::size_t turn = 0; turn < N; ++turn) {
        if (std::ranges::equal(a, b, [&](const T& x, const T& y) { return Same(x, y, compare); })) return true;
        // `b` is a copy, since it is turned here.
        std::ranges::rotate(b, b.begin() + 1);
    }
    return false;
}

template <class T>
AssertionResult SameItems(const char* what, std::vector<T> actual, const std::vector<T>& expected,
                          const Compare& compare) {
    if (actual.size() != expected.size()) {
        return AssertionFailure() << actual.size() << " " << what << " instead of " << expected.size();
    }
    for (const T& wanted : expected) {
        const auto found = std::ranges::find_if(actual, [&](const T& item) { return Same(item, wanted, compare); });
        if (found == actual.end()) {
            return AssertionFailure() << PrintToString(wanted) << " is not among the " << what << " "
                                      << PrintToString(actual);
        }
        // Each match is used up, so an item expected twice must be there twice. With equal sizes,
        // nothing unexpected can be left over.
        actual.erase(found);
    }
    return AssertionSuccess();
}

std::vector<Corner> DistinctCorners(const Geometry& geometry, const Compare& compare) {
    std::vector<Corner> corners;
    for (const Triangle& triangle : geometry.triangles) {
        for (const Corner& corner : triangle) {
            // What makes a corner distinct depends on `compare`: without UVs, two corners at one
            // place that differ only in UV are kept as one.
            const auto same = [&](const Corner& known) { return Same(known, corner, compare); };
            if (std::ranges::none_of(corners, same)) corners.push_back(corner);
        }
    }
    return corners;
}

}  // namespace

void PrintTo(const Corner& corner, std::ostream* out) {
    *out << PrintToString(corner.position) << " uv " << PrintToString(corner.uv) << " normal "
         << PrintToString(corner.normal) << " colour " << PrintToString(corner.color);
}

void Bounds::Add(const Point& point) {
    // Each axis is widened on its own. A geometry without any points keeps the bounds it was
    // constructed with.
    for (int axis = 0; axis < 3; ++axis) {
        low[axis] = std::min(low[axis], point[axis]);
        high[axis] = std::max(high[axis], point[axis]);
    }
}

Bounds Geometry::bounds() const {
    Bounds result;
    for (const Triangle& triangle : triangles) {
        for (const Corner& corner : triangle) result.Add(corner.position);
    }
    for (const Line& line : lines) {
        for (const Point& end : line) result.Add(end);
    }
    for (const Point& point : points) result.Add(point);
    return result;
}

double Geometry::area() const {
    double sum = 0;
    for (const Triangle& triangle : triangles) {
        const auto [x, y, z] = AreaVector(triangle);
        // Lengths are added, so triangles that face opposite ways do not cancel out here as they
        // do in facing().
        sum += std::hypot(x, y, z);
    }
    return sum;
}

double Geometry::volume() const {
    double sum = 0;
    for (const Triangle& triangle : triangles) {
        const auto [x, y, z] = AreaVector(triangle);
        const Point& corner = triangle[0].position;
        // The signed volume of the pyramid from the origin to the triangle. For a closed surface
        // the sum does not depend on where the origin is, and it is positive when corners run
        // clockwise seen from outside. A unit cube with a corner at the origin gets 1/3 from each
        // of the three far sides and 0 from the others.
        sum += (x * corner[0] + y * corner[1] + z * corner[2]) / 3;
    }
    return sum;
}

Point Geometry::facing() const {
    Point sum{};
    for (const Triangle& triangle : triangles) {
        // Vectors add up with their signs, so a closed surface comes to zero and a flat one to its
        // area along the side it faces.
        std::ranges::transform(sum, AreaVector(triangle), sum.begin(), std::plus());
    }
    return sum;
}

const LayerSnapshot& ModelSnapshot::layer(std::string_view name) const {
    // The reference points into this snapshot, so the snapshot must outlive it.
    const auto found = std::ranges::find(layers, name, &LayerSnapshot::name);
    if (found == layers.end())
        throw std::out_of_range("no layer " + std::string(name) + " in " + PrintToString(names()));
    return *found;
}

std::vector<std::string> ModelSnapshot::names() const {
    std::vector<std::string> result;
    for (const LayerSnapshot& each : layers) result.push_back(each.name);
    return result;
}

LayerSnapshot SnapshotLayer(const std::string& layerName) {
    const char* name = layerName.c_str();
    LayerSnapshot layer;
    layer.name = layerName;
    layer.meshVertexCount = Tsrn_VertexCount(name);
    layer.hasUvs = Tsrn_UVPresent(name);
    layer.hasNormals = Tsrn_VertNormPresent(name);
    layer.hasColors = Tsrn_VertColorPresent(name);
    ReadTriangles(layer);
    ReadLines(layer);
    layer.points = Fetch<Point>(Tsrn_CloudGetAllVertices, name, Tsrn_CloudVertexCount(name), 1);

    // Reading the pen doubles as the check that the layer exists.
    EXPECT_TRUE(Tsrn_GetMaterial_I1(name, TSRN_MATERIAL_PEN, &layer.pen)) << "no layer " << name;
    Tsrn_GetMaterial_F3(name, TSRN_MATERIAL_DIFFUSE_COLOR, layer.diffuse.data());
    Tsrn_GetMaterial_F1(name, TSRN_MATERIAL_TRANSPARENCY, &layer.transparency);
    // One buffer serves both names, so the texture is copied out before the parent is asked for.
    char text[TSRN_PATH_SIZE] = "";
    Tsrn_GetTextureName(name, text);
    layer.texture = text;
    Tsrn_GetLayerParent(name, text);
    layer.parent = text;
    return layer;
}

ModelSnapshot Snapshot() {
    ModelSnapshot model;
    char name[TSRN_LAYER_NAME_SIZE];
    // Handle 0 both starts the walk and ends it, and each call also fills in the name of the layer
    // it returns.
    for (TsrnLayer handle = Tsrn_GetNextLayer(0, name); handle != 0; handle = Tsrn_GetNextLayer(handle, name)) {
        const LayerSnapshot& layer = model.layers.emplace_back(SnapshotLayer(name));
        model.triangles.insert(model.triangles.end(), layer.triangles.begin(), layer.triangles.end());
        model.lines.insert(model.lines.end(), layer.lines.begin(), layer.lines.end());
        model.points.insert(model.points.end(), layer.points.begin(), layer.points.end());
    }
    return model;
}

AssertionResult SameGeometry(const Geometry& actual, const Geometry& expected, const Compare& compare) {
    if (auto same = SameItems("triangles", actual.triangles, expected.triangles, compare); !same) return same;
    if (auto same = SameItems("lines", actual.lines, expected.lines, compare); !same) return same;
    return SameItems("points", actual.points, expected.points, compare);
}

AssertionResult SameSurface(const Geometry& actual, const Geometry& expected, const Compare& compare) {
    // Lines and points are left out. A square cut along its other diagonal passes here, having the
    // same four corners, but fails SameGeometry.
    auto same = SameItems("corners", DistinctCorners(actual, compare), DistinctCorners(expected, compare), compare);
    if (!same) return same;
    // Sums over a large surface gather more error, so the tolerance grows with the area: at an
    // area of 50, 0.001 becomes 0.05. Below an area of 1 it stays as given.
    const double tolerance = compare.tolerance * std::max(1.0, expected.area());
    if (same = Near(actual.facing(), expected.facing(), tolerance); !same) return same << " (facing)";
    // A closed surface faces zero whichever way its triangles wind, so there the sign of the
    // volume is what tells it from one turned inside out.
    return Near<double, 2>({actual.area(), actual.volume()}, {expected.area(), expected.volume()}, tolerance)
           << " (area, volume)";
}

AssertionResult HasBounds(const Geometry& actual, const Point& low, const Point& high, double tolerance) {
    const Bounds bounds = actual.bounds();
    if (Near(bounds.low, low, tolerance) && Near(bounds.high, high, tolerance)) return AssertionSuccess();
    return AssertionFailure() << "the bounds are " << PrintToString(bounds.low) << " to " << PrintToString(bounds.high);
}

}  // namespace tsrn::test
