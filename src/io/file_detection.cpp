/*
 * Finds the format of an opened file and stores it in the state. DetectFileType first turns away
 * empty files, GZIP files and IFF files of the wrong length. FindFormat then tries the content
 * tests that fit the extension, the selected format's extension, the extensions taken without a
 * selection, and at last the content tests whatever the extension. The earlier selection also
 * decides between variants that share a reader, and it is replaced only on success.
 */
#include "io/file_detection.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/path.h"
#include "core/state.h"
#include "io/format_engines.h"
#include "io/iff_chunk.h"
#include "io/input_file.h"

namespace tsrn {
namespace {

using enum InputFormat;

constexpr std::string_view kGzipSignature = "\x1F\x8B";

/// Stands for every extension.
constexpr std::string_view kAnyExtension = ".tsrn_any";

/// The formats that are recognised by content, in the order in which they are tried.
constexpr InputFormat kByContent[] = {
    Metafile3d, Studio3d,  CableMod,   Kerkythea, Collada,  DirectX,   Dxf,         GeoGratis, Imagine,         Las,
    Lightscape, LightWave, MayaRtg,    MicroDem,  VistaPro, Modo,      RealiMation, Stk,       SceneryAnimator, Sculpt,
    Softimage,  TrueSpace, VideoScape, Sdts,      Vrml,     Wavefront, Xyz,         Gtopo30};

/// The formats that are taken on their extension when they were selected.
constexpr InputFormat kByExtensionIfSelected[] = {
    Stl,  DemBinary, UsgsDem, Xyz,     RenderWare, DemAscii,    Xgl,     Gtopo30, Srtm, OrdnanceSurvey,
    Cded, X3d,       MaxNc,   ShopBot, Inventor,   ArcInfoGrid, Nastran, Tecplot, Kmz,  GeoGratis};

/// The formats that are taken on their extension whatever was selected.
constexpr InputFormat kByExtension[] = {Nastran, Tecplot, Kmz, ShopBot, Stl, Xgl, Xyz, RenderWare};

// `format` must have a reader kind, as those in the three lists above do.
bool OwnsExtension(InputFormat format, std::string_view extension) {
    return FilterHasExtension(ReadFilter(*ReaderKindOf(format)), extension);
}

// The filter of SceneryAnimator is "*.land", but it is also tried on ".dem" files, which
// VistaPro's filter covers.
bool IsTestedFor(InputFormat format, std::string_view extension) {
    const bool sharesDem = format == SceneryAnimator && OwnsExtension(VistaPro, extension);
    return EqualsNoCase(extension, kAnyExtension) || sharesDem || OwnsExtension(format, extension);
}

// Both flags come from the earlier selection, through FormatSelection::SetReaderKind; the file is
// not asked.
InputFormat DxfVariant(const tag_OBJECT_DATA& model) {
    if (model.dxfMode != DxfMode::None) return DxfToDxf;
    return model.readAsPointCloud ? DxfPointCloud : Dxf;
}

std::optional<InputFormat> IdentifyFormat(TTsrnBase& state, const InputFile& file, std::string_view extension) {
    for (const InputFormat format : kByContent) {
        // Null for an engine without a content test; the format is then passed over.
        const auto identify = EngineOf(*ReaderKindOf(format)).identify;
        // The first format to accept the file wins, so the order of kByContent settles a file that
        // two tests would accept.
        if (identify && IsTestedFor(format, extension) && identify(state, file)) {
            return format == Dxf ? DxfVariant(state.model()) : format;
        }
    }
    return std::nullopt;
}

std::optional<InputFormat> MatchFilterExtension(const TTsrnBase& state, std::string_view extension) {
    const auto* format = std::ranges::find(kByExtensionIfSelected, std::optional(state.readerKind), ReaderKindOf);
    if (format == std::end(kByExtensionIfSelected) || !OwnsExtension(*format, extension)) return std::nullopt;
    // Both XYZ formats have the same reader kind and the list holds only Xyz, so the selected
    // variant is restored here.
    return *format == Xyz && state.inputFormat == XyzNoMesh ? XyzNoMesh : *format;
}

std::optional<InputFormat> MatchKnownExtension(const TTsrnBase& state, std::string_view extension) {
    // The extension cannot say whether a picture is meant as a landscape, so the flag of the
    // selection does.
    if (IsImageExtension(extension)) return state.imageAsTerrain ? BitmapToDem : BitmapTo3d;
    for (const InputFormat format : kByExtension) {
        if (OwnsExtension(format, extension)) return format;
    }
    return std::nullopt;
}

/// A byte order mark, and then nothing but Latin text for longer than the header of a binary STL.
bool IsUtf16Text(const InputFile& file, ByteOrder order) {
    constexpr std::uint16_t kByteOrderMark = 0xFEFF;
    constexpr std::size_t kExaminedBytes = 128;
    ByteReader in(AsBytes(file.text().substr(0, kExaminedBytes)), order);
    // In the wrong byte order the mark reads as 0xFFFE, so at most one of the two calls in
    // FindFormat succeeds. In little-endian, FF FE 41 00 gives the mark and then 0x0041.
    if (in.U16() != kByteOrderMark) return false;
    while (!in.atEnd()) {
        const std::uint16_t character = in.U16();
        if (character < '\t' || character > UINT8_MAX) return false;
    }
    return true;
}

std::optional<InputFormat> FindFormat(TTsrnBase& state, const InputFile& file) {
    // A format that is taken on its extension would make numbers of it.
    if (IsUtf16Text(file, ByteOrder::little) || IsUtf16Text(file, ByteOrder::big)) return std::nullopt;
    const std::string_view extension = PathExtension(file.path());
    // Recognised content outweighs the selection, and the selection outweighs the fixed list.
    // Testing without regard to the extension comes last, for files whose extension is missing or
    // misleading.
    if (const auto format = IdentifyFormat(state, file, extension)) return format;
    if (const auto format = MatchFilterExtension(state, extension)) return format;
    if (const auto format = MatchKnownExtension(state, extension)) return format;
    return IdentifyFormat(state, file, kAnyExtension);
}

/// The size that an IFF file's header gives it; any other file's own.
std::uint64_t ExpectedSize(const InputFile& file) {
    ByteReader in(file.bytes(), ByteOrder::big);
    // The size in the header counts what follows the header, hence the addition.
    return in.Id() == kIffForm ? in.U32() + kIffHeaderSize : file.size();
}

bool Refuse(TTsrnBase& state, std::string_view reason, std::string_view caption = "Read File") {
    state.ReportFailure(reason, caption, MessageIcon::Information);
    return false;
}

}  // namespace

bool DetectFileType(TTsrnBase& state, const InputFile& file) {
    state.ClearStatusText();
    if (file.size() == 0) return false;
    if (HasSignature(file.bytes(), kGzipSignature)) {
        return Refuse(state, "GZIP files are not supported.\nDecompress (unzip) the file.");
    }
    if (const std::uint64_t expected = ExpectedSize(file); expected != file.size()) {
        return Refuse(state, fmt::format("File size: {}\nExpected Size: {}\nMay be a bad file.", file.size(), expected),
                      "IFF File Problem");
    }
    const auto format = FindFormat(state, file);
    if (!format) return Refuse(state, file.path() + "\nFile is an UNKNOWN type");
    // Only these two are assigned: `imageAsTerrain`, `dxfMode` and `readAsPointCloud` keep what
    // the selection gave them. The dereference relies on FindFormat returning formats that have a
    // reader kind.
    state.inputFormat = *format;
    state.readerKind = *ReaderKindOf(*format);
    return true;
}

}  // namespace tsrn
