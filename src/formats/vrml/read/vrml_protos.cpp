/*
 * Finds where PROTO definitions and field values end and keeps their text instead of parsing it.
 * The views that are stored and returned point into the lexer's text, which therefore has to
 * outlive the definitions. A nested definition goes into the same map as the one around it, while
 * the text of the outer one is still being scanned.
 */
#include "formats/vrml/read/vrml_protos.h"

#include "formats/vrml/read/vrml_values.h"

namespace tsrn::vrml {
namespace {

/// Definitions nested deeper than this are not seen until the one around them is used.
constexpr int kMaxProtoNesting = 16;

void ReadProtoAt(int nesting, Lexer& lexer, Protos& protos);

/// Takes tokens up to the first outside all brackets that `isEnd` accepts or that closes one, and leaves that.
/// Returns the text before it.
template <class IsEnd>
std::string_view TakeBalancedText(int nesting, Lexer& lexer, Protos& protos, IsEnd isEnd) {
    const char* const start = lexer.position();
    int depth = 0;
    for (std::string_view token = lexer.NextToken(); !token.empty(); token = lexer.NextToken()) {
        const bool closes = token == "}" || token == "]";
        // An end word counts only at depth 0: in `field SFNode s Script { field SFBool b TRUE }`
        // the second `field` stands at depth 1 and is passed over.
        if (depth == 0 && (closes || isEnd(token))) {
            lexer.PutBack(token);
            break;
        }
        depth += (token == "{" || token == "[") - closes;
        // The nested definition takes its own brackets, so they do not touch the depth here.
        // Beyond the limit they are counted like any others.
        if (token == "PROTO" && nesting < kMaxProtoNesting) ReadProtoAt(nesting + 1, lexer, protos);
    }
    return {start, lexer.position()};
}

bool StartsDeclaration(std::string_view token) {
    return token == "eventIn" || token == "exposedField" || token == "field" || token == "eventOut";
}

void ReadProtoAt(int nesting, Lexer& lexer, Protos& protos) {
    const std::string_view name = lexer.NextToken();
    tag_VRML_PROTO proto;
    if (lexer.NextToken() != "[") return;
    TakeBalancedText(nesting, lexer, protos, StartsDeclaration);
    // The test that ends the loop also takes the closing `]`.
    while (StartsDeclaration(lexer.NextToken())) {
        const VrmlFieldType* type = FindFieldType(lexer.NextToken());
        const std::string_view fieldName = lexer.NextToken();
        // Taken even for an unknown type, so that the lexer reaches the next declaration.
        const std::string_view defaultText = TakeBalancedText(nesting, lexer, protos, StartsDeclaration);
        if (type) proto.fields.try_emplace(fieldName, tag_VRML_PROTO_FIELD{type, defaultText});
    }
    if (lexer.NextToken() != "{") return;
    proto.body = TakeBalancedText(nesting, lexer, protos, [](std::string_view) { return false; });
    lexer.NextToken();
    protos.try_emplace(name, std::move(proto));
}

}  // namespace

void ReadProto(Lexer& lexer, Protos& protos) {
    ReadProtoAt(0, lexer, protos);
}

void SkipExternProto(Lexer& lexer) {
    lexer.SkipBlock();
    const std::string_view url = lexer.NextToken();
    if (url.starts_with('"')) return;
    lexer.PutBack(url);
    if (url == "[") lexer.SkipBlock();
}

std::string_view TakeValueText(Lexer& lexer, const tag_VRML_FIELD_DEF& field) {
    const char* const start = lexer.position();
    const std::string_view first = lexer.NextToken();
    if (first == "IS" || first == "USE") {
        lexer.NextToken();
    } else if (first != "NULL") {
        lexer.PutBack(first);
        if (field.type->element == VrmlFieldType::Element::Node || first == "[") {
            lexer.SkipBlock();
        } else {
            // The value itself is dropped; only the distance that the lexer moves matters.
            ReadFieldValue(lexer, field);
        }
    }
    return {start, lexer.position()};
}

}  // namespace tsrn::vrml
