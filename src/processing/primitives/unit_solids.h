// The parts that boxes, cones, cylinders and spheres are made of, for a reader to scale and join.
//
// They are in the frame of the formats that have them: Y is up, and faces run anticlockwise seen from outside, so
// `SwapRecordAxes` takes them into the model. Each reaches from -1 to 1. Its faces hold texture coordinates, but are
// not marked `hasUV`. A ring starts `startDegrees` from +x and runs towards +z; u falls along it from 1 to 0.
#pragma once

#include "core/geometry.h"

namespace tsrn {

enum class SolidEnd { Top, Bottom };

/// Twelve triangles; each side shows the whole texture.
Geometry UnitBox();

/// A disc of `sides` triangles at y = 1 that faces up, or at y = -1 that faces down. Vertex 0 is its centre.
Geometry UnitCap(SolidEnd end, int sides, double startDegrees = 0);

/// `sides` triangles between the apex, vertex 0 at y = 1, and a ring at y = -1.
Geometry UnitConeSide(int sides, double startDegrees = 0);

/// 2 x `sides` triangles between the top ring and the bottom ring, whose vertices come in that order.
Geometry UnitCylinderSide(int sides, double startDegrees = 0);

/// 4 x `level` x `level` triangles: the pole, then `level` rings of 4, 8, 12, ... vertices down to the equator.
Geometry UnitHemisphere(SolidEnd end, int level, double startDegrees = 0);

/// The top hemisphere and then the bottom one, each with an equator of its own.
Geometry UnitSphere(int level, double startDegrees = 0);

}  // namespace tsrn
