/*
 * Connects the RenderWare script format to the application: reading fills a scene from the text
 * and then finishes it into the model, and writing hands an opened file to the script writer.
 */
#include "formats/rwx/rwx_engine.h"

#include "core/state.h"
#include "core/text.h"
#include "formats/rwx/read/rwx_finish.h"
#include "formats/rwx/read/rwx_script.h"
#include "formats/rwx/write/rwx_writer.h"
#include "io/output_file.h"

namespace tsrn {

void TRwrwx::Read(const InputFile& file) {
    state().ShowStatusText("Reading RenderWare File");
    rwx::Scene scene(state(), file.size());
    const std::optional<int> troubleLine = rwx::RunScript(state(), WithoutByteOrderMark(file.text()), scene);
    // Not fatal: the part that was read is still finished below unless the state has failed.
    if (troubleLine && !state().quiet) {
        state().ShowMessageBox(fmt::format("Line: {}\nTrouble or Out of Memory", *troubleLine), "RWX Error");
    }
    if (!state().Failed()) rwx::FinishScene(state(), scene);
}

void TRwrwx::Write(const std::string& path) {
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    out->layout.lineEnd = "\r\n";
    state().ShowStatusText("Writing RenderWare File");
    rwx::WriteScript(state(), *out, path);
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
