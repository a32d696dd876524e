// PROTO definitions. They are kept as text, which each instance has parsed again.
#pragma once

#include <map>
#include <string_view>
#include <unordered_map>

#include "formats/vrml/read/vrml_lexer.h"
#include "formats/vrml/read/vrml_reading.h"
#include "formats/vrml/read/vrml_vocabulary.h"

namespace tsrn::vrml {

struct tag_VRML_PROTO_FIELD {
    const VrmlFieldType* type = nullptr;
    std::string_view defaultText;
};

struct tag_VRML_PROTO {
    std::unordered_map<std::string_view, tag_VRML_PROTO_FIELD> fields;
    std::string_view body;
};

/// The definitions of one file. Of two with one name the first counts.
using Protos = std::unordered_map<std::string_view, tag_VRML_PROTO>;

/// An instance whose body is being parsed: what IS refers to.
struct ProtoInstance {
    struct Argument {
        std::string_view text;
        bool connected = false;  ///< Some IS has asked for it.
    };

    const tag_VRML_PROTO& proto;
    ProtoInstance* outer = nullptr;  ///< The instance in whose body it stands, to which an IS in its arguments refers.
    std::map<std::string_view, Argument> arguments{};
    DefNames names{};
};

/// Reads the statement whose keyword was just taken, and those nested in it.
void ReadProto(Lexer& lexer, Protos& protos);
void SkipExternProto(Lexer& lexer);

/// Passes over a value of any type, or over the IS that stands for one, and returns its text.
std::string_view TakeValueText(Lexer& lexer, const tag_VRML_FIELD_DEF& field);

}  // namespace tsrn::vrml
