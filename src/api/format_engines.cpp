// Which engine identifies, reads and writes each kind of file.
#include "io/format_engines.h"

#include <algorithm>
#include <type_traits>

#include "core/state.h"
#include "formats/3dmf/3dmf_engine.h"
#include "formats/3ds/3ds_engine.h"
#include "formats/cablemod/cablemod_engine.h"
#include "formats/collada/dae_engine.h"
#include "formats/dem/dem_engine.h"
#include "formats/directx/directx_engine.h"
#include "formats/dxf/dxf_engine.h"
#include "formats/imagine/imagine_engine.h"
#include "formats/inventor/inventor_engine.h"
#include "formats/kerkythea/kerkythea_engine.h"
#include "formats/kmz/kmz_engine.h"
#include "formats/las/las_engine.h"
#include "formats/lightscape/lightscape_engine.h"
#include "formats/lightwave/lightwave_engine.h"
#include "formats/maya/maya_engine.h"
#include "formats/mtx/mtx_writer.h"
#include "formats/nastran/nastran_reader.h"
#include "formats/obj/obj_engine.h"
#include "formats/povray/pov_engine.h"
#include "formats/probes/probe_files.h"
#include "formats/realimation/rbs_engine.h"
#include "formats/rwx/rwx_engine.h"
#include "formats/sculpt/sculpt_engine.h"
#include "formats/sdts/sdts_engine.h"
#include "formats/stk/stk_engine.h"
#include "formats/stl/stl.h"
#include "formats/tecplot/tecplot_reader.h"
#include "formats/truespace/truespace_engine.h"
#include "formats/vrml/vrml_engine.h"
#include "formats/x3d/x3d_engine.h"
#include "formats/xaml/xaml_engine.h"
#include "formats/xgl/xgl_engine.h"
#include "formats/xsi/xsi_engine.h"
#include "formats/xyz/xyz_readers.h"
#include "tools/bitmaps/picture_reader.h"

