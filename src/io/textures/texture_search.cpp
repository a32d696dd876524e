/*
 * Finds the image files on disk that materials name, and builds the filter of the dialog that
 * opens pictures. LocateMissingTextures runs one SearchPass for the textures and then one for the
 * masks; both work on the caller's list of known folders, so a folder picked during the first can
 * serve the second. Within a pass a path is searched as written, then as a URI, then put to the
 * user, and the outcome is kept under that path for later materials. FindTextureFrom calls Search
 * directly and so skips the last two steps. Folders are joined to names by plain concatenation, so
 * they have to end in a slash.
 */
#include "io/textures/texture_search.h"

#include <algorithm>
#include <array>
#include <optional>
#include <unordered_map>
#include <unordered_set>

#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "io/textures/folder_index.h"
#include "platform/files.h"

namespace tsrn {
namespace {

/// The extensions to try: the image's own first, when it is one of them.
auto CandidateExtensions(std::string_view own) {
    auto extensions =
        std::to_array<std::string_view>({".bmp", ".jpg", ".png", ".tga", ".tif", ".iff", ".gif", ".jpeg", ".tiff"});
    const auto match = std::ranges::find_if(extensions, [&](std::string_view one) { return EqualsNoCase(one, own); });
    if (match != extensions.end()) {
        *match = own;
        // Rotating brings the match to the front and keeps the others in order: for ".png" the
        // list starts with .png, .bmp, .jpg, .tga.
        std::rotate(extensions.begin(), match, match + 1);
    }
    return extensions;
}

/// The name of the last folder of a path that ends in one; empty when it has none.
std::string_view LastFolder(std::string_view path) {
    // The closing slash has to go, or PathFileName would find no name after it: "../maps/" gives
    // "maps". A bare "../" gives "..", which is no name to look for elsewhere.
    if (!path.empty()) path.remove_suffix(1);
    const std::string_view name = PathFileName(path);
    return name == "." || name == ".." ? std::string_view() : name;
}

/// Where else scenes keep the images of a model in `folder`, when the image was in `imageFolder`.
std::vector<std::string> NeighbouringFolders(const std::string& folder, std::string_view imageFolder) {
    constexpr std::string_view kObjects = "/Objects/";
    std::vector<std::string> folders;
    if (const std::string_view last = LastFolder(imageFolder); !last.empty()) {
        folders.push_back(SafeMakePath(folder, last) + '/');
    }
    // The steps after the objects folder are kept: "/scene/Objects/car/" adds
    // "/scene/Images/car/".
    if (const std::size_t at = FindNoCase(folder, kObjects); at != std::string::npos) {
        folders.push_back(std::string(folder).replace(at, kObjects.size(), "/Images/"));
    }
    folders.push_back(folder + "Images/");
    folders.push_back(folder + "Textures/");
    return folders;
}

/// The search for the textures, or for the masks, of some materials whose relative folders lie below `baseFolders`.
class SearchPass {
public:
    SearchPass(TTsrnBase& state, std::vector<std::string>& knownFolders, std::vector<std::string> baseFolders,
               ImageUse use)
        : state_(state), knownFolders_(knownFolders), baseFolders_(std::move(baseFolders)), use_(use) {}

    void Run(std::span<tag_MATERIAL* const> materials) {
        for (tag_MATERIAL* material : materials) {
            ImageFile& image = use_ == ImageUse::Mask ? material->mask : material->texture;
            if (image.empty() || IsEmbeddedPath(image.dir)) continue;
            const std::string path = image.Path();
            // Materials with the same path share one search, whether it succeeded or not. The key
            // is a copy, taken before `image` is overwritten.
            if (!settled_.contains(path) && !missing_.contains(path)) Locate(image);
            if (const auto settled = settled_.find(path); settled != settled_.end()) image = settled->second;
        }
    }

