#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace tsrn {

/// Looks up files by names that came from another system, so in any letter case, listing each folder only once. It does
/// not notice later changes on the disk. Folders end in a separator; the empty one is the current folder.
class FolderIndex {
public:
    bool HasFolder(const std::string& folder) { return Listing(folder).has_value(); }

    /// The path, as the disk spells it, of a readable file. The exact spelling is preferred.
    std::optional<std::string> FindFile(const std::string& folder, const std::string& fileName);

private:
    /// A folder's entries by their names in lower case.
    using Entries = std::unordered_multimap<std::string, std::string>;

    struct Folder {
        std::string path;
        const Entries* entries = nullptr;

        std::optional<std::string> Find(const std::string& name, bool (*accepts)(const std::string& path)) const;
    };

    /// Spares asking the system for each of the many places where a missing file is not.
    bool IsKnownToLack(const std::string& folder, const std::string& fileName) const;
    const std::optional<Folder>& Listing(const std::string& folder);
    std::optional<std::string> SpellFolder(const std::string& folder);
    const Entries& EntriesOf(const std::string& folder);

    std::unordered_map<std::string, std::optional<Folder>> folders_;
    std::unordered_map<std::string, Entries> entries_;  ///< By real path, since a folder has any number of spellings.
};

}  // namespace tsrn
