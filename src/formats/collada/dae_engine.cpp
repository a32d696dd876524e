/*
 * Reads COLLADA text into the model and writes the model back out. `Read` identifies the text,
 * parses it into a `DaeDocument`, settles the image paths against the file's folder and hands the
 * result to `ReadDocument`. That one builds the records and then finishes names, pens, duplicate
 * faces and scale; it can also be called alone with a document that is already parsed. `Write`
 * only opens the output and leaves the content to `WriteDaeDocument`.
 */
#include "formats/collada/dae_engine.h"

#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "core/vector_maths.h"
#include "formats/collada/dae_coincident_faces.h"
#include "formats/collada/dae_parser.h"
#include "formats/collada/dae_scene_builder.h"
#include "formats/collada/dae_uri.h"
#include "formats/collada/dae_writer.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "io/phrases.h"
#include "io/textures/texture_search.h"

namespace tsrn {
namespace {

void ConvertToMetres(RecordList& records, double unitScale) {
    constexpr double kScaleTolerance = 1e-9;
    // A scale of 0.0254 turns a coordinate of 100 into 2.54. A scale of zero or less is ignored,
    // and one within 1e-9 of 1 leaves the coordinates exactly as they were read.
    if (unitScale <= 0 || std::abs(1 - unitScale) <= kScaleTolerance) return;
    for (tag_DXF_DATA& record : records) {
        for (tag_FVECTOR& vertex : record.vertices) vertex.position = SanitizeVector(vertex.position * unitScale);
    }
}

/// An escape may also be part of a file's name, as in many that were downloaded.
void UnescapeImagePaths(TTsrnBase& state, DaeDocument& document, const std::string& folder) {
    document.imagePaths.ForEachValue([&](std::string& uri) {
        std::string path = state.memorySource ? PathOfUri(uri) : PathOfWrittenUri(uri);
        // With files on disk the written name wins if a texture is found under it, so "a%20b.png"
        // stays when such a file exists. With a memory source there is no such search, and the
        // decoded path is taken at once.
        if (path != uri && (state.memorySource || !FindTextureFrom(state, folder, uri))) uri = std::move(path);
    });
}

}  // namespace

bool TRwdae::Identify(const InputFile& file) const {
    constexpr std::size_t kSearchedBytes = 32'668;
    constexpr std::string_view kRoot = "<COLLADA";
    constexpr std::string_view kVersions[] = {"version = \"1.4.0", "version = \"1.4.1", "version = '1.4.0",
                                              "version = '1.4.1"};
    const std::string_view head = file.text().substr(0, kSearchedBytes);
    const auto holds = [&](std::string_view text) { return FindPhrase(head, text).has_value(); };
    const bool isXml = holds("<?xml ") || StartsWithNoCase(TrimLeft(WithoutByteOrderMark(head)), kRoot);
    return isXml && holds(kRoot) && std::ranges::any_of(kVersions, holds);
}

void TRwdae::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading Collada File");
    DaeDocument document = ParseDaeDocument(state(), file.text());
    UnescapeImagePaths(state(), document, std::string(PathFolder(file.path())));
    ReadDocument(document, DaeContainer::File);
    state().ClearStatusText();
}

void TRwdae::ReadDocument(const DaeDocument& document, DaeContainer container) {
    if (state().Failed()) return;
    const RecordsByInstance records = BuildDaeScene(state(), document, container);
    if (state().Failed()) return;

    MakeLayerNamesUnique(model().layers);
    state().AssignLayerDxfPens();
    // Faces are compared in the document's own units, so this has to stay ahead of the scaling.
    if (state().options.cleanup.removeDuplicateFaces) RemoveCoincidentFaces(state(), records);
    ConvertToMetres(model().dxfDataList, document.unitScale);
}

void TRwdae::Write(const std::string& path) {
    // Checked before the file is opened, so a model without content leaves nothing behind at
    // `path`.
    if (!HasDaeContent(state())) return;
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    const auto reference = [&](const ImageFile& texture) { return state().MakeTextureOutputPath(path, texture); };
    WriteDaeDocument(state(), *out, {DaeContainer::File, PathBaseName(path), reference});
    out->Close();
}

}  // namespace tsrn
