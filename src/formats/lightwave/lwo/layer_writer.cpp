/*
 * Writes one layer's chunks: header, points, vertex maps, polygons, tags and then the per-polygon
 * maps. Points and polygons are walked in the one element order of kLayerElements, and the
 * position in that walk is the index by which later chunks refer to them. The map writers are made
 * before any output, and the names of the maps that hold data go back to the caller.
 */
#include "formats/lightwave/lwo/layer_writer.h"

#include "core/state.h"
#include "formats/lightwave/lwo/vertex_map_writer.h"

namespace tsrn::lightwave {
namespace {

/// MODO's settings for subdividing the layer, and the mesh item that it belongs to.
void WriteModoLayerExtension(OutputFile& out, int itemReference) {
    constexpr float kSubdivisionLevel = 2;
    constexpr float kCurveAngle = 0.8726646f;  // 50 degrees
    constexpr int kSplinePatchLevel = 16;
    out.Be<float>(kSubdivisionLevel, kCurveAngle);
    out.Be<float>(1, 0, 0, 0, 0, 0, 1, 0, 1);
    out.Be<std::uint32_t>(itemReference);
    out.Be<std::uint16_t>(kSplinePatchLevel, 0, 0, 0);
}

void WriteLayerHeader(OutputFile& out, const WritePlan& plan, const tag_LW_WRITE_LAYER& entry,
                      const ObjectLists& lists) {
    constexpr int kModoLayerFlags = 9;
    constexpr int kNoParent = 0xFFFF;
    const bool modo = plan.kind == FileKind::Lxo;
    const IffChunkScope chunk(out, "LAYR");
    out.Be<std::uint16_t>(entry.number, modo ? kModoLayerFlags : 0);
    // A combined layer has no single pivot, so it gets zero.
    WriteVec12(out, plan.combinedName ? Vec3{} : lists.OutputPoint(modo ? Vec3{} : entry.layer.pivot));
    WritePaddedString(out, plan.MeshName(entry));
    out.Be<std::uint16_t>(entry.parent.value_or(kNoParent));
    if (modo) WriteModoLayerExtension(out, entry.number);
}

void WriteLayerPoints(OutputFile& out, const ObjectLists& lists, const ListedLayer& layer) {
    const IffChunkScope chunk(out, "PNTS");
    for (const Element element : kLayerElements) {
        lists.WritePoints(layer, element, [&](const Vec3& point) { WriteVec12(out, point); });
    }
}

// Each call returns the point base for the next kind of element. If the faces have 8 points and
// the loops 5, the corners of loops count from 8 and those of lines from 13. This holds only while
// the points are written in the same order.
void ForEachLayerPolygon(const ObjectLists& lists, const ListedLayer& layer, const PolygonEmitter& emit) {
    int base = 0;
    for (const Element element : kLayerElements) base = lists.WritePolygons(layer, element, base, emit);
}

void WriteLayerPolygons(OutputFile& out, const ObjectLists& lists, const ListedLayer& layer) {
    const IffChunkScope chunk(out, "POLS");
    out.Put("FACE");
    ForEachLayerPolygon(lists, layer, [&](std::span<const int> corners, int) {
        out.Be<std::uint16_t>(corners.size());
        for (const int corner : corners) WriteVx(out, corner);
    });
}

// Relies on faces and loops coming first in kLayerElements, so that their polygons are numbered
// from 0 without a gap. With 6 faces, 2 loops and 3 lines, polygons 0 to 7 are tagged and 8 to 10
// are not.
void WriteSketchColorTags(OutputFile& out, std::int64_t polygonCount) {
    const IffChunkScope chunk(out, "PTAG");
    out.Put("COLR");
    for (int polygon = 0; polygon < polygonCount; ++polygon) {
        WriteVx(out, polygon);
        out.Be<std::uint16_t>(0);
    }
}

// Walks the polygons a second time and numbers them by counting, so the walk must give the same
// order as the one for "POLS". In a combined layer the tag is the number of the layer that the
// polygon came from.
void WriteSurfaceTags(OutputFile& out, const WritePlan& plan, int ownTag, const ObjectLists& lists,
                      const ListedLayer& layer) {
    const IffChunkScope chunk(out, "PTAG");
    out.Put(SurfaceTagType(plan.kind));
    int polygon = 0;
    ForEachLayerPolygon(lists, layer, [&](std::span<const int>, int sourceLayer) {
        WriteVx(out, polygon++);
        out.Be<std::uint16_t>(plan.combinedName ? sourceLayer : ownTag);
    });
}

}  // namespace

WrittenMaps WriteLayerChunks(TTsrnBase& state, OutputFile& out, const WritePlan& plan, const tag_LW_WRITE_LAYER& entry,
                             const ObjectLists& lists, const ListedLayer& layer) {
    std::vector<VertexMapWriter> maps;
    const auto addMap = [&](bool wanted, const MapFormat& format, std::string_view combinedName) {
        const std::string_view name = plan.combinedName ? combinedName : entry.layer.exportName;
        // An unwanted map gets no writer. One without data stays in the list, but its name is
        // returned as empty.
        return wanted && !maps.emplace_back(lists, layer, format, name).empty() ? name : std::string_view();
    };
    const Options& options = state.options;
    const WrittenMaps written{addMap(options.writeTextures, kUvFormat, "TextureUV"),
                              addMap(options.writeVertexColors, ColorMapFormat(options), "VertexColors")};
    // The name is dropped, as the result reports only texture and color maps.
    addMap(options.writeVertexNormals && plan.kind == FileKind::Lxo, kNormalFormat, "VertexNormals");

    WriteLayerHeader(out, plan, entry, lists);
    // Has to precede the points, which are to come out relative to this pivot.
    if (plan.relativeToPivots) state.model().outputOrigin = entry.layer.pivot;
    WriteLayerPoints(out, lists, layer);
    for (const VertexMapWriter& map : maps) map.WriteVmap(out);
    WriteLayerPolygons(out, lists, layer);
    if (!written.colorMap.empty()) {
        WriteSketchColorTags(out, lists.PolygonCount(layer, std::array{Element::Face, Element::Loop}));
    }
    WriteSurfaceTags(out, plan, entry.number, lists, layer);
    // These entries name polygons as well as points, so they follow the polygon chunk.
    for (const VertexMapWriter& map : maps) map.WriteVmad(out);
    return written;
}

}  // namespace tsrn::lightwave
