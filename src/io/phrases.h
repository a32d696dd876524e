// Keywords of several words, which programs and people space out as they like. A phrase matches in any letter case,
// and each of its blanks stands for any run of blanks and tabs, or for none.
#pragma once

#include <optional>
#include <string_view>

#include "core/text.h"

namespace tsrn {

/// What follows `phrase` in a text that starts with it.
constexpr std::optional<std::string_view> AfterPhrase(std::string_view text, std::string_view phrase) {
    for (const char wanted : phrase) {
        if (wanted == ' ') {
            while (text.starts_with(' ') || text.starts_with('\t')) text.remove_prefix(1);
        } else if (!text.empty() && ToLower(text.front()) == ToLower(wanted)) {
            text.remove_prefix(1);
        } else {
            return std::nullopt;
        }
    }
    return text;
}

constexpr bool StartsWithPhrase(std::string_view text, std::string_view phrase) {
    return AfterPhrase(text, phrase).has_value();
}

constexpr bool IsPhrase(std::string_view text, std::string_view phrase) {
    return AfterPhrase(text, phrase) == "";
}

/// What follows the first `phrase` anywhere in a text.
constexpr std::optional<std::string_view> FindPhrase(std::string_view text, std::string_view phrase) {
    for (; !text.empty(); text.remove_prefix(1)) {
        if (const auto rest = AfterPhrase(text, phrase)) return rest;
    }
    return std::nullopt;
}

}  // namespace tsrn
