/*
 * Keeps a write from replacing files that the model still depends on. RememberSourceFiles records
 * after a read which files the layers came from. On the first question that needs it, Find turns
 * these records and the images into a table by file identity and keeps it in the write
 * preparation. MayReplaceWith, WasReadAlongWith and the two methods that choose output names all
 * rest on that table.
 */
#include "io/source_files.h"

#include <tsl/robin_set.h>

#include <algorithm>
#include <unordered_map>

#include "core/layer_names.h"
#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "core/write_preparation.h"
#include "io/textures/folder_index.h"

namespace tsrn {
namespace {

using Use = WritePreparation::SourceUse;

std::set<std::string> ImagePaths(const tag_OBJECT_DATA& model) {
    std::set<std::string> paths;
    for (const tag_LAYER_DATA& layer : model.layers) {
        for (const ImageFile* image : {&layer.material.texture, &layer.material.mask}) {
            // Embedded images have no file of their own that a write could replace.
            if (!image->empty() && !IsEmbeddedPath(image->dir)) paths.insert(image->Path());
        }
    }
    return paths;
}

WritePreparation::SourceUses IdentifySourceFiles(const tag_OBJECT_DATA& model) {
    constexpr int kNone = -1;
    // Source numbers start at 1, so the extra slot 0 takes the layers without a source.
    std::vector<int> onlyLayers(model.sourceFiles.size() + 1, kNone);
    for (const tag_LAYER_DATA& layer : model.layers) {
        int& only = onlyLayers[layer.sourceFile];
        // The first layer of a source leaves its id and any further one sets 0, which stands for
        // several. A source whose layers are all gone keeps -1, so no layer matches it.
        only = only == kNone ? layer.id() : 0;
    }

    WritePreparation::SourceUses uses;
    const auto add = [&](const std::string& path, const Use& use) {
        const auto id = platform::IdentifyFile(path);
        if (!id) return;
        const auto [known, isNew] = uses.try_emplace(*id, use);
        // Two paths can lead to one file. When their uses differ, the entry falls back to the
        // default, which names no single layer and no main file.
        if (!isNew && known->second != use) known->second = {};
    };
    std::set<std::string> images = ImagePaths(model);
    int number = 0;
    for (const SourceFile& source : model.sourceFiles) {
        ++number;
        add(source.path, {.onlyLayer = onlyLayers[number]});
        for (const std::string& companion : source.companions) add(companion, {.companionOf = number});
        images.insert(source.images.begin(), source.images.end());
    }
    const std::shared_ptr<FolderIndex> folders = FolderIndex::Current();
    // An image that the folder index cannot resolve is looked up under its own path.
    for (const std::string& image : images) add(folders->Resolve(image).value_or(image), {});
    return uses;
}

}  // namespace

void RememberSourceFiles(TTsrnBase& state, std::span<const std::string> paths) {
    if (paths.empty()) return;
    // The images are noted now, so they still count after a layer has been given another texture.
    SourceFile source{platform::RealPath(paths.front()), {}, ImagePaths(state.model())};
    for (const std::string& path : paths.subspan(1)) source.companions.insert(platform::RealPath(path));
    state.model().sourceFiles.push_back(std::move(source));
    const int number = static_cast<int>(state.model().sourceFiles.size());
    // Every layer in the model gets the new number, whatever it had before.
    for (tag_LAYER_DATA& layer : state.model().layers) layer.sourceFile = number;
}

const SourceFiles::Use* SourceFiles::Find(const std::string& path) const {
    // A write to memory replaces no file, and a path that cannot be identified has nothing to
    // protect; both give null.
    const auto id = state_.memoryTarget ? std::nullopt : platform::IdentifyFile(path);
    if (!id) return nullptr;
    if (!prepared_) prepared_ = state_.model().layers.Preparation();
    if (!prepared_->sourceUses) prepared_->sourceUses = IdentifySourceFiles(state_.model());
    const auto use = prepared_->sourceUses->find(*id);
    return use == prepared_->sourceUses->end() ? nullptr : &use->second;
}

bool SourceFiles::MayReplaceWith(const std::string& path, const tag_LAYER_DATA& layer) const {
    const Use* replaced = Find(path);
    // A source may be replaced only by the one layer that came from it, as a file shared by
    // several would lose the others.
    return !replaced || replaced->onlyLayer == layer.id();
}

std::vector<std::string> SourceFiles::LayerFilePaths(std::string_view mainPath, std::vector<LayerFile> files) const {
    const std::string extension = ToLower(PathExtension(mainPath));
    const auto pathOf = [&](const std::string& name) {
        return fmt::format("{}{}{}", PathFolder(mainPath), name, extension);
    };
    tsl::robin_set<std::string> taken;
    // All names are taken before any is numbered, so a numbered name cannot claim one that a later
    // layer brings. Lower case makes Roof and roof clash here and not on a disk that ignores case.
    for (LayerFile& file : files) taken.insert(file.name = ToLower(file.name));

    std::vector<std::string> paths;
    std::unordered_map<std::string, int> lastNumbers;
    for (const auto& [name, layer] : files) {
        const auto isSource = [&, layer = layer](const std::string& wanted) {
            return !MayReplaceWith(pathOf(wanted), *layer);
        };
        const auto isTakenElseTake = [&](const std::string& wanted) {
            return !taken.insert(wanted).second || isSource(wanted);
        };
        const auto [last, isFirst] = lastNumbers.try_emplace(name);
        // The first layer of a name keeps it unless that would replace a source it may not
        // replace; the others are numbered.
        const bool keepsName = isFirst && !isSource(name);
        paths.push_back(pathOf(keepsName ? name : NextNumberedName(name, last->second, 1, isTakenElseTake)));
    }
    return paths;
}

bool SourceFiles::WasReadAlongWith(const std::string& path, const std::string& mainPath) const {
    const Use* use = Find(path);
    // By path: writing to a hard link of a source leaves the source, which still needs its companions.
    return use && use->companionOf > 0 &&
           state_.model().sourceFiles[use->companionOf - 1].path == platform::RealPath(mainPath);
}

std::string SourceFiles::SideFilePath(const std::string& wanted, const std::string& mainPath) const {
    const auto isTaken = [&](const std::string& path) {
        // A source may be overwritten when it was read along with the very main file that is being
        // replaced.
        return path == mainPath || (Contains(path) && !(Contains(mainPath) && WasReadAlongWith(path, mainPath)));
    };
    // No layer has a dot in its name, so these names are not those of the write's other files.
    const std::string stem = ReplaceExtension(wanted, "").append(PathExtension(mainPath));
    std::string path = wanted;
    // If car.mtl is taken beside car.obj, the next tries are car.obj.mtl, car.obj.1.mtl and so on.
    for (int number = 0; isTaken(path); ++number)
        path = fmt::format("{}{}{}", stem, number == 0 ? "" : fmt::format(".{}", number), PathExtension(wanted));
    return path;
}

}  // namespace tsrn
