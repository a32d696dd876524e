/*
 * Converts between image paths and the URIs that stand for them, with a small table of escapes. A
 * path is either kept whole or escaped throughout, never in part, and the way back is checked by
 * repeating the way there.
 */
#include "formats/collada/dae_uri.h"

#include <algorithm>

namespace tsrn {
namespace {

struct Escape {
    char character;
    std::string_view text;
};

constexpr Escape kEscapes[] = {{' ', "%20"}, {'%', "%25"}, {'#', "%23"}, {'[', "%5B"}, {']', "%5D"}};
constexpr std::size_t kEscapeLength = 3;

// Expects text that begins with '%', which is not tested again. "%2" is too short and "%zz" has no
// hex digits.
bool StartsWithEscape(std::string_view text) {
    const std::string_view escape = text.substr(0, kEscapeLength);
    return escape.size() == kEscapeLength && escape.find_first_not_of("0123456789ABCDEFabcdef", 1) == escape.npos;
}

bool IsUri(std::string_view path) {
    for (std::size_t at = path.find('%'); at != path.npos; at = path.find('%', at + 1)) {
        if (!StartsWithEscape(path.substr(at))) return false;
    }
    return path.find_first_of(" []") == path.npos && std::ranges::count(path, '#') <= 1;
}

const Escape* FindEscape(char character) {
    const Escape* escape = std::ranges::find(kEscapes, character, &Escape::character);
    return escape == std::end(kEscapes) ? nullptr : escape;
}

}  // namespace

std::string PathAsUri(std::string_view path) {
    if (IsUri(path)) return std::string(path);
    std::string uri;
    // "a b#1.png" becomes "a%20b%231.png", although a single '#' alone would have been kept.
    for (const char c : path) {
        const Escape* escape = FindEscape(c);
        uri += escape ? escape->text : std::string_view(&c, 1);
    }
    return uri;
}

std::string PathOfWrittenUri(std::string_view uri) {
    std::string path;
    for (std::string_view rest = uri; !rest.empty();) {
        const Escape* escape = std::ranges::find(kEscapes, rest.substr(0, kEscapeLength), &Escape::text);
        const bool isEscape = escape != std::end(kEscapes);
        path += isEscape ? escape->character : rest.front();
        rest.remove_prefix(isEscape ? kEscapeLength : 1);
    }
    // "a%20b" gives "a b", which is escaped to the same text again. "a%23b" would give "a#b",
    // which needs no escape, so the URI itself is returned.
    return PathAsUri(path) == uri ? path : std::string(uri);
}

std::string WithoutNeedOfEscapes(std::string_view name) {
    std::string result(name);
    // "a#b [1].png" becomes "a_b _1_.png".
    if (!IsUri(name)) std::ranges::replace_if(result, [](char c) { return c != ' ' && FindEscape(c); }, '_');
    return result;
}

}  // namespace tsrn
