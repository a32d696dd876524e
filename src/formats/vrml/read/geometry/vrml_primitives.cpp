// Cube, Box, Cone, Cylinder and Sphere.
#include "core/matrix.h"
#include "core/numbers.h"
#include "core/state.h"
#include "formats/vrml/read/geometry/vrml_solid.h"
#include "processing/geometry_append.h"
#include "processing/primitives/record_placement.h"
#include "processing/primitives/unit_solids.h"
#include "tsrn/settings.h"

namespace tsrn::vrml {
namespace {

/// Textures wrap from the back, which is -z.
constexpr double kSeamDegrees = 270;
// Width, height and depth when the node gives none, in the file's units.
constexpr double kDefaultExtent = 2;

Vec3 HalfExtents(const GeometryNode& node) {
    const NodeFields& fields = node.fields;
    const double height = fields.Real("height", kDefaultExtent);
    if (node.kind == NodeKind::Box) {
        const Vec3 cubeSize{fields.Real("width", kDefaultExtent), height, fields.Real("depth", kDefaultExtent)};
        // The separate width, height and depth only serve as the fallback for `size`, so one
        // expression covers both ways to write a box. Width 4, no height and depth 6 give (4, 2,
        // 6) / 2 = (2, 1, 3).
        return fields.Vector("size", cubeSize) / 2;
    }
    const double radius = fields.Real(node.kind == NodeKind::Cone ? "bottomRadius" : "radius", 1);
    // A sphere takes its radius on y too and ignores the height. A cone with bottomRadius 3 and
    // height 4 gives (3, 2, 3).
    return {radius, node.kind == NodeKind::Sphere ? radius : height / 2, radius};
}

float CreaseAngleOf(NodeKind kind, const VrmlOptions& options) {
    switch (kind) {
        case NodeKind::Cone: return DoubleToFloat(options.creaseAngles[TSRN_PRIMITIVE_CONE]);
        case NodeKind::Cylinder: return DoubleToFloat(options.creaseAngles[TSRN_PRIMITIVE_CYLINDER]);
        case NodeKind::Sphere: return DoubleToFloat(options.creaseAngles[TSRN_PRIMITIVE_SPHERE]);
        default: return 0;
    }
}

}  // namespace

// Works on a copy of the cached prototype, so the scale and texture of one node don't reach the
// next. At sphere level 0 just the shape is swapped for a box; extents and crease angle still
// follow `node.kind`, which gives a cube of half-edge `radius`.
void SolidBuilder::MakePrimitive(const GeometryNode& node, Solid& solid) {
    const VrmlOptions& options = reading_.state.options.vrml;
    const bool isCoarsestSphere = node.kind == NodeKind::Sphere && options.sphereLevel == 0;
    tag_DXF_DATA& mesh = solid.AddRecord(RecordKind::Mesh);
    mesh.geometry() = Prototype(isCoarsestSphere ? NodeKind::Box : node.kind, PartsOf(node));
    // Replaces the angle that `Build` read from the node.
    solid.creaseAngle = CreaseAngleOf(node.kind, options);

    for (tag_FVECTOR& vertex : mesh.vertices) vertex = {.position = ToVec3(ToVec3f(vertex.position))};
    TransformGeometry(mesh, Mat4Scale(HalfExtents(node)));
    for (tag_CONNECT& face : mesh.faces) {
        // The prototype is shared by textured and plain nodes, so whether the coordinates count is
        // settled here, on the copy.
        face.hasUV = node.IsTextured();
        if (!face.hasUV) face.uv = {};
    }
    if (node.IsTextured()) ApplyTextureTransform(node.appearance.textureTransform, mesh);
}

// A solid that asks for no part gets them all.
SolidBuilder::Parts SolidBuilder::PartsOf(const GeometryNode& node) const {
    const auto has = [&](std::string_view field, std::string_view keyword) {
        if (reading_.version == Version::Two) return node.fields.Bool(field);
        const auto mask = node.fields.Words("parts");
        return std::ranges::count(mask, keyword) + std::ranges::count(mask, "ALL") != 0;
    };
    const bool canHaveTop = node.kind != NodeKind::Cone;
    // A cone has no top, so one whose mask names just TOP ends up with no part and gets side and
    // bottom below.
    const Parts parts{canHaveTop && has("top", "TOP"), has("side", "SIDES"), has("bottom", "BOTTOM")};
    return parts == Parts{} ? Parts{canHaveTop, true, true} : parts;
}

const Geometry& SolidBuilder::Prototype(NodeKind kind, Parts parts) {
    // The entry is made before the mesh is built. If building fails or the budget runs out, an
    // empty mesh stays cached, and later nodes with the same key get it without another try.
    const auto [entry, isNew] = prototypes_.try_emplace({kind, parts});
    Geometry& mesh = entry->second;
    if (!isNew) return mesh;
    if (kind == NodeKind::Box) return mesh = UnitBox();
    mesh = kind == NodeKind::Sphere ? BuildSpherePrototype() : BuildRoundPrototype(kind, parts);
    if (!reading_.Failed()) reading_.state.RemoveDuplicates(mesh, "PROTOSPHERE");
    return mesh;
}

Geometry SolidBuilder::BuildSpherePrototype() {
    constexpr std::uint64_t kFacesPerLevelSquared = 8;
    constexpr int kLevelBeyondAnyBudget = 1 << 20;
    const int level = std::min(reading_.state.options.vrml.sphereLevel, kLevelBeyondAnyBudget);
    // Level 3 asks for 8 * 3 * 3 = 72 faces. The cap on the level keeps this product within 64
    // bits, and testing for less than 1 first keeps a negative level from wrapping to a huge one.
    if (level < 1 || !reading_.Spend(kFacesPerLevelSquared * level * level)) return {};
    return UnitSphere(level, kSeamDegrees);
}

Geometry SolidBuilder::BuildRoundPrototype(NodeKind kind, Parts parts) {
    constexpr std::uint64_t kMostFacesPerSide = 4;
    const VrmlOptions& options = reading_.state.options.vrml;
    const bool isCone = kind == NodeKind::Cone;
    const int sides = isCone ? options.coneSegments : options.cylinderSegments;
    Geometry mesh;
    // The budget is asked before anything is built, at the same price whichever parts are wanted:
    // 32 sides cost 128.
    if (sides < 1 || !reading_.Spend(kMostFacesPerSide * sides)) return mesh;
    if (parts.top) AppendGeometry(mesh, UnitCap(SolidEnd::Top, sides, kSeamDegrees));
    if (parts.side) AppendGeometry(mesh, (isCone ? UnitConeSide : UnitCylinderSide)(sides, kSeamDegrees));
    if (parts.bottom) AppendGeometry(mesh, UnitCap(SolidEnd::Bottom, sides, kSeamDegrees));
    return mesh;
}

}  // namespace tsrn::vrml
