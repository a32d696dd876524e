/*
 * Converts between UTF-8 and code points. `CharactersOf` decodes with `FirstUtf8Character` until
 * the text ends or a sequence is malformed, and `InUtf8` encodes the result again through
 * `AppendUtf8`. Decoder and encoder share `kSteps`, so they agree on how long each character is.
 */
#include "core/utf8.h"

#include <bit>
#include <cstdint>

namespace tsrn {
namespace {

constexpr int kBitsPerTrailByte = 6;
constexpr char32_t kTrailMark = 0x80;
constexpr char32_t kTrailBits = 0x3F;
/// The first code point that needs 2, 3 and 4 bytes, and the first beyond Unicode.
constexpr char32_t kSteps[] = {0x80, 0x800, 0x10000, 0x110000};

}  // namespace

std::optional<Utf8Character> FirstUtf8Character(std::string_view text) {
    if (text.empty()) return std::nullopt;
    const auto lead = static_cast<std::uint8_t>(text.front());
    if (lead < kSteps[0]) return Utf8Character{lead, 1};
    // The leading one bits give the length: 0xE2 is 11100010, so 3. A stray trail byte gives 1 and
    // is refused.
    const auto length = static_cast<std::size_t>(std::countl_one(lead));
    if (length < 2 || length > std::size(kSteps) || length > text.size()) return std::nullopt;
    // The shift binds before the `&`: for length 3 the mask is 0x1F, which leaves 2 of 0xE2.
    char32_t code = lead & 0xFFu >> length;
    for (const unsigned char trail : text.substr(1, length - 1)) {
        if ((trail & ~kTrailBits) != kTrailMark) return std::nullopt;
        code = code << kBitsPerTrailByte | (trail & kTrailBits);
    }
    const bool surrogate = code >= 0xD800 && code <= 0xDFFF;
    // Refuses a longer form than needed, such as C0 80 for 0, which is below 0x80.
    if (code < kSteps[length - 2] || code >= kSteps[length - 1] || surrogate) return std::nullopt;
    return Utf8Character{code, length};
}

void AppendUtf8(std::string& text, char32_t code) {
    // `code` must be below 0x110000, the last step, or the search runs off the table.
    int trailBytes = 0;
    while (code >= kSteps[trailBytes]) ++trailBytes;
    // The cast below keeps the low byte: 0xFF80 >> 2 is 0x3FE0, which gives the mark 0xE0 for
    // three bytes.
    const char32_t leadMark = trailBytes == 0 ? 0 : 0xFF80 >> trailBytes;
    text += static_cast<char>(leadMark | code >> (kBitsPerTrailByte * trailBytes));
    while (trailBytes-- > 0) {
        text += static_cast<char>(kTrailMark | (code >> (kBitsPerTrailByte * trailBytes) & kTrailBits));
    }
}

std::u32string CharactersOf(std::string_view text) {
    std::u32string characters;
    for (std::string_view rest = text; !rest.empty();) {
        const auto character = FirstUtf8Character(rest);
        if (!character) {
            // One bad sequence discards all that was decoded, so a text never mixes the two
            // readings.
            characters.clear();
            for (const unsigned char byte : text) characters += byte;
            break;
        }
        characters += character->code;
        rest.remove_prefix(character->length);
    }
    return characters;
}

std::string InUtf8(std::string_view text) {
    std::string converted;
    for (const char32_t code : CharactersOf(text)) AppendUtf8(converted, code);
    return converted;
}

}  // namespace tsrn
