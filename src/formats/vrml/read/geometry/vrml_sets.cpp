// IndexedFaceSet, IndexedLineSet and PointSet.
#include "core/geometry_measures.h"
#include "core/numbers.h"
#include "core/state.h"
#include "formats/vrml/read/geometry/vrml_solid.h"
#include "processing/drawing/mesh_grid.h"
#include "processing/material_setters.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/record_placement.h"
#include "processing/triangulation/polygon_intake.h"
#include "processing/writing/cloud_color_layers.h"

namespace tsrn::vrml {
namespace {

// Ends a polygon or line in an index list. Like `kNoVertex` it is negative, so a test for >= 0
// rules out both.
constexpr int kEndOfRun = -1;
/// Stands for an index that names no point.
constexpr int kNoVertex = -2;

/// Takes the indices before the next -1 off the front of a list.
std::span<const int> TakeRun(std::span<const int>& list) {
    const auto end = std::ranges::find(list, kEndOfRun);
    const std::span<const int> run(list.begin(), end);
    // Steps over the -1, or stops at the end when the last run has none: 1 2 3 -1 4 5 gives 1 2 3
    // and then 4 5. A lone -1 gives an empty run but still shortens the list, so loops over the
    // runs come to an end.
    list = {end == list.end() ? end : end + 1, list.end()};
    return run;
}

/// The mapping of a face set that gives none: s along its longest side and t along the next, at one scale.
Numbers DefaultTexCoords(const Geometry& mesh) {
    const Box box = BoxAround(mesh);
    const Vec3 size = box.Size();
    std::array axes{0, 1, 2};
    // Stable, so equal sides keep the order x, y, z. A box of size (2, 5, 2) puts s along y and t
    // along x, and its far corner gets s = 1 and t = 2 / 5 = 0.4.
    std::ranges::stable_sort(axes, std::greater(), [&](int axis) { return size[axis]; });
    // A mesh whose points all coincide has no extent; dividing by 1 then gives zeros.
    const double longest = size[axes[0]] > 0 ? size[axes[0]] : 1;

    Numbers coordinates;
    for (const tag_FVECTOR& vertex : mesh.vertices) {
        const Vec3 relative = (vertex.position - box.min) / longest;
        coordinates.insert(coordinates.end(), {relative[axes[0]], relative[axes[1]]});
    }
    return coordinates;
}

/// Values, and for each polygon a run of indices into them.
struct IndexedValues {
    // Both spans only refer to their data, so the owners must outlive the last call of `Add`.
    std::span<const double> values;
    std::span<const int> indices;

    std::span<const int> NextRun() { return values.empty() ? std::span<const int>() : TakeRun(indices); }
};

/// Turns the runs of a face set into faces.
class FaceSetPolygons {
public:
    FaceSetPolygons(TTsrnBase& state, Geometry& mesh) : intake_(state, mesh, IntakeEdges::None) {}

    IndexedValues texCoords;
    IndexedValues normals;
    IndexedValues cornerColors;
    IndexedValues faceColors;  ///< Its indices, if it has any, are one for each polygon.

