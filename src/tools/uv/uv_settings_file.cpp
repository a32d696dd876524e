/*
 * Saves the UV settings of the layers to a big-endian chunk file and reads them back. After a
 * short header comes one chunk for each layer, with its name and sub-chunks for transform, kind
 * and planar flags. Reading matches layers by name and passes over names that the model does not
 * have. The file carries settings, not coordinates.
 */
#include "tools/uv/uv_settings_file.h"

#include "io/iff_chunk.h"
#include "io/output_file.h"

namespace tsrn {
namespace {

constexpr std::string_view kMagic = "TSRN";
constexpr std::uint32_t kVersion = 1;
constexpr std::string_view kFileType = "LUVP";

constexpr std::string_view kLayerId = "LAYR";
constexpr std::string_view kTransformId = "TXTR";
constexpr std::string_view kKindId = "TYPE";
constexpr std::string_view kPlanarFlagsId = "PLNR";
constexpr std::size_t kTransformValues = 7;

void ReadLayerSetting(std::uint32_t id, ByteReader body, tag_LAYER_DATA& layer) {
    // A sub-chunk counts only with exactly the expected size, here 7 * 4 = 28 bytes. Others leave
    // the layer as it is.
    if (id == FourCc(kTransformId) && body.size() == kTransformValues * sizeof(float)) {
        // Braces evaluate their values from left to right, so the reads follow the file. The order
        // must match the one in `WriteLayerSettings`.
        layer.uvTransform = {{body.F32(), body.F32()}, body.F32(), {body.F32(), body.F32()}, {body.F32(), body.F32()}};
    } else if (id == FourCc(kKindId) && body.size() == sizeof(std::int16_t)) {
        // Of the two stored bytes only the lower one counts: 0x0102 is read as 2.
        layer.uvKind = static_cast<UvKind>(static_cast<std::int8_t>(body.I16()));
    } else if (id == FourCc(kPlanarFlagsId) && body.size() == sizeof(std::uint32_t)) {
        layer.uvProjections = body.U32();
    }
}

void ReadLayerSettings(ByteReader in, LayerList& layers) {
    const std::size_t nameSize = in.U16();
    // The name is cut to the longest a layer can have before the search. When none is found, the
    // loop below does not run.
    tag_LAYER_DATA* layer = layers.Find(in.PaddedText(nameSize).substr(0, kMaxLayerNameLength));
    in.Skip(nameSize % 2);
    // Unlike those of IFF, these sub-chunks are not padded.
    while (layer && !in.atEnd()) {
        const std::uint32_t id = in.Id();
        const ByteReader body = in.Sub(in.U16());
        // A sub-chunk that claims more bytes than are left is not applied.
        if (!in.overran()) ReadLayerSetting(id, body, *layer);
    }
}

void WriteLayerSettings(OutputFile& out, const tag_LAYER_DATA& layer) {
    const IffChunkScope chunk(out, kLayerId);
    // The size counts a closing zero but not the padding: "Wall" is stored as size 5 and takes 6
    // bytes. The reader skips the odd byte.
    const std::size_t nameSize = layer.name().size() + 1;
    out.Be<std::uint16_t>(nameSize);
    out.WritePadded(layer.name(), nameSize + nameSize % 2);

    const auto& [center, rotation, scale, translation] = layer.uvTransform;
    WriteIffChunkHeader(out, kTransformId, kTransformValues * sizeof(float), IffSize::Short);
    out.Be<float>(center.u, center.v, rotation, scale.u, scale.v, translation.u, translation.v);
    WriteIffChunkHeader(out, kKindId, sizeof(std::int16_t), IffSize::Short);
    out.Be<std::int16_t>(layer.uvKind);
    WriteIffChunkHeader(out, kPlanarFlagsId, sizeof(std::uint32_t), IffSize::Short);
    out.Be<std::uint32_t>(layer.uvProjections);
}

}  // namespace

void ReadUvSettings(ByteSpan file, LayerList& layers) {
    ByteReader in(file, ByteOrder::big);
    // The reads run in file order and stop at the first mismatch, so a file of another type or
    // version changes no layer.
    if (in.Id() != FourCc(kMagic) || in.U32() != kVersion || in.Id() != FourCc(kFileType)) return;
    while (const auto chunk = ReadIffChunk(in)) {
        if (chunk->id == FourCc(kLayerId)) ReadLayerSettings(chunk->data, layers);
    }
}

void WriteUvSettings(OutputFile& out, const LayerList& layers) {
    out.Put(kMagic);
    out.Be<std::uint32_t>(kVersion);
    out.Put(kFileType);
    for (const tag_LAYER_DATA& layer : layers) WriteLayerSettings(out, layer);
}

}  // namespace tsrn
