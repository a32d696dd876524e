/*
 * Turns text into forms that XML, quoted strings and line-based formats can hold, and XML text
 * back again. One table of entities serves both directions: EscapeXml searches it by character,
 * ResolveReference by text. EscapeXmlComment builds on EscapeXml, and EscapeQuoted on OnOneLine.
 */
#include "io/escape.h"

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <optional>

#include "core/utf8.h"

namespace tsrn {
namespace {

struct Entity {
    char character;
    std::string_view text;
};

constexpr Entity kEntities[] = {{'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}, {'"', "&quot;"}, {'\'', "&apos;"}};

// The cast keeps bytes from 0x80 up, negative where `char` is signed, from counting as control
// characters.
bool IsControl(char c) {
    return static_cast<unsigned char>(c) < ' ';
}

bool IsXmlCharacter(char32_t code) {
    constexpr char32_t kLastCharacter = 0x10FFFF;
    const bool surrogate = code >= 0xD800 && code <= 0xDFFF;
    const bool nonCharacter = code == 0xFFFE || code == 0xFFFF;
    const bool whiteSpace = code == '\t' || code == '\n' || code == '\r';
    return whiteSpace || (code >= ' ' && code <= kLastCharacter && !surrogate && !nonCharacter);
}

/// The character that a whole reference such as "&lt;" or "&#x41;" stands for.
std::optional<std::uint32_t> ResolveReference(std::string_view reference) {
    const auto* entity = std::ranges::find(kEntities, reference, &Entity::text);
    if (entity != std::end(kEntities)) return entity->character;
    if (!reference.starts_with("&#")) return std::nullopt;
    const bool hex = reference.starts_with("&#x");
    std::uint32_t code = 0;
    // This is the semicolon, and the digits must reach exactly to it. "&#;" and a number too large
    // for 32 bits leave `code` at 0, which is no XML character, so both are refused.
    const char* end = &reference.back();
    const char* parsed = std::from_chars(reference.data() + (hex ? 3 : 2), end, code, hex ? 16 : 10).ptr;
    return parsed == end && IsXmlCharacter(code) ? std::optional(code) : std::nullopt;
}

}  // namespace

std::string EscapeXml(std::string_view text) {
    std::string escaped;
    while (!text.empty()) {
        const auto byte = static_cast<unsigned char>(text.front());
        const auto [code, length] = FirstUtf8Character(text).value_or(Utf8Character{byte, 1});
        const auto* entity = std::ranges::find(kEntities, text.front(), &Entity::character);
        if (entity != std::end(kEntities)) {
            escaped += entity->text;
        } else {
            AppendUtf8(escaped, IsXmlCharacter(code) ? code : ' ');
        }
        text.remove_prefix(length);
    }
    return escaped;
}

std::string EscapeXmlComment(std::string_view text) {
    std::string comment;
    for (const char c : EscapeXml(text)) {
        // Looks at the text built so far, so "---" becomes "- - -".
        if (c == '-' && comment.ends_with('-')) comment += ' ';
        comment += c;
    }
    return comment;
}

std::string UnescapeXml(std::string_view text) {
    // Keeps a text full of bare '&' from being searched to its end each time. Twelve characters
    // hold "&#x10FFFF;" with two zeros to spare.
    constexpr std::size_t kLongestReference = 12;
    std::string plain;
    while (!text.empty()) {
        // Without a ';', `find` gives `npos`, and adding 1 wraps that to 0, for no reference. In
        // "&lt;b" it gives 3, so the length is 4.
        const std::size_t length = text.front() == '&' ? text.substr(0, kLongestReference).find(';') + 1 : 0;
        if (const auto code = length > 0 ? ResolveReference(text.substr(0, length)) : std::nullopt) {
            // The result is not looked at again: "&amp;lt;" gives "&lt;", not "<".
            AppendUtf8(plain, *code);
            text.remove_prefix(length);
        } else {
            plain += text.front();
            text.remove_prefix(1);
        }
    }
    return plain;
}

std::string EscapeQuoted(std::string_view text) {
    std::string escaped;
    for (const char c : OnOneLine(text)) {
        if (c == '"' || c == '\\') escaped += '\\';
        escaped += c;
    }
    return escaped;
}

std::string WithoutQuotes(std::string_view text) {
    std::string name(text);
    std::ranges::replace_if(name, [](char c) { return c == '"' || IsControl(c); }, '_');
    return name;
}

std::string OnOneLine(std::string_view text) {
    std::string line(text);
    std::ranges::replace_if(line, IsControl, ' ');
    return line;
}

}  // namespace tsrn