    // Takes a run from each list and counts the polygon before deciding whether to keep it. A
    // dropped polygon has its own values in the file too; without this, those after it would get
    // the values of their predecessors.
    void Add(std::span<const int> run) {
        const auto uvRun = texCoords.NextRun();
        const auto normalRun = normals.NextRun();
        const auto colorRun = cornerColors.NextRun();
        const int number = polygonCount_++;
        if (!ChooseCorners(run)) return;

        // The face's `part` carries its colour code, which `ColorCodesOf` later collects.
        tag_POLYGON polygon{.corners = corners_, .part = FaceColorCode(number)};
        polygon.uvs = Gather(uvRun, uvs_, [&](int index) { return PairAt(texCoords.values, index).value_or(Uv{}); });
        polygon.normals = Gather(normalRun, normals_, [&](int index) { return NormalAt(index); });
        polygon.colors = Gather(colorRun, colors_, [&](int index) {
            const auto [r, g, b] = ClampColor(ColorAt(cornerColors.values, index).value_or(Rgb{}));
            return Rgba{r, g, b, 1};
        });
        intake_.AddPolygonToWorkArrays(polygon);
    }

private:
    /// Leaves out the corners that name no point and a closing repeat of the first. False when no polygon remains.
    bool ChooseCorners(std::span<const int> run) {
        corners_.clear();
        places_.clear();
        // The run 4 7 9 4 keeps corners 4 7 9 at places 0 1 2; the run 4 -2 9 7 keeps 4 9 7 at
        // places 0 2 3. The places are needed because the attribute runs still count the corners
        // left out.
        for (std::size_t place = 0; place < run.size(); ++place) {
            const bool closes = place + 1 == run.size() && !corners_.empty() && run[place] == corners_.front();
            if (run[place] == kNoVertex || closes) continue;
            corners_.push_back(run[place]);
            places_.push_back(place);
        }
        // Three corners are the least for a polygon, and they must not all be the same vertex. The
        // size test goes first because `front` needs a corner.
        return corners_.size() >= 3 && std::ranges::count(corners_, corners_.front()) != std::ssize(corners_);
    }

    /// The value of each corner; none when the run is too short for that.
    template <class Value, class ValueAt>
    std::span<const Value> Gather(std::span<const int> run, std::vector<Value>& values, ValueAt valueAt) {
        // Needs at least one place, which `ChooseCorners` ensures when it returns true. Only the
        // last kept place counts, so a run without a value for the closing repeat is still long
        // enough: three values do for 4 7 9 4.
        if (run.size() <= places_.back()) return {};
        values.clear();
        for (const std::size_t place : places_) values.push_back(valueAt(run[place]));
        return values;
    }

    Vec3f NormalAt(int index) const {
        if (const auto normal = TripleAt(normals.values, index)) return ToVec3f(*normal);
        // An index without a normal falls back to the last one: 12 numbers hold four normals, so
        // that is index 3.
        return ToVec3f(TripleAt(normals.values, static_cast<int>(normals.values.size() / 3) - 1).value_or(Vec3{}));
    }

    int FaceColorCode(int number) const {
        if (faceColors.values.empty()) return 0;
        const auto& indices = faceColors.indices;
        // Without indices, polygon n takes colour n. With the indices 2 1, polygon 0 takes colour
        // 2, and polygon 5, beyond the list, takes colour 0. An index that names no colour also
        // falls back to colour 0.
        const int index = indices.empty() ? number : number < std::ssize(indices) ? indices[number] : 0;
        return CodeOfColor(ColorAt(faceColors.values, index).value_or(ColorAt(faceColors.values, 0).value_or(Rgb{})));
    }

