/*
 * Gathers the groups of one entity into an Entity. ReadEntity chooses the path by the entity's
 * code: polylines collect nodes, unknown entities are skipped, and the others go field by field
 * through ReadEntityField. Each loop runs until NextField fails, which leaves the reader on the
 * next start or at the end of the file. Only then are a missing fourth corner and the elevation
 * worked into the points, since their groups may come in any order.
 */
#include "formats/dxf/reading/entity_parser.h"

#include <algorithm>

namespace tsrn::dxf {
namespace {

constexpr int kFaceCorners = 4;

/// The item of `values` that a code stands for, where `firstCode` stands for the first; null for any other code.
template <class Array>
auto* ItemForCode(Array& values, int firstCode, int code) {
    return code >= firstCode && code - firstCode < std::ssize(values) ? &values[code - firstCode] : nullptr;
}

// A repeated group does not replace a value that is already there, unlike the layer, line type and
// text style, where the last one counts.
void KeepFirst(std::string& field, std::string_view value) {
    if (field.empty()) field = value;
}

bool ReadCoordinate(const GroupReader& groups, Entity& entity) {
    constexpr int kFourthPoint = 3;
    // With an axis step of 10, code 21 gives axis 21 / 10 - 1 = 1 and point 21 % 10 = 1, the y of
    // the second point. Codes below 10 give axis -1 and are refused, and a point beyond the array
    // leaves the code to the caller.
    const int axis = groups.code() / group::kAxisStep - 1;
    const int point = groups.code() % group::kAxisStep;
    if (axis < 0 || axis > 2 || point >= std::ssize(entity.points)) return false;
    entity.points[point][axis] = groups.real();
    entity.hasFourthPoint = entity.hasFourthPoint || point == kFourthPoint;
    return true;
}

void ReadEntityField(const GroupReader& groups, Entity& entity) {
    if (ReadCoordinate(groups, entity)) return;
    const int code = groups.code();
    switch (code) {
        case group::kText: return KeepFirst(entity.text, groups.text());
        case group::kName: return KeepFirst(entity.name, groups.name());
        case group::kSecondText: return KeepFirst(entity.secondText, groups.text());
        case group::kLineType: entity.lineType = groups.name(); return;
        case group::kTextStyle: entity.textStyle = groups.name(); return;
        case group::kLayer: entity.layerName = groups.name(); return;
        case group::kElevation: entity.elevation = groups.real(); return;
        case group::kThickness: entity.thickness = groups.real(); return;
        case group::kInvisible: entity.invisible = groups.integer() != 0; return;
        case group::kColor: entity.color = groups.integer(); return;
        case group::kEntitiesFollow: entity.entitiesFollow = groups.integer(); return;
        case group::kPaperSpace: entity.paperSpace = groups.integer(); return;
        case group::kExtrusionX:
        case group::kExtrusionY:
        case group::kExtrusionZ:
            // The first component met creates the vector, and the others fill it in any order:
            // codes 210, 220 and 230 give the indices 0, 1 and 2.
            if (!entity.extrusion) entity.extrusion.emplace();
            (*entity.extrusion)[(code - group::kExtrusionX) / group::kAxisStep] = groups.real();
            return;
    }
    if (double* real = ItemForCode(entity.reals, group::kReal, code)) *real = groups.real();
    if (double* angle = ItemForCode(entity.angles, group::kAngle, code)) *angle = groups.real();
    // The cast keeps the low 16 bits, so a value of -1 is stored as 65535.
    if (int* integer = ItemForCode(entity.integers, group::kInteger, code))
        *integer = static_cast<std::uint16_t>(groups.integer());
}

void ReadOwnFields(GroupReader& groups, Entity& entity) {
    while (groups.NextField()) {
        // An embedded object uses the same codes as the entity around it, so reading on would
        // overwrite fields already filled.
        if (groups.code() == group::kEmbeddedObject) return groups.SkipFields();
        ReadEntityField(groups, entity);
    }
}

/// The groups that a VERTEX and a point of an LWPOLYLINE share. False for any other.
bool ReadFlatNodeField(const GroupReader& groups, tag_VERTEX_NODE& node) {
    switch (groups.code()) {
        case group::kX: node.position.x = groups.real(); return true;
        case group::kY: node.position.y = groups.real(); return true;
        case group::kStartWidth: node.startWidth = groups.real(); return true;
        case group::kEndWidth: node.endWidth = groups.real(); return true;
        case group::kBulge: node.bulge = groups.real(); return true;
        default: return false;
    }
}

tag_VERTEX_NODE ReadVertex(GroupReader& groups) {
    tag_VERTEX_NODE node;
    while (groups.NextField()) {
        if (ReadFlatNodeField(groups, node)) continue;
        const int code = groups.code();
        if (code == group::kZ) node.position.z = groups.real();
        if (code == group::kAngle) node.tangent = groups.real();
        if (code == group::kFlags) node.flags = groups.integer();
        if (int* index = ItemForCode(node.faceIndices, group::kFaceIndex, code)) *index = groups.integer();
    }
    return node;
}

bool ReadPolyline(GroupReader& groups, Entity& polyline) {
    while (groups.NextField()) {
        // The z of a polyline's own point is the height of all its nodes. Kept as the elevation,
        // it reaches them through ApplyElevation; as a coordinate it would end in points[0], away
        // from the nodes.
        if (groups.code() == group::kZ) {
            polyline.elevation = groups.real();
        } else {
            ReadEntityField(groups, polyline);
        }
    }
    while (groups.text() == EntityName(EntityCode::Vertex)) polyline.nodes.push_back(ReadVertex(groups));
    // The reader stays on the foreign start, so the next call of ReadEntity begins there and only
    // this polyline is reported as cut off.
    if (groups.text() != EntityName(EntityCode::EndSequence)) return false;
    groups.SkipFields();
    return true;
}

void ReadLwPolyline(GroupReader& groups, Entity& polyline) {
    // Without a vertex count there is no limit. Points beyond an announced count go to `surplus`:
    // with a count of 2, the third x and the groups after it are read but not kept.
    int announced = std::numeric_limits<int>::max();
    tag_VERTEX_NODE surplus;
    tag_VERTEX_NODE* node = nullptr;
    while (groups.NextField()) {
        if (groups.code() == group::kVertexCount) announced = groups.integer();
        // An x opens each point, and the pointer is renewed with it, so growth of the nodes cannot
        // leave it stale.
        if (groups.code() == group::kX)
            node = std::ssize(polyline.nodes) < announced ? &polyline.nodes.emplace_back() : &surplus;
        // Before the first x there is no node, so widths and the like go to the polyline itself;
        // later, the groups that no node takes still reach it.
        if (!node || !ReadFlatNodeField(groups, *node)) ReadEntityField(groups, polyline);
    }
}

int PointsAtElevation(EntityCode code) {
    using enum EntityCode;
    switch (code) {
        case Point:
        case Circle:
        case Arc:
        case Text:
        case Shape:
        case Insert:
        case AttributeDefinition:
        case Attribute: return 1;
        case Line:
        case Line3d: return 2;
        case Trace:
        case Solid:
        case Face3d: return kFaceCorners;
        // Polylines end here too, since their height goes to the nodes.
        default: return 0;
    }
}

void ApplyElevation(Entity& entity) {
    // The elevation is moved out of its field, so afterwards the height stands only in the points
    // and nodes.
    const double elevation = std::exchange(entity.elevation, 0);
    if (std::abs(elevation) <= kSameValue) return;
    // A block's base point is raised by the elevation, whereas the points below have their z
    // replaced.
    if (entity.code == EntityCode::Block) entity.points[0].z += elevation;
    for (int point = 0; point < PointsAtElevation(entity.code); ++point) entity.points[point].z = elevation;

    const auto hasNoHeight = [](const tag_VERTEX_NODE& node) { return std::abs(node.position.z) < kSameValue; };
    // One node with a height of its own is enough to leave them all as they were read.
    if (!std::ranges::all_of(entity.nodes, hasNoHeight)) return;
    for (tag_VERTEX_NODE& node : entity.nodes) node.position.z = elevation;
}

}  // namespace

bool ReadEntity(GroupReader& groups, Entity& entity) {
    // Callers pass the same object again and again, so it is replaced whole to keep nothing of the
    // entity before.
    entity = Entity(EntityCodeOf(groups.text()));
    bool complete = true;
    if (entity.code == EntityCode::Polyline) {
        complete = ReadPolyline(groups, entity);
    } else if (entity.code == EntityCode::LwPolyline) {
        ReadLwPolyline(groups, entity);
    } else if (entity.code == EntityCode::Unknown) {
        groups.SkipFields();
    } else {
        ReadOwnFields(groups, entity);
    }
    // Three corners are completed by repeating the third, so four can be relied on.
    if (!entity.hasFourthPoint && PointsAtElevation(entity.code) == kFaceCorners) entity.points[3] = entity.points[2];
    ApplyElevation(entity);
    // A last entity that ran into the end of the file has no start after it and counts as cut off.
    return complete && groups.AtStart();
}

}  // namespace tsrn::dxf
