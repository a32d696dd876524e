#include "io/source_files.h"

#include <algorithm>

#include "core/path.h"
#include "core/state.h"
#include "core/write_preparation.h"

namespace tsrn {
namespace {

std::set<std::string> ImagePaths(const tag_OBJECT_DATA& model) {
    std::set<std::string> paths;
    for (const tag_LAYER_DATA& layer : model.layers) {
        for (const ImageFile* image : {&layer.material.texture, &layer.material.mask}) {
            if (!image->empty() && !IsEmbeddedPath(image->dir)) paths.insert(image->Path());
        }
    }
    return paths;
}

std::set<platform::FileId> IdentifySourceFiles(const tag_OBJECT_DATA& model) {
    std::set<platform::FileId> ids;
    const auto add = [&](const std::string& path) {
        if (const auto id = platform::IdentifyFile(path)) ids.insert(*id);
    };
    std::set<std::string> images = ImagePaths(model);
    for (const SourceFile& source : model.sourceFiles) {
        add(source.path);
        std::ranges::for_each(source.companions, add);
        images.insert(source.images.begin(), source.images.end());
    }
    for (const std::string& image : images) add(platform::ResolveFileName(image).value_or(image));
    return ids;
}

}  // namespace

void RememberSourceFiles(TTsrnBase& state, std::span<const std::string> paths) {
    if (paths.empty()) return;
    SourceFile source{platform::RealPath(paths.front()), {}, ImagePaths(state.model())};
    for (const std::string& path : paths.subspan(1)) source.companions.insert(platform::RealPath(path));
    state.model().sourceFiles.push_back(std::move(source));
}

bool SourceFiles::Contains(const std::string& path) const {
    const auto id = state_.memoryTarget ? std::nullopt : platform::IdentifyFile(path);
    if (!id) return false;
    if (!prepared_) prepared_ = state_.model().layers.Preparation();
    if (!prepared_->sourceFileIds) prepared_->sourceFileIds = IdentifySourceFiles(state_.model());
    return prepared_->sourceFileIds->contains(*id);
}

bool SourceFiles::WasReadAlongWith(const std::string& path, const std::string& mainPath) const {
    const auto isThatFile = [&](const std::string& companion) { return platform::IsSameFile(companion, path); };
    // By path: writing to a hard link of a source leaves the source, which still needs its companions.
    const std::string replaced = platform::RealPath(mainPath);
    return std::ranges::any_of(state_.model().sourceFiles, [&](const SourceFile& source) {
        return source.path == replaced && std::ranges::any_of(source.companions, isThatFile);
    });
}

std::string SourceFiles::SideFilePath(const std::string& wanted, const std::string& mainPath) const {
    const auto isTaken = [&](const std::string& path) {
        return path == mainPath || (Contains(path) && !(Contains(mainPath) && WasReadAlongWith(path, mainPath)));
    };
    // No layer has a dot in its name, so these names are not those of the write's other files.
    const std::string stem = ReplaceExtension(wanted, "").append(PathExtension(mainPath));
    std::string path = wanted;
    for (int number = 0; isTaken(path); ++number)
        path = fmt::format("{}{}{}", stem, number == 0 ? "" : fmt::format(".{}", number), PathExtension(wanted));
    return path;
}

}  // namespace tsrn
