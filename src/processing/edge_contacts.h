// Where the meshes of a scene touch along their edges.
#pragma once

#include <span>
#include <vector>

#include "core/geometry.h"

namespace tsrn {

/// Whether the face's outline has a step from one vertex to the other.
inline bool Steps(const tag_CONNECT& face, int from, int to) {
    const auto [a, b, c] = face.c;
    return (a == from && b == to) || (b == from && c == to) || (c == from && a == to);
}

/// 1 when the face runs along the edge, -1 when against it, 0 when it is no side of the face.
inline int SenseOf(const tag_CONNECT& face, const tag_EDGE& edge) {
    return Steps(face, edge.vertex0, edge.vertex1) - Steps(face, edge.vertex1, edge.vertex0);
}

/// An edge that has a pair of faces in its own mesh, and further ones in others.
struct EdgeContact {
    int edge;
    bool facesAgree;  ///< Its own two.
};

/// For each mesh, the contacts that bear on aligning it: its two faces disagree while another runs against them, or
/// they agree while another surface ends there.
std::vector<std::vector<EdgeContact>> FindEdgeContacts(std::span<Geometry* const> meshes);

}  // namespace tsrn
