#include "io/escape.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cstdint>
#include <optional>

namespace tsrn {
namespace {

struct Entity {
    char character;
    std::string_view text;
};

constexpr Entity kEntities[] = {{'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}, {'"', "&quot;"}, {'\'', "&apos;"}};

constexpr std::uint32_t kFirstNonAscii = 0x80;
constexpr int kBitsPerTrailByte = 6;
constexpr std::uint32_t kTrailMark = 0x80;
constexpr std::uint32_t kTrailBits = 0x3F;
/// The first code point that needs 2, 3 and 4 bytes in UTF-8, and the first beyond Unicode.
constexpr std::uint32_t kUtf8Steps[] = {0x80, 0x800, 0x10000, 0x110000};

bool IsControl(char c) {
    return static_cast<unsigned char>(c) < ' ';
}

bool IsXmlCharacter(std::uint32_t code) {
    const bool surrogate = code >= 0xD800 && code <= 0xDFFF;
    const bool nonCharacter = code == 0xFFFE || code == 0xFFFF;
    const bool whiteSpace = code == '\t' || code == '\n' || code == '\r';
    return whiteSpace || (code >= ' ' && code < kUtf8Steps[3] && !surrogate && !nonCharacter);
}

void AppendUtf8(std::string& text, std::uint32_t code) {
    int trailBytes = 0;
    while (code >= kUtf8Steps[trailBytes]) ++trailBytes;
    const std::uint32_t leadMark = trailBytes == 0 ? 0 : 0xFF80 >> trailBytes;
    text += static_cast<char>(leadMark | code >> (kBitsPerTrailByte * trailBytes));
    while (trailBytes-- > 0) {
        text += static_cast<char>(kTrailMark | (code >> (kBitsPerTrailByte * trailBytes) & kTrailBits));
    }
}

/// The length of the well-formed multi-byte character that `text` starts with, or 0.
std::size_t Utf8Length(std::string_view text) {
    const auto lead = static_cast<std::uint8_t>(text.front());
    const auto length = static_cast<std::size_t>(std::countl_one(lead));
    if (length < 2 || length > std::size(kUtf8Steps) || length > text.size()) return 0;
    std::uint32_t code = lead & 0xFFu >> length;
    for (const unsigned char trail : text.substr(1, length - 1)) {
        if ((trail & ~kTrailBits) != kTrailMark) return 0;
        code = code << kBitsPerTrailByte | (trail & kTrailBits);
    }
    return code >= kUtf8Steps[length - 2] && IsXmlCharacter(code) ? length : 0;
}

/// The character that a whole reference such as "&lt;" or "&#x41;" stands for.
std::optional<std::uint32_t> ResolveReference(std::string_view reference) {
    const auto* entity = std::ranges::find(kEntities, reference, &Entity::text);
    if (entity != std::end(kEntities)) return entity->character;
    if (!reference.starts_with("&#")) return std::nullopt;
    const bool hex = reference.starts_with("&#x");
    std::uint32_t code = 0;
    const char* end = &reference.back();
    const char* parsed = std::from_chars(reference.data() + (hex ? 3 : 2), end, code, hex ? 16 : 10).ptr;
    return parsed == end && IsXmlCharacter(code) ? std::optional(code) : std::nullopt;
}

}  // namespace

std::string EscapeXml(std::string_view text) {
    std::string escaped;
    while (!text.empty()) {
        const auto code = static_cast<unsigned char>(text.front());
        const auto* entity = std::ranges::find(kEntities, text.front(), &Entity::character);
        const std::size_t multiByte = code < kFirstNonAscii ? 0 : Utf8Length(text);
        if (entity != std::end(kEntities)) {
            escaped += entity->text;
        } else if (multiByte > 0) {
            escaped += text.substr(0, multiByte);
        } else {
            AppendUtf8(escaped, IsXmlCharacter(code) ? code : ' ');
        }
        text.remove_prefix(std::max<std::size_t>(multiByte, 1));
    }
    return escaped;
}

std::string EscapeXmlComment(std::string_view text) {
    std::string comment;
    for (const char c : EscapeXml(text)) {
        if (c == '-' && comment.ends_with('-')) comment += ' ';
        comment += c;
    }
    return comment;
}

std::string UnescapeXml(std::string_view text) {
    constexpr std::size_t kLongestReference = 12;
    std::string plain;
    while (!text.empty()) {
        const std::size_t length = text.front() == '&' ? text.substr(0, kLongestReference).find(';') + 1 : 0;
        if (const auto code = length > 0 ? ResolveReference(text.substr(0, length)) : std::nullopt) {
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
    std::ranges::replace_if(
        name, [](char c) { return c == '"' || IsControl(c); }, '_');
    return name;
}

std::string OnOneLine(std::string_view text) {
    std::string line(text);
    std::ranges::replace_if(line, IsControl, ' ');
    return line;
}

}  // namespace tsrn
