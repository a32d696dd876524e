// A Kerkythea scene is a tree of Object elements, each with Parameter elements that have a name, a type and a value.
#pragma once

#include <span>

#include "core/state_facet.h"
#include "core/vector.h"
#include "io/output_file.h"

namespace tsrn::kerkythea {

struct Parameter {
    std::string_view name;
    std::string_view type;
    std::string_view value;
};

struct ObjectHead {
    std::string identifier;
    std::string_view label;
    std::string_view name;
    std::string_view type;
};

/// Writes the elements, escaping every text.
class Document {
public:
    Document(TTsrnBase& state, OutputFile& file);

    OutputFile& file;
    const NumberFormat coordFormat;
    const NumberFormat colorFormat;  ///< Also for angles and factors.

    void OpenObject(const ObjectHead& head);
    void CloseObject() { file.CloseBlock("</Object>"); }
    void WriteObject(const ObjectHead& head, std::span<const Parameter> parameters = {});

    void Write(std::span<const Parameter> parameters);
    void Write(std::initializer_list<Parameter> parameters) { Write(std::span(parameters)); }
    void WriteBoolean(std::string_view name, bool value) { Write({{name, "Boolean", value ? "1" : "0"}}); }
    void WriteReal(std::string_view name, double value) { Write({{name, "Real", NumberToText(colorFormat, value)}}); }
    void WriteFrame(const Matrix4& rotation, const Vec3& translation);

    /// A texture of one colour. `slot` is the start of its identifier, such as "./Diffuse/".
    void WriteConstantTexture(std::string_view slot, const Rgb& color);

    /// A parameter whose `count` items follow as elements of their own.
    void OpenList(std::string_view name, std::string_view type, int count);
    void CloseList() { file.CloseBlock("</Parameter>"); }
};

/// The parts of a document, in their order.
void WriteKernelSettings(Document& document);
void WriteGlobalSettings(Document& document, std::string_view backgroundImage);
void WriteCameras(const TTsrnBase& state, Document& document);
void WriteLights(const TTsrnBase& state, Document& document);
void WriteSceneParameters(Document& document);
void WriteRootParameters(Document& document, std::string_view sceneName);

}  // namespace tsrn::kerkythea
