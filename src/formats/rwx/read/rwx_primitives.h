// The solids that a script describes by their measures.
#pragma once

#include <cstdint>
#include <optional>

#include "core/geometry.h"
#include "io/word_scanner.h"

namespace tsrn::rwx {

enum class PrimitiveKind { Block, Cone, Cylinder, Disc, Hemisphere, Sphere };

struct Primitive {
    PrimitiveKind kind;
    Vec3 size{};  ///< Of a block; y is also the height of a cone, cylinder or disc.
    double radius = 0;
    double topRadius = 0;
    std::int64_t segments = 0;  ///< The number of sides, or the density of a hemisphere or sphere.
    bool insideOut = false;

    /// Saturates rather than overflows.
    std::uint64_t FaceCount() const;
};

/// Nothing for operands that describe no solid.
std::optional<Primitive> ReadPrimitive(PrimitiveKind kind, WordScanner& operands);

/// In the script's frame. The face count must have been found affordable.
Geometry BuildPrimitive(const Primitive& primitive);

}  // namespace tsrn::rwx
