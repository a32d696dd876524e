/*
 * Keeps the embedded textures findable by file name. The list owns the records, `byPlace_` gives
 * them by number, and `byFileName_` holds the numbers under each lower-case name. Adding and
 * renaming must keep all three in step, since a search goes from name to number to record.
 */
#include "core/embedded_image.h"

#include <algorithm>

#include "core/path.h"
#include "core/text.h"

namespace tsrn {
namespace {

// The parts are joined with nothing between, so the extension must bring its dot to match a key
// made from a path.
std::string FileNameKey(std::string_view baseName, std::string_view extension) {
    return ToLower(baseName) + ToLower(extension);
}

}  // namespace

bool IsEmbeddedPath(std::string_view path) {
    return StartsWithNoCase(path, kEmbeddedFileFolder) || StartsWithNoCase(path, kEmbeddedImageFolder);
}

TMy_Bitmap NewEmbeddedImageBitmap(std::int64_t width, std::int64_t height, bool alpha) {
    // Checked in 64 bits, before the sides are narrowed to int.
    if (std::min(width, height) < 1 || std::max(width, height) > TMy_Bitmap::kMaxSide) return {};
    return {static_cast<int>(width), static_cast<int>(height), alpha ? BitmapFormat::pf32bit : BitmapFormat::pf24bit};
}

tag_EMBEDDED_IMAGE& EmbeddedImageList::NewEmbeddedImage(std::string_view path) {
    tag_EMBEDDED_IMAGE& record = records_.emplace_back(tag_EMBEDDED_IMAGE{.fullPath = std::string(path)});
    byPlace_.push_back(&record);
    byFileName_[ToLower(PathFileName(path))].insert(size() - 1);
    return record;
}

const tag_EMBEDDED_IMAGE* EmbeddedImageList::FindEmbeddedImage(std::string_view baseName,
                                                               std::string_view extension) const {
    if (baseName.empty() || extension.empty()) return nullptr;
    const auto namesakes = byFileName_.find(FileNameKey(baseName, extension));
    if (namesakes == byFileName_.end()) return nullptr;
    // The set is ordered, so the record read first is tried first; empty ones are passed over.
    for (const int place : namesakes->second) {
        const tag_EMBEDDED_IMAGE& record = *byPlace_[place];
        if (!record.data.empty() || !record.bitmap.IsEmpty()) return &record;
    }
    return nullptr;
}

void EmbeddedImageList::Rename(std::string_view baseName, std::string_view extension, std::string_view newBaseName) {
    std::set<int>& namesakes = byFileName_[FileNameKey(baseName, extension)];
    if (namesakes.empty()) return;
    // The lowest place moves to the new key, whether or not its record has been filled.
    const int place = namesakes.extract(namesakes.begin()).value();
    std::string& path = byPlace_[place]->fullPath;
    path = std::string(PathFolder(path)).append(newBaseName).append(PathExtension(path));
    byFileName_[FileNameKey(newBaseName, extension)].insert(place);
}

}  // namespace tsrn
