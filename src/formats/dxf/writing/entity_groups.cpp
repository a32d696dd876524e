/*
 * Writes one entity as the groups that the chosen release understands. Write picks a method by the
 * entity's code; that method calls Begin for the shared groups and leading points and then adds
 * its own. The constructor settles beforehand whether the release is the newest and whether the
 * entity can be written flat, in which case one elevation replaces the z coordinates of its
 * points. Many values are left out when they equal their default, which the helpers at the end
 * decide.
 */
#include "formats/dxf/writing/entity_groups.h"

#include "core/state.h"
#include "core/text.h"
#include "formats/dxf/table_lookup.h"
#include "formats/dxf/writing/table_writer.h"

namespace tsrn::dxf {
namespace {

// The places of an entity's points.
constexpr int kBasePoint = 0;
constexpr int kAlignmentPoint = 1;      ///< Of a text.
constexpr int kFirstMeasuredPoint = 3;  ///< Of a dimension, whose points before it place its line and its text.

// Made for a single entity. It holds references to the state's data, the writer and the entity,
// and a view of the layer name, so these must outlive it.
class EntityGroups {
public:
    EntityGroups(const TTsrnBase& state, GroupWriter& groups, const Entity& entity, std::string_view layer)
        : model_(state.model()),
          options_(state.options.dxf),
          groups_(groups),
          entity_(entity),
          layer_(layer),
          isNewest_(options_.release == DxfOptions::Release::R11),
          isFlatland_(options_.release == DxfOptions::Release::R10Flatland && !entity.extrusion),
          elevation_(isFlatland_ ? FlattenEntity(entity) : std::nullopt) {}

    void Write() {
        using enum EntityCode;
        switch (entity_.code) {
            case Line:
            case Line3d: Begin(2); break;
            case Point:
                Begin(1);
                AngleIfAny(group::kRotation);
                break;
            case Circle:
                Begin(1);
                Real(group::kRadius);
                break;
            case Arc: WriteArc(); break;
            case Trace:
            case Solid:
            case Face3d: Begin(4); break;
            case Insert: WriteInsert(); break;
            case Text:
            case AttributeDefinition:
            case Attribute: WriteText(); break;
            case Dimension: WriteDimension(); break;
            case Shape: WriteShape(); break;
            // Returns at once because WritePolyline writes the extrusion itself, ahead of the
            // vertices; after the switch it would follow the end mark.
            case Polyline: return WritePolyline();
            default: return;
        }
        ExtrusionIfAny();
    }

private:
    /// The height of a level entity, which then stands for all its z coordinates.
    static std::optional<double> FlattenEntity(const Entity& entity) {
        using enum EntityCode;
        // The first point sets the height against which the others are measured. A polyline must
        // therefore have at least one node here.
        const double z = (entity.code == Polyline ? entity.nodes.front().position : entity.points[0]).z;
        const auto isLevel = [z](const Vec3& point) { return std::abs(point.z - z) < kSameValue; };
        const auto heightIf = [z](bool level) { return level ? std::optional(z) : std::nullopt; };
        switch (entity.code) {
            // Entities placed by a single point are level by nature, so they need no test.
            case Point:
            case Circle:
            case Arc:
            case Shape:
            case Insert: return z;
            case Line:
            case Line3d: return heightIf(isLevel(entity.points[1]));
            case Trace:
            case Solid: return heightIf(std::ranges::all_of(std::span(entity.points).first(4), isLevel));
            case Polyline: return heightIf(std::ranges::all_of(entity.nodes, isLevel, &tag_VERTEX_NODE::position));
            // The remaining kinds, such as texts, dimensions and 3D faces, keep three coordinates
            // even in a flat drawing.
            default: return std::nullopt;
        }
    }

    void WriteArc() {
        Begin(1);
        for (const int code : {group::kRadius, group::kStartAngle, group::kEndAngle}) Real(code);
    }

    void WriteInsert() {
        // No points yet, since the flag and the block's name go before the insertion point.
        Begin(0);
        if (entity_.entitiesFollow != 0) groups_.WriteGroupInt(group::kEntitiesFollow, entity_.entitiesFollow);
        groups_.WriteGroupString(group::kName, entity_.name);
        OnePoint(kBasePoint);
        WidthFactor();
        for (const int code : {group::kScaleY, group::kScaleZ}) {
            // Compared directly with 1, so a scale of zero is still written, which RealIfAny would
            // leave out.
            if (RealOf(code) != 1) Real(code);
        }
        AngleIfAny(group::kRotation);
        if (entity_.columnCount() != 1) Integer(group::kColumnCount);
        // A row count of zero is left out as well as one of 1.
        if (entity_.rowCount() != 1) IntegerIfAny(group::kRowCount);
        RealIfAny(group::kColumnSpacing);
        RealIfAny(group::kRowSpacing);
    }

