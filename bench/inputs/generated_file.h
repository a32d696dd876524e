// What the benchmark's inputs are written with. They are made without the library, so that a reader is not only given
// its own writer's files.
#pragma once

#include <fmt/ranges.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdio>
#include <memory>
#include <stdexcept>
#include <string>

namespace tsrn::bench {

/// Makes the file at `path`, with about `size` triangles, points, heights or pixels.
using Generator = void (*)(const std::string& path, int size);

class GeneratedFile {
public:
    explicit GeneratedFile(const std::string& path) : file_(std::fopen(path.c_str(), "wb"), std::fclose) {
        if (!file_) throw std::runtime_error("cannot write " + path);
    }

    template <class... Values>
    void Print(fmt::format_string<Values...> format, Values&&... values) {
        fmt::print(file_.get(), format, std::forward<Values>(values)...);
    }

    /// The bytes of each value as they lie in memory.
    template <class... Values>
    void Put(const Values&... values) {
        (std::fwrite(&values, sizeof values, 1, file_.get()), ...);
    }

    template <class... Numbers>
    void PutBigEndian(Numbers... numbers) {
        (Put(Reversed(numbers)), ...);
    }

    /// Fills the file up to a multiple of `blockSize` bytes.
    void Pad(long blockSize, char filler = '\0') {
        while (std::ftell(file_.get()) % blockSize != 0) Put(filler);
    }

private:
    template <class Number>
    static auto Reversed(Number number) {
        auto bytes = std::bit_cast<std::array<char, sizeof number>>(number);
        std::ranges::reverse(bytes);
        return bytes;
    }

    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
};

}  // namespace tsrn::bench
