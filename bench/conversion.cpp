/*
 * Measures a conversion by starting this program again with the work spelled out as arguments, so
 * that time and memory belong to that process alone. `RunConversion` packs the arguments in the
 * parent and `ConvertIfAsked` unpacks them in the child, so `main` has to ask the latter before
 * doing anything else. The path functions give both sides the same file names.
 */
#include "conversion.h"

#include "tsrn/tsrn.h"

namespace tsrn::bench {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view kConvertFlag = "--convert";

// The positions in the list that `RunConversion` sends; a change to one needs the same change to
// the other.
enum Argument { kFlag, kReadFormat, kInput, kWriteFormat, kOutput, kTimes, kArgumentCount };

bool Convert(int readFormat, const char* input, int writeFormat, const char* output) {
    if (!Tsrn_Read(readFormat, input, 1)) return false;
    if (writeFormat == kNone) return true;
    Tsrn_Write(writeFormat, output, 1);
    return fs::exists(output);
}

}  // namespace

std::optional<Cost> RunConversion(const Format& from, const std::string& input, const Format& to,
                                  const std::string& output, int times) {
    // Else freeing the pages of the last run's file would count as this run's work.
    if (!output.empty()) fs::remove(output);
    return RunSelf({std::string(kConvertFlag), std::to_string(from.read), input, std::to_string(to.write), output,
                    std::to_string(times)});
}

std::optional<bool> ConvertIfAsked(std::span<const std::string> arguments) {
    if (arguments.size() != kArgumentCount || arguments[kFlag] != kConvertFlag) return std::nullopt;
    bool converted = Tsrn_Start();
    Tsrn_WriteFlag(TSRN_OPTION_DIVIDE_WITHOUT_ASKING, 1);
    // The library is started once for all repeats, and the first failure ends them.
    for (int left = std::stoi(arguments[kTimes]); converted && left > 0; --left) {
        converted = Convert(std::stoi(arguments[kReadFormat]), arguments[kInput].c_str(),
                            std::stoi(arguments[kWriteFormat]), arguments[kOutput].c_str());
    }
    Tsrn_Stop();
    return converted;
}

fs::path ModelPath(const fs::path& folder, const Format& format, int size) {
    // The generator is not part of the name, so callers keep different models of equal format and
    // size in different folders.
    const fs::path subfolder = folder / fmt::format("{}-{}", format.read, size);
    fs::create_directories(subfolder);
    // An SRTM tile is placed by its name; the other readers do not mind it.
    return subfolder / fmt::format("N00E000{}", format.extension);
}

fs::path GeneratedModel(const fs::path& folder, const Format& format, int size, Generator generate) {
    fs::path path = ModelPath(folder, format, size);
    if (!fs::exists(path)) generate(path, size);
    return path;
}

}  // namespace tsrn::bench
