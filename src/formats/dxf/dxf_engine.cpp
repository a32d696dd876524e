/*
 * Recognises a DXF text by its first group that is not a comment, and passes drawings to the
 * reader and the writer; Read leaves the model alone when Identify says no.
 */
#include "formats/dxf/dxf_engine.h"

#include "core/numbers.h"
#include "core/text.h"
#include "formats/dxf/group_codes.h"
#include "formats/dxf/reading/drawing_reader.h"
#include "formats/dxf/writing/drawing_writer.h"
#include "io/line_reader.h"

namespace tsrn {

bool TRwdxf::Identify(const InputFile& file) const {
    LineReader lines(WithoutByteOrderMark(file.text()));
    // A group is two lines, so the value is read even when its code is a comment's.
    while (const auto code = lines.ReadFilledLine()) {
        const auto value = lines.ReadTextLine();
        if (TextToInt(*code) != dxf::group::kComment) return Trim(value.value_or("")) == "SECTION";
    }
    return false;
}

void TRwdxf::Read(const InputFile& file) {
    if (Identify(file)) dxf::ReadDrawing(state(), file);
}

void TRwdxf::Write(const std::string& path) {
    dxf::WriteDrawing(state(), path);
}

}  // namespace tsrn
