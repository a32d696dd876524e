// The vertices and polygons of a RealiMation object.
#pragma once

#include <unordered_map>

#include "formats/realimation/rbs_scene.h"
#include "io/byte_reader.h"

namespace tsrn::realimation {

/// The materials read so far, each of which has a layer.
struct Materials {
    std::vector<tag_LAYER_DATA*> layers;  ///< In file order.
    std::unordered_map<int, int> placeOfId;
};

/// Reads `vertexCount` vertices and the polygons after them, and sorts those into pieces. Polygons of an unknown
/// material get that of the last piece. Of a list that is cut short, the whole polygons are kept.
std::list<Piece> ReadPieces(TTsrnBase& state, ByteReader& in, int vertexCount, const Materials& materials);

}  // namespace tsrn::realimation
