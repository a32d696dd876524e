// Moving the rings of a bevelled solid inward and outward.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "tools/extrusion/cross_section.h"

namespace tsrn {

/// Makes the rings of one cross-section, whose sides stay parallel to its own.
class RingOffsets {
public:
    explicit RingOffsets(const CrossSection& section);

    /// The section's points with every side moved inward by `offset`. The inside of an open line is the outside of its
    /// first turn, and the right where it starts straight. A small loop that the move folds into the ring is collapsed
    /// to its crossing point. Where a filled outline is too narrow for the move, its points stop short of each other.
    std::vector<Vec3> Ring(double offset) const;

private:
    std::optional<std::vector<Vec3>> SoundRing(double offset) const;
    std::vector<Vec3> MovedBy(std::span<const double> offsets, double fullOffset) const;

    const CrossSection& section_;
    std::vector<Vec3> miters_;  ///< How far each point moves for an offset of 1.
};

}  // namespace tsrn
