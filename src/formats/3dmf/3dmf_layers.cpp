// From the shapes of a file to the layers and records of the model.
#include "core/axes.h"
#include "core/expansion_budget.h"
#include "core/layer_names.h"
#include "core/numbers.h"
#include "core/state.h"
#include "formats/3dmf/3dmf_primitives.h"
#include "formats/3dmf/3dmf_scene.h"
#include "processing/drawing/mesh_grid.h"
#include "processing/face_orientation.h"
#include "processing/geometry_append.h"
#include "processing/material_setters.h"
#include "processing/mesh_edges.h"
#include "processing/primitives/record_placement.h"
#include "processing/triangulation/polygon_intake.h"

namespace tsrn::metafile {
namespace {

using ShapeGroup = std::vector<const tag_3DMF_OBJECT*>;

/// The shapes by their attributes, groups and members both in file order.
std::vector<ShapeGroup> MergeAttributeSets(const Scene& scene) {
    std::vector<ShapeGroup> groups;
    tsl::robin_map<std::string_view, std::size_t> groupOf;
    for (const tag_3DMF_OBJECT& shape : scene.shapes) {
        // Attributes are compared as raw bytes, so two shapes share a group only when every byte
        // agrees. The key is a view into the shape, which means the scene must stay in place while
        // the map is in use.
        const std::string_view bits(reinterpret_cast<const char*>(&shape.attributes), sizeof shape.attributes);
        // groups.size() is the index that a new group is about to get. Shapes with attributes A,
        // B, A give two groups, the first with shapes 0 and 2, the second with shape 1.
        const auto [place, isNew] = groupOf.try_emplace(bits, groups.size());
        if (isNew) groups.emplace_back();
        groups[place->second].push_back(&shape);
    }
    return groups;
}

void ApplyAttributes(tag_MATERIAL& material, const tag_3DMF_ATTRIBUTES& attributes) {
    const Rgb opacity = ClampColor(attributes.transparency);
    SetMaterialColor(material, attributes.diffuse);
    SetMaterialSpecularColor(material, attributes.specular);
    // The file's value is an opacity: 0.75 there becomes a transparency of 0.25, the reverse of
    // what WriteAttributeSet does.
    SetMaterialTransparencyColor(material, {1 - opacity.r, 1 - opacity.g, 1 - opacity.b});
    SetMaterialAmbientFraction(material, attributes.ambientCoefficient);
}

Vec3 ToModel(const Vec3& point) {
    return ToModelAxes(point, AxisOrder::XzMinusY);
}

/// Returns the index of the first.
int AddPoints(Geometry& geometry, std::span<const Vec3f> points) {
    const int first = geometry.vertexCount();
    for (const Vec3f& point : points) geometry.AddVertex(ToModel(ToVec3(point)));
    return first;
}

/// Takes a unit shape to its place in the file. A flat shape has two axes, and looks along their cross product.
Matrix4 PrimitiveMatrix(std::span<const Vec3f> axesAndOrigin) {
    const Vec3 x = ToVec3(axesAndOrigin[0]);
    const Vec3 y = ToVec3(axesAndOrigin[1]);
    // Four points are x, y, z and origin, three are x, y and origin, so the origin is the last one
    // either way.
    const Vec3 z = axesAndOrigin.size() > 3 ? ToVec3(axesAndOrigin[2]) : CrossProduct(x, y);
    const Vec3 origin = ToVec3(axesAndOrigin.back());
    Matrix4 matrix;
    // The axes form the columns and the origin the fourth, so the unit point (1, 0, 0) lands at
    // origin + x.
    for (int row = 0; row < 3; ++row) matrix[row] = {x[row], y[row], z[row], origin[row]};
    return matrix;
}

// Fills one layer from one group of shapes. Polygons, lines and points are each gathered into a
// single record, while every Mesh, TriMesh and primitive gets a record of its own.
class LayerBuilder {
public:
    LayerBuilder(TTsrnBase& state, const Scene& scene, ExpansionBudget& budget, tag_LAYER_DATA& layer)
        : state_(state), scene_(scene), budget_(budget), layer_(layer) {}

    void Build(const ShapeGroup& shapes) {
        AddRecord(BuildPolygons(shapes));
        AddRecord(BuildLines(shapes));
        AddRecord(BuildPoints(shapes));
        // Shapes gathered above come round again here and reach BuildPrimitive. BuildUnitPrimitive
        // must give no vertices for them, or they would be added twice.
        for (const tag_3DMF_OBJECT* shape : shapes) {
            if (state_.Failed()) return;
            AddRecord(shape->type == Object::Mesh      ? BuildMesh(*shape)
                      : shape->type == Object::TriMesh ? BuildTriMesh(*shape)
                                                       : BuildPrimitive(*shape));
        }
    }

private:
    void AddRecord(Geometry geometry) {
        // An empty geometry is how the builders say that there is nothing to add, so a layer is
        // marked as having data only once it holds a record.
        if (geometry.vertices.empty()) return;
        const RecordKind kind = geometry.IsMesh()      ? RecordKind::Mesh
                                : geometry.IsOutline() ? RecordKind::Outline
                                                       : RecordKind::Cloud;
        state_.AddGeometryRecord(&layer_, kind).geometry() = std::move(geometry);
        layer_.hasData = layer_.output = true;
        state_.CheckForUserAbort();
    }

