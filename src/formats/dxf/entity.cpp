/*
 * Translates entity names to codes and back through one table, and gives a new entity the values
 * that hold where groups are missing.
 */
#include "formats/dxf/entity.h"

#include <algorithm>

namespace tsrn::dxf {
namespace {

// The position of a name is the value of its code, LINE being 1, so the order must follow
// EntityCode.
constexpr std::string_view kEntityNames[] = {
    "ENDSEC",    "LINE",   "POINT",      "CIRCLE",  "ARC",      "TRACE",  "SOLID",  "TEXT",   "SHAPE",  "BLOCK",
    "ENDBLK",    "INSERT", "ATTDEF",     "ATTRIB",  "POLYLINE", "VERTEX", "SEQEND", "3DLINE", "3DFACE", "VIEWPORT",
    "DIMENSION", "MTEXT",  "LWPOLYLINE", "3DSOLID", "ELLIPSE",  "REGION", "BODY",   "SPLINE"};

}  // namespace

EntityCode EntityCodeOf(std::string_view name) {
    const auto found = std::ranges::find(kEntityNames, name);
    return found == std::end(kEntityNames) ? EntityCode::Unknown : static_cast<EntityCode>(found - kEntityNames);
}

// The code must have a name in the table, as the index is not checked.
std::string_view EntityName(EntityCode code) {
    return kEntityNames[static_cast<int>(code)];
}

Entity::Entity(EntityCode kind) : code(kind) {
    using enum EntityCode;
    switch (kind) {
        case Text:
        case Shape:
        case AttributeDefinition:
        case Attribute:
        case MText: reals = {0, 1}; break;
        case Insert:
            reals = {0, 1, 1, 1};
            integers = {1, 1};
            break;
        case Polyline:
        // With -1 for the widths, CompleteWidths can tell a given 0 from none.
        case LwPolyline: reals = {kNoWidth, kNoWidth, 0, kNoWidth}; break;
        default: break;
    }
}

}  // namespace tsrn::dxf
