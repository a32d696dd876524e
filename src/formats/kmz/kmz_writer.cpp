/*
 * Writes the model as a KMZ archive: the KML document, the COLLADA model it links to, and then the
 * textures. While the model is written, each texture it mentions is handed to a packer, which
 * answers with the path to write and remembers the file. An archive takes one member at a time, so
 * the textures themselves can follow only when the model is complete. The archive is finished when
 * its writer goes out of scope, before the output file is closed.
 */
#include <map>

#include "core/path.h"
#include "core/scope_guard.h"
#include "core/state.h"
#include "core/text.h"
#include "formats/collada/dae_uri.h"
#include "formats/collada/dae_writer.h"
#include "formats/kmz/kml_document.h"
#include "formats/kmz/kmz_engine.h"
#include "formats/kmz/zip_archive.h"
#include "io/images/image_encoding.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "io/textures/folder_index.h"
#include "io/textures/texture_search.h"
#include "platform/files.h"

namespace tsrn {
namespace {

// Takes one separator off each end, so "/models/" becomes "models". A name of a single "/" is
// empty after the first step, hence the second test for emptiness. A folder that is not in use is
// left alone.
void TrimSeparators(KmlSubfolder& folder) {
    std::string& name = folder.name;
    if (!folder.use) return;
    if (!name.empty() && IsPathSeparator(name.front())) name.erase(0, 1);
    if (!name.empty() && IsPathSeparator(name.back())) name.pop_back();
}

/// The textures that the COLLADA member refers to. They share one folder, so namesakes are numbered.
class TexturePacker {
public:
    TexturePacker(TTsrnBase& state, const std::string& archivePath) : state_(state), archivePath_(archivePath) {}

    std::string Reference(const ImageFile& texture) {
        // The key is the real path of a file that was found, and otherwise the texture's path in
        // lower case. Ten materials with one texture thus get the same answer and one member.
        const auto [place, isNew] = references_.try_emplace(PathOnDisk(texture).value_or(ToLower(texture.Path())));
        if (isNew) {
            const ImageFile packed = WithFreeName(texture);
            place->second = state_.MakeTextureOutputPath(archivePath_, packed, TextureLayout::Kmz);
            // Keeps the original texture to find the bytes by, and the new file name to store them
            // under.
            members_.push_back({texture, packed.FileName()});
        }
        return place->second;
    }

    /// A texture that cannot be found, or is no image file, is left out.
    void AddTo(ZipWriter& zip) const {
        const KmlSettings& kml = state_.model().kml;
        for (const Member& member : members_) {
            // Uses the same two folders of the settings for every texture, so only the file names
            // have to differ.
            const std::string name = kml.modelFolder.Prefix() + kml.imageFolder.Prefix() + member.fileName;
            const std::string bytes = FileOf(member.texture);
            // Add calls the function before it returns, so the reference to the bytes stays valid.
            if (!bytes.empty()) zip.Add(name, [&](OutputFile& out) { out.Put(bytes); });
            state_.CheckForUserAbort();
            if (state_.Failed()) return;
        }
    }

private:
    struct Member {
        ImageFile texture;
        std::string fileName;
    };

    /// The same for every spelling, so that a file is packed once.
    std::optional<std::string> PathOnDisk(const ImageFile& texture) const {
        // Embedded images have no file on disk, and a file without an image's extension is not
        // looked for.
        if (IsEmbeddedPath(texture.dir) || !IsTextureExtension(texture.ext)) return std::nullopt;
        const std::optional<std::string> path = files_->Resolve(texture.Path());
        return path ? std::optional(platform::RealPath(*path)) : std::nullopt;
    }

