#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace tsrn {

/// Looks up files by names that came from another system, so in any letter case and in UTF-8 or Latin-1, listing each
/// folder only once. It does not notice later changes on the disk. Folders end in a separator; the empty one is the
/// current folder.
class FolderIndex {
public:
    /// The index that is in use somewhere, or else a new one. A step that reads many files keeps it for them all.
    static std::shared_ptr<FolderIndex> Current();

    bool HasFolder(const std::string& folder) { return Locate(folder).has_value(); }

    /// The path, as the disk spells it, of a readable file. The exact spelling is preferred.
    std::optional<std::string> FindFile(const std::string& folder, const std::string& fileName);

    /// The same for a whole path, which may hold '\' and a drive. Nothing when there is no such file.
    std::optional<std::string> Resolve(const std::string& path);

    /// The file that a path or a URI means in a file of `folder`.
    std::optional<std::string> FindNamedFrom(const std::string& folder, std::string_view name);

    /// Whether both are files and hold the same bytes, which are compared only once.
    bool AreCopies(const std::string& path, const std::string& otherPath);

private:
    /// A folder's entries by their names in lower case and UTF-8.
    using Entries = std::unordered_multimap<std::string, std::string>;

    struct Folder {
        std::string path;
        const Entries* entries = nullptr;  ///< Listed when first needed.
    };

    /// Spares asking the system for each of the many places where a missing file is not.
    bool IsKnownToLack(const std::string& folder, const std::string& fileName) const;
    std::optional<Folder>& Locate(const std::string& folder);
    std::optional<std::string> SpellFolder(const std::string& folder);
    std::optional<std::string> FindEntry(Folder& folder, const std::string& name,
                                         bool (*accepts)(const std::string& path));
    const Entries& EntriesOf(const std::string& folder);

    std::unordered_map<std::string, std::optional<Folder>> folders_;
    std::map<std::pair<std::string, std::string>, bool> copies_;
    std::unordered_map<std::string, Entries> entries_;  ///< By real path, since a folder has any number of spellings.
};

/// Has all look-ups share one index while it lives, for a step that leaves them to others.
struct FolderIndexScope {
    const std::shared_ptr<FolderIndex> index = FolderIndex::Current();
};

}  // namespace tsrn