    void WriteText() {
        const bool isPlain = entity_.code == EntityCode::Text;
        Begin(1);
        Real(group::kHeight);
        groups_.WriteGroupString(group::kText, entity_.text);
        if (entity_.code == EntityCode::AttributeDefinition)
            groups_.WriteGroupString(group::kSecondText, entity_.secondText);
        if (!isPlain) {
            groups_.WriteGroupString(group::kName, entity_.name);
            Integer(group::kFlags);
            IntegerIfAny(group::kFieldLength);
        }
        LetterShape();
        Style();
        IntegerIfAny(group::kGenerationFlags);
        IntegerIfAny(group::kAlignment);
        // Only the newest release gets this group for a plain text.
        if (isPlain && isNewest_) IntegerIfAny(group::kVerticalAlignment);
        // The second point is written only when a justification uses it. For a plain text the
        // vertical one counts just in the newest release, in step with the group above; for
        // attributes it counts in all releases.
        if (entity_.horizontalJustification() != 0 || (entity_.verticalJustification() != 0 && (isNewest_ || !isPlain)))
            OnePoint(kAlignmentPoint);
    }

    void WriteShape() {
        Begin(1);
        Real(group::kHeight);
        groups_.WriteGroupString(group::kName, entity_.name);
        LetterShape();
    }

    void WriteDimension() {
        Begin(0);
        groups_.WriteGroupString(group::kName, entity_.name);
        if (isNewest_ && !entity_.secondText.empty()) groups_.WriteGroupString(group::kSecondText, entity_.secondText);
        // The points go out in two runs: 0 to 2 before the flags and the text, and those from 3 on
        // after them.
        Points(0, kFirstMeasuredPoint);
        Integer(group::kFlags);
        if (!entity_.text.empty()) groups_.WriteGroupString(group::kText, entity_.text);
        Points(kFirstMeasuredPoint, static_cast<int>(entity_.points.size()));
        Real(group::kLeaderLength);
        Real(group::kRotation);
        AngleIfAny(group::kHorizontalDirection);
        // The two angles below are written for the newest release alone.
        if (!isNewest_) return;
        RealIfAny(group::kExtensionLineAngle);
        RealIfAny(group::kTextRotation);
    }

    void WritePolyline() {
        Begin(0);
        groups_.WriteGroupInt(group::kEntitiesFollow, 1);
        // In a flat drawing, only a polyline whose flags reach kSpatial gets a base point. A level
        // one has its height from the elevation group in Begin.
        if (!isFlatland_ || entity_.flags() >= kSpatial) OnePoint(kBasePoint);
        IntegerIfAny(group::kFlags);
        // Has to come before the first vertex, as the groups after that belong to the vertices.
        ExtrusionIfAny();
        Widths(entity_.startWidth(), entity_.endWidth());
        for (const int code :
             {group::kMeshRows, group::kMeshColumns, group::kSmoothRows, group::kSmoothColumns, group::kSmoothSurface})
            IntegerIfAny(code);
        for (const tag_VERTEX_NODE& node : entity_.nodes) WriteVertex(node);
        groups_.Start("SEQEND", layer_);
        // Elevation and thickness are repeated on each vertex and on the end mark, not only on the
        // polyline itself.
        Heights();
    }

    void WriteVertex(const tag_VERTEX_NODE& node) {
        groups_.Start("VERTEX", layer_);
        Heights();
        groups_.Point(node.position, 0, axes());
        Widths(node.startWidth, node.endWidth);
        if (node.bulge != 0) groups_.WriteGroupReal(group::kBulge, node.bulge);
        if (node.flags != 0) groups_.WriteGroupInt(group::kFlags, node.flags);
        RealIfAny(group::kAngle, node.tangent);
        // The flags must equal kFaceRecord exactly. A polyface's other vertices carry positions
        // only and get no indices.
        if (!entity_.IsPolyface() || node.flags != kFaceRecord) return;
        int code = group::kFaceIndex;
        // The group code rises by one per index, so the third goes to kFaceIndex + 2.
        for (const int index : node.faceIndices) groups_.WriteGroupInt(code++, index);
    }

