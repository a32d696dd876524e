/*
 * Lays out a whole LWO2 or LXO file as one FORM chunk. The constructor numbers the listed layers
 * and settles whether they are merged or get parents, so that this is decided before a byte is
 * written. A layer's number is at once its place in the plan, its place in the caller's lists and
 * its tag. Geometry goes before surfaces and scene items, because writing it notes in the plan
 * which vertex maps exist.
 */
#include "formats/lightwave/lwo/chunk_writer.h"

#include <unordered_map>

#include "core/export_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/writer_limits.h"
#include "formats/lightwave/lwo/layer_writer.h"
#include "formats/lightwave/lwo/surface_writer.h"
#include "formats/lightwave/modo/item_writer.h"
#include "formats/lightwave/modo/scene_items.h"
#include "io/mesh/combined_records.h"
#include "io/mesh/whole_model_steps.h"

namespace tsrn::lightwave {
namespace {

class ChunkWriter {
public:
    ChunkWriter(TTsrnBase& state, const std::string& path, FileKind kind, const ObjectLists& lists,
                std::span<tag_LAYER_DATA* const> colorLayers)
        : state_(state), lists_(&lists), plan_{kind, path} {
        for (const ListedLayer& listed : lists.layers()) {
            const auto number = static_cast<int>(plan_.layers.size());
            plan_.layers.push_back({.layer = listed.layer, .number = number});
            numbers_[&listed.layer] = number;
        }
        // Each of these layers must be among the listed ones, because at() throws for an unknown
        // key.
        for (const tag_LAYER_DATA* layer : colorLayers) plan_.layers[numbers_.at(layer)].isCloudColor = true;
        if (lists.grid()) return;
        if (state.options.combineLayers && colorLayers.empty()) Combine();
        // Has to follow Combine, which sets the combined name: merged layers get no parents.
        if (kind == FileKind::Lxo && state.options.writeHierarchyGroups && !plan_.combinedName) PlanHierarchy();
    }

    /// An index has three bytes at most, and the number of a layer or tag has two.
    bool FitsIndices() const {
        // Each layer is tested by itself, since its indices start again at 0. After Combine the
        // lists hold the merged geometry, while the plan still counts the source layers, each of
        // which keeps its tag. With 65535 layers the last number is 65534, which leaves 0xFFFF
        // free to mean no parent.
        const std::int64_t most = kLightWave2Limit.vertices;
        return plan_.layers.size() <= UINT16_MAX &&
               std::ranges::all_of(lists_->layers(), [&](const ListedLayer& layer) {
                   return lists_->PointCount(layer, kLayerElements) <= most &&
                          lists_->PolygonCount(layer, kLayerElements) <= most;
               });
    }

    void Write(OutputFile& out) {
        const bool modo = plan_.kind == FileKind::Lxo;
        state_.ShowStatusText(modo ? "Writing MODO File" : "Writing LightWave File");
        const IffChunkScope form(out, "FORM");
        out.Put(modo ? "LXOB" : "LWO2");
        if (modo) WriteVersion(out, state_.options.producedBy);
        WriteTags(out);
        if (modo) WriteChannelNames(out);
        plan_.combinedName ? WriteCombinedLayer(out) : WriteLayers(out);
        modo ? WriteLxoItems(out, PlanSceneItems(state_, plan_)) : WriteClipsAndSurfaces(state_, out, plan_);
        CheckFormSize(out.position() - kIffHeaderSize);
    }

private:
    // On either early return the caller's lists stay in use and the name stays unset, so the
    // layers are written one by one. A record whose layer is not listed takes tag 0.
    void Combine() {
        combinedRecords_ =
            BuildCombinedWriteRecords(state_, state_.model().dxfDataList,
                                      [&](const tag_LAYER_DATA& layer) { return NumberOf(&layer).value_or(0); });
        if (combinedRecords_.empty()) return;
        const ObjectLists& combined = combinedLists_.emplace(state_, combinedRecords_, MapsOf(plan_.kind));
        if (combined.layers().empty()) return;
        lists_ = &combined;
        plan_.combinedName = MakeExportName(PathBaseName(plan_.path), {});
    }

