/*
 * Compares, searches, hashes, splits and stores 8-bit text. Case folding goes byte by byte through
 * the header's `ToLower(char)`, so order, equality and hash agree on which names are the same, and
 * bytes beyond ASCII pass unchanged.
 */
#include "core/text.h"

#include <algorithm>
#include <cstdint>

namespace tsrn {

std::string ToLower(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = ToLower(c);
    return result;
}

std::string ToUpper(std::string_view text) {
    std::string result(text);
    for (char& c : result) c = ToUpper(c);
    return result;
}

int SafeStrICompare(std::string_view a, std::string_view b) {
    const std::size_t shared = std::min(a.size(), b.size());
    for (std::size_t i = 0; i < shared; ++i) {
        // Subtracting unsigned values makes bytes from 0x80 up sort after ASCII, whether or not
        // `char` is signed.
        const int difference = static_cast<unsigned char>(ToLower(a[i])) - static_cast<unsigned char>(ToLower(b[i]));
        if (difference != 0) return difference;
    }
    // "ab" against "abc" gives 0 - 1 = -1: the shorter text sorts first.
    return (a.size() > shared) - (b.size() > shared);
}

std::size_t FindNoCase(std::string_view text, std::string_view wanted) {
    // The sum avoids the wrap-around that `text.size() - wanted.size()` would have for a longer
    // `wanted`. An empty `wanted` is found at 0.
    for (std::size_t at = 0; at + wanted.size() <= text.size(); ++at) {
        if (EqualsNoCase(text.substr(at, wanted.size()), wanted)) return at;
    }
    return std::string_view::npos;
}

std::size_t NoCaseHash::operator()(std::string_view text) const {
    constexpr std::uint64_t kFnvOffsetBasis = 0xcbf29ce484222325;
    constexpr std::uint64_t kFnvPrime = 0x100000001b3;
    std::uint64_t hash = kFnvOffsetBasis;
    for (const char c : text) hash = (hash ^ static_cast<unsigned char>(ToLower(c))) * kFnvPrime;
    // Tables take the low bits, which FNV mixes least.
    return hash ^ (hash >> 32);
}

std::vector<std::string_view> SplitTokens(std::string_view text, std::string_view delimiters) {
    std::vector<std::string_view> tokens;
    // `NextToken` skips leading delimiters, so an empty token can only mean the end.
    for (auto token = NextToken(text, delimiters); !token.empty(); token = NextToken(text, delimiters)) {
        tokens.push_back(token);
    }
    return tokens;
}

bool SafeStrCopy(char* destination, std::size_t size, std::string_view text) {
    // Equal sizes are refused too, as the terminator needs a byte: four characters need a `size`
    // of 5.
    if (!destination || text.size() >= size) return false;
    *std::ranges::copy(text, destination).out = '\0';
    return true;
}

bool AssignIfFits(std::string& field, std::string_view text, std::size_t maxLength) {
    if (text.size() > maxLength) return false;
    field = text;
    return true;
}

}  // namespace tsrn
