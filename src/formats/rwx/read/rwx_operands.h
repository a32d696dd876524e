#pragma once

#include <array>
#include <cstdint>
#include <cstdlib>
#include <optional>

#include "io/word_scanner.h"

namespace tsrn::rwx {

inline constexpr CharSet kOperandSeparators(" \t,");

/// The next N words as numbers; nothing when the line ends before.
template <std::size_t N>
std::optional<std::array<double, N>> TakeNumbers(WordScanner& words) {
    std::array<double, N> numbers;
    for (double& number : numbers) {
        if (words.atEnd()) return std::nullopt;
        number = words.Double();
    }
    return numbers;
}

/// The next word as an integer without its sign; 0 when there is none.
inline std::int64_t TakeCount(WordScanner& words) {
    return std::abs(std::int64_t{words.Int()});
}

}  // namespace tsrn::rwx
