// What the fuzzer does with one input. The tests do the same with every file under fuzz/corpus.
#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>

#include "core/landscape.h"

namespace tsrn::fuzz {

struct Input {
    std::string_view bytes;
    std::string path;  ///< Of a file that holds them, for a target with a file name.
};

struct Target {
    std::string_view name;  ///< Also that of its folder under fuzz/corpus.
    bool (*read)(const Input& input);
    /// For a reader that needs a real file, or another extension than its first.
    std::string_view fileName = {};
    /// For an input that is better changed by its grammar than byte by byte.
    std::string (*mutate)(std::string_view bytes, unsigned seed) = nullptr;
};

/// Random heights can take every cell through every level, which rightly gives gigabytes. A range that the writer
/// must refuse does not count.
bool HasLongContours(const tag_LANDSCAPE& landscape);

std::span<const Target> Targets();

/// Null for an unknown name.
const Target* FindTarget(std::string_view name);

/// What is varied from input to input follows from this, so that a finding can be repeated from its bytes alone.
unsigned ChecksumOf(std::string_view bytes);

/// Reads `bytes` with the running library, at a scale and under options that depend on them. `folder` is for a target
/// that needs a file. True when that gave a model or a texture.
bool Read(const Target& target, std::string_view bytes, const std::filesystem::path& folder);

/// Writes the model that was read from `bytes` in every format.
void Write(std::string_view bytes);

}  // namespace tsrn::fuzz
