#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

namespace tsrn {

using ByteSpan = std::span<const std::uint8_t>;

/// The order of a number's bytes in a file: `ByteOrder::little` or `ByteOrder::big`.
using ByteOrder = std::endian;

inline ByteSpan AsBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

inline std::string_view AsText(ByteSpan bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// True when `signature` stands in `bytes` at `offset`.
inline bool HasSignature(ByteSpan bytes, std::string_view signature, std::size_t offset = 0) {
    return offset <= bytes.size() && AsText(bytes).substr(offset).starts_with(signature);
}

/// The bytes of an integer or floating-point number as a file holds them.
template <class T>
std::array<std::uint8_t, sizeof(T)> EncodeNumber(T value, ByteOrder order) {
    auto bytes = std::bit_cast<std::array<std::uint8_t, sizeof(T)>>(value);
    if (order != ByteOrder::native) std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

/// The number that the `sizeof(T)` bytes at `source` stand for.
template <class T>
T DecodeNumber(const std::uint8_t* source, ByteOrder order) {
    std::array<std::uint8_t, sizeof(T)> bytes;
    std::memcpy(bytes.data(), source, sizeof(T));
    if (order != ByteOrder::native) std::reverse(bytes.begin(), bytes.end());
    return std::bit_cast<T>(bytes);
}

/// A four-character id as the big-endian value of its bytes; usable as a `case` label.
constexpr std::uint32_t FourCc(std::string_view id) {
    std::uint32_t value = 0;
    for (char c : id) value = value << 8 | static_cast<std::uint8_t>(c);
    return value;
}

}  // namespace tsrn
