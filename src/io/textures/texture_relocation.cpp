// Bringing a model's images together in one folder.
#include <algorithm>
#include <optional>
#include <unordered_map>

#include "core/layer_names.h"
#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "core/utf8.h"
#include "io/bytes.h"
#include "io/escape.h"
#include "io/images/image_encoding.h"
#include "io/textures/folder_index.h"
#include "io/textures/texture_output.h"
#include "io/textures/texture_search.h"
#include "platform/bitmap.h"
#include "platform/files.h"

namespace tsrn {
namespace {

constexpr std::string_view kExportCaption = "Debug Embedded Images";

/// The name comes from a model file, and must not lead out of the target folder.
bool IsPlainFileName(std::string_view name) {
    return name != "." && name != ".." && std::ranges::none_of(name, [](char c) { return IsPathSeparator(c) || !c; });
}

bool NamesNoFolder(const TTsrnBase& state) {
    return TraitsOf(state.writerKind()).textures == Textures::ByName;
}

/// "wall" for "wall-7".
std::string_view WithoutNumber(std::string_view name) {
    const std::size_t dash = name.find_last_not_of("0123456789");
    const bool numbered = dash != std::string_view::npos && dash > 0 && dash + 1 < name.size() && name[dash] == '-';
    return numbered ? name.substr(0, dash) : name;
}

/// Whether the image lies in the model and nowhere else.
bool IsHeldByModel(const TTsrnBase& state, const ImageFile& image) {
    if (!IsEmbeddedPath(image.dir)) return false;
    const auto* embedded = state.model().embeddedImages.FindEmbeddedImage(image.name, image.ext);
    return embedded && !(embedded->data.empty() && embedded->bitmap.IsEmpty());
}

class Relocation {
public:
    Relocation(TTsrnBase& state, std::string folder, RelocateNames names, RelocateFormat format)
        : state_(state), folder_(std::move(folder)), names_(names), format_(format) {}

    /// Places the textures and the masks. True when any was placed.
    bool Run() {
        std::vector<ImageFile*> textures;
        std::vector<ImageFile*> masks;
        for (tag_LAYER_DATA& layer : state_.model().layers) {
            for (const ImageFile* image : {&layer.material.texture, &layer.material.mask}) Take(SourceOf(*image));
            if (!layer.material.texture.empty()) textures.push_back(&layer.material.texture);
            if (!layer.material.mask.empty()) masks.push_back(&layer.material.mask);
        }
        PlaceAll(textures);
        PlaceAll(masks);
        if (origins_.empty()) return false;
        state_.model().refreshFlag = Refresh::Everything;
        folders_.reset();  // It does not know the new files.
        state_.RebuildTextureList();
        return true;
    }

    /// Deletes the files that were not there before, and points the layers back. It goes by their paths, since a writer
    /// may have divided layers meanwhile.
    void Undo() {
        state_.textureRebuildPending = true;
        for (tag_LAYER_DATA& layer : state_.model().layers) {
            for (ImageFile* image : {&layer.material.texture, &layer.material.mask}) {
                if (const auto origin = origins_.find(image->Path()); origin != origins_.end())
                    *image = ImageFile(origin->second);
            }
        }
        // Last, so that no layer is left with a deleted file when memory runs out.
        for (const std::string& path : newFiles_) platform::DeleteFile(path);
    }

    /// Whether an image that only the model holds could not be stored.
    bool LostEmbeddedImage() const { return lostEmbeddedImage_; }

private:
    /// Places each distinct file once, in the order of their paths.
    void PlaceAll(std::vector<ImageFile*> images) {
        std::ranges::stable_sort(images, NoCaseLess(), &ImageFile::Path);
        for (ImageFile* image : images) {
            const std::string source = SourceOf(*image);
            const auto [outcome, isNew] = placed_.try_emplace(IsEmbeddedPath(source) ? ToLower(source) : source);
            if (isNew) outcome->second = Place(source, *image);
            if (!outcome->second) continue;
            if (isNew) Take(outcome->second->Path());
            origins_.try_emplace(outcome->second->Path(), *image);
            *image = ImageFile(*outcome->second);
        }
    }

    /// The path as the disk spells it.
    std::string SourceOf(const ImageFile& image) const {
        if (IsEmbeddedPath(image.dir)) return image.Path();
        return folders_->Resolve(image.Path()).value_or(image.Path());
    }

