#include "io/write_dispatch.h"

#include "core/scope_guard.h"
#include "core/state.h"
#include "io/format_engines.h"
#include "io/textures/folder_index.h"

namespace tsrn {
namespace {

bool CanHold(WriterKind kind, const tag_OBJECT_DATA& model) {
    if (kind == WriterKind::Bmp) return model.viewReady;
    return model.hasLandscape || !TraitsOf(kind).needsLandscape;
}

/// Whether what is measured of the model goes by the layers in the file. A picture shows the view, and blocks that are
/// centred must still fit those of the other layers.
bool IsFramed(const TTsrnBase& state) {
    const bool isBlock = state.writerKind() == WriterKind::Lightscape && state.options.lightscape.blockLibrary;
    return state.writerKind() != WriterKind::Bmp && !isBlock;
}

}  // namespace

void WriteDispatch::WriteByType(const std::string& path) {
    const bool asDrawing = model().dxfMode != DxfMode::None;
    const ScopedValue selected(state().outputFormat, asDrawing ? OutputFormat::Dxf : state().outputFormat);
    const ScopedValue name(model().writeFileName, path);
    const auto write = EngineOf(state().writerKind()).write;
    if (state().Failed() || !write || !CanHold(state().writerKind(), model())) return;

    std::optional<OutputExtents> extents;
    if (IsFramed(state())) extents.emplace(model());
    const FolderIndexScope sameFolders;
    FileLayer::Transaction files(state());
    write(state(), path);
    files.Commit();
}

}  // namespace tsrn
