#include "formats/dxf/writing/entity_groups.h"

#include "core/state.h"
#include "core/text.h"
#include "formats/dxf/table_lookup.h"
#include "formats/dxf/writing/table_writer.h"

namespace tsrn::dxf {
namespace {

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
                AngleIfAny(0);
                break;
            case Circle:
                Begin(1);
                Real(0);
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
            case Polyline: return WritePolyline();
            default: return;
        }
        ExtrusionIfAny();
    }

private:
    /// The height of a level entity, which then stands for all its z coordinates.
    static std::optional<double> FlattenEntity(const Entity& entity) {
        using enum EntityCode;
        const double z = (entity.code == Polyline ? entity.nodes.front().position : entity.points[0]).z;
        const auto isLevel = [z](const Vec3& point) { return std::abs(point.z - z) < kSameValue; };
        const auto heightIf = [z](bool level) { return level ? std::optional(z) : std::nullopt; };
        switch (entity.code) {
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
            default: return std::nullopt;
        }
    }

    void WriteArc() {
        Begin(1);
        Real(0);
        groups_.WriteGroupReal(group::kAngle, entity_.startAngle());
        groups_.WriteGroupReal(group::kAngle + 1, entity_.endAngle());
    }

    void WriteInsert() {
        Begin(0);
        if (entity_.entitiesFollow != 0) groups_.WriteGroupInt(group::kEntitiesFollow, entity_.entitiesFollow);
        groups_.WriteGroupString(group::kName, entity_.name);
        Points(0, 1);
        WidthFactor();
        for (const int scale : {2, 3}) {
            if (entity_.reals[scale] != 1) Real(scale);
        }
        AngleIfAny(0);
        if (entity_.columnCount() != 1) Integer(0);
        if (entity_.rowCount() != 1) IntegerIfAny(1);
        for (const int spacing : {4, 5}) RealIfAny(group::kReal + spacing, entity_.reals[spacing]);
    }

    void WriteText() {
        const bool isPlain = entity_.code == EntityCode::Text;
        Begin(1);
        Real(0);
        groups_.WriteGroupString(group::kText, entity_.text);
        if (entity_.code == EntityCode::AttributeDefinition)
            groups_.WriteGroupString(group::kSecondText, entity_.secondText);
        if (!isPlain) {
            groups_.WriteGroupString(group::kName, entity_.name);
            Integer(0);
            IntegerIfAny(3);
        }
        LetterShape();
        Style();
        IntegerIfAny(1);
        IntegerIfAny(2);
        if (isPlain && isNewest_) IntegerIfAny(3);
        if (entity_.horizontalJustification() != 0 || (entity_.verticalJustification() != 0 && (isNewest_ || !isPlain)))
            Points(1, 2);
    }

    void WriteShape() {
        Begin(1);
        Real(0);
        groups_.WriteGroupString(group::kName, entity_.name);
        LetterShape();
    }

    void WriteDimension() {
        Begin(0);
        groups_.WriteGroupString(group::kName, entity_.name);
        if (isNewest_ && !entity_.secondText.empty()) groups_.WriteGroupString(group::kSecondText, entity_.secondText);
        Points(0, 3);
        Integer(0);
        if (!entity_.text.empty()) groups_.WriteGroupString(group::kText, entity_.text);
        Points(3, static_cast<int>(entity_.points.size()));
        Real(0);
        groups_.WriteGroupReal(group::kAngle, entity_.rotation());
        AngleIfAny(1);
        if (!isNewest_) return;
        for (const int angle : {2, 3}) RealIfAny(group::kAngle + angle, entity_.angles[angle]);
    }

    void WritePolyline() {
        Begin(0);
        groups_.WriteGroupInt(group::kEntitiesFollow, 1);
        if (!isFlatland_ || entity_.flags() >= kSpatial) Points(0, 1);
        IntegerIfAny(0);
        ExtrusionIfAny();
        Widths(entity_.startWidth(), entity_.endWidth());
        for (int index = 1; index < std::ssize(entity_.integers); ++index) IntegerIfAny(index);
        for (const tag_VERTEX_NODE& node : entity_.nodes) WriteVertex(node);
        groups_.Start("SEQEND", layer_);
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
        if (!entity_.IsPolyface() || node.flags != kFaceRecord) return;
        int code = group::kFaceIndex;
        for (const int index : node.faceIndices) groups_.WriteGroupInt(code++, index);
    }

    /// The groups that all entities share, and the first points.
    void Begin(int pointCount) {
        groups_.Start(EntityName(isNewest_ && entity_.code == EntityCode::Line3d ? EntityCode::Line : entity_.code),
                      layer_);
        if (!entity_.lineType.empty()) {
            const tag_DXF_LTYPE* lineType = FindByName(model_.dxfLtypes, entity_.lineType);
            groups_.WriteGroupString(
                group::kLineType, lineType && !lineType->used ? kContinuousLine : std::string_view(entity_.lineType));
        }
        Heights();
        if (entity_.color != 0) groups_.WriteGroupInt(group::kColor, entity_.color);
        if (isNewest_ && entity_.paperSpace != 0) groups_.WriteGroupInt(group::kPaperSpace, entity_.paperSpace);
        Points(0, pointCount);
    }

    void Heights() {
        RealIfAny(group::kElevation, elevation_.value_or(0));
        RealIfAny(group::kThickness, entity_.thickness);
    }

    void Widths(double start, double end) {
        if (start > kNoWidth) groups_.WriteGroupReal(group::kStartWidth, start);
        if (end > kNoWidth) groups_.WriteGroupReal(group::kEndWidth, end);
    }

    /// The rotation, the width and the slant.
    void LetterShape() {
        AngleIfAny(0);
        WidthFactor();
        AngleIfAny(1);
    }

    void WidthFactor() {
        if (entity_.widthFactor() != 1) RealIfAny(group::kWidthFactor, entity_.widthFactor());
    }

    void Style() {
        const tag_DXF_STYLE* style = FindByName(model_.dxfStyles, entity_.textStyle);
        if (!style || !style->used || options_.sections == DxfOptions::Sections::EntitiesOnly) return;
        if (!EqualsNoCase(style->name, "STANDARD")) groups_.WriteGroupString(group::kTextStyle, style->name);
    }

    void ExtrusionIfAny() {
        if (entity_.extrusion) groups_.Extrusion(*entity_.extrusion);
    }

    void Points(int first, int end) {
        for (int number = first; number < end; ++number) groups_.Point(entity_.points[number], number, axes());
    }

    void Real(int index) { groups_.WriteGroupReal(group::kReal + index, entity_.reals[index]); }
    void RealIfAny(int code, double value) {
        if (std::abs(value) > kNegligible) groups_.WriteGroupReal(code, value);
    }
    void AngleIfAny(int index) {
        constexpr double kLeastAngle = 1e-6;
        if (std::abs(entity_.angles[index]) >= kLeastAngle)
            groups_.WriteGroupReal(group::kAngle + index, entity_.angles[index]);
    }
    void Integer(int index) { groups_.WriteGroupInt(group::kInteger + index, entity_.integers[index]); }
    void IntegerIfAny(int index) {
        if (entity_.integers[index] != 0) Integer(index);
    }

    int axes() const { return elevation_ ? 2 : 3; }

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
