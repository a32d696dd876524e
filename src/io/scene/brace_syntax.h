// Nodes in braces and lists in brackets, as VRML and Open Inventor write them.
#pragma once

#include <string_view>

#include "core/material.h"
#include "io/number_format.h"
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

/// The fields that the Material nodes of all these formats share. Lines and points get only two colours; they are not
/// lit, and show the emissive one.
inline void WriteMaterialFields(OutputFile& out, const NumberFormat& number, const tag_MATERIAL& material,
                                bool ofFaces) {
    const auto writeColor = [&](std::string_view field, const Rgb& color) {
        out.Line("{} {} {} {}", field, number(color.r), number(color.g), number(color.b));
    };
    writeColor("diffuseColor", material.diffuseColor);
    if (ofFaces) writeColor("specularColor", material.specularColor);
    writeColor("emissiveColor", ofFaces ? material.secondColor : material.diffuseColor);
    if (!ofFaces) return;
    out.Line("shininess {}", number(material.shininess));
    out.Line("transparency {}", number(material.transparency));
}

}  // namespace tsrn::scene
