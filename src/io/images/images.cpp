/*
 * Chooses a codec by the extension of a path, both for loading textures and model pictures and for
 * saving bitmaps. A table gives the decoders one signature, and DecodeImage is the common way into
 * it for files on disk, embedded files and model pictures. Failure is passed up as an empty
 * optional or false, and a bitmap given for loading changes only on success. Saving knows fewer
 * formats than loading.
 */
#include "io/images/images.h"

#include <algorithm>
#include <cerrno>

#include "core/path.h"
#include "core/state.h"
#include "core/text.h"
#include "io/images/bmp_reader.h"
#include "io/images/bmp_writer.h"
#include "io/images/iff_reader.h"
#include "io/images/image_codecs.h"
#include "io/images/image_encoding.h"
#include "io/images/tga_reader.h"
#include "io/input_file.h"
#include "io/output_file.h"
#include "io/textures/folder_index.h"
#include "platform/files.h"
#include "platform/shortage.h"

namespace tsrn {
namespace {

using Decoded = std::optional<TMy_Bitmap>;

// Fits a codec that needs no state into the signature that Decoder asks for. The codec is a
// template argument, so each instance is a plain function the table can point to.
template <Decoded (*Read)(ByteSpan, PaletteUse)>
Decoded DecodeSilently(TTsrnBase&, ByteSpan file, PaletteUse palette) {
    return Read(file, palette);
}

Decoded DecodeBmp(TTsrnBase&, ByteSpan file, PaletteUse palette) {
    return palette == PaletteUse::Indices ? ReadBmpRaster(file) : ReadBmpBitmap(file);
}

// The wish for colours or indices has no effect here: a picture of up to 8 planes comes out as
// indices either way.
Decoded DecodeIff(TTsrnBase&, ByteSpan file, PaletteUse) {
    return ReadIff(file, IffExtent::Image);
}

Decoded DecodeJpeg(TTsrnBase& state, ByteSpan file, PaletteUse) {
    return state.engine<TRwpng>().ReadJpeg(file);
}

Decoded DecodeTga(TTsrnBase& state, ByteSpan file, PaletteUse palette) {
    return state.engine<TRwtga>().Read(file, palette);
}

struct Decoder {
    std::string_view extension;
    Decoded (*decode)(TTsrnBase&, ByteSpan, PaletteUse);
};

// IsImageExtension answers from this table too, so an extension added here is also let through by
// DecodeFileOnDisk.
constexpr Decoder kDecoders[] = {
    {".bmp", DecodeBmp},
    {".gif", DecodeSilently<TRwpng::ReadGif>},
    {".iff", DecodeIff},
    {".jpg", DecodeJpeg},
    {".jpeg", DecodeJpeg},
    {".png", DecodeSilently<TRwpng::ReadPng>},
    {".tga", DecodeTga},
    {".tif", DecodeSilently<TRwpng::ReadTiff>},
    {".tiff", DecodeSilently<TRwpng::ReadTiff>},
};

const Decoder* FindDecoder(std::string_view extension) {
    const auto found = std::ranges::find_if(
        kDecoders, [&](const Decoder& decoder) { return EqualsNoCase(decoder.extension, extension); });
    return found == std::end(kDecoders) ? nullptr : found;
}

Decoded DecodeImage(TTsrnBase& state, std::string_view path, ByteSpan file, PaletteUse palette = PaletteUse::Colors) {
    const Decoder* decoder = FindDecoder(PathExtension(path));
    if (!decoder) return std::nullopt;
    // Cleared first, so that the check after a failure judges an error from this decoding and not
    // one left by earlier work.
    platform::ClearLastSystemError();
    Decoded decoded = decoder->decode(state, file, palette);
    if (!decoded) platform::FailOnShortage(errno);
    return decoded;
}

Decoded DecodeFileOnDisk(TTsrnBase& state, std::string_view path) {
    // An unknown extension is turned away before the folder index or the disk is used.
    if (!IsImageExtension(PathExtension(path))) return std::nullopt;
    // The resolved name serves only to load the file; the decoder is still chosen by the path that
    // was asked for.
    const std::optional<std::string> found = FolderIndex::Current()->Resolve(std::string(path));
    const auto file = found ? platform::FileContents::Load(*found) : std::nullopt;
    return file ? DecodeImage(state, path, file->octets()) : std::nullopt;
}

Decoded DecodeEmbeddedFile(TTsrnBase& state, std::string_view path) {
    const auto* record = state.model().embeddedImages.FindEmbeddedImage(PathBaseName(path), PathExtension(path));
    // A record without stored bytes gives nothing here, even if it has a bitmap.
    return record && !record->data.empty() ? DecodeImage(state, path, record->data) : std::nullopt;
}

}  // namespace

bool IsImageExtension(std::string_view extension) {
    return FindDecoder(extension) != nullptr;
}

std::optional<std::string> EncodeImage(TTsrnBase& state, std::string_view extension, const TMy_Bitmap& bitmap) {
    if (bitmap.IsEmpty()) return std::nullopt;
    if (EqualsNoCase(extension, ".bmp")) return EncodeBmp(bitmap);
    if (EqualsNoCase(extension, ".png")) return TRwpng::WritePng(bitmap);
    // Unlike the table of decoders, this knows `.jpg` but not `.jpeg`.
    return EqualsNoCase(extension, ".jpg") ? state.engine<TRwpng>().WriteJpeg(bitmap) : std::nullopt;
}

bool Images::LoadTextureImage(std::string_view path, TMy_Bitmap& bitmap) {
    // Records in this folder hold a ready bitmap, so they are taken before the other embedded
    // paths, whose bytes still have to be decoded.
    if (StartsWithNoCase(path, kEmbeddedImageFolder)) return LoadEmbeddedImage(path, bitmap);
    Decoded decoded = IsEmbeddedPath(path) ? DecodeEmbeddedFile(state(), path) : DecodeFileOnDisk(state(), path);
    if (decoded) bitmap = std::move(*decoded);
    return decoded.has_value();
}

std::optional<TMy_Bitmap> DecodeModelPicture(TTsrnBase& state, const InputFile& file) {
    const std::string_view extension = PathExtension(file.path());
    // As terrain, an IFF picture is cut to its page; other uses go through DecodeIff and get the
    // whole image.
    if (EqualsNoCase(extension, ".iff") && state.imageAsTerrain) return ReadIff(file.bytes(), IffExtent::Page);
    // Asks for indices, so that a decoder which heeds the wish keeps the palette numbers of the
    // file instead of turning them into colours.
    return DecodeImage(state, file.path(), file.bytes(), PaletteUse::Indices);
}

void Images::WriteBmp(const std::string& path) {
    // Without a contour map to write, the path gets a thumbnail of the viewport's size, and a
    // failure raises an error.
    if (!state().writeContourMap) {
        const Viewport view = state().viewport();
        if (!state().SaveThumbnailImage(path, view.width, view.height)) state().RaiseError();
        return;
    }
    // Without a landscape the call ends quietly: no dialog, no file and no error.
    if (!model().hasLandscape) return;
    state().RunDemMapDialog();
    state().ShowStatusText("Writing DEM contour map");
    state().WriteDemContourMap(path);
}

bool Images::SaveImageByExtension(const std::string& path, const TMy_Bitmap& bitmap) {
    if (bitmap.IsEmpty()) return false;
    const std::string_view extension = PathExtension(path);
    if (EqualsNoCase(extension, ".bmp")) return SaveBmpImage(path, bitmap);
    if (EqualsNoCase(extension, ".jpg")) return SaveJpegImage(path, bitmap);
    if (EqualsNoCase(extension, ".png")) return SavePngImage(path, bitmap);
    return false;
}

bool Images::SaveBmpImage(const std::string& path, const TMy_Bitmap& bitmap) {
    if (!state().memoryTarget) return platform::WriteWholeFile(path, EncodeBmp(bitmap));
    // With `memoryTarget` set the bytes go through an OutputFile instead of WriteWholeFile, and
    // the result is what Close reports.
    const std::unique_ptr<OutputFile> out = state().OpenFileForWrite(path);
    if (!out) return false;
    out->Put(EncodeBmp(bitmap));
    return out->Close();
}

bool Images::SavePngImage(const std::string& path, const TMy_Bitmap& bitmap) {
    // The picture is encoded in full before the path is touched, so a failed encoding leaves an
    // existing file as it was.
    const std::optional<std::string> file = TRwpng::WritePng(bitmap);
    return file && platform::WriteWholeFile(path, *file);
}

bool Images::SaveJpegImage(const std::string& path, const TMy_Bitmap& bitmap) {
    // The extension is fixed here, so the content is JPEG whatever `path` ends in. EncodeImage
    // also refuses an empty bitmap.
    const std::optional<std::string> file = EncodeImage(state(), ".jpg", bitmap);
    return file && platform::WriteWholeFile(path, *file);
}

}  // namespace tsrn
