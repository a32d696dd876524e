/*
 * Makes a sphere out of triangles and hands meshes to the library for the tests. BuildMesh fills
 * the layer "Mesh" and then ends the transfer, so other layers have to be added before it is
 * called.
 */
#pragma once

#include <cmath>
#include <numbers>

#include "support/sample_models.h"
#include "tsrn/tsrn.h"

namespace tsrn::test {

/// A unit sphere of rings x segments vertices and two poles.
inline Mesh SphereMesh(int rings, int segments) {
    Mesh mesh;
    for (int ring = 1; ring <= rings; ++ring) {
        for (int segment = 0; segment < segments; ++segment) {
            const double down = std::numbers::pi * ring / (rings + 1);
            const double around = 2 * std::numbers::pi * segment / segments;
            mesh.vertices.push_back(
                {std::sin(down) * std::cos(around), std::sin(down) * std::sin(around), std::cos(down)});
        }
    }
    const int north = rings * segments;
    mesh.vertices.insert(mesh.vertices.end(), {{0, 0, 1}, {0, 0, -1}});
    // Ring -1 is the north pole and ring `rings` the south pole. The remainder closes a ring: of
    // 24 segments, number 24 is the first vertex again.
    const auto at = [&](int ring, int segment) {
        return ring < 0 ? north : ring == rings ? north + 1 : ring * segments + segment % segments;
    };
    for (int ring = 0; ring <= rings; ++ring) {
        for (int i = 0; i < segments; ++i) {
            // The two conditions leave out the faces that would have two corners in the same pole.
            if (ring < rings) mesh.faces.push_back({at(ring - 1, i), at(ring, i + 1), at(ring, i)});
            if (ring > 0) mesh.faces.push_back({at(ring - 1, i), at(ring - 1, i + 1), at(ring, i + 1)});
        }
    }
    return mesh;
}

inline void BuildMesh(const Mesh& mesh) {
    AddMesh("Mesh", mesh);
    Tsrn_TransferDone();
}

}  // namespace tsrn::test