    std::optional<ImageFile> Place(const std::string& source, const ImageFile& image) {
        ImageFile target{folder_, TargetName(image.name), TargetExtension(image.ext)};
        if (!IsPlainFileName(target.FileName()) || !IsTextureExtension(image.ext)) return std::nullopt;
        if (platform::FileExists(target.Path())) {
            if (names_ == RelocateNames::MakeUnique) {
                GiveFreeName(target);
            } else if (names_ == RelocateNames::KeepIdentical || IsTaken(target)) {
                if (platform::IsSameFile(source, target.Path()) || FindCopyOrFreeName(source, target)) return target;
            } else if (names_ == RelocateNames::KeepExisting) {
                return target;
            }
        }
        if (!platform::FileExists(target.Path())) newFiles_.push_back(target.Path());
        const bool done = target.ext == image.ext ? CopyTextureFile(source, target.Path())
                                                  : ConvertTextureFile(source, target.Path());
        // A damaged picture cannot be converted, and is no loss.
        lostEmbeddedImage_ |= !done && target.ext == image.ext && IsHeldByModel(state_, image);
        return done ? std::optional(target) : std::nullopt;
    }

    /// Keeps the file at `path`, if there is one, for the image that has it now.
    void Take(const std::string& path) {
        if (const auto file = platform::IdentifyFile(path)) taken_.insert(*file);
    }

    bool IsTaken(const ImageFile& target) const {
        const auto file = platform::IdentifyFile(target.Path());
        return file && taken_.contains(*file);
    }

    /// Written files could not name the image otherwise: some are in UTF-8 or quote names, others know only plain ones.
    std::string TargetName(const std::string& own) const {
        const bool isExported = names_ == RelocateNames::KeepIdentical;
        return isExported && NamesNoFolder(state_) ? SanitizeName(own) : WithoutQuotes(InUtf8(own));
    }

    std::string TargetExtension(const std::string& own) const {
        constexpr std::string_view kExtensions[] = {"", ".bmp", ".jpg", ".png"};
        const std::string_view wanted = kExtensions[static_cast<int>(format_)];
        return !wanted.empty() && IsImageExtension(own) && !EqualsNoCase(own, wanted) ? std::string(wanted) : own;
    }

    void GiveFreeName(ImageFile& target) {
        const std::string base(WithoutNumber(target.name));
        int& number = lastNumbers_[base + target.ext];
        do {
            target.name = fmt::format("{}-{}", base, ++number);
        } while (platform::FileExists(target.Path()));
    }

    /// Numbers `target` until it names a copy of `source` (true) or no file (false).
    bool FindCopyOrFreeName(const std::string& source, ImageFile& target) {
        const std::optional<std::string> bytes = BytesOf(source, target.ext);
        const std::string base = target.name;
        int& number = lastNumbers_[target.FileName()];
        while (platform::FileExists(target.Path())) {
            const auto existing = platform::FileContents::Load(target.Path());
            if (existing && bytes == existing->text()) return true;
            target.name = fmt::format("{}-{}", base, ++number);
        }
        return false;
    }

    /// What a file of this extension holds once the image at `source` is in it.
    std::optional<std::string> BytesOf(const std::string& source, const std::string& targetExtension) {
        if (!EqualsNoCase(PathExtension(source), targetExtension)) {
            TMy_Bitmap bitmap;
            return state_.LoadTextureImage(source, bitmap) ? EncodeImage(state_, targetExtension, bitmap)
                                                           : std::nullopt;
        }
        if (!IsEmbeddedPath(source)) {
            const auto file = platform::FileContents::Load(source);
            return file ? std::optional(std::string(file->text())) : std::nullopt;
        }
        const std::string_view extension = PathExtension(source);
        const auto* record = state_.model().embeddedImages.FindEmbeddedImage(PathBaseName(source), extension);
        if (!record) return std::nullopt;
        return record->data.empty() ? EncodeImage(state_, extension, record->bitmap)
                                    : std::string(AsText(record->data));
    }

    bool CopyTextureFile(const std::string& source, const std::string& target) {
        if (IsEmbeddedPath(source)) return state_.ExportEmbeddedFile(source, target, ExportName::Target).has_value();
        return platform::FileExists(source) && platform::CopyFile(source, target);
    }

    bool ConvertTextureFile(const std::string& source, const std::string& target) {
        TMy_Bitmap bitmap;
        return state_.LoadTextureImage(source, bitmap) && state_.SaveImageByExtension(target, bitmap);
    }

