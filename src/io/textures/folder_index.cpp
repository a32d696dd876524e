/*
 * Finds files whose names may differ from the disk in letter case or encoding. Resolve and
 * FindNamedFrom split what they get into folder and name and leave the search to FindFile. This
 * tries the exact spelling, then has Locate work out the folder, step by step from its parents,
 * and FindEntry match the name against the listing. Folders, listings and comparisons are
 * remembered, failures included, for as long as the index lives.
 */
#include "io/textures/folder_index.h"

#include "core/path.h"
#include "core/text.h"
#include "core/utf8.h"
#include "io/textures/texture_search.h"
#include "platform/files.h"

namespace tsrn {
namespace {

bool IsReadableFile(const std::string& path) {
    return platform::FileExists(path) && platform::IsReadable(path);
}

/// What a name shares with its other spellings.
std::string KeyOf(std::string_view name) {
    return ToLower(InUtf8(name));
}

}  // namespace

// Only a weak pointer is kept here, so the index lives as long as some caller holds it. After the
// last one lets go, the next call starts empty and sees the disk afresh.
std::shared_ptr<FolderIndex> FolderIndex::Current() {
    static std::weak_ptr<FolderIndex> current;
    std::shared_ptr<FolderIndex> index = current.lock();
    if (!index) current = index = std::make_shared<FolderIndex>();
    return index;
}

std::optional<std::string> FolderIndex::FindFile(const std::string& folder, const std::string& fileName) {
    if (IsKnownToLack(folder, fileName)) return std::nullopt;
    // The exact spelling comes before Locate, so a correct path costs no folder listing.
    if (IsReadableFile(folder + fileName)) return folder + fileName;
    std::optional<Folder>& located = Locate(folder);
    return located ? FindEntry(*located, fileName, IsReadableFile) : std::nullopt;
}

std::optional<std::string> FolderIndex::FindNamedFrom(const std::string& folder, std::string_view name) {
    // The plain reading comes first, so a file that matches it wins over one that matches the name
    // read as a URI.
    for (const std::string& path : {std::string(WithoutFileScheme(name)), PathOfUri(name)}) {
        auto file = FindFile(AbsoluteFolder(PathFolder(path), folder), std::string(PathFileName(path)));
        if (file) return file;
    }
    return std::nullopt;
}

std::optional<std::string> FolderIndex::Resolve(const std::string& path) {
    if (platform::FileExists(path)) return path;
    return FindFile(PathToForwardSlashes(SafeSplitPath(path).directory), std::string(PathFileName(path)));
}

bool FolderIndex::AreCopies(const std::string& path, const std::string& otherPath) {
    const auto [known, isNew] = copies_.try_emplace({path, otherPath}, platform::IsSameFile(path, otherPath));
    // Only a new pair of different files with equal sizes is read. If either cannot be loaded, the
    // pair counts as different, and that answer is kept as well.
    if (isNew && !known->second && platform::FileSize(path) == platform::FileSize(otherPath)) {
        const auto file = platform::FileContents::Load(path);
        const auto other = platform::FileContents::Load(otherPath);
        known->second = file && other && file->text() == other->text();
    }
    return known->second;
}

// True only when the caches rule the file out; false means that the disk must be asked. A name
// with '/' reaches into a subfolder, about which this folder's listing says nothing.
bool FolderIndex::IsKnownToLack(const std::string& folder, const std::string& fileName) const {
    const auto known = folders_.find(folder);
    if (known == folders_.end() || fileName.find('/') != std::string::npos) return false;
    if (!known->second) return true;
    const Entries* entries = known->second->entries;
    // A folder that seems empty may only be one that cannot be listed.
    return entries && !entries->empty() && !entries->contains(KeyOf(fileName));
}

std::optional<std::string> FolderIndex::FindEntry(Folder& folder, const std::string& name,
                                                  bool (*accepts)(const std::string& path)) {
    if (accepts(folder.path + name)) return folder.path + name;
    if (!folder.entries) folder.entries = &EntriesOf(folder.path);
    // Names that differ only in case share a key: "ROOF.PNG" looks under "roof.png" and may find
    // "Roof.png" or "roof.PNG". The first that `accepts` approves is taken.
    const auto [first, last] = folder.entries->equal_range(KeyOf(name));
    for (auto entry = first; entry != last; ++entry) {
        if (accepts(folder.path + entry->second)) return folder.path + entry->second;
    }
    return std::nullopt;
}

std::optional<FolderIndex::Folder>& FolderIndex::Locate(const std::string& folder) {
    if (const auto known = folders_.find(folder); known != folders_.end()) return known->second;

    std::optional<Folder> located;
    if (const auto path = SpellFolder(folder)) located = Folder{*path};
    // A folder that was not found is stored as an empty optional, so it is searched for only once.
    // References into the map outlast later insertions, on which callers rely.
    return folders_[folder] = std::move(located);
}

const FolderIndex::Entries& FolderIndex::EntriesOf(const std::string& folder) {
    const auto [place, isNew] = entries_.try_emplace(platform::RealPath(folder.empty() ? "." : folder));
    if (isNew) {
        for (const std::string& name : platform::ListFolder(place->first)) place->second.emplace(KeyOf(name), name);
    }
    return place->second;
}

// Corrects one step and leaves the rest to Locate. With "models/tex/" on the disk, "Models/Tex/"
// asks for "Models/", which asks for the empty folder; the way back yields "models/" and then
// "models/tex/". The recursion ends at a folder that exists or at the empty one.
std::optional<std::string> FolderIndex::SpellFolder(const std::string& folder) {
    if (folder.empty() || platform::FolderExists(folder)) return folder;
    if (folder.size() > kMaxPathLength) return std::nullopt;

    const std::string_view withoutSeparator(folder.data(), folder.size() - 1);
    std::optional<Folder>& parent = Locate(std::string(PathFolder(withoutSeparator)));
    if (!parent) return std::nullopt;
    const auto path = FindEntry(*parent, std::string(PathFileName(withoutSeparator)), platform::FolderExists);
    return path ? std::optional(*path + '/') : std::nullopt;
}

}  // namespace tsrn
