// The counts that Imagine and Sculpt files state ahead of their lists, and the refusal of those that are too large.
#pragma once

#include <cstdint>
#include <string_view>

#include "core/geometry.h"
#include "core/grid_topology.h"
#include "core/writer_limits.h"

namespace tsrn {

class TTsrnBase;

struct ItemCounts {
    std::int64_t vertices = 0;
    std::int64_t edges = 0;
    std::int64_t faces = 0;

    static ItemCounts Of(const Geometry& geometry) {
        return {geometry.vertexCount(), geometry.edgeCount(), geometry.faceCount()};
    }
    static ItemCounts Of(const GridTopology& grid) {
        return {grid.vertexCount(), grid.edgeCount(), grid.triangleCount()};
    }

    bool Exceed(const WriterLimit& limit) const {
        return vertices > limit.vertices || edges > limit.edges || faces > limit.faces;
    }
    ItemCounts operator+(const ItemCounts& other) const {
        return {vertices + other.vertices, edges + other.edges, faces + other.faces};
    }
};

/// Reports a failure for each count above its limit, in a message that starts with `heading`.
void RefuseExcess(TTsrnBase& state, const ItemCounts& counts, const WriterLimit& limit, std::string_view heading = {});

/// Reports a failure when the grid is above the limit.
void RefuseLargeLandscape(TTsrnBase& state, const GridTopology& grid, const WriterLimit& limit);

}  // namespace tsrn
