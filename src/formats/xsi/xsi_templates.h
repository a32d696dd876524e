// The templates of a dotXSI file that come before its models.
#pragma once

#include <span>
#include <string>

#include "core/layer.h"
#include "io/output_file.h"

namespace tsrn {
class TTsrnBase;
}

namespace tsrn::xsi {

template <class Fields>
void WriteTemplate(OutputFile& out, std::string_view head, Fields fields) {
    out.Enclose(fmt::format("{} {{", head), "}", fields);
}

/// The same after an empty line.
template <class Fields>
void WriteTemplateApart(OutputFile& out, std::string_view head, Fields fields) {
    out.EndLine();
    WriteTemplate(out, head, fields);
}

inline void WriteTriple(OutputFile& out, const NumberFormat& number, const Vec3& v) {
    out.PutLine(number(v.x), ", ", number(v.y), ", ", number(v.z), ',');
}

/// From the first line to the lights.
void WriteHeader(TTsrnBase& state, OutputFile& out);

void WriteMaterialLibrary(TTsrnBase& state, OutputFile& out, const std::string& path,
                          std::span<const tag_LAYER_DATA* const> layers);

}  // namespace tsrn::xsi