    TTsrnBase& state_;
    const std::string folder_;
    const RelocateNames names_;
    const RelocateFormat format_;
    std::shared_ptr<FolderIndex> folders_ = FolderIndex::Current();
    std::unordered_map<std::string, std::optional<ImageFile>> placed_;  ///< What became of each source.
    std::unordered_map<std::string, int> lastNumbers_;                  ///< By file name without its number.
    std::unordered_map<std::string, ImageFile> origins_;                ///< By the path of the placed file.
    std::vector<std::string> newFiles_;
    std::set<platform::FileId> taken_;  ///< The files of the model's images, before and after.
    bool lostEmbeddedImage_ = false;
};

bool UsesEmbeddedImage(const tag_LAYER_DATA& layer) {
    return IsEmbeddedPath(layer.material.texture.dir) || IsEmbeddedPath(layer.material.mask.dir);
}

/// A model may also name an embedded texture that it lacks. There is nothing to export for that.
bool NeedsExport(const TTsrnBase& state) {
    const auto isExportable = [&](const tag_LAYER_DATA& layer) {
        const ImageFile& texture = layer.material.texture;
        return IsTextureExtension(texture.ext) && IsHeldByModel(state, texture);
    };
    return state.options.writeTextures && TraitsOf(state.writerKind()).textures != Textures::Inside &&
           std::ranges::any_of(state.model().layers, isExportable);
}

struct ImageFolder {
    std::string path;
    bool isNew = false;
};

/// The folder for the images of the file at `path`, made if need be; nothing when there is to be none.
std::optional<ImageFolder> PrepareImageFolder(TTsrnBase& state, const std::string& path) {
    const std::string outputFolder(PathFolder(path));
    if (!platform::FolderExists(outputFolder)) {
        state.ShowMessageBox("Texture path does NOT exist:\n\n" + outputFolder, kExportCaption);
        return std::nullopt;
    }
    if (NamesNoFolder(state)) return ImageFolder{outputFolder};
    std::string name = SanitizeName(PathBaseName(path));
    if (name.starts_with('-') || name.starts_with('_')) name.erase(0, 1);
    const std::string folder = fmt::format("{}Images-{}/", outputFolder, name);
    const bool isNew = !platform::FolderExists(folder);
    if (platform::CreateFolder(folder)) return ImageFolder{folder, isNew};

    const std::string failure = "Folder could NOT be created:\n\n" + folder;
    state.ShowMessageBox(failure, kExportCaption);
    const std::string question = failure + "\n\nSave image files to same folder as 3D file?\n\n" + outputFolder;
    const Answer answer = state.ShowMessageBox(question, kExportCaption, MessageIcon::Question, MessageButtons::YesNo);
    return answer == Answer::Yes ? std::optional(ImageFolder{outputFolder}) : std::nullopt;
}

}  // namespace

bool TextureOutput::RelocateTextures(std::string_view targetPath, RelocateNames names, RelocateFormat format) {
    if (!targetPath.starts_with('/') || targetPath.size() > kMaxPathLength || model().dxfDataList.empty()) return false;
    return Relocation(state(), PathToForwardSlashes(PathFolder(targetPath)), names, format).Run();
}

void TextureOutput::ExportEmbeddedTextures(const std::string& outputPath, const std::function<bool()>& write) {
    if (!NeedsExport(state())) {
        write();
        return;
    }
    const auto folder = PrepareImageFolder(state(), platform::AbsolutePath(outputPath));
    if (!folder) return state().RaiseError();

    // Viewpoint files call every image a .jpg.
    const auto format = state().writerKind() == WriterKind::Viewpoint ? RelocateFormat::Jpeg : RelocateFormat::Keep;
    Relocation relocation(state(), folder->path, RelocateNames::KeepIdentical, format);
    TextureOptions& options = state().options.textures;
    bool written = false;
    const ScopeExit takeBack([&, writeFolder = options.writeFolder, relativeFolder = options.relativeFolder] {
        if (written) return;
        options.writeFolder = writeFolder;
        options.relativeFolder = relativeFolder;
        relocation.Undo();
        if (folder->isNew) platform::DeleteFolder(folder->path);
    });
    if (relocation.Run()) {
        options.writeFolder = true;
        options.relativeFolder = options.relativeAfterExport;
    }
    if (relocation.LostEmbeddedImage()) return state().RaiseError();
    written = write();
    if (written && std::ranges::none_of(model().layers, UsesEmbeddedImage))
        model().embeddedImages.FreeAllEmbeddedImages();
}

}  // namespace tsrn
