// One entity of a drawing, as its groups give it.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/dxf_entity_code.h"
#include "core/geometry_record.h"
#include "core/vector_maths.h"

namespace tsrn::dxf {

EntityCode EntityCodeOf(std::string_view name);
std::string_view EntityName(EntityCode code);

/// The bits of a polyline's flags.
enum PolylineFlag { kClosed = 1, kSpatial = 8, kPolygonMesh = 16, kClosedInN = 32, kPolyface = 64 };

/// The flags of a vertex: a bit, and then whole values.
enum VertexFlags { kSplineFrameVertex = 16, kPolygonMeshVertex = 64, kFaceRecord = 128, kPolyfaceVertex = 192 };

/// A bit of a layer's flags.
inline constexpr int kFrozenLayer = 1;

/// The bits of an attribute's flags.
enum AttributeFlag { kHiddenAttribute = 1, kConstantAttribute = 2 };

/// The bits of a text's generation flags.
enum TextGeneration { kBackwards = 2, kUpsideDown = 4 };

// Colours that are not pens.
inline constexpr int kColorByBlock = 0;
inline constexpr int kColorByLayer = 256;

/// The width of a polyline or a vertex that gives none.
inline constexpr double kNoWidth = -1;

/// A thickness or a bulge counts only when it is larger than this.
inline constexpr double kNegligible = 1e-9;
/// Two coordinates that differ by less are the same number, written twice.
inline constexpr double kSameValue = 1e-12;

struct tag_VERTEX_NODE {
    Vec3 position;
    double startWidth = kNoWidth;
    double endWidth = kNoWidth;
    double bulge = 0;
    double tangent = 0;
    int flags = 0;
    std::array<int, 4> faceIndices{};  ///< From 1; negative where the side that follows is hidden.
};

struct Entity {
    /// With the values that the kind has where a group is missing.
    explicit Entity(EntityCode kind = EntityCode::Unknown);

    EntityCode code;
    std::optional<std::string> layerName;  ///< 8
    std::string text;                      ///< 1
    std::string name;                      ///< 2: of a block, a shape or an attribute
    std::string secondText;                ///< 3
    std::string lineType;                  ///< 6
    std::string textStyle;                 ///< 7
    std::array<Vec3, 7> points{};          ///< 10 to 16
    bool hasFourthPoint = false;
    double elevation = 0;            ///< 38
    double thickness = 0;            ///< 39
    std::array<double, 6> reals{};   ///< 40 to 45
    std::array<double, 4> angles{};  ///< 50 to 53
    bool invisible = false;          ///< 60
    int color = kColorByLayer;       ///< 62
    int entitiesFollow = 0;          ///< 66
    int paperSpace = 0;              ///< 67
    std::array<int, 6> integers{};   ///< 70 to 75
    std::optional<Vec3> extrusion;   ///< 210
    std::vector<tag_VERTEX_NODE> nodes;

    int flags() const { return integers[0]; }
    bool IsThick() const { return std::abs(thickness) > kNegligible; }

    // CIRCLE, ARC and ELLIPSE.
    double radius() const { return reals[0]; }
    double startAngle() const { return angles[0]; }
    double endAngle() const { return angles[1]; }
    double axisRatio() const { return reals[0]; }
    double startParameter() const { return reals[1]; }
    double endParameter() const { return reals[2]; }

    // Texts and INSERT.
    double rotation() const { return angles[0]; }
    double height() const { return reals[0]; }
    double widthFactor() const { return reals[1]; }
    int generationFlags() const { return integers[1]; }
    int horizontalJustification() const { return integers[2]; }
    int verticalJustification() const { return integers[3]; }
    Vec3 scale() const { return {reals[1], reals[2], reals[3]}; }
    double columnSpacing() const { return reals[4]; }
    double rowSpacing() const { return reals[5]; }
    int columnCount() const { return integers[0]; }
    int rowCount() const { return integers[1]; }

    // Polylines.
    double startWidth() const { return reals[0]; }
    double endWidth() const { return reals[1]; }
    double constantWidth() const { return reals[3]; }
    int meshRows() const { return integers[1]; }
    int meshColumns() const { return integers[2]; }
    bool IsPolygonMesh() const {
        return meshRows() != 0 && meshColumns() != 0 && (flags() & (kSpatial | kPolygonMesh));
    }
    bool IsPolyface() const { return !IsPolygonMesh() && (flags() & kPolyface); }
};

/// What a record holds in place of geometry when a drawing is read only to be written as DXF again.
struct SavedEntity final : DxfEntityData {
    explicit SavedEntity(Entity read) : entity(std::move(read)) {}
    Entity entity;
};

}  // namespace tsrn::dxf
