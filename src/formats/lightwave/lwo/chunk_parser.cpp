/*
 * Turns the chunks of a LightWave or MODO file into model layers and records, in two passes. The
 * first fills the file's tables of tags, surfaces and vertex maps; the second goes through layers,
 * points and polygons in file order and looks things up in those tables. Polygons are not built
 * when they are read but wait in pending_, since the tags that sort them by surface come later.
 * For a MODO file the layers made this way are then placed by the scene's items.
 */
#include "formats/lightwave/lwo/chunk_parser.h"

#include <numeric>

#include "core/axes.h"
#include "core/layer_names.h"
#include "core/state.h"
#include "formats/lightwave/lwo/file_tables.h"
#include "formats/lightwave/lwo/polygon_chunk.h"
#include "formats/lightwave/modo/scene_graph.h"
#include "io/read_progress.h"

namespace tsrn::lightwave {
namespace {

/// The layer of the file that is being read.
struct tag_LW_LAYER {
    int number = 0;
    Vec3 pivot;
    std::string name;
    NameOrigin nameOrigin = NameOrigin::MadeUp;
    int itemReference = 0;                    ///< Its mesh item, in a MODO file.
    tag_LAYER_DATA* untaggedLayer = nullptr;  ///< Where its polygons without any surface go.
    std::map<int, tag_LAYER_DATA*> taggedLayers = {};
};

class LayerParser {
public:
    LayerParser(TTsrnBase& state, const FileTables& tables, FileKind kind)
        : state_(state), tables_(tables), kind_(kind) {}

    /// Returns the layers that it has made.
    std::vector<ItemLayer> Parse(const InputFile& file) {
        ReadProgress progress(state_, file.bytes());
        ByteReader chunks = ChunksOf(file);
        while (auto chunk = ReadIffChunk(chunks)) {
            // Leaving the loop still leads to the last build below, which does nothing once the
            // state has failed.
            if (state_.Failed() || !progress.Continue(chunk->data.bytes())) break;
            switch (chunk->id) {
                case FourCc("LAYR"):
                    // Waiting polygons belong to the layer before this one, so they have to be
                    // built before ReadLayer replaces layer_.
                    BuildPendingPolygons();
                    ReadLayer(chunk->data);
                    break;
                case FourCc("PNTS"):
                    // The builder reads points_, so older polygons must be built before new points
                    // take their place.
                    BuildPendingPolygons();
                    points_.emplace(ReadPoints(chunk->data, kind_));
                    break;
                case FourCc("POLS"): ReadPolygons(chunk->data); break;
                case FourCc("PTAG"): ReadTags(chunk->data); break;
            }
        }
        // No further chunk comes to set off the build of the last polygons.
        BuildPendingPolygons();
        // Moves the list out, so one parser serves for one file.
        return std::move(built_);
    }

private:
    struct PendingChunk {
        int number = 0;         ///< In the file.
        int numberInLayer = 0;  ///< As vertex maps count.
        tag_LW_POLS polygons;
        std::map<int, std::vector<int>> byTag;  ///< Empty without a "PTAG".
    };

    void ReadLayer(ByteReader in) {
        // MODO's extension follows the parent's number.
        constexpr std::size_t kExtensionSize = 56;
        constexpr std::size_t kReferenceOffset = 44;

        // Starts the layer afresh and counts it by its place in the file. The first "LAYR" becomes
        // number 1, while 0 stands for data that comes before any.
        layer_ = {.number = layer_.number + 1};
        chunksInLayer_ = 0;
        in.Skip(2 * sizeof(std::uint16_t));  // Its number, which some programs write as 0 for all, and flags.
        const Vec3 pivot = ReadVec12(in);
        if (kind_ == FileKind::Lwo2) layer_.pivot = ToModelAxes(pivot, AxisOrder::Xzy);
        const std::string_view name = ReadString(in);
        layer_.name = SanitizeName(name.substr(0, kMaxLayerNameLength));
        layer_.nameOrigin = OriginOf(name);
        NameUnnamedLayer();
        in.Skip(sizeof(std::uint16_t));
        // A layer without the extension keeps the item reference 0. With it, the reference is the
        // four bytes from offset 44 on.
        if (in.remaining() < kExtensionSize) return;
        in.Skip(kReferenceOffset);
        layer_.itemReference = in.I32();
    }

    void NameUnnamedLayer() {
        constexpr int kDigits = 3;
        if (!layer_.name.empty()) return;
        layer_.name = SanitizeName(NumberedLayerName(state_.options.defaultLayerName, unnamedLayers_++, kDigits));
    }

    /// Patches and subdivision surfaces are read as their cages.
    void ReadPolygons(ByteReader in) {
        static constexpr std::uint32_t kSurfaceTypes[] = {FourCc("FACE"), FourCc("PTCH"), FourCc("SUBD"),
                                                          FourCc("PSUB")};
        // Counts chunks of every polygon type, also those not read here, because vertex maps are
        // looked up by this number.
        ++chunksInLayer_;
        // The tags that follow are those of this chunk.
        if (std::ranges::count(kSurfaceTypes, in.Id()) == 0) return BuildPendingPolygons();
        PendingChunk& chunk = pending_.emplace_back();
        chunk.number = ++polygonChunks_;
        chunk.numberInLayer = chunksInLayer_;
        if (!chunk.polygons.ScanPolygons(in)) state_.RaiseError();
    }

