// The bytes and text that hand-made files are put together from, and written ones searched for.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "io/bytes.h"

namespace tsrn::test {

/// The values, each stored as a `T`.
template <class T, class Values = std::initializer_list<double>>
std::string Packed(ByteOrder order, const Values& values) {
    std::string bytes;
    // The cast comes before the encoding, so `T` alone sets how many bytes each value takes.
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

// Each number becomes one char, so only its low byte is kept.
inline std::string Bytes(std::initializer_list<int> values) {
    return {values.begin(), values.end()};
}

/// An IFF chunk, padded to an even size.
inline std::string Iff(const std::string& id, const std::string& data = "") {
    // The length leaves out the padding: 3 bytes of data are announced as 3 and stored as 4.
    return id + BigEndian<int>({static_cast<int>(data.size())}) + data + std::string(data.size() % 2, '\0');
}

/// A TIFF file whose pixels begin at byte 8. Every tag holds 16-bit words.
inline std::string Tiff(const std::map<int, std::vector<int>>& tags, const std::string& pixels) {
    constexpr int kWord = 3;
    // The map hands over its tags in ascending order, which TIFF demands of a directory.
    std::string values, directory = Packed<std::uint16_t>(ByteOrder::little, std::array{tags.size()});
    for (const auto& [tag, words] : tags) {
        std::string value = Packed<std::uint16_t>(ByteOrder::little, words);
        // The file runs header, pixels, long values, directory. With 12 bytes of pixels the first
        // long value lies at 20, and if it has three words the next lies at 26.
        const std::size_t offset = 8 + pixels.size() + values.size();
        directory += Packed<std::uint16_t>(ByteOrder::little, std::array{tag, kWord}) +
                     Packed<std::uint32_t>(ByteOrder::little, std::array{words.size()});
        // Up to two words fit in the entry itself. Longer values move to the block behind the
        // pixels, and the entry keeps their offset instead.
        if (value.size() > 4)
            values += std::exchange(value, Packed<std::uint32_t>(ByteOrder::little, std::array{offset}));
        // A single word stands first in its four bytes, with zeros behind it.
        value.resize(4);
        directory += value;
    }
    // The directory starts here, and the header points to it. The four zero bytes at the end say
    // that no other directory follows.
    const std::size_t end = 8 + pixels.size() + values.size();
    return Bytes({'I', 'I', 42, 0}) + Packed<std::uint32_t>(ByteOrder::little, std::array{end}) + pixels + values +
           directory + Bytes({0, 0, 0, 0});
}

inline std::string Repeated(std::string_view text, int count) {
    std::string all;
    while (count-- > 0) all += text;
    return all;
}

inline int CountOf(std::string_view text, std::string_view part) {
    int count = 0;
    // The search resumes one character on, so overlapping matches count: "aaa" holds "aa" twice.
    for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
    return count;
}

}  // namespace tsrn::test