    ImageFile WithFreeName(const ImageFile& texture) {
        const std::string name = WithoutNeedOfEscapes(texture.name);
        ImageFile packed{"./", name, texture.ext.empty() ? std::string(kDefaultImageExtension) : texture.ext};
        // Three different files called "wall.png" become "wall.png", "wall_1.png" and
        // "wall_2.png". The counter belongs to the first name and goes on from the last number,
        // and a numbered name that is already in use is passed over. Case does not tell names
        // apart here.
        int& namesakes = namesakes_[packed.FileName()];
        while (!fileNames_.insert(packed.FileName()).second) packed.name = fmt::format("{}_{}", name, ++namesakes);
        return packed;
    }

    // A file on disk is packed byte for byte. An embedded image is either stored data that is
    // copied as it is, or, under kEmbeddedImageFolder, a bitmap that is encoded for its extension
    // first. An empty result means that there is nothing to pack.
    std::string FileOf(const ImageFile& texture) const {
        if (!IsEmbeddedPath(texture.dir)) {
            const std::optional<std::string> path = PathOnDisk(texture);
            const std::optional<InputFile> file = path ? state_.OpenFile(*path) : std::nullopt;
            return std::string(file ? file->text() : "");
        }
        const tag_EMBEDDED_IMAGE* image = state_.model().embeddedImages.FindEmbeddedImage(texture.name, texture.ext);
        if (!image) return {};
        if (!StartsWithNoCase(texture.dir, kEmbeddedImageFolder)) return std::string(AsText(image->data));
        std::optional<std::string> file = EncodeImage(state_, texture.ext, image->bitmap);
        // An empty bitmap is just left out, but one with content that cannot be encoded makes the
        // whole write fail.
        if (!file && !image->bitmap.IsEmpty()) state_.RaiseError();
        return std::move(file).value_or("");
    }

    TTsrnBase& state_;
    const std::string& archivePath_;
    const std::shared_ptr<FolderIndex> files_ = FolderIndex::Current();
    std::map<std::string, std::string> references_;  ///< By the texture's path.
    std::map<std::string, int, NoCaseLess> namesakes_;
    std::set<std::string, NoCaseLess> fileNames_;
    std::vector<Member> members_;
};

void WriteArchive(TTsrnBase& state, OutputFile& out, const std::string& path) {
    Options& options = state.options;
    // These options hold while the archive is written and return to the user's values on every way
    // out of the function.
    const ScopedValue triangles(options.writeQuads, false);
    const ScopedValue normals(options.writeVertexNormals, true);
    const ScopedValue textureFolders(options.textures.writeFolder, true);
    const std::string_view modelName = PathBaseName(path);
    // Serves both as the link in the KML document and as the name of the member, which have to
    // agree.
    const std::string modelLink = fmt::format("{}{}.dae", state.model().kml.modelFolder.Prefix(), modelName);

    // The model carries the time of day, so only a stored archive is sure to have the size that a dry run found.
    ZipWriter zip(out, state.memoryTarget ? ZipWriter::Method::Store : ZipWriter::Method::Deflate);
    TexturePacker textures(state, path);
    const auto reference = [&](const ImageFile& texture) { return textures.Reference(texture); };
    zip.Add(kKmlMemberName, [&](OutputFile& member) { WriteKmlDocument(state, member, modelLink); });
    zip.Add(modelLink,
            [&](OutputFile& member) { WriteDaeDocument(state, member, {DaeContainer::Kmz, modelName, reference}); });
    // Must follow the model, whose writing fills the packer through the reference function.
    textures.AddTo(zip);
}

}  // namespace

void TRwkmz::Write(const std::string& path) {
    // Returns before the file is opened, so a model with nothing to write leaves no empty archive.
    if (model().hasLandscape || !HasDaeContent(state())) return;
    const auto out = state().OpenFileForWrite(path);
    if (!out) return;
    // Both folders are trimmed in the model itself, before any member name is made from them.
    TrimSeparators(model().kml.modelFolder);
    TrimSeparators(model().kml.imageFolder);
    state().ShowStatusText("Writing KMZ File");
    WriteArchive(state(), *out, path);
    out->Close();
    state().ClearStatusText();
}

}  // namespace tsrn
