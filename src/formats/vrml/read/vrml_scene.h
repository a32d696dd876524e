// What parsing leaves: a tree of groups and transforms, with geometry, viewpoints and lights in their local frames.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/layer.h"
#include "core/scene.h"
#include "formats/vrml/read/geometry/vrml_solid.h"
#include "formats/vrml/read/vrml_appearance.h"

namespace tsrn::vrml {

struct LayerName {
    std::string text;
    NameOrigin origin = NameOrigin::Given;
};

/// One use of a solid, which becomes a layer.
struct Piece {
    std::shared_ptr<Solid> solid;
    tag_VRML_APPEARANCE appearance;
    LayerName exportName;
    int layerNumber = 0;
};

struct tag_VRML_NODE {
    enum class Role : std::uint8_t {
        Group,
        Transform,  ///< Its matrix moves the nodes below it.
        Placement,  ///< Its matrix moves the nodes after it, until a group confines it.
        Property,   ///< It changes what is in force, and is kept so that a USE can do so again.
        Piece,
        Viewpoint,
        Light,
    };

    /// What ends with a group, of all that the nodes in it put in force.
    enum class Confines : std::uint8_t { Nothing, Placements, Everything };

    Role role = Role::Group;
    Confines confines = Confines::Placements;
    bool hidden = false;  ///< The geometry in and below it is dropped.
    int size = 1;         ///< It counts itself and all below it, which follow it in the list.
    int item = 0;         ///< Its place among the matrices, properties, pieces, viewpoints or lights.
};

struct Scene {
    std::vector<tag_VRML_NODE> nodes;
    std::vector<Matrix4> matrices;
    std::vector<Piece> pieces;
    std::vector<tag_SCENE_CAMERA> viewpoints;
    std::vector<tag_SCENE_LIGHT> lights;
    int recordCounter = 0;  ///< The next layer number.
};

/// Carries everything through its transforms and into the model, whose frame it is given.
void DeliverScene(TTsrnBase& state, Scene scene);

}  // namespace tsrn::vrml
