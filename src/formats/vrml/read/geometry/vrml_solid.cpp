/*
 * Turns a geometry node into a solid, or into null when nothing can be drawn. The settings common
 * to all kinds are read first, because the builder chosen by the node's kind may replace them.
 * Empty records are then removed, and the cost is taken from what is left.
 */
#include "formats/vrml/read/geometry/vrml_solid.h"

#include "core/numbers.h"

namespace tsrn::vrml {
namespace {

constexpr int kRedShift = 16;
constexpr int kGreenShift = 8;

std::uint64_t CostOf(const Solid& solid) {
    constexpr int kEdgesPerUnit = 4;
    // A layer is charged for each record or each face colour, whichever are more.
    std::uint64_t cost = ExpansionBudget::kLayerCost * std::max(solid.records.size(), solid.faceColors.size());
    for (const auto& record : solid.records) {
        // The largest count decides: 12 faces, 8 vertices and 18 edges cost max(12, 8, 18 / 4 = 4)
        // = 12.
        cost += std::max({record->faceCount(), record->vertexCount(), record->edgeCount() / kEdgesPerUnit});
    }
    return cost;
}

}  // namespace

tag_DXF_DATA& Solid::AddRecord(RecordKind kind) {
    // Held by pointer, so a returned reference stays valid when more records are added.
    records.push_back(std::make_unique<tag_DXF_DATA>());
    records.back()->kind = kind;
    return *records.back();
}

int CodeOfColor(const Rgb& color) {
    return UnitToByte(color.r) << kRedShift | UnitToByte(color.g) << kGreenShift | UnitToByte(color.b);
}

Rgb ColorOfCode(int code) {
    const auto component = [code](int shift) { return ByteToUnit(code >> shift & kMaxColorByte); };
    return {component(kRedShift), component(kGreenShift), component(0)};
}

std::shared_ptr<Solid> SolidBuilder::Build(const GeometryNode& node) {
    auto solid = std::make_shared<Solid>();
    solid->doubleSided = !node.fields.Bool("solid");
    solid->creaseAngle = DoubleToFloat(node.fields.Real("creaseAngle", 0));
    switch (node.kind) {
        case NodeKind::FaceSet: BuildIndexedFaceSet(node, *solid); break;
        case NodeKind::LineSet: BuildIndexedLineSet(node, *solid); break;
        case NodeKind::PointSet: BuildPointSet(node, *solid); break;
        case NodeKind::ElevationGrid: BuildElevationGrid(node, *solid); break;
        case NodeKind::Extrusion: BuildExtrusion(node, *solid); break;
        case NodeKind::Text: BuildText(node, *solid); break;
        default: MakePrimitive(node, *solid); break;
    }
    std::erase_if(solid->records, [](const auto& record) {
        return record->vertices.empty() || (record->kind == RecordKind::Mesh && record->faces.empty());
    });
    solid->cost = CostOf(*solid);
    return solid->records.empty() ? nullptr : solid;
}

}  // namespace tsrn::vrml