    PolygonIntake intake_;
    int polygonCount_ = 0;
    std::vector<int> corners_;
    std::vector<std::size_t> places_;  ///< Where each corner stands in its run.
    std::vector<Uv> uvs_;
    std::vector<Vec3f> normals_;
    std::vector<Rgba> colors_;
};

/// Tells the polygons which values they get. `vertexIndex` is the node's coordIndex in terms of the mesh's vertices.
void ChooseAttributes(FaceSetPolygons& polygons, const GeometryNode& node, Version version,
                      std::span<const int> vertexIndex, int vertexCount) {
    const NodeFields& fields = node.fields;
    const auto indexed = [&](const SharedNumbers& list, std::string_view indexField) {
        const auto own = fields.Integers(indexField);
        // A lone -1 is how VRML 1.0 spells "none".
        const bool isGiven = !own.empty() && own.front() != kEndOfRun;
        // Falls back to the coordIndex of the file, not to `vertexIndex`, since these values are
        // numbered like the file's points and not like the mesh's vertices.
        return IndexedValues{list.values(), isGiven ? own : fields.Integers("coordIndex")};
    };
    polygons.texCoords =
        indexed(node.lists.texCoordPoints, version == Version::One ? "textureCoordIndex" : "texCoordIndex");
    if (fields.Bool("normalPerVertex") && node.lists.normalBinding != NormalBinding::NotRead) {
        polygons.normals = indexed(node.lists.normalVectors, "normalIndex");
    }

    const auto colors = node.lists.colorValues.values();
    if (version == Version::One) {
        // Colours count here only if there is exactly one for each vertex of the mesh, so 8
        // vertices need 24 numbers. They are then looked up by vertex, hence `vertexIndex`.
        if (colors.size() == std::size_t{3} * vertexCount) polygons.cornerColors = {colors, vertexIndex};
    } else if (fields.Bool("colorPerVertex")) {
        polygons.cornerColors = indexed(node.lists.colorValues, "colorIndex");
    } else {
        polygons.faceColors = {colors, fields.Integers("colorIndex")};
    }
}

/// The runs with their corners numbered from 0; none when there are more corners than `valueCount`.
LargeVector<int> CornersInOrder(std::span<const int> runs, std::size_t valueCount) {
    LargeVector<int> numbers;
    int count = 0;
    // The runs 5 6 7 -1 7 6 8 -1 become 0 1 2 -1 3 4 5 -1 and need six values. Corners that name
    // no point are counted as well, and the -1 stays so that the runs can be cut in step with the
    // polygons.
    for (const int index : runs) numbers.push_back(index == kEndOfRun ? kEndOfRun : count++);
    return std::cmp_less_equal(count, valueCount) ? numbers : LargeVector<int>();
}

std::vector<int> ColorCodesOf(const Geometry& mesh) {
    // The set drops repeats and puts the codes in rising order.
    std::set<int> codes;
    for (const tag_CONNECT& face : mesh.faces) codes.insert(face.part);
    return {codes.begin(), codes.end()};
}

}  // namespace

NormalBinding NormalBindingOf(const NodeFields& fields) {
    const std::string_view value = fields.Word("value");
    // Must match the whole word: PER_VERTEX_INDEXED goes on to `ByIndex`, as does an empty or
    // unknown value.
    if (value == "PER_VERTEX") return NormalBinding::InOrder;
    const bool isCoarser = value == "OVERALL" || value.starts_with("PER_FACE") || value.starts_with("PER_PART");
    return isCoarser ? NormalBinding::NotRead : NormalBinding::ByIndex;
}

// For an empty geometry, the indices 7 3 7 -1 12 into ten points add points 3 and 7 as vertices 0
// and 1 and return 1 0 1 -1 -2. It relies on `indexMap_` holding `kNoVertex` throughout on entry.
LargeVector<int> SolidBuilder::TakeUsedPoints(std::span<const int> indices, std::span<const double> points,
                                              Geometry& geometry) {
    const std::size_t pointCount = points.size() / 3;
    if (indexMap_.size() < pointCount) indexMap_.resize(pointCount, kNoVertex);
    // A negative index turns into a huge unsigned one, so the single comparison rejects it too.
    const auto isPoint = [&](int index) { return static_cast<std::size_t>(index) < pointCount; };

    LargeVector<int> used;
    for (const int index : indices) {
        // The exchange marks the point as seen, so a repeat isn't listed again. The 0 is a
        // placeholder until the real vertex is known below.
        if (isPoint(index) && std::exchange(indexMap_[index], 0) == kNoVertex) used.push_back(index);
    }
    std::ranges::stable_sort(used);
    for (const int point : used) indexMap_[point] = geometry.AddVertex(*TripleAt(points, point));

    LargeVector<int> vertexIndex(indices.begin(), indices.end());
    for (int& index : vertexIndex) {
        if (index != kEndOfRun) index = isPoint(index) ? indexMap_[index] : kNoVertex;
    }
    // Clears just the entries that were set, so the cost follows the indices and not the size of
    // the point list. A skipped entry would make the next call miss that point.
    for (const int point : used) indexMap_[point] = kNoVertex;
    return vertexIndex;
}

void SolidBuilder::BuildIndexedFaceSet(const GeometryNode& node, Solid& solid) {
    TTsrnBase& state = reading_.state;
    // For VRML 1.0 the hints decide, in place of the `solid` field that `Build` has read.
    if (reading_.version == Version::One) solid.doubleSided = !node.lists.oneSided;
    tag_DXF_DATA& mesh = solid.AddRecord(RecordKind::Mesh);
    const LargeVector<int> vertexIndex =
        TakeUsedPoints(node.fields.Integers("coordIndex"), node.lists.coordPoints.values(), mesh);

    FaceSetPolygons polygons(state, mesh);
    ChooseAttributes(polygons, node, reading_.version, vertexIndex, mesh.vertexCount());
    LargeVector<int> normalOrder;
    if (node.lists.normalBinding == NormalBinding::InOrder) {
        // With too few normals for that, the file means one for each point.
        normalOrder = CornersInOrder(vertexIndex, polygons.normals.values.size() / 3);
        if (!normalOrder.empty()) polygons.normals.indices = normalOrder;
    }
    Numbers defaultTexCoords;
    if (node.IsTextured() && polygons.texCoords.values.empty()) {
        defaultTexCoords = DefaultTexCoords(mesh);
        // There is one pair for each vertex of the mesh, so `vertexIndex` finds them and
        // coordIndex would not.
        polygons.texCoords = {defaultTexCoords, vertexIndex};
    }

    for (std::span<const int> rest = vertexIndex; !rest.empty();) polygons.Add(TakeRun(rest));
    if (mesh.faces.empty() || state.Failed()) return;

    // Those of whole faces are not read, but tell that these are flat.
    mesh.normalsMode = !node.lists.normalVectors.values().empty();
    if (!polygons.texCoords.values.empty()) ApplyTextureTransform(node.appearance.textureTransform, mesh);
    BuildEdgesFromFaces(mesh);
    state.RemoveDuplicates(mesh);
    // Solids are kept anticlockwise, so a clockwise set is turned round.
    if (reading_.version == Version::One ? node.lists.clockwise : !node.fields.Bool("ccw")) ReverseWinding(mesh);
    // Read from the finished faces, so the colour of a polygon that was dropped does not show up.
    if (!polygons.faceColors.values.empty()) solid.faceColors = ColorCodesOf(mesh);
}

void SolidBuilder::BuildIndexedLineSet(const GeometryNode& node, Solid& solid) {
    tag_DXF_DATA& lines = solid.AddRecord(RecordKind::Outline);
    const LargeVector<int> vertexIndex =
        TakeUsedPoints(node.fields.Integers("coordIndex"), node.lists.coordPoints.values(), lines);
    for (std::span<const int> rest = vertexIndex; !rest.empty();) {
        const auto run = TakeRun(rest);
        for (std::size_t i = 1; i < run.size(); ++i) {
            // A point that doesn't exist breaks the line instead of being bridged: 0 1 -2 3 4
            // gives the edges 0-1 and 3-4.
            if (run[i - 1] >= 0 && run[i] >= 0) lines.AddEdge(run[i - 1], run[i]);
        }
        NoteIfClosed(lines, run);
    }
    // Runs of single points leave vertices without edges, which are kept as a cloud.
    if (lines.edges.empty()) lines.kind = RecordKind::Cloud;
}

void SolidBuilder::BuildPointSet(const GeometryNode& node, Solid& solid) {
    tag_DXF_DATA& cloud = solid.AddRecord(RecordKind::Cloud);
    const auto points = node.lists.coordPoints.values();
    const int available = static_cast<int>(points.size() / 3);
    const int pointStart = std::clamp(node.fields.Integer("startIndex", 0), 0, available);
    const int wanted = node.fields.Integer("numPoints", -1);
    // A negative numPoints means all the rest. Of 10 points with startIndex 4, numPoints 8 gives
    // min(8, 6) = 6.
    const int count = wanted < 0 ? available - pointStart : std::min(wanted, available - pointStart);
    for (int i = 0; i < count; ++i) cloud.AddVertex(*TripleAt(points, pointStart + i));

    const auto colors = node.lists.colorValues.values();
    if (reading_.version == Version::One || colors.empty()) return;
    // Adds a colour for each point even when the list is too short, so that colours and points
    // stay equal in number.
    for (int i = 0; i < count; ++i) cloud.cloudColors.Append({.color = ClampColor(ColorAt(colors, i).value_or(Rgb{}))});
    FindCloudDxfPens(reading_.state, cloud);
}

}  // namespace tsrn::vrml