    /// The file's polygons run anticlockwise.
    Geometry FinishPolygons(Geometry mesh) {
        if (mesh.faces.empty() || state_.Failed()) return {};
        BuildEdgesFromFaces(mesh);
        // Each polygon from BuildPolygons brings its own points, so neighbours repeat their common
        // corners: two triangles on one edge bring six points for four places.
        state_.RemoveDuplicates(mesh, layer_.name());
        FlipRecordFaces(mesh);
        return mesh;
    }

    Geometry BuildPolygons(const ShapeGroup& shapes) {
        Geometry mesh;
        PolygonIntake intake(state_, mesh, IntakeEdges::None);
        std::vector<int> corners;
        for (const tag_3DMF_OBJECT* shape : shapes) {
            const auto points = scene_.PointsOf(*shape);
            if ((shape->type != Object::Triangle && shape->type != Object::Polygon) || points.size() < 3) continue;
            corners.resize(points.size());
            // The corners are the indices just added: with 3 vertices in the mesh already, a
            // polygon of 4 points gets 3, 4, 5, 6.
            std::iota(corners.begin(), corners.end(), AddPoints(mesh, points));
            intake.AddPolygonToWorkArrays({.corners = corners});
        }
        return FinishPolygons(std::move(mesh));
    }

    Geometry BuildLines(const ShapeGroup& shapes) const {
        Geometry lines;
        for (const tag_3DMF_OBJECT* shape : shapes) {
            const auto points = scene_.PointsOf(*shape);
            if ((shape->type != Object::Line && shape->type != Object::PolyLine) || points.size() < 2) continue;
            // Each line is chained on its own before it is appended; chaining the collected points
            // would tie the end of one line to the start of the next.
            Geometry line;
            AddPoints(line, points);
            BuildChain(line, ChainEnds::Open);
            AppendGeometry(lines, line);
        }
        return lines;
    }

    Geometry BuildPoints(const ShapeGroup& shapes) const {
        Geometry cloud;
        for (const tag_3DMF_OBJECT* shape : shapes) {
            if (shape->type == Object::Point) AddPoints(cloud, scene_.PointsOf(*shape));
        }
        return cloud;
    }

    Geometry BuildMesh(const tag_3DMF_OBJECT& shape) {
        Geometry mesh;
        AddPoints(mesh, scene_.PointsOf(shape));
        PolygonIntake intake(state_, mesh, IntakeEdges::None);
        // The list holds a count and then that many corners, face after face: 3, 0, 1, 2, 4, 2, 1,
        // 3, 5 is a triangle and a quad. Each count has to fit in what is left of the list.
        for (auto rest = scene_.IndicesOf(shape); !rest.empty(); rest = rest.subspan(1 + rest[0])) {
            intake.AddPolygonToWorkArrays({.corners = rest.subspan(1, rest[0])});
        }
        return FinishPolygons(std::move(mesh));
    }

    Geometry BuildTriMesh(const tag_3DMF_OBJECT& shape) const {
        Geometry mesh;
        AddPoints(mesh, scene_.PointsOf(shape));
        for (auto rest = scene_.IndicesOf(shape); !rest.empty(); rest = rest.subspan(3)) {
            // A triangle with a corner outside the vertices is dropped and the rest are kept. The
            // list length must be a multiple of three.
            if (std::ranges::all_of(rest.first(3), [&](int corner) { return mesh.vertices.Contains(corner); })) {
                // The corners are turned round here because this path does not go through
                // FinishPolygons: 0, 1, 2 is stored as 2, 1, 0.
                mesh.faces.Append().c = {rest[2], rest[1], rest[0]};
            }
        }
        if (mesh.faces.empty()) return {};
        BuildEdgesFromFaces(mesh);
        return mesh;
    }

    Geometry BuildPrimitive(const tag_3DMF_OBJECT& shape) {
        Geometry mesh = BuildUnitPrimitive(shape);
        if (mesh.vertices.empty()) return mesh;
        if (shape.type == Object::Ellipsoid) state_.RemoveDuplicates(mesh, layer_.name());
        // One budget, sized from the file, serves all the layers, so many small primitives add up
        // against it.
        if (!budget_.Spend(mesh.faceCount())) state_.RaiseError();
        // The matrix is in the file's axes, so the change to model axes has to come after it.
        TransformGeometry(mesh, PrimitiveMatrix(scene_.PointsOf(shape)));
        for (tag_FVECTOR& vertex : mesh.vertices) vertex.position = ToModel(vertex.position);
        return mesh;
    }

    TTsrnBase& state_;
    const Scene& scene_;
    ExpansionBudget& budget_;
    tag_LAYER_DATA& layer_;
};

}  // namespace

void BuildLayers(TTsrnBase& state, const Scene& scene, std::size_t fileSize) {
    const std::vector<ShapeGroup> groups = MergeAttributeSets(scene);
    // Digits of the highest number: 11 groups are numbered 0 to 10 and need two. With no groups
    // the subtraction wraps, but then the loop does not run and the width goes unused.
    const int width = DecimalDigits(groups.size() - 1);
    const std::string& base = state.options.defaultLayerName;
    ExpansionBudget budget(fileSize);
    for (int number = 0; number < std::ssize(groups) && !state.Failed(); ++number) {
        tag_LAYER_DATA& layer =
            state.AddLayer(groups.size() == 1 ? base : NumberedLayerName(base, number, width), LayerReuse::AlwaysNew);
        // All members of a group have identical attributes, so the first can speak for the rest.
        ApplyAttributes(layer.material, groups[number].front()->attributes);
        LayerBuilder(state, scene, budget, layer).Build(groups[number]);
    }
}

}  // namespace tsrn::metafile
