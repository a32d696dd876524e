/*
 * Turns the images of an archive into embedded files of the model and makes the COLLADA document
 * refer to them. It first reserves the file names in use, then embeds the images one by one,
 * numbering namesakes, and records under which file name each archive path ended up. Last, it
 * looks up each image path of the document in that record and rewrites those whose file name has
 * changed.
 */
#include "formats/kmz/kmz_images.h"

#include <fmt/format.h>

#include <algorithm>
#include <span>
#include <unordered_map>
#include <unordered_set>

#include "core/embedded_image.h"
#include "core/layer_names.h"
#include "core/name_index.h"
#include "core/path.h"
#include "core/text.h"
#include "formats/collada/dae_document.h"
#include "processing/material_setters.h"

namespace tsrn {
namespace {

using Steps = std::vector<std::string_view>;

/// The folders and the file name, with "." and ".." carried out.
Steps StepsOf(std::string_view path) {
    Steps steps;
    for (const std::string_view step : SplitTokens(path, "/\\")) {
        // A ".." with nothing before it is dropped, so "../images/a.png" gives "images" and
        // "a.png". The steps are views into the path, which has to outlive them.
        if (step == ".." && !steps.empty()) steps.pop_back();
        if (step != ".." && step != ".") steps.push_back(step);
    }
    return steps;
}

// The count must not exceed the number of steps.
std::string LastSteps(const Steps& steps, std::size_t count) {
    return fmt::format("{}", fmt::join(std::span(steps).last(count), "/"));
}

/// The embedded file that a path means. Many documents give folders that the archive does not have: then the member
/// whose path ends most like it counts.
class MemberPaths {
public:
    // Besides the whole path, up to four endings are recorded: "files/images/wall.png" is also
    // found as "images/wall.png" and as "wall.png".
    void Add(std::string_view path, const std::string& fileName) {
        const Steps steps = StepsOf(path);
        byPath_.Add(LastSteps(steps, steps.size()), fileName);
        for (std::size_t count = std::min(steps.size(), kMostSteps); count > 0; --count)
            byEnd_.Add(LastSteps(steps, count), fileName);
    }

    /// Null when no member has its file name.
    const std::string* Find(std::string_view folder, const std::string& path) const {
        // Exact paths go first, taken from the document's folder and then from the archive's root,
        // so that a mere likeness cannot win over them.
        for (const std::string& whole : {std::string(folder) + path, path}) {
            const Steps steps = StepsOf(whole);
            if (const std::string* found = byPath_.Find(LastSteps(steps, steps.size()))) return found;
        }
        const Steps steps = StepsOf(path);
        // The longest ending is tried first. "C:/work/images/wall.png" fails with four and three
        // steps, then meets the member above by "images/wall.png".
        for (std::size_t count = std::min(steps.size(), kMostSteps); count > 0; --count) {
            if (const std::string* found = byEnd_.Find(LastSteps(steps, count))) return found;
        }
        return nullptr;
    }

private:
    static constexpr std::size_t kMostSteps = 4;

    NameIndex<std::string> byPath_{PathOfUri};
    NameIndex<std::string> byEnd_{PathOfUri};
};

class Embedder {
public:
    explicit Embedder(EmbeddedImageList& embedded) : embedded_(embedded) {}

    /// No numbered image gets this file name.
    void Reserve(std::string_view path) { taken_.insert(BaseNameOf(path).append(PathExtension(path))); }

    /// Returns the file name.
    std::string Embed(KmzImage& image) {
        const std::string base = BaseNameOf(image.path);
        const std::string extension(PathExtension(image.path));
        std::string name = base;
        // Embedded images are looked up by name and extension without their folder, so two
        // different images must not share both. Equal data under the same name is embedded once.
        if (const tag_EMBEDDED_IMAGE* namesake = embedded_.FindEmbeddedImage(base, extension)) {
            if (namesake->data == image.data) return base + extension;
            const auto isTaken = [&](const std::string& numbered) {
                // The insertion tests the name and claims it in one step, so a number that was
                // given out is not given again.
                return !taken_.insert(numbered + extension).second;
            };
            name = NextNumberedName(base, lastNumbers_[NumberedLayerName(base, 0) + extension], 1, isTaken);
        }
        // The bytes are moved out, so the image has no data after this, though its path stays
        // usable.
        embedded_.NewEmbeddedImage(std::string(PathFolder(image.path)) + name + extension).data = std::move(image.data);
        return name + extension;
    }

private:
    /// As much as a material keeps.
    static std::string BaseNameOf(std::string_view path) {
        return std::string(PathBaseName(path).substr(0, kMaxImageNameLength));
    }

    EmbeddedImageList& embedded_;
    std::unordered_set<std::string, NoCaseHash, NoCaseEqual> taken_;
    std::unordered_map<std::string, int, NoCaseHash, NoCaseEqual> lastNumbers_;
};

}  // namespace

void EmbedKmzImages(std::vector<KmzImage> images, std::string_view documentPath, DaeDocument& document,
                    EmbeddedImageList& embedded) {
    Embedder embedder(embedded);
    // All names are reserved before the first image is embedded. Otherwise a numbered name could
    // take the file name of an image that comes later, or one that the document means for
    // something else.
    for (const KmzImage& image : images) embedder.Reserve(image.path);
    document.imagePaths.ForEachValue([&](const std::string& path) { embedder.Reserve(path); });

    MemberPaths members;
    for (KmzImage& image : images) {
        if (!image.data.empty()) members.Add(image.path, embedder.Embed(image));
    }
    const std::string_view folder = PathFolder(documentPath).substr(0, kMaxPathLength);
    document.imagePaths.ForEachValue([&](std::string& path) {
        const std::string* fileName = members.Find(folder, path);
        if (!fileName) fileName = members.Find(folder, PathOfUri(path));
        // A path without a matching member stays as it is, and so does one whose file name already
        // fits. Only a renamed image replaces the path, by its bare file name.
        if (fileName && !EqualsNoCase(*fileName, PathFileName(path))) path = *fileName;
    });
}

}  // namespace tsrn
