#pragma once

#include <string>

#include "io/mesh/landscape_output.h"
#include "io/output_file.h"

namespace tsrn::xaml {

/// An element without attributes around what `content` writes.
template <class Content>
void WriteElement(OutputFile& out, std::string_view name, const Content& content) {
    out.OpenBlock("<{}>", name);
    content();
    out.CloseBlock("</{}>", name);
}

/// A group with a mesh and its materials for each output layer that has faces, or for the landscape if `grid` is given.
void WriteModelGroups(TTsrnBase& state, OutputFile& out, const std::string& path, const LandscapeOutput* grid);

}  // namespace tsrn::xaml