    /// The groups that all entities share, and the first points.
    void Begin(int pointCount) {
        // The newest release has one name for both kinds of line, so a Line3d is written there as
        // a Line.
        groups_.Start(EntityName(isNewest_ && entity_.code == EntityCode::Line3d ? EntityCode::Line : entity_.code),
                      layer_);
        if (!entity_.lineType.empty()) {
            const tag_DXF_LTYPE* lineType = FindByName(model_.dxfLtypes, entity_.lineType);
            // A line type that the table holds but does not mark as used is replaced by the
            // continuous one. A name that the table lacks is kept as it is.
            groups_.WriteGroupString(
                group::kLineType, lineType && !lineType->used ? kContinuousLine : std::string_view(entity_.lineType));
        }
        Heights();
        if (entity_.color != kColorByLayer) groups_.WriteGroupInt(group::kColor, entity_.color);
        if (isNewest_ && entity_.paperSpace != 0) groups_.WriteGroupInt(group::kPaperSpace, entity_.paperSpace);
        Points(0, pointCount);
    }

    void Heights() {
        // Without an elevation the value is 0, which RealIfAny leaves out. A level entity at
        // height 0 therefore has neither this group nor z coordinates.
        RealIfAny(group::kElevation, elevation_.value_or(0));
        RealIfAny(group::kThickness, entity_.thickness);
    }

    void Widths(double start, double end) {
        if (start > kNoWidth) groups_.WriteGroupReal(group::kStartWidth, start);
        if (end > kNoWidth) groups_.WriteGroupReal(group::kEndWidth, end);
    }

    void LetterShape() {
        AngleIfAny(group::kRotation);
        WidthFactor();
        AngleIfAny(group::kSlant);
    }

    void WidthFactor() {
        // Leaves out the default of 1, and through RealIfAny a factor of about zero too.
        if (entity_.widthFactor() != 1) RealIfAny(group::kWidthFactor);
    }

    void Style() {
        const tag_DXF_STYLE* style = FindByName(model_.dxfStyles, entity_.textStyle);
        // A file of entities alone has no table of styles, so a style name would refer to nothing
        // there.
        if (!style || !style->used || options_.sections == DxfOptions::Sections::EntitiesOnly) return;
        if (!EqualsNoCase(style->name, "STANDARD")) groups_.WriteGroupString(group::kTextStyle, style->name);
    }

    void ExtrusionIfAny() {
        if (entity_.extrusion) groups_.Extrusion(*entity_.extrusion);
    }

    void OnePoint(int number) { groups_.Point(entity_.points[number], number, axes()); }
    void Points(int first, int end) {
        for (int number = first; number < end; ++number) OnePoint(number);
    }

    // The entity's own value of a group, by its code.
    double RealOf(int code) const {
        // Codes below kAngle index the reals and the others the angles, each counted from the
        // first code of its range: kReal + 2 reads reals[2]. The code must lie within one of the
        // two arrays.
        return code < group::kAngle ? entity_.reals[code - group::kReal] : entity_.angles[code - group::kAngle];
    }
    int IntegerOf(int code) const { return entity_.integers[code - group::kInteger]; }
    void Real(int code) { groups_.WriteGroupReal(code, RealOf(code)); }
    void RealIfAny(int code) { RealIfAny(code, RealOf(code)); }
    void AngleIfAny(int code) {
        constexpr double kLeastAngle = 1e-6;
        // An angle such as 5e-7 counts as zero and is left out.
        if (std::abs(RealOf(code)) >= kLeastAngle) Real(code);
    }
    void Integer(int code) { groups_.WriteGroupInt(code, IntegerOf(code)); }
    void IntegerIfAny(int code) {
        if (IntegerOf(code) != 0) Integer(code);
    }

    // Takes the value from the caller, for those kept outside the entity's arrays, such as the
    // thickness or a node's tangent.
    void RealIfAny(int code, double value) {
        if (std::abs(value) > kNegligible) groups_.WriteGroupReal(code, value);
    }

    // Must agree with Heights: z is dropped from the points exactly when there is an elevation to
    // stand for it.
    int axes() const { return elevation_ ? 2 : 3; }

    // Members are initialised in the order of these declarations. isFlatland_ reads options_ and
    // entity_, and elevation_ reads isFlatland_, so each must stay below what it uses.
    const tag_OBJECT_DATA& model_;
    const DxfOptions& options_;
    GroupWriter& groups_;
    const Entity& entity_;
    std::string_view layer_;
    bool isNewest_;
    bool isFlatland_;
    std::optional<double> elevation_;
};

}  // namespace

void WriteEntityGroups(const TTsrnBase& state, GroupWriter& groups, const Entity& entity, std::string_view layer) {
    EntityGroups(state, groups, entity, layer).Write();
}

}  // namespace tsrn::dxf
