#pragma once

#include <optional>
#include <string_view>

namespace tsrn {

/// A kind of file. It selects the engine, the file filter and the extension; readers and writers share the numbering.
enum class FormatKind {
    Dxf,
    Imagine,
    LightWave,
    VideoScape,
    Sculpt,
    Studio3d,
    TrueSpace,
    Wavefront,
    Stl,
    SceneryAnimator,
    VistaPro,
    DemBinary,
    UsgsDem,
    Iff,
    Bmp,
    Vrml,
    PovRay,
    Xyz,
    RealiMation,
    Lightscape,
    RenderWare,
    DemAscii,
    Metafile3d,
    Viewpoint,
    MayaRtg,
    MayaAscii,
    Sdts,
    DirectX,
    Softimage,
    Xgl,
    MicroDem,
    Gtopo30,
    Srtm,
    Cded,
    X3d,
    MaxNc,
    ShopBot,
    Inventor,
    ArcInfoGrid,
    Bitmap,
    Nastran,
    Collada,
    Tecplot,
    Stk,
    CableMod,
    Kerkythea,
    Modo,
    Kmz,
    OrdnanceSurvey,
    Las,
    Xaml,
    GeoGratis,
    Count,
};
using ReaderKind = FormatKind;
using WriterKind = FormatKind;
constexpr int kFormatKindCount = static_cast<int>(FormatKind::Count);

/// A way to read: the input index. Several may share a reader kind.
enum class InputFormat {
    Dxf,
    DxfToDxf,
    Imagine,
    LightWave,
    VideoScape,
    Sculpt,
    Studio3d,
    TrueSpace,
    Wavefront,
    Stl,
    SceneryAnimator,
    VistaPro,
    DemBinary,
    UsgsDem,
    Gtopo30,
    IffTo3d,
    IffToDem,
    BmpTo3d,
    BmpToDem,
    Vrml,
    Xyz,
    RealiMation,
    Lightscape,
    RenderWare,
    DemAscii,
    Metafile3d,
    Viewpoint,
    MayaRtg,
    MayaAscii,
    DxfPointCloud,
    Sdts,
    XyzNoMesh,
    DirectX,
    Softimage,
    Xgl,
    MicroDem,
    Srtm,
    Cded,
    X3d,
    MaxNc,
    ShopBot,
    Inventor,
    ArcInfoGrid,
    BitmapTo3d,
    BitmapToDem,
    Nastran,
    Collada,
    Tecplot,
    Stk,
    CableMod,
    Kerkythea,
    Modo,
    Kmz,
    OrdnanceSurvey,
    Las,
    Xaml,
    GeoGratis,
    Count,
};

/// A way to write: the output index. A writer tells its format's variants apart by it.
enum class OutputFormat {
    Dxf,
    Imagine1,
    Imagine2,
    TurboSilver,
    LightWave1,
    LightWave2,
    VideoScape,
    Sculpt,
    Studio3dBinary,
    Studio3dAscii,
    TrueSpaceBinary,
    TrueSpaceAscii,
    Wavefront,
    StlAscii,
    StlBinary,
    SceneryAnimator,
    VistaPro,
    DemBinary,
    Bmp,
    Vrml1,
    Vrml2,
    PovRay,
    RealiMation,
    Lightscape,
    RenderWare,
    DemAscii,
    Metafile3dAscii,
    Metafile3dBinary,
    Viewpoint,
    MayaRtg,
    MayaAscii,
    DirectXAscii,
    DirectXBinary,
    Softimage,
    Xgl,
    X3d,
    Zgl,
    Inventor,
    ArcInfoGrid,
    Thumbnail,
    Xyz,
    Collada,
    Stk,
    CableMod,
    Kerkythea,
    Modo,
    Kmz,
    Las,
    Xaml,
    Count,
};

/// The name that dialogs show.
std::string_view InputFormatName(InputFormat format);
std::string_view OutputFormatName(OutputFormat format);

/// Nothing for a format that has only a name.
std::optional<ReaderKind> ReaderKindOf(InputFormat format);
std::optional<WriterKind> WriterKindOf(OutputFormat format);

/// How a written file refers to its images.
enum class Textures {
    ByPath,      ///< With the folder, full or relative to the file.
    ByFullPath,  ///< With the full folder.
    ByName,      ///< Without the folder.
    Inside,      ///< The file holds them itself.
};

/// What a kind of file is like. The defaults suit a new format of meshes; its row in formats.cpp names what differs.
struct FormatTraits {
    bool scaled = true;             ///< The read scale applies, and the pipeline after the read sees to it.
    bool cornersFromEdges = false;  ///< The reader's faces are trusted for their edges only.
    bool welded = false;            ///< The pieces of a layer are cleaned up together once they are joined.
    bool frontless = false;         ///< Its faces have no front, or stand for sheets.
    bool keepsPivots = false;       ///< The layers' pivots are the file's also where all lie at the origin.
    bool keepsGroups = false;       ///< A layer without geometry stands for a group, and stays.
    bool standsAlone = false;       ///< `Tsrn_Multi_Read` takes such a file only as its first.
    bool needsLandscape = false;    ///< Only a landscape can be written.
    Textures textures = Textures::ByPath;
};

const FormatTraits& TraitsOf(FormatKind kind);

/// The patterns of the kind's files, joined by ';': "*.xgl;*.zgl".
std::string_view ReadFilter(ReaderKind kind);

/// True when one of the patterns in `filter` has `extension` (with its point), in any letter case.
bool FilterHasExtension(std::string_view filter, std::string_view extension);

/// The extension, with its point, of the kind's first pattern, and the one that its writer gives a file.
std::string_view ReadExtension(ReaderKind kind);
std::string_view WriteExtension(WriterKind kind);

/// What a `TSRN_READ_` or `TSRN_WRITE_` number of the interface selects; nothing for any other number.
std::optional<InputFormat> InputFormatOfNumber(int readNumber);
std::optional<OutputFormat> OutputFormatOfNumber(int writeNumber);

/// Those numbers run from 0 to just below these.
int ReadNumberCount();
int WriteNumberCount();

}  // namespace tsrn