    std::optional<int> NumberOf(const tag_LAYER_DATA* layer) const {
        const auto found = numbers_.find(layer);
        return found == numbers_.end() ? std::nullopt : std::optional(found->second);
    }

    void PlanHierarchy() {
        SaveParentsForWrite(state_.model());
        std::vector<int> childCounts(plan_.layers.size());
        for (tag_LW_WRITE_LAYER& entry : plan_.layers) {
            // A parent that is not listed has no number, so its child becomes a root. If layers 2
            // and 5 share a parent, they get the ordinals 0 and 1.
            entry.parent = NumberOf(entry.layer.savedParent);
            if (entry.parent) entry.childOrdinal = childCounts[*entry.parent]++;
        }
        plan_.relativeToPivots = state_.options.lxoRelativeToPivots && plan_.layers.size() > 1;
    }

    void WriteTags(OutputFile& out) const {
        const IffChunkScope chunk(out, "TAGS");
        for (const tag_LW_WRITE_LAYER& entry : plan_.layers) WritePaddedString(out, entry.layer.exportName);
    }

    void WriteLayers(OutputFile& out) {
        // WriteLayerChunks may set the origin to a layer's pivot and does not put it back itself.
        const ScopedValue origin(state_.model().outputOrigin);
        for (tag_LW_WRITE_LAYER& entry : plan_.layers) {
            if (state_.Failed()) return;
            NoteMaps(entry, WriteLayerChunks(state_, out, plan_, entry, *lists_, lists_->layers()[entry.number]));
        }
    }

    void WriteCombinedLayer(OutputFile& out) {
        const WrittenMaps maps =
            WriteLayerChunks(state_, out, plan_, plan_.layers.front(), *lists_, lists_->layers().front());
        for (tag_LW_WRITE_LAYER& entry : plan_.layers) NoteMaps(entry, maps);
    }

    // Merged maps cover all layers together, so there a layer takes a map's name only if it has
    // such data of its own. The layers of a grid take the texture map in any case.
    void NoteMaps(tag_LW_WRITE_LAYER& entry, const WrittenMaps& maps) const {
        const bool takesAll = plan_.kind == FileKind::Lwo2 && !plan_.combinedName;
        if (takesAll || entry.layer.hasUV || lists_->grid()) entry.uvMap = maps.uvMap;
        if (takesAll || entry.layer.hasVertexColors) entry.colorMap = maps.colorMap;
    }

    // The size word of a FORM has 32 bits, so 4294967295 bytes pass and one more fails.
    void CheckFormSize(std::uint64_t size) {
        if (size <= UINT32_MAX) return;
        state_.ReportFailure(fmt::format("File Size: {}\n\nMaximum Size: {}\n\nFile is too large.", size, UINT32_MAX),
                             plan_.kind == FileKind::Lxo ? "Write LXO File" : "Write LWO File", MessageIcon::None);
    }

    TTsrnBase& state_;
    const ObjectLists* lists_;  ///< The model's, or those of the combined records.
    WritePlan plan_;
    std::unordered_map<const tag_LAYER_DATA*, int> numbers_;
    RecordList combinedRecords_;
    std::optional<ObjectLists> combinedLists_;
};

}  // namespace

void WriteChunks(TTsrnBase& state, const std::string& path, FileKind kind, const ObjectLists& lists,
                 std::span<tag_LAYER_DATA* const> colorLayers) {
    if (lists.layers().empty()) return;
    ChunkWriter writer(state, path, kind, lists, colorLayers);
    // Tested before the file is opened, so that a model that is too large does not touch what is
    // already at the path.
    if (!writer.FitsIndices()) return state.ReportFailure("Too Many Vertices or Faces", "Write File");
    if (const auto out = state.OpenFileForWrite(path)) {
        writer.Write(*out);
        out->Close();
    }
}

}  // namespace tsrn::lightwave
