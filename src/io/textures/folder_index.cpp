#include "io/textures/folder_index.h"

#include "core/path.h"
#include "core/text.h"
#include "platform/files.h"

namespace tsrn {
namespace {

bool IsReadableFile(const std::string& path) {
    return platform::FileExists(path) && platform::IsReadable(path);
}

}  // namespace

std::optional<std::string> FolderIndex::FindFile(const std::string& folder, const std::string& fileName) {
    if (IsKnownToLack(folder, fileName)) return std::nullopt;
    if (IsReadableFile(folder + fileName)) return folder + fileName;
    const std::optional<Folder>& listing = Listing(folder);
    return listing ? listing->Find(fileName, IsReadableFile) : std::nullopt;
}

bool FolderIndex::IsKnownToLack(const std::string& folder, const std::string& fileName) const {
    const auto known = folders_.find(folder);
    if (known == folders_.end() || fileName.find('/') != std::string::npos) return false;
    const std::optional<Folder>& listing = known->second;
    // A folder that seems empty may only be one that cannot be listed.
    return !listing || (!listing->entries->empty() && !listing->entries->contains(ToLower(fileName)));
}

std::optional<std::string> FolderIndex::Folder::Find(const std::string& name,
                                                     bool (*accepts)(const std::string& path)) const {
    std::optional<std::string> found;
    const auto [first, last] = entries->equal_range(ToLower(name));
    for (auto entry = first; entry != last; ++entry) {
        if ((!found || entry->second == name) && accepts(path + entry->second)) found = path + entry->second;
    }
    return found;
}

const std::optional<FolderIndex::Folder>& FolderIndex::Listing(const std::string& folder) {
    if (const auto known = folders_.find(folder); known != folders_.end()) return known->second;

    std::optional<Folder> listing;
    if (const auto path = SpellFolder(folder)) listing = Folder{*path, &EntriesOf(*path)};
    return folders_[folder] = std::move(listing);
}

const FolderIndex::Entries& FolderIndex::EntriesOf(const std::string& folder) {
    const auto [place, isNew] = entries_.try_emplace(platform::RealPath(folder.empty() ? "." : folder));
    if (isNew) {
        for (const std::string& name : platform::ListFolder(place->first)) place->second.emplace(ToLower(name), name);
    }
    return place->second;
}

std::optional<std::string> FolderIndex::SpellFolder(const std::string& folder) {
    if (folder.empty() || platform::FolderExists(folder)) return folder;
    if (folder.size() > kMaxPathLength) return std::nullopt;

    const std::string_view withoutSeparator(folder.data(), folder.size() - 1);
    const std::optional<Folder>& parent = Listing(std::string(PathFolder(withoutSeparator)));
    if (!parent) return std::nullopt;
    const auto path = parent->Find(std::string(PathFileName(withoutSeparator)), platform::FolderExists);
    return path ? std::optional(*path + '/') : std::nullopt;
}

}  // namespace tsrn
