// How a written file names its images.
#include <algorithm>
#include <optional>

#include "core/path.h"
#include "core/state.h"
#include "io/textures/folder_index.h"
#include "io/textures/texture_output.h"
#include "io/textures/texture_search.h"
#include "platform/files.h"

namespace tsrn {
namespace {

/// The steps from the output's folder down to `folder`; nothing when it does not lie there or below.
std::optional<std::string_view> StepsBelow(std::string_view outputPath, std::string_view folder) {
    // PathFolder keeps the closing slash, so a match ends at a whole folder: for "/a/b.obj" the
    // folder "/a/maps/" gives "maps/" and "/ab/" gives nothing. The output's own folder gives an
    // empty view, which is not the same as nothing.
    const std::string_view outputFolder = PathFolder(outputPath);
    if (outputFolder.empty() || !folder.starts_with(outputFolder)) return std::nullopt;
    return folder.substr(outputFolder.size());
}

std::string MtxFolder(std::string_view textureFolder, std::string_view outputPath) {
    // A folder elsewhere and the output's own folder both come out empty, which leaves the bare
    // file name.
    const std::string_view steps = StepsBelow(outputPath, textureFolder).value_or("");
    return steps.empty() ? std::string() : fmt::format("/{}", steps);
}

std::string KmzFolder(const KmlSettings& kml) {
    const std::string models = kml.modelFolder.Prefix();
    std::string toTop;
    // One "../" for each slash in the prefix climbs back to the top of the archive: "models/" with
    // images in "images/" gives "../models/images/".
    for (auto levels = std::ranges::count(models, '/'); levels > 0; --levels) toTop += "../";
    return toTop + models + kml.imageFolder.Prefix();
}

}  // namespace

std::string MakeRelativeTextureFolder(std::string_view textureFolder, std::string_view outputPath) {
    constexpr std::size_t kShortestFolder = 3;
    if (textureFolder.size() < kShortestFolder) return {};
    if (const auto steps = StepsBelow(outputPath, textureFolder)) return std::string(*steps);

    // Outside the output's folder only the last step survives: "/x/maps/" has the parent "/x/", 3
    // long, so "maps/" is left. A step such as "m/" has under 3 characters and gives nothing.
    const std::size_t parentLength = PathFolder(textureFolder.substr(0, textureFolder.size() - 1)).size();
    const std::string_view lastStep = textureFolder.substr(parentLength);
    return lastStep.size() < kShortestFolder ? std::string() : PathToForwardSlashes(lastStep);
}

std::string TextureOutput::MakeTextureOutputPath(const std::string& outputPath, const ImageFile& image,
                                                 TextureLayout layout) const {
    if (outputPath.empty() || image.empty()) return {};
    const std::string_view extension = image.ext.empty() ? kDefaultImageExtension : image.ext;
    std::string fileName = fmt::format("{}{}", image.name, layout == TextureLayout::MtxObjects ? ".jpg" : extension);

    const TextureOptions& options = state().options.textures;
    const Textures reference = TraitsOf(state().writerKind()).textures;
    if (reference == Textures::ByName || !options.writeFolder) return fileName;
    if (layout == TextureLayout::Kmz) return KmzFolder(model().kml) + fileName;

    const std::string output = platform::AbsolutePath(outputPath);
    if (layout == TextureLayout::MtxObjects) return MtxFolder(image.dir, output) + fileName;
    // A format that refers by full path overrules the option.
    const bool relative = options.relativeFolder && reference != Textures::ByFullPath;
    std::string folder = image.dir;
    if (!folder.starts_with('/')) {
        // A host may name an image as the written file does, or else from the current folder.
        const bool isHere = platform::FileExists(image.Path());
        const std::string beside = std::string(PathFolder(output)) + image.Path();
        // When the path also leads to a file from the current folder, the one beside the output
        // must be a copy of it; otherwise the name would mean another picture.
        const bool isThere =
            isHere ? FolderIndex::Current()->AreCopies(image.Path(), beside) : platform::FileExists(beside);
        if (isThere) return folder + fileName;
        const std::string full(PathFolder(platform::AbsolutePath(image.Path())));
        // The full folder is taken when it is to be written whole, or when it lies in or below the
        // output's folder, so that the real steps can be cut from it.
        if (isHere && (!relative || StepsBelow(output, full))) folder = full;
    }
    return (relative ? MakeRelativeTextureFolder(folder, output) : folder) + fileName;
}

}  // namespace tsrn
