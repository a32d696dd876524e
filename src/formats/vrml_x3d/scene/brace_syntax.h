// Nodes in braces and lists in brackets, as VRML and Open Inventor write them.
#pragma once

#include <string_view>

#include "io/output_file.h"

namespace tsrn::scene {

template <class Body>
void WriteNode(OutputFile& out, std::string_view head, Body body) {
    out.OpenBlock("{} {{", head);
    body();
    out.CloseBlock("}}");
}

template <class Entries>
void WriteList(OutputFile& out, std::string_view field, Entries entries) {
    out.OpenBlock("{} [", field);
    entries();
    out.CloseBlock("]");
}

/// A node whose one field is a list.
template <class Entries>
void WriteListNode(OutputFile& out, std::string_view head, std::string_view field, Entries entries) {
    WriteNode(out, head, [&] { WriteList(out, field, entries); });
}

}  // namespace tsrn::scene
