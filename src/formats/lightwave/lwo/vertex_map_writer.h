#pragma once

#include <string_view>
#include <vector>

#include "formats/lightwave/lwo/vertex_maps.h"
#include "formats/lightwave/object_lists.h"

namespace tsrn::lightwave {

/// The kind of colour map that the host asks for.
const MapFormat& ColorMapFormat(const Options& options);

/// One vertex map of one layer. A point has the value of the first corner that lies on it, and each corner that differs
/// from that has an entry of its own.
class VertexMapWriter {
public:
    VertexMapWriter(const ObjectLists& lists, const ListedLayer& layer, const MapFormat& format, std::string_view name);

    /// None of the layer's meshes has such values, and nothing is written.
    bool empty() const { return meshes_.empty() && !grid_; }

    void WriteVmap(OutputFile& out) const;
    void WriteVmad(OutputFile& out) const;

private:
    struct MappedMesh {
        const Geometry& mesh;
        QuadMode quads;
        int firstPoint = 0;
        int firstPolygon = 0;
        LargeVector<MapValue> values;  ///< One for each point.
    };

    void MapPoints(MappedMesh& mapped);
    MapValue CornerValue(const WrittenPolygon& polygon, int corner) const;
    void WriteHeader(OutputFile& out) const;
    void WriteValue(OutputFile& out, const MapValue& value) const;

    const MapFormat& format_;
    std::string_view name_;
    const LandscapeOutput* grid_ = nullptr;
    std::vector<MappedMesh> meshes_;
    bool hasSeams_ = false;
};

}  // namespace tsrn::lightwave
