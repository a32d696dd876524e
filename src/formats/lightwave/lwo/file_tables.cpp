/*
 * Gathers the tables in one pass over the chunks and links them afterwards, since a chunk may
 * refer to one that comes later. Clips, channel names and item chunks wait in locals until the
 * pass is over. Then the items are read, the surfaces get their images, and each tag is bound to a
 * surface by name.
 */
#include "formats/lightwave/lwo/file_tables.h"

#include <unordered_map>

#include "core/name_index.h"
#include "core/state.h"
#include "formats/lightwave/image_paths.h"
#include "formats/lightwave/lwo/surface_reader.h"
#include "formats/lightwave/modo/shader_tree.h"
#include "io/read_progress.h"

namespace tsrn::lightwave {
namespace {

/// The file names of still images by their clip index.
using Clips = std::unordered_map<std::uint32_t, std::string_view>;

void ReadClip(ByteReader in, Clips& clips) {
    const std::uint32_t index = in.U32();
    auto source = ReadIffChunk(in, IffSize::Short);
    if (source && source->id == FourCc("STIL") && source->size > 1) {
        // The first clip of an index stays, as emplace does not replace an entry.
        clips.emplace(index, ReadString(source->data));
    }
}

void ReadTagNames(ByteReader in, std::vector<std::string_view>& names) {
    constexpr std::size_t kEmptyStringSize = 2;
    while (in.Holds(1, kEmptyStringSize)) names.push_back(ReadString(in));
}

}  // namespace

FileTables::FileTables(TTsrnBase& state, const InputFile& file, FileKind kind) {
    const bool modo = kind == FileKind::Lxo;
    std::vector<std::string_view> tagNames;
    Clips clips;
    std::vector<ByteReader> itemChunks;
    std::vector<int> channels;
    PolygonChunkId polygons{.number = 1};
    bool hasPolygons = false;

    ReadProgress progress(state, file.bytes());
    ByteReader chunks = ChunksOf(file);
    while (auto chunk = ReadIffChunk(chunks)) {
        // A stop here leaves the tag list empty, so no tag number is valid then.
        if (!progress.Continue(chunk->data.bytes())) return;
        switch (chunk->id) {
            case FourCc("TAGS"): ReadTagNames(chunk->data, tagNames); break;
            case FourCc("LAYR"):
                polygons = {.layer = polygons.layer + 1, .number = 1};
                hasPolygons = false;
                break;
            case FourCc("POLS"):
                // The first polygon chunk of a layer keeps number 1, and the next one gets 2. A
                // map read before any polygons thus has the same number as one read right after
                // the first.
                if (std::exchange(hasPolygons, true)) ++polygons.number;
                break;
            case FourCc("VMAP"):
            case FourCc("VMAD"): maps_.Read(*chunk, polygons, kind); break;
            case FourCc("CLIP"): ReadClip(chunk->data, clips); break;
            case FourCc("CHNM"): channels = ReadChannelNames(chunk->data); break;
        }
        // The channel names that an item needs may follow it in the file.
        if (chunk->id == FourCc("ITEM") && modo) itemChunks.push_back(chunk->data);
        if (chunk->id == FourCc("SURF") && !modo) surfaces_.push_back(ReadSurface(chunk->data));
    }

    const ImagePaths paths(state, file.path());
    for (const ByteReader& item : itemChunks) items_.Read(item, channels);
    if (modo) surfaces_ = BuildModoMaterials(items_, paths);
    for (tag_LW_SURFACE& surface : surfaces_) {
        const auto clip = surface.clipIndex ? clips.find(*surface.clipIndex) : clips.end();
        if (clip != clips.end()) paths.SetSurfaceImageFromPath(surface.material.texture, clip->second);
    }
    // Must come last: the tags point into the surface list, which may not grow or be replaced
    // after this.
    BindTags(tagNames);
}

void FileTables::BindTags(const std::vector<std::string_view>& names) {
    NameIndex<const tag_LW_SURFACE*> byName;
    for (const tag_LW_SURFACE& surface : surfaces_) byName.Add(surface.name, &surface);
    for (const std::string_view name : names) {
        // A nameless tag prefers a surface of the file that is called "No_Name" to the built-in
        // one. Each name adds exactly one entry, which keeps tag numbers in step.
        const tag_LW_SURFACE* surface = byName.FindOrNull(name.empty() ? noName_.name : name);
        tags_.push_back(surface ? surface : name.empty() ? &noName_ : &default_);
    }
}

}  // namespace tsrn::lightwave
