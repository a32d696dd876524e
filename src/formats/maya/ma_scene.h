// One write of a Maya ASCII scene, and the nodes that it is made of.
#pragma once

#include <string>
#include <vector>

#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"
#include "io/output_file.h"

namespace tsrn::maya {

struct MaScene {
    TTsrnBase& state;
    OutputFile& out;
    const std::string& path;
    const MeshLists& lists;
    const LandscapeOutput* grid;  ///< Null unless the model is a landscape.
    /// The layers with a mesh or a cloud. A landscape's has neither.
    std::vector<const OutputLayer*> layers;
    bool nested = false;  ///< Transforms follow the layer tree, and clouds are left out.

    int layerCount() const { return static_cast<int>(layers.size()); }
    bool HasMesh(const OutputLayer& layer) const { return grid || !layer.meshes.empty(); }
    bool HasParticles(const OutputLayer& layer) const { return !nested && !layer.clouds.empty(); }
    bool HasUvs(const OutputLayer& layer) const;
};

/// The shapes, each below the transform that has its layer's name.
void WriteMeshNode(const MaScene& scene, const OutputLayer& layer);
void WriteParticleNode(const MaScene& scene, const OutputLayer& layer);

/// What follows the shapes: a Phong material for each mesh, the nodes that every scene has, and all connections.
void WriteShadingNetwork(const MaScene& scene);

}  // namespace tsrn::maya