    void ReadTags(ByteReader in) {
        // Tags of other types are ignored and leave the polygons waiting for the surface tags.
        if (in.Id() != FourCc(SurfaceTagType(kind_)) || pending_.empty()) return;
        PendingChunk& chunk = pending_.back();
        if (tables_.tagCount() > 0 && chunk.byTag.empty()) {
            chunk.byTag = chunk.polygons.ReadPolygonTags(in, tables_.tagCount());
        }
        // Only the last waiting chunk gets the tags. Any before it had none of their own and are
        // built as untagged.
        BuildPendingPolygons();
    }

    void BuildPendingPolygons() {
        // Without points the polygons are kept, not dropped, and are tried again at the next call.
        if (!points_ || pending_.empty() || state_.Failed()) return;
        // Gives a name to the layer of a file that has polygons but no "LAYR" chunk; a layer with
        // a name is not changed.
        NameUnnamedLayer();
        RecordList records;
        for (const PendingChunk& chunk : pending_) {
            state_.ShowStatusText(
                fmt::format("Processing POLS (polygons) chunk  {}  on layer  {}.", chunk.number, layer_.name),
                StatusMode::OncePerSecond);
            chunk.byTag.empty() ? BuildUntagged(chunk, records) : BuildTagged(chunk, records);
        }
        state_.model().dxfDataList.Append(records);
        pending_.clear();
    }

    void BuildUntagged(const PendingChunk& chunk, RecordList& records) {
        // Made on first use and then shared by all untagged chunks of the same layer, so no empty
        // layer arises.
        if (!layer_.untaggedLayer) layer_.untaggedLayer = &AddLayer(layer_.name);
        std::vector<int> all(chunk.polygons.size());
        // Lists every polygon, as 0, 1, 2 and so on, because the builder expects a selection.
        std::iota(all.begin(), all.end(), 0);
        PolygonChunkBuilder(state_, *points_, chunk.polygons)
            .BuildPolygonChunk(all, BindSurfaceVertexMaps(chunk, {}), *layer_.untaggedLayer, records);
    }

    void BuildTagged(const PendingChunk& chunk, RecordList& records) {
        PolygonChunkBuilder builder(state_, *points_, chunk.polygons);
        for (const auto& [tag, polygons] : chunk.byTag) {
            if (polygons.empty() || state_.Failed()) continue;
            const tag_LW_SURFACE& surface = tables_.SurfaceOf(tag);
            // A reference to the map's own slot, so the layer made below is remembered for later
            // chunks with the same tag.
            tag_LAYER_DATA*& known = layer_.taggedLayers[tag];
            if (!known) {
                // A layer "Car" whose chunk has the single surface "Paint" stays "Car"; with a
                // second surface "Glass" the two become "Car-Paint" and "Car-Glass".
                const bool plainName = chunk.byTag.size() == 1 || EqualsNoCase(layer_.name, surface.name);
                known = &AddLayer(plainName ? layer_.name : fmt::format("{}-{}", layer_.name, surface.name));
                known->material = surface.material;
            }
            tag_LAYER_DATA& layer = *known;
            state_.ShowStatusText(fmt::format("Putting entities on layer  {}.", layer.name()),
                                  StatusMode::OncePerSecond);
            builder.BuildPolygonChunk(polygons, BindSurfaceVertexMaps(chunk, surface), layer, records);
        }
    }

    tag_LAYER_DATA& AddLayer(std::string_view name) {
        // The name keeps its origin only if it is the file layer's own; one joined with a surface
        // name counts as made up.
        tag_LAYER_DATA& layer = state_.AddLayer(name, name == layer_.name ? layer_.nameOrigin : NameOrigin::MadeUp);
        layer.hasData = layer.output = true;
        layer.pivot = layer_.pivot;
        // One layer of the file can give several here, all with the same item reference, which
        // leads BuildModoScene from an item to its layers.
        built_.push_back({&layer, layer_.itemReference});
        return layer;
    }

    BoundMaps BindSurfaceVertexMaps(const PendingChunk& chunk, const tag_LW_SURFACE& surface) const {
        const VertexMaps& maps = tables_.maps();
        const PolygonChunkId polygons{layer_.number, chunk.numberInLayer};
        const VertexMap rgb = maps.Find(MapKind::Rgb, polygons, surface.rgbMap);
        // An RGB map comes first; the RGBA map is looked up only when there is none.
        return {.uvs = maps.Find(MapKind::Uv, polygons, surface.uvMap),
                .colors = rgb ? rgb : maps.Find(MapKind::Rgba, polygons, surface.rgbaMap),
                .normals = maps.FindNormals(polygons)};
    }

    TTsrnBase& state_;
    const FileTables& tables_;
    const FileKind kind_;
    tag_LW_LAYER layer_;
    std::optional<LayerPoints> points_;  ///< They serve until the next "PNTS", also in a later layer.
    std::vector<PendingChunk> pending_;
    std::vector<ItemLayer> built_;
    int unnamedLayers_ = 0;
    int polygonChunks_ = 0;
    int chunksInLayer_ = 0;
};

void ShowPass(TTsrnBase& state, int pass) {
    state.ShowStatusText(fmt::format("Parse Pass: {}", pass), StatusMode::OncePerSecond);
}

}  // namespace

void ParseChunks(TTsrnBase& state, const InputFile& file, FileKind kind) {
    ShowPass(state, 1);
    // Has to be complete before the second pass, since polygons may stand before the surfaces and
    // maps they use.
    const FileTables tables(state, file, kind);
    ShowPass(state, 2);
    const std::vector<ItemLayer> layers = LayerParser(state, tables, kind).Parse(file);
    if (kind == FileKind::Lxo && !state.Failed()) {
        BuildModoScene(state, tables.items(), layers, ExpansionBudget(file.size()));
    }
}

}  // namespace tsrn::lightwave
