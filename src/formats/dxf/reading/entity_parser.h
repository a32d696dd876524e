#pragma once

#include "formats/dxf/entity.h"
#include "formats/dxf/reading/group_reader.h"

namespace tsrn::dxf {

/// Reads the entity on whose start the reader stands, a POLYLINE with its vertices and its SEQEND, and leaves the
/// reader on the next start. The elevation is worked into the points. False for an entity that is cut off.
bool ReadEntity(GroupReader& groups, Entity& entity);

}  // namespace tsrn::dxf
