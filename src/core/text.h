#pragma once

// Helpers over 8-bit text. Letter case means ASCII case: none of them looks at the process's locale.

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace tsrn {

constexpr bool IsSpace(char c) {
    return c == ' ' || (c >= '\t' && c <= '\r');
}
constexpr bool IsDigit(char c) {
    return c >= '0' && c <= '9';
}
constexpr bool IsLetter(char c) {
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z');
}
constexpr char ToLower(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c;
}
constexpr char ToUpper(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);

/// A caller's C string as a view; null counts as empty.
constexpr std::string_view TextOrEmpty(const char* text) {
    return text ? std::string_view(text) : std::string_view();
}

/// The text of a fixed-size field: everything before its first zero byte.
constexpr std::string_view TextBeforeZero(std::string_view field) {
    return field.substr(0, field.find('\0'));
}

/// The text of a file without the mark that some editors put before UTF-8.
constexpr std::string_view WithoutByteOrderMark(std::string_view text) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    return text.substr(text.starts_with(kMark) ? kMark.size() : 0);
}

/// Negative, zero or positive as `a` sorts before, with or after `b`, both taken in lower case.
int SafeStrICompare(std::string_view a, std::string_view b);

constexpr bool EqualsNoCase(std::string_view a, std::string_view b) {
    if (a.size() != b.size()) return false;
    for (std::size_t i = 0; i < a.size(); ++i) {
        if (ToLower(a[i]) != ToLower(b[i])) return false;
    }
    return true;
}
constexpr bool StartsWithNoCase(std::string_view text, std::string_view prefix) {
    return EqualsNoCase(text.substr(0, prefix.size()), prefix);
}
constexpr bool EndsWithNoCase(std::string_view text, std::string_view suffix) {
    return text.size() >= suffix.size() && EqualsNoCase(text.substr(text.size() - suffix.size()), suffix);
}

/// Where `wanted` first occurs in `text` in any letter case, or npos.
std::size_t FindNoCase(std::string_view text, std::string_view wanted);

/// Hash, equality and order for containers keyed by name. All three accept a string_view for look-ups.
struct NoCaseHash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const;
};
struct NoCaseEqual {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return EqualsNoCase(a, b); }
};
struct NoCaseLess {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return SafeStrICompare(a, b) < 0; }
};

constexpr std::string_view TrimLeft(std::string_view text) {
    while (!text.empty() && IsSpace(text.front())) text.remove_prefix(1);
    return text;
}
constexpr std::string_view TrimRight(std::string_view text) {
    while (!text.empty() && IsSpace(text.back())) text.remove_suffix(1);
    return text;
}
constexpr std::string_view Trim(std::string_view text) {
    return TrimRight(TrimLeft(text));
}

/// Takes the next token off the front of `rest`, with the delimiters before it and the one that ends it.
/// Empty when no token is left.
template <class IsDelimiter>
constexpr std::string_view NextTokenIf(std::string_view& rest, IsDelimiter isDelimiter) {
    const char* const end = rest.data() + rest.size();
    const char* first = rest.data();
    while (first != end && isDelimiter(*first)) ++first;
    const char* last = first;
    while (last != end && !isDelimiter(*last)) ++last;
    rest = {last == end ? end : last + 1, end};
    return {first, last};
}

/// The next token between white space.
constexpr std::string_view NextToken(std::string_view& rest) {
    return NextTokenIf(rest, [](char c) { return IsSpace(c); });
}

/// The next token between any of `delimiters`.
constexpr std::string_view NextToken(std::string_view& rest, std::string_view delimiters) {
    return NextTokenIf(rest, [delimiters](char c) {
        for (const char delimiter : delimiters) {
            if (c == delimiter) return true;
        }
        return false;
    });
}

/// All tokens between any of `delimiters`; a run of delimiters makes no empty token.
std::vector<std::string_view> SplitTokens(std::string_view text, std::string_view delimiters);

/// Copies `text` and a terminator into a caller's buffer of `size` bytes. A text that does not fit is refused
/// whole: the buffer stays as it was.
bool SafeStrCopy(char* destination, std::size_t size, std::string_view text);

/// Stores `text` in a field that holds at most `maxLength` characters. A longer text is refused whole.
bool AssignIfFits(std::string& field, std::string_view text, std::size_t maxLength);

}  // namespace tsrn
