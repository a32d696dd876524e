/*
 * Recognises a Wavefront file and passes the work on: ParseObj collects the statements,
 * BuildMeshes turns them into layers, and WriteObj writes the model.
 */
#include "formats/obj/obj_engine.h"

#include "core/state.h"
#include "core/text.h"
#include "formats/obj/obj_meshes.h"
#include "formats/obj/obj_parser.h"
#include "formats/obj/obj_writer.h"
#include "io/input_file.h"
#include "io/line_reader.h"

namespace tsrn {

bool TRwwft::Identify(const InputFile& file) const {
    LineReader lines(WithoutByteOrderMark(file.text()));
    while (auto line = lines.ReadFilledLine()) {
        const std::string_view keyword = NextToken(*line);
        // The keyword must be in lower case with something after it. Other lines are passed over,
        // so a file without a match is searched to its end.
        if (!line->empty() && (keyword == "v" || keyword == "usemtl" || keyword == "mtllib")) return true;
    }
    return false;
}

void TRwwft::Read(const InputFile& file) {
    if (!Identify(file)) return;
    state().ShowStatusText("Reading Wavefront File");
    const ObjContents contents = ParseObj(state(), file);
    // A failed parse leaves before any layer is added.
    if (state().Failed()) return state().ShowStatusText("File Closed:  Problem");

    state().ShowStatusText("File Closed:  Preparing to build meshes", StatusMode::OncePerSecond);
    BuildMeshes(state(), contents);
}

void TRwwft::Write(const std::string& path) {
    WriteObj(state(), path);
}

}  // namespace tsrn
