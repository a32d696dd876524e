#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

namespace tsrn {

struct Utf8Character {
    char32_t code;
    std::size_t length;  ///< In bytes.
};

/// The character that `text` starts with, if it is well-formed.
std::optional<Utf8Character> FirstUtf8Character(std::string_view text);
void AppendUtf8(std::string& text, char32_t code);

/// The characters of a text from a file: those of UTF-8 where all of it is valid as that, and else one for each byte.
std::u32string CharactersOf(std::string_view text);
/// The same characters, in UTF-8 whatever the file has them in.
std::string InUtf8(std::string_view text);

}  // namespace tsrn
