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

}  // namespace

void WriteDispatch::WriteByType(const std::string& path) {
    const bool asDrawing = model().dxfMode != DxfMode::None;
    const ScopedValue selected(state().outputFormat, asDrawing ? OutputFormat::Dxf : state().outputFormat);
    const ScopedValue name(model().writeFileName, path);
    const auto write = EngineOf(state().writerKind()).write;
    if (state().Failed() || !write || !CanHold(state().writerKind(), model())) return;

    std::optional<OutputExtents> extents;
    if (state().writerKind() != WriterKind::Bmp) extents.emplace(model());
    const FolderIndexScope sameFolders;
    FileLayer::Transaction files(state());
    write(state(), path);
    files.Commit();
}

}  // namespace tsrn
