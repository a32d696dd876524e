/*
 * Recognises the files of this family by their signatures and passes them to the reader or writer
 * for their kind. KindOf decides for both LightWave and MODO files, and the read methods check it
 * again before they start, so a file of another kind leaves the model untouched. After a chunk
 * file has been read, its layers get unique names and pens; VideoScape files take a path of their
 * own and only get pens.
 */
#include "formats/lightwave/lightwave_engine.h"

#include "core/layer_names.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/lightwave/chunk_fields.h"
#include "formats/lightwave/lwo/chunk_parser.h"
#include "formats/lightwave/lwo/lwob.h"
#include "formats/lightwave/videoscape/videoscape.h"
#include "formats/lightwave/write_driver.h"

namespace tsrn {
namespace lightwave {
namespace {

bool IsMeshPreset(ByteReader chunks) {
    constexpr std::size_t kShortestDescription = 8;
    while (const auto chunk = ReadIffChunk(chunks)) {
        const ByteSpan data = chunk->data.bytes();
        // A description counts only if it has at least eight bytes and starts with "mesh"; other
        // chunks are passed over until one fits or the file ends.
        if (chunk->id == FourCc("DESC") && data.size() >= kShortestDescription && HasSignature(data, "mesh")) {
            return true;
        }
    }
    return false;
}

std::optional<FileKind> KindOf(const InputFile& file) {
    if (!HasSignature(file.bytes(), "FORM")) return std::nullopt;
    if (HasSignature(file.bytes(), "LWOB", kIffHeaderSize)) return FileKind::Lwo1;
    if (HasSignature(file.bytes(), "LWO2", kIffHeaderSize)) return FileKind::Lwo2;
    if (HasSignature(file.bytes(), "LXOB", kIffHeaderSize)) return FileKind::Lxo;
    // This form type alone is not enough, so the chunks are searched as well, and only after the
    // cheaper tests have failed.
    if (HasSignature(file.bytes(), "LXPM", kIffHeaderSize) && IsMeshPreset(ChunksOf(file))) return FileKind::Lxo;
    return std::nullopt;
}

void ReadLightWaveFile(TTsrnBase& state, const InputFile& file) {
    // value() throws for a file of no known kind, so callers have to identify the file first.
    const FileKind kind = KindOf(file).value();
    state.ShowStatusText(kind == FileKind::Lxo ? "Reading MODO File" : "Reading LightWave File");
    kind == FileKind::Lwo1 ? ReadLwobChunks(state, file) : ParseChunks(state, file, kind);
    if (state.Failed()) return;

    tag_OBJECT_DATA& model = state.model();
    MakeLayerNamesUnique(model.layers);
    if (kind == FileKind::Lxo) model.layerTree.RestoreLayerParents(model.layers);
    state.AssignLayerDxfPens();
}

}  // namespace
}  // namespace lightwave

bool TRwlw::IdentifyLwo(const InputFile& file) const {
    const auto kind = lightwave::KindOf(file);
    // An empty result equals neither kind, so an unknown file gives false without a test of its
    // own.
    return kind == lightwave::FileKind::Lwo1 || kind == lightwave::FileKind::Lwo2;
}

bool TRwlw::IdentifyLxo(const InputFile& file) const {
    return lightwave::KindOf(file) == lightwave::FileKind::Lxo;
}

bool TRwlw::IdentifyVideoScape(const InputFile& file) const {
    // White space before the signature is ignored.
    return HasSignature(AsBytes(TrimLeft(file.text())), lightwave::kVideoScapeSignature);
}

void TRwlw::ReadLwo(const InputFile& file) {
    if (IdentifyLwo(file)) lightwave::ReadLightWaveFile(state(), file);
}

void TRwlw::ReadLxo(const InputFile& file) {
    if (IdentifyLxo(file)) lightwave::ReadLightWaveFile(state(), file);
}

void TRwlw::ReadVideoScape(const InputFile& file) {
    if (!IdentifyVideoScape(file)) return;
    lightwave::ReadVideoScapeFile(state(), file);
    if (!state().Failed()) state().AssignLayerDxfPens();
}

void TRwlw::WriteLwo(const std::string& path) {
    const bool original = state().outputFormat == OutputFormat::LightWave1;
    lightwave::WriteLightWaveFile(state(), path, original ? lightwave::FileKind::Lwo1 : lightwave::FileKind::Lwo2);
}

void TRwlw::WriteLxo(const std::string& path) {
    lightwave::WriteLightWaveFile(state(), path, lightwave::FileKind::Lxo);
}

void TRwlw::WriteVideoScape(const std::string& path) {
    lightwave::WriteVideoScapeFile(state(), path);
}

}  // namespace tsrn
