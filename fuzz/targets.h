// What the fuzzer does with one input. The tests do the same with every file under fuzz/corpus.
#pragma once

#include <filesystem>
#include <string_view>

namespace tsrn::fuzz {

struct Target {
    std::string_view name;  ///< Also that of its folder under fuzz/corpus.
    int readFormat;
    /// For a reader that needs a real file, or another extension than its first. Otherwise the input is a buffer.
    std::string_view fileName = {};
};

/// Null for an unknown name.
const Target* FindTarget(std::string_view name);

/// Reads `input` with the running library and, when that gives a model, writes it in two formats that depend on the
/// input. `folder` is for a target that needs a file. True when the read gave a model or a texture.
bool ReadThenWrite(const Target& target, std::string_view input, const std::filesystem::path& folder);

}  // namespace tsrn::fuzz
