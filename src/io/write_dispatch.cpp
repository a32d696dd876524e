#include "io/write_dispatch.h"

#include <algorithm>

#include "core/scope_guard.h"
#include "core/state.h"
#include "io/format_engines.h"

namespace tsrn {
namespace {

constexpr WriterKind kLandscapeWriters[] = {WriterKind::SceneryAnimator, WriterKind::VistaPro, WriterKind::DemBinary,
                                            WriterKind::ArcInfoGrid};

bool CanHold(WriterKind kind, const tag_OBJECT_DATA& model) {
    if (kind == WriterKind::Bmp) return model.viewReady;
    return model.hasLandscape || std::ranges::count(kLandscapeWriters, kind) == 0;
}

}  // namespace

void WriteDispatch::WriteByType(const std::string& path) {
    WriteAs(state().outputFormat, path);
}

void WriteDispatch::WriteAs(OutputFormat format, const std::string& path) {
    const ScopedValue selected(state().outputFormat, model().dxfMode == DxfMode::None ? format : OutputFormat::Dxf);
    const ScopedValue name(model().writeFileName, path);
    const auto write = EngineOf(state().writerKind()).write;
    if (state().Failed() || !write || !CanHold(state().writerKind(), model())) return;

    std::optional<OutputExtents> extents;
    if (state().writerKind() != WriterKind::Bmp) extents.emplace(model());
    FileLayer::Transaction files(state());
    write(state(), path);
    files.Commit();
}

}  // namespace tsrn
