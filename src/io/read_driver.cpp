/*
 * Leads a file from its path through detection, the format's reader and the post-read pipeline.
 * The stages report trouble through the state's error status, which the next stage tests, and only
 * `FinishRead` turns it into a result. It runs after a failed read too, because it also decides
 * whether the partial model is cleared.
 */
#include "io/read_driver.h"

#include "core/scope_guard.h"
#include "core/state.h"
#include "io/file_detection.h"
#include "io/format_engines.h"
#include "io/input_file.h"
#include "io/source_files.h"
#include "io/textures/folder_index.h"
#include "platform/file_mapping.h"
#include "platform/files.h"

namespace tsrn {
namespace {

// Gives each record and block without a layer the unknown one. That layer is requested at the
// first orphan only, and reused after that.
void AdoptOrphans(TTsrnBase& state) {
    tag_LAYER_DATA* unknown = nullptr;
    const auto unknownLayer = [&] { return unknown ? unknown : unknown = &state.UnknownLayer(); };
    const auto adopt = [&](RecordList& records) {
        for (tag_DXF_DATA& record : records) {
            if (record.layer()) continue;
            record.SetLayer(unknownLayer());
            // `unknown` is set here, as the line above has just asked for it. A block without a
            // layer does not set these flags by itself; only a record does.
            unknown->hasData = unknown->output = true;
        }
    };
    for (tag_DXF_BLOCK& block : state.model().dxfBlocks) {
        if (!block.layer) block.layer = unknownLayer();
        adopt(block.records);
    }
    adopt(state.model().dxfDataList);
}

void DropEmptyRecords(RecordList& records) {
    for (tag_DXF_DATA& record : records) {
        if (record.vertices.empty()) records.Erase(record);
    }
}

void DropEmptyRecords(tag_OBJECT_DATA& model) {
    for (tag_DXF_BLOCK& block : model.dxfBlocks) DropEmptyRecords(block.records);
    // Blocks are judged after their records, so one that held only records without vertices goes
    // as well.
    model.dxfBlocks.remove_if([](const tag_DXF_BLOCK& block) { return block.records.empty(); });
    DropEmptyRecords(model.dxfDataList);
}

}  // namespace

bool ReadDriver::ReadFile(const std::string& path) {
    const Task reading;
    const ScopedHourglass hourglass(state());
    const FolderIndexScope sameFolders;
    inputFileName = path;
    const unsigned lossesBefore = platform::MappedFileLosses();
    std::vector<std::string> openedFiles;
    const ScopedValue noteFiles(state().openedFiles, &openedFiles);
    ReadByType(path);
    // A mapped file can be lost while a reader goes through it without the reader noticing.
    // Comparing the counter catches this before the model is finished.
    if (platform::MappedFileLosses() != lossesBefore) state().RaiseError();
    // Needs the reader kind that detection has settled in `ReadByType`. It comes before
    // `FinishRead`, so the path is remembered even if the post-read steps fail.
    if (!state().Failed()) lastReadPaths_[static_cast<std::size_t>(state().readerKind)] = path;
    const bool succeeded = FinishRead();
    if (succeeded) RememberSourceFiles(state(), openedFiles);
    state().ShowStatusText("Read Finished", StatusMode::OncePerSecond);
    return succeeded;
}

void ReadDriver::ReadByType(const std::string& path) {
    const auto file = state().OpenFile(path);
    if (!file || !DetectFileType(state(), *file)) return state().RaiseError();
    // Tested before anything is read, so the model being added to is still untouched when the file
    // is refused.
    if (model().IsAddingFile() && TraitsOf(state().readerKind).standsAlone) {
        return state().ReportFailure(path + "\nFile can NOT be added to existing object", "Read File",
                                     MessageIcon::Information);
    }

    // Cleared here as well as in `PostReadProcess`, which a failed read never reaches; otherwise
    // its flag would carry over to this file.
    state().skipCleanup = false;
    if (const auto read = EngineOf(state().readerKind).read) {
        state().TryAllocate(path, file->size(), [&] { read(state(), *file); });
    } else {
        state().RaiseError();
    }
    state().ShowStatusText(state().Failed() ? "File read aborted." : "File read finished.", StatusMode::OncePerSecond);
}

bool ReadDriver::FinishRead() {
    AdoptOrphans(state());
    if (model().dxfMode == DxfMode::None) DropEmptyRecords(model());
    // Comes after the empty records are dropped, so a file that yields nothing but those counts as
    // failed. While a `dxfMode` is set they stay and count.
    if (model().dxfDataList.empty()) state().RaiseError();

    if (!state().Failed()) {
        model().readFileName = platform::AbsolutePath(inputFileName);
        state().PostReadProcess();
    }
    // Asked a second time because the post-read steps can fail too.
    if (!state().Failed()) return true;
    // A multi-file read takes back what a further file has brought, and keeps the rest.
    if (!model().IsAddingFile()) state().ClearObject();
    return false;
}

}  // namespace tsrn
