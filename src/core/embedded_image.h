// Textures that came inside a model file. A material names one by a path under one of two pseudo-folders.
#pragma once

#include <cstdint>
#include <list>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "platform/bitmap.h"

namespace tsrn {

/// Names a record that holds a file's bytes.
inline constexpr std::string_view kEmbeddedFileFolder = "c:\\tsrn_embedded_file\\";
/// Names a record that holds a bitmap.
inline constexpr std::string_view kEmbeddedImageFolder = "c:\\tsrn_embedded_image\\";

/// Whether a path or folder lies under one of the pseudo-folders, in any letter case.
bool IsEmbeddedPath(std::string_view path);

struct tag_EMBEDDED_IMAGE {
    std::string fullPath;            ///< Changed through `EmbeddedImageList::Rename`.
    std::vector<std::uint8_t> data;  ///< An embedded file.
    TMy_Bitmap bitmap;               ///< An embedded image, of 24 or 32 bits.
};

/// A zeroed bitmap for a record; empty when a side is below 1 or over the limit of a bitmap.
TMy_Bitmap NewEmbeddedImageBitmap(std::int64_t width, std::int64_t height, bool alpha);

/// A model's embedded files and images, in the order they were read. A record keeps its address.
class EmbeddedImageList {
public:
    EmbeddedImageList() = default;
    EmbeddedImageList(EmbeddedImageList&&) = default;
    EmbeddedImageList& operator=(EmbeddedImageList&&) = default;

    bool empty() const { return records_.empty(); }
    int size() const { return static_cast<int>(records_.size()); }
    auto begin() const { return records_.begin(); }
    auto end() const { return records_.end(); }

    /// Appends a record for the caller to fill. It is found by the name and extension of `path`, whatever its folder.
    tag_EMBEDDED_IMAGE& NewEmbeddedImage(std::string_view path);

    /// The first record of that name and extension, in any letter case, that has data or a bitmap; or null.
    const tag_EMBEDDED_IMAGE* FindEmbeddedImage(std::string_view baseName, std::string_view extension) const;

    /// Gives the first record of that name and extension another name; its folder and extension stay.
    void Rename(std::string_view baseName, std::string_view extension, std::string_view newBaseName);

    void FreeAllEmbeddedImages() { *this = {}; }

private:
    std::list<tag_EMBEDDED_IMAGE> records_;  ///< Not a deque, which needs memory even to be emptied.
    std::vector<tag_EMBEDDED_IMAGE*> byPlace_;
    std::unordered_map<std::string, std::set<int>> byFileName_;  ///< Places in `records_`, by lower-case file name.
};

}  // namespace tsrn