    std::optional<ImageFile> Search(const ImageFile& image) {
        std::vector<std::string> folders;
        folders.reserve(baseFolders_.size());
        for (const std::string& base : baseFolders_) folders.push_back(FolderOf(image, base));
        std::vector<std::string> nearest = folders;
        if (options_.searchKnownFolders) nearest.insert(nearest.end(), knownFolders_.begin(), knownFolders_.end());
        // These folders are searched together, so a file with the image's own extension in a known
        // folder wins over one with another extension in the image's folder. The neighbours below
        // go one at a time, so there the earlier folder wins over the extension.
        if (auto found = SearchIn(nearest, image)) return found;
        for (const std::string& folder : folders) {
            for (const std::string& neighbour : NeighbouringFolders(folder, image.dir)) {
                if (auto found = SearchIn({&neighbour, 1}, image)) return found;
            }
        }
        return std::nullopt;
    }

private:
    void Locate(const ImageFile& image) {
        std::optional<ImageFile> found = Search(image);
        // Many formats name their images by URIs, and many programs write one where the format has none.
        const ImageFile ofUri = ImageFileAt(PathOfUri(image.Path()));
        // The path as written goes first, so a file whose real name looks like part of a URI is
        // still found. A second search is worth making only when the conversion changed the path.
        if (!found && ofUri.Path() != image.Path()) found = Search(ofUri);
        if (!found && asking_) found = AskUser(FolderOf(image, baseFolders_.front()), image);
        if (found) {
            settled_.emplace(image.Path(), *found);
        } else {
            missing_.insert(image.Path());
        }
    }

    std::string FolderOf(const ImageFile& image, const std::string& base) const {
        // An image folder that is gone gives way to the base folder: "/old/maps/" with the base
        // "/m/" yields "/m/", and NeighbouringFolders then adds "/m/maps/" from the old name.
        std::string folder = AbsoluteFolder(image.dir, base);
        return index_->HasFolder(folder) ? folder : base;
    }

    std::optional<ImageFile> SearchIn(std::span<const std::string> folders, const ImageFile& image) {
        // The extension is the outer loop, so one extension is tried in all the folders before the
        // next gets its turn.
        for (const std::string_view extension : CandidateExtensions(image.ext)) {
            const std::string fileName = image.name + std::string(extension);
            for (const std::string& folder : folders) {
                if (const auto path = index_->FindFile(folder, fileName)) return ImageFileAt(*path);
            }
        }
        return std::nullopt;
    }

    /// The file that the user picks; `image` itself when the choice is cancelled, so that it is not asked for again.
    std::optional<ImageFile> AskUser(const std::string& folder, const ImageFile& image) {
        const std::string question = fmt::format("File not found.  Search for file?\n{}{}", folder, image.FileName());
        const std::string_view caption = use_ == ImageUse::Mask ? "Mask File" : "Texture File";
        const bool search = state_.Confirm(question, caption, options_.askForMissing);
        // Only a yes with the option still set keeps the questions coming. After a no, the rest of
        // this pass searches without asking.
        asking_ = search && options_.askForMissing;
        if (!search) return std::nullopt;

        const auto choice = state_.OpenFileDialog(
            {.filter = BuildImageFileFilter(use_), .folder = folder, .fileName = image.FileName()});
        if (!choice) return image;
        ImageFile chosen = ImageFileAt(choice->path());
        // Later images, and the masks after the textures, are looked for here too when
        // `searchKnownFolders` is on. The check keeps a folder from being added twice.
        if (std::ranges::find(knownFolders_, chosen.dir) == knownFolders_.end()) {
            knownFolders_.push_back(chosen.dir);
            missing_.clear();
        }
        return chosen;
    }

