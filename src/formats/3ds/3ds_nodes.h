// The keyframer section: one node for each object, with its parent and its animation tracks.
#pragma once

#include <string>
#include <vector>

#include "core/layer.h"
#include "formats/3ds/3ds_chunks.h"

namespace tsrn::studio3d {

/// An object's node, with the first key of each track.
struct tag_3DS_NODE {
    int id = 0;
    int parentId = 0;
    bool parentIsCameraOrLight = false;  ///< Their nodes are not kept.
    std::string objectName;
    std::string instanceName;        ///< Set when the node shows a further copy of the object.
    tag_LAYER_DATA* copy = nullptr;  ///< That copy, once it is made.
    Vec3 pivot;
    Vec3 position;
    Vec3 rotationAxis;
    double rotationDegrees = 0;  ///< Clockwise about the axis.
    Vec3 scale{1, 1, 1};
};

std::vector<tag_3DS_NODE> ReadKeyframer(ByteReader in);

}  // namespace tsrn::studio3d
