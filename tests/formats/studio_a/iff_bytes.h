// Pieces of hand-made IFF files.
#pragma once

#include <initializer_list>
#include <string>

namespace tsrn::test {

// Builds IFF chunks from integers written highest byte first.
inline std::string BigEndian(int width, std::initializer_list<int> values) {
    std::string bytes;
    for (const int value : values) {
        for (int byte = width - 1; byte >= 0; --byte) bytes += static_cast<char>(value >> 8 * byte);
    }
    return bytes;
}

// The size counts the data alone: three bytes give size 3, then a zero byte keeps the chunk even.
inline std::string Iff(const std::string& id, const std::string& data = "") {
    return id + BigEndian(4, {static_cast<int>(data.size())}) + data + std::string(data.size() % 2, '\0');
}

}  // namespace tsrn::test