    TTsrnBase& state_;
    std::vector<std::string>& knownFolders_;
    // Needs at least one entry, since Locate passes the front one on for the question to the user.
    const std::vector<std::string> baseFolders_;
    const ImageUse use_;
    const std::shared_ptr<FolderIndex> index_ = FolderIndex::Current();
    // Bound through `state_` and read by `asking_` below, so the three must stay declared in this
    // order.
    TextureOptions& options_ = state_.options.textures;
    bool asking_ = options_.askForMissing;
    std::unordered_map<std::string, ImageFile> settled_;  ///< What each path turned out to mean.
    // Paths searched in vain, so that further materials with them cost no new search.
    std::unordered_set<std::string> missing_;
};

}  // namespace

ImageFile ImageFileAt(std::string_view path) {
    return {std::string(PathFolder(path)), std::string(PathBaseName(path)), std::string(PathExtension(path))};
}

bool IsTextureExtension(std::string_view extension) {
    // Added to what IsImageExtension accepts, and compared with the dot but without regard to
    // case.
    constexpr std::string_view kUndecoded[] = {
        ".apng", ".astc", ".avif", ".basis", ".bw",    ".cel",  ".cin", ".dds",  ".dib", ".dpx",
        ".exr",  ".hdr",  ".heic", ".heif",  ".ico",   ".ilbm", ".j2k", ".jfif", ".jp2", ".jpe",
        ".jxl",  ".jxr",  ".ktx",  ".ktx2",  ".lbm",   ".pam",  ".pbm", ".pct",  ".pcx", ".pfm",
        ".pgm",  ".pic",  ".pict", ".pnm",   ".ppm",   ".psd",  ".pvr", ".qoi",  ".ras", ".rgb",
        ".rgba", ".rla",  ".sgi",  ".svg",   ".targa", ".tx",   ".vtf", ".webp", ".xcf"};
    return IsImageExtension(extension) ||
           std::ranges::any_of(kUndecoded, [&](std::string_view known) { return EqualsNoCase(known, extension); });
}

std::string AbsoluteFolder(std::string_view folder, const std::string& base) {
    // A share is recognised here, before the single backslash that is dropped below: "\maps\" in
    // "/m/" becomes "/m/maps/". An empty folder gives `base` itself.
    if (!SafeSplitPath(folder).drive.empty() || folder.starts_with("\\\\")) return std::string(folder);
    if (folder.starts_with('/')) return PathToForwardSlashes(folder);
    return base + PathToForwardSlashes(folder.substr(folder.starts_with('\\') ? 1 : 0));
}

std::string BuildImageFileFilter(ImageUse use) {
    // Indexed by ImageUse, so the labels must keep the order of that enum.
    constexpr std::string_view kLabels[] = {"Texture", "Mask", "Clip Map", "Bitmap To XYZ"};
    constexpr std::string_view kPatterns = "*.bmp;*.gif;*.iff;*.jpg;*.jpeg;*.png;*.tga;*.tif";
    const std::string_view label = kLabels[static_cast<int>(use)];
    std::string filter = fmt::format("{0} ({1})|{1}", label, kPatterns);
    // After the entry for all patterns together comes one for each, such as "Mask (*.bmp)|*.bmp".
    for (const std::string_view pattern : SplitTokens(kPatterns, ";")) {
        filter += fmt::format(";|{0} ({1})|{1}", label, pattern);
    }
    return filter + ";|All Types (*.*)|*.*";
}

void LocateMissingTextures(TTsrnBase& state, std::span<tag_MATERIAL* const> materials,
                           std::vector<std::string>& knownFolders) {
    const FolderIndexScope sameFolders;
    // This folder stays in front even when it is empty; the former file's folder is only added
    // behind it.
    std::vector<std::string> baseFolders{state.GetTextureBaseFolder()};
    // A host may have cleared a model that it read, and be building one with the same images.
    if (const std::string& former = state.model().formerFileName; baseFolders.front().empty() && !former.empty())
        baseFolders.emplace_back(PathFolder(former));
    for (const ImageUse use : {ImageUse::Texture, ImageUse::Mask})
        SearchPass(state, knownFolders, baseFolders, use).Run(materials);
}

std::optional<std::string> FindTextureFrom(TTsrnBase& state, const std::string& folder, std::string_view path) {
    std::vector<std::string> noOtherFolders;
    ImageFile image = ImageFileAt(WithoutFileScheme(path));
    if (image.empty()) return std::nullopt;
    image.dir = AbsoluteFolder(image.dir, folder);
    // With an empty list of known folders, the option to search them adds nothing.
    const auto found = SearchPass(state, noOtherFolders, {folder}, ImageUse::Texture).Search(image);
    // The result is absolute even when `folder` was relative.
    return found ? std::optional(platform::AbsolutePath(found->Path())) : std::nullopt;
}

}  // namespace tsrn
