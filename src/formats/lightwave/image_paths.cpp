/*
 * Turns image names from a file into folder, name and extension, and makes the names for written
 * files. The constructor works out the folders that relative names are counted from; FolderOf then
 * chooses between them and the path as it stands, and asks the file index only for paths that
 * start with a slash.
 */
#include "formats/lightwave/image_paths.h"

#include <algorithm>

#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "io/textures/texture_search.h"
#include "platform/files.h"

namespace tsrn::lightwave {

ImagePaths::ImagePaths(const TTsrnBase& state, const std::string& modelPath)
    : state_(state), modelFolder_(PathToForwardSlashes(PathFolder(platform::AbsolutePath(modelPath)))) {
    const std::size_t objects = FindNoCase(modelFolder_, "/objects/");
    // The added 1 keeps the slash: "C:/Work/Objects/Cars/" gives "C:/Work/".
    if (objects != std::string::npos) contentFolder_ = modelFolder_.substr(0, objects + 1);
}

void ImagePaths::SetSurfaceImageFromPath(ImageFile& image, std::string_view path) const {
    const PathParts parts = SafeSplitPath(path);
    if (parts.name.empty()) return;
    image = {.dir = FolderOf(path),
             .name = std::string(parts.name),
             .ext = std::string(parts.extension.empty() ? kDefaultImageExtension : parts.extension)};
}

std::string ImagePaths::FolderOf(std::string_view path) const {
    const PathParts parts = SafeSplitPath(path);
    std::string folder = PathToForwardSlashes(parts.directory);
    const bool rooted = folder.starts_with('/');
    if (!parts.drive.empty()) {
        std::string onDrive = fmt::format("{}{}{}", parts.drive, rooted || folder.empty() ? "" : "/", folder);
        std::ranges::replace(onDrive, '/', '\\');
        return onDrive;
    }
    if (folder.empty() || folder.starts_with("//")) return folder;

    // As a number, rooted is 0 or 1, so this drops a leading slash before the folders are joined.
    std::string below = (contentFolder_.empty() ? modelFolder_ : contentFolder_) + folder.substr(rooted);
    if (!path.starts_with('/')) return below;
    // Files written on this system name their images from the root.
    const std::string fileName(PathFileName(path));
    // The path from the root wins unless the image is missing there and present below. With a
    // memory source Exists is false, so the root stays.
    return !Exists(folder + fileName) && Exists(below + fileName) ? below : folder;
}

bool ImagePaths::Exists(const std::string& path) const {
    return !state_.memorySource && files_->Resolve(path);
}

std::string MakeClipPath(const TTsrnBase& state, const std::string& outputPath, const ImageFile& image) {
    return PathToForwardSlashes(state.MakeTextureOutputPath(outputPath, image), DriveForm::Device);
}

}  // namespace tsrn::lightwave
