/*
 * Recognises, reads and writes 3D Metafiles. Reading goes in two stages: one of two parsers,
 * picked by the file's opening characters, fills a scene, and BuildLayers then turns that scene
 * into layers. Writing runs WriteModel over an ObjectOutput whose text or binary form follows the
 * chosen output format.
 */
#include "formats/3dmf/3dmf_engine.h"

#include "core/state.h"
#include "formats/3dmf/3dmf_scene.h"
#include "formats/3dmf/3dmf_writer.h"
#include "io/line_reader.h"

namespace tsrn {
namespace {

bool IsText(const InputFile& file) {
    return LineReader(file.text()).ReadStatement("#").value_or("").starts_with("3DMetafile");
}

std::optional<ByteOrder> BinaryOrder(const InputFile& file) {
    // The marker is one four-character code, so its spelling shows the byte order: a little-endian
    // file holds it back to front.
    if (file.text().starts_with("3DMF")) return ByteOrder::big;
    if (file.text().starts_with("FMD3")) return ByteOrder::little;
    return std::nullopt;
}

}  // namespace

bool TRw3dmf::Identify(const InputFile& file) const {
    return IsText(file) || BinaryOrder(file);
}

void TRw3dmf::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading 3DMF File");

    metafile::Scene scene;
    const auto order = BinaryOrder(file);
    order ? ParseBinary(state(), file, *order, scene) : ParseText(state(), file, scene);
    BuildLayers(state(), scene, file.size());
    state().AssignLayerDxfPens();
    state().skipCleanup = true;
    state().ClearStatusText();
}

void TRw3dmf::Write(const std::string& path) {
    const auto file = state().OpenFileForWrite(path);
    if (!file) return;
    state().ShowStatusText("Writing 3DMF File");
    metafile::ObjectOutput out(*file, state().outputFormat == OutputFormat::Metafile3dAscii);
    WriteModel(state(), out);
    file->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
