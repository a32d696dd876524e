#include "tools/outlines/outline_chain.h"

namespace tsrn {

Geometry MakeClosedOutline(std::span<const Vec3> corners) {
    Geometry outline;
    for (const Vec3& corner : corners) outline.AddVertex(corner);
    BuildChain(outline, ChainEnds::Closed);
    return outline;
}

bool IsChain(const Geometry& outline) {
    const int count = outline.vertexCount();
    if (outline.edgeCount() != count && outline.edgeCount() != count - 1) return false;
    for (int i = 0; i < outline.edgeCount(); ++i) {
        if (outline.edges[i].vertex0 != i || outline.edges[i].vertex1 != (i + 1) % count) return false;
    }
    return true;
}

bool IsClosedChain(const Geometry& outline) {
    return outline.edgeCount() == outline.vertexCount() && IsChain(outline);
}

double SignedArea(std::span<const Vec3> corners) {
    double doubled = 0;
    for (std::size_t i = 2; i < corners.size(); ++i) {
        doubled += CrossXy(corners[i - 1] - corners.front(), corners[i] - corners.front());
    }
    return doubled / 2;
}

}  // namespace tsrn
