// The model as the points and polygons that all formats of the family are made of.
#pragma once

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

#include "formats/lightwave/chunk_fields.h"
#include "io/mesh/landscape_output.h"
#include "io/mesh/mesh_lists.h"

namespace tsrn::lightwave {

/// The kinds of polygons. Each has points of its own.
enum class Element {
    Face,   ///< A triangle or quad of a mesh, or a cell of the landscape.
    Loop,   ///< A closed outline as one polygon.
    Line,   ///< An edge of any other outline.
    Point,  ///< A point of a cloud.
};

/// A layer that has something to write.
struct ListedLayer : OutputLayer {
    std::vector<OutputRecord> loops = {};
};

/// The corners of a polygon, and in combined records the number of the layer that it came from.
using PolygonEmitter = std::function<void(std::span<const int> corners, int sourceLayer)>;

/// The vertex maps that a kind of file can have.
constexpr CornerValues MapsOf(FileKind kind) {
    return {.uvs = kind != FileKind::Lwo1, .normals = kind == FileKind::Lxo, .colors = kind != FileKind::Lwo1};
}

/// Lives for one write. Every list stops once the error counter is set.
class ObjectLists {
public:
    /// Lists `records`, or the landscape once its dialog has been run.
    ObjectLists(TTsrnBase& state, RecordList& records, CornerValues maps = {});

    std::span<const ListedLayer> layers() const { return layers_; }
    /// Null unless the model is a landscape.
    const LandscapeOutput* grid() const { return grid_ ? &*grid_ : nullptr; }
    Vec3 OutputPoint(const Vec3& position) const { return meshLists_.OutputPoint(position); }

    std::int64_t PointCount(const ListedLayer& layer, std::span<const Element> elements) const;
    std::int64_t PolygonCount(const ListedLayer& layer, std::span<const Element> elements) const;

    /// The points in the file's axes.
    void WritePoints(const ListedLayer& layer, Element element, const std::function<void(const Vec3&)>& emit) const;

    /// The polygons whose points begin at `base`. Returns the base after them.
    int WritePolygons(const ListedLayer& layer, Element element, int base, const PolygonEmitter& emit) const;

private:
    void ListRecords(RecordList& records);
    int PolygonCount(const ListedLayer& layer, Element element) const;
    void WriteFaces(const ListedLayer& layer, int base, const PolygonEmitter& emit) const;

    TTsrnBase& state_;
    MeshLists meshLists_;
    std::optional<LandscapeOutput> grid_;
    std::vector<ListedLayer> layers_;
};

}  // namespace tsrn::lightwave
