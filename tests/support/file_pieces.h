// The bytes and text that hand-made files are put together from, and written ones searched for.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "io/bytes.h"

namespace tsrn::test {

/// The values, each stored as a `T`.
template <class T, class Values = std::initializer_list<double>>
std::string Packed(ByteOrder order, const Values& values) {
    std::string bytes;
    for (const auto value : values) bytes += AsText(EncodeNumber(static_cast<T>(value), order));
    return bytes;
}

template <class T>
std::string BigEndian(const std::vector<T>& values) {
    return Packed<T>(ByteOrder::big, values);
}

template <class T>
std::string LittleEndian(const std::vector<T>& values) {
    return Packed<T>(ByteOrder::little, values);
}

inline std::string Bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

/// An IFF chunk, padded to an even size.
inline std::string Iff(const std::string& id, const std::string& data = "") {
    return id + BigEndian<int>({static_cast<int>(data.size())}) + data + std::string(data.size() % 2, '\0');
}

inline std::string Repeated(std::string_view text, int count) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

inline int CountOf(std::string_view text, std::string_view part) {
    int count = 0;
    for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}

}  // namespace tsrn::test
