/*
 * Converts a drawing's text to UTF-8 and back, with numbered escapes for characters that do not
 * fit a byte. Decoding makes the whole text UTF-8 first and then replaces the escapes, while
 * encoding works character by character.
 */
#include "formats/dxf/text_encoding.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cstdint>
#include <iterator>

#include "core/utf8.h"

namespace tsrn::dxf {

std::string DecodeText(std::string_view text) {
    constexpr std::string_view kMark = "\\U+";
    constexpr std::size_t kEscapeLength = 7;
    const std::string characters = InUtf8(text);
    std::string decoded;
    for (std::string_view rest = characters; !rest.empty();) {
        std::uint16_t code = 0;
        const char* const end = rest.data() + std::min(rest.size(), kEscapeLength);
        // The number must end exactly at the seventh character, so one with fewer than four
        // hexadecimal digits stays plain text.
        const bool isEscape =
            rest.starts_with(kMark) &&
            std::from_chars(rest.data() + kMark.size(), end, code, 16).ptr == rest.data() + kEscapeLength;
        // Escapes for control codes and surrogates are kept as spelled.
        const bool isCharacter = isEscape && code >= ' ' && (code < 0xD800 || code > 0xDFFF);
        if (isCharacter) {
            AppendUtf8(decoded, code);
        } else {
            decoded += rest.front();
        }
        rest.remove_prefix(isCharacter ? kEscapeLength : 1);
    }
    return decoded;
}

std::string EncodeText(std::string_view text) {
    constexpr char32_t kLastOfLatin1 = 0xFF;
    constexpr char32_t kLastWithFourDigits = 0xFFFF;
    std::string encoded;
    for (const char32_t code : CharactersOf(text)) {
        // One character beyond four digits makes the whole text come back unchanged, not just that
        // character.
        if (code > kLastWithFourDigits) return std::string(text);
        if (code <= kLastOfLatin1) {
            encoded += static_cast<char>(code);
        } else {
            fmt::format_to(std::back_inserter(encoded), "\\U+{:04X}", static_cast<std::uint32_t>(code));
        }
    }
    return encoded;
}

}  // namespace tsrn::dxf
