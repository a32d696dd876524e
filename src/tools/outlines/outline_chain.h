// Outlines in chain order: edge k joins vertex k to the next, and the last edge of a closed one returns to vertex 0.
#pragma once

#include <span>
#include <vector>

#include "core/box.h"
#include "core/geometry.h"
#include "processing/drawing/mesh_grid.h"

namespace tsrn {

/// The corners of a closed outline in a plane of constant z. The first is not repeated at the end.
using OutlineLoop = std::vector<Vec3>;

Geometry MakeClosedOutline(std::span<const Vec3> corners);

/// Whether the edges are exactly the chain, open or closed.
bool IsChain(const Geometry& outline);
bool IsClosedChain(const Geometry& outline);

/// The lines of a drawing, whatever the order of its edges. Those that were drawn closed are whole. Any other ends
/// where it closes, ends or branches, and goes on where the ends of two miss each other by no more than `reach`.
std::vector<Geometry> SplitIntoChains(Geometry drawing, double reach);

/// Positive when `b` points to the left of `a`, seen from above.
constexpr double CrossXy(const Vec3& a, const Vec3& b) {
    return a.x * b.y - a.y * b.x;
}

/// The enclosed area, positive when the corners run anticlockwise seen from above.
double SignedArea(std::span<const Vec3> corners);

}  // namespace tsrn