namespace tsrn {
namespace {

/// The engine, or the facet of the state, that has this member.
template <class Owner, class Member>
Owner& OwnerOf(TTsrnBase& state, Member Owner::*) {
    // The pointer parameter has no name because only its type matters: from it the compiler
    // deduces Owner. &TRwdxf::Read gives TRwdxf, which is an Engine, and &Images::WriteBmp gives
    // Images, which is part of the state. The choice has to be `if constexpr`, since both returns
    // sit in one function and the branch that does not fit the Owner would have to compile
    // otherwise, for instance turning the state into a TRwdxf reference.
    if constexpr (std::is_base_of_v<Engine, Owner>) {
        // The engine is fetched when an operation is called, not when the table is built. That
        // lets the table be a compile-time constant without a pointer to any engine, and it stays
        // valid when the engines are destroyed and created again. The price is an order of calls:
        // the registry must have created its engines before an operation from the table is run on
        // that state.
        return state.engine<Owner>();
    } else {
        // Relies on the implicit conversion from the state to one of its base classes, so an Owner
        // that is neither an engine nor a base of TTsrnBase stops the build here instead of
        // failing at run time. The reference is to the caller's own state, so what the operation
        // changes is changed there.
        return state;
    }
}

/// A member as a plain function of the state: `.read = kCall<&TRwstl::Read>`.
template <auto Operation>
[[maybe_unused]] constexpr auto kCall =
    [](TTsrnBase& state, const auto& argument) { return (OwnerOf(state, Operation).*Operation)(argument); };

// One row for each kind, in the order of the enum, because EngineOf uses the kind as the index. An
// operation that a row leaves out keeps the default of FormatEngine: POV-Ray can only be written,
// USGS DEM only read, and STL has no identify. Rows may share code, as CDED does with the USGS DEM
// reader, and one engine can serve several kinds: TRwlw handles LightWave, VideoScape and MODO.
// Operations that belong to no class, such as ReadXyz, are named directly without kCall.
constexpr FormatEngine kEngines[] = {
    // DXF
    {.kind = FormatKind::Dxf,
     .identify = kCall<&TRwdxf::Identify>,
     .read = kCall<&TRwdxf::Read>,
     .write = kCall<&TRwdxf::Write>},
    // Imagine and Turbo Silver
    {.kind = FormatKind::Imagine,
     .identify = kCall<&TRwtddd::Identify>,
     .read = kCall<&TRwtddd::Read>,
     .write = kCall<&TRwtddd::Write>},
    // LightWave
    {.kind = FormatKind::LightWave,
     .identify = kCall<&TRwlw::IdentifyLwo>,
     .read = kCall<&TRwlw::ReadLwo>,
     .write = kCall<&TRwlw::WriteLwo>},
    // VideoScape
    {.kind = FormatKind::VideoScape,
     .identify = kCall<&TRwlw::IdentifyVideoScape>,
     .read = kCall<&TRwlw::ReadVideoScape>,
     .write = kCall<&TRwlw::WriteVideoScape>},
    // Sculpt
    {.kind = FormatKind::Sculpt,
     .identify = kCall<&TRwsc::Identify>,
     .read = kCall<&TRwsc::Read>,
     .write = kCall<&TRwsc::Write>},
    // 3D Studio
    {.kind = FormatKind::Studio3d,
     .identify = kCall<&TRw3ds::Identify>,
     .read = kCall<&TRw3ds::Read>,
     .write = kCall<&TRw3ds::Write>},
    // trueSpace
    {.kind = FormatKind::TrueSpace,
     .identify = kCall<&TRwts::Identify>,
     .read = kCall<&TRwts::Read>,
     .write = kCall<&TRwts::Write>},
    // Wavefront
    {.kind = FormatKind::Wavefront,
     .identify = kCall<&TRwwft::Identify>,
     .read = kCall<&TRwwft::Read>,
     .write = kCall<&TRwwft::Write>},
    // StereoLithography
    {.kind = FormatKind::Stl, .read = kCall<&TRwstl::Read>, .write = kCall<&TRwstl::Write>},
    // Scenery Animator
    {.kind = FormatKind::SceneryAnimator,
     .identify = kCall<&TRwdem::IdentifySceneryAnimator>,
     .read = kCall<&TRwdem::ReadSceneryAnimator>,
     .write = kCall<&TRwdem::WriteSceneryAnimator>},
    // VistaPro
    {.kind = FormatKind::VistaPro,
     .identify = kCall<&TRwdem::IdentifyVistaPro>,
     .read = kCall<&TRwdem::ReadVistaPro>,
     .write = kCall<&TRwdem::WriteVistaPro>},
    // Raw binary elevations
    {.kind = FormatKind::DemBinary, .read = kCall<&TRwdem::ReadDemBinary>, .write = kCall<&TRwdem::WriteDemBinary>},
    // USGS DEM
    {.kind = FormatKind::UsgsDem, .read = kCall<&TRwdem::ReadUsgsDem>},
    // IFF picture
    {.kind = FormatKind::Iff, .read = ReadImageFile},
    // BMP picture
    {.kind = FormatKind::Bmp, .read = ReadImageFile, .write = kCall<&Images::WriteBmp>},
    // VRML
    {.kind = FormatKind::Vrml,
     .identify = kCall<&TRwvrml::Identify>,
     .read = kCall<&TRwvrml::Read>,
     .write = kCall<&TRwvrml::Write>},
    // POV-Ray
    {.kind = FormatKind::PovRay, .write = kCall<&TRwpov::Write>},
    // XYZ points
    {.kind = FormatKind::Xyz, .identify = IdentifyXyz, .read = ReadXyz},
    // RealiMation
    {.kind = FormatKind::RealiMation,
     .identify = kCall<&TRwrbs::Identify>,
     .read = kCall<&TRwrbs::Read>,
     .write = kCall<&TRwrbs::Write>},
    // Lightscape
    {.kind = FormatKind::Lightscape,
     .identify = kCall<&TRwlp::Identify>,
     .read = kCall<&TRwlp::Read>,
     .write = kCall<&TRwlp::Write>},
    // RenderWare
    {.kind = FormatKind::RenderWare, .read = kCall<&TRwrwx::Read>, .write = kCall<&TRwrwx::Write>},
    // Elevations as text
    {.kind = FormatKind::DemAscii, .read = kCall<&TRwdem::ReadDemAscii>},
    // 3D Metafile
    {.kind = FormatKind::Metafile3d,
     .identify = kCall<&TRw3dmf::Identify>,
     .read = kCall<&TRw3dmf::Read>,
     .write = kCall<&TRw3dmf::Write>},
    // Viewpoint Scene
    {.kind = FormatKind::Viewpoint, .write = kCall<&TRwmtx::Write>},
    // Maya RTG
    {.kind = FormatKind::MayaRtg, .identify = kCall<&TRwmaya::Identify>, .read = kCall<&TRwmaya::ReadRtg>},
    // Maya MA
    {.kind = FormatKind::MayaAscii, .write = kCall<&TRwmaya::WriteMa>},
    // USGS SDTS
    {.kind = FormatKind::Sdts, .identify = kCall<&TRwddf::Identify>, .read = kCall<&TRwddf::Read>},
    // DirectX
    {.kind = FormatKind::DirectX,
     .identify = kCall<&TRwdirectx::Identify>,
     .read = kCall<&TRwdirectx::Read>,
     .write = kCall<&TRwdirectx::Write>},
    // Softimage dotXSI
    {.kind = FormatKind::Softimage,
     .identify = kCall<&TRwxsi::Identify>,
     .read = kCall<&TRwxsi::Read>,
     .write = kCall<&TRwxsi::Write>},
    // XGL and ZGL
    {.kind = FormatKind::Xgl, .read = kCall<&TRwxgl::Read>, .write = kCall<&TRwxgl::Write>},
    // MicroDEM
    {.kind = FormatKind::MicroDem, .identify = kCall<&TRwdem::IdentifyMicroDem>, .read = kCall<&TRwdem::ReadMicroDem>},
    // GTOPO30 and SRTM30
    {.kind = FormatKind::Gtopo30, .identify = kCall<&TRwdem::IdentifyGtopo30>, .read = kCall<&TRwdem::ReadGtopo30>},
    // SRTM-1 and SRTM-3
    {.kind = FormatKind::Srtm, .read = kCall<&TRwdem::ReadSrtm>},
    // CDED
    {.kind = FormatKind::Cded, .read = kCall<&TRwdem::ReadUsgsDem>},
    // X3D
    {.kind = FormatKind::X3d, .read = kCall<&TRwx3d::Read>, .write = kCall<&TRwx3d::Write>},
    // MaxNC probe scan
    {.kind = FormatKind::MaxNc, .read = ReadMaxNc},
    // ShopBot probe scan
    {.kind = FormatKind::ShopBot, .read = ReadShopBot},
    // Open Inventor
    {.kind = FormatKind::Inventor, .read = kCall<&TRwiv::Read>, .write = kCall<&TRwiv::Write>},
    // ArcInfo ASCII grid
    {.kind = FormatKind::ArcInfoGrid,
     .read = kCall<&TRwdem::ReadArcInfoAscii>,
     .write = kCall<&TRwdem::WriteArcInfoAscii>},
    // Any picture
    {.kind = FormatKind::Bitmap, .read = ReadImageFile},
    // NASTRAN
    {.kind = FormatKind::Nastran, .read = kCall<&TRwbdf::Read>},
    // Collada
    {.kind = FormatKind::Collada,
     .identify = kCall<&TRwdae::Identify>,
     .read = kCall<&TRwdae::Read>,
     .write = kCall<&TRwdae::Write>},
    // Tecplot
    {.kind = FormatKind::Tecplot, .read = kCall<&TRwtecplot::Read>},
    // Satellite Tool Kit
    {.kind = FormatKind::Stk,
     .identify = kCall<&TRwstk::Identify>,
     .read = kCall<&TRwstk::Read>,
     .write = kCall<&TRwstk::Write>},
    // CableMod
    {.kind = FormatKind::CableMod,
     .identify = kCall<&TRwcablemod::Identify>,
     .read = kCall<&TRwcablemod::Read>,
     .write = kCall<&TRwcablemod::Write>},
    // Kerkythea
    {.kind = FormatKind::Kerkythea, .write = kCall<&TRwkerkythea::Write>},
    // MODO
    {.kind = FormatKind::Modo,
     .identify = kCall<&TRwlw::IdentifyLxo>,
     .read = kCall<&TRwlw::ReadLxo>,
     .write = kCall<&TRwlw::WriteLxo>},
    // KMZ
    {.kind = FormatKind::Kmz, .read = kCall<&TRwkmz::Read>, .write = kCall<&TRwkmz::Write>},
    // Ordnance Survey DTM
    {.kind = FormatKind::OrdnanceSurvey, .read = kCall<&TRwdem::ReadOsDtm>},
    // LAS point cloud
    {.kind = FormatKind::Las,
     .identify = kCall<&TRwlas::Identify>,
     .read = kCall<&TRwlas::Read>,
     .write = kCall<&TRwlas::Write>},
    // XAML
    {.kind = FormatKind::Xaml, .read = kCall<&TRwxaml::Read>, .write = kCall<&TRwxaml::Write>},
    // GeoGratis CSV
    {.kind = FormatKind::GeoGratis, .identify = IdentifyCsv, .read = ReadGeoGratis},
};
// Stops the build when a kind has no row or when rows are out of order, either of which would make
// EngineOf hand out the wrong engine without a sign at run time. The empty braces keep the usual
// less-than, and the last argument makes it compare the `kind` of the rows. Swapping the CDED and
// X3D rows, for example, fails here. A new kind therefore needs its row at the matching place in
// the same change, and each kind gets exactly one.
static_assert(std::size(kEngines) == kFormatKindCount && std::ranges::is_sorted(kEngines, {}, &FormatEngine::kind));

}  // namespace

// The reference is to a row of the constant table, so it stays valid for the whole run, belongs to
// nobody and needs no state to obtain. The state comes in only when one of the row's operations is
// called. Since not each kind has all three, a caller has to find out whether the row offers the
// operation before using it.
const FormatEngine& EngineOf(FormatKind kind) {
    // A direct index without a search: the kind with value n gets row n, which holds because of
    // the check on the table above. The value itself is not tested here, so `kind` must be a real
    // one below kFormatKindCount. A number from a host or a file has to be checked before it is
    // converted to a FormatKind and passed in.
    return kEngines[static_cast<std::size_t>(kind)];
}

}  // namespace tsrn
