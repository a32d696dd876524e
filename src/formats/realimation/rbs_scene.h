// What a RealiMation file holds: instances place objects, and objects may own further instances.
#pragma once

#include <list>
#include <vector>

#include "core/expansion_budget.h"
#include "core/geometry.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::realimation {

/// The lines, or the faces, that one object has of one material; in the file's axes.
struct Piece {
    tag_LAYER_DATA* layer = nullptr;
    Geometry geometry;
};

struct Object {
    int id = 0;
    std::list<Piece> pieces;
    std::vector<int> childInstances;
};

struct Instance {
    int id = 0;
    std::vector<int> objects;
    Matrix4 transform;
};

struct Scene {
    std::vector<Object> objects;
    std::vector<Instance> instances;
    std::vector<int> viewInstances;  ///< Of the first view that lists any.
};

/// Adds to the model every piece that the view shows; without a view, the pieces of every instance.
void PlaceInstances(TTsrnBase& state, Scene scene, ExpansionBudget budget);

}  // namespace tsrn::realimation
