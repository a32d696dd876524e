/*
 * Builds and frees the engines, which sit in a table indexed by EngineId. CreateModuleObjects
 * supplies the list of engine types, and Create checks that list against the ids at compile time
 * before it fills the table, passing the same state to each engine. DestroyModuleObjects empties
 * the table in two steps, so that the views outlive the rest.
 */
#include <algorithm>
#include <functional>
#include <span>

#include "core/engine.h"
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
#include "io/images/image_codecs.h"
#include "io/images/tga_reader.h"
#include "tools/extrusion/extrude.h"
#include "tools/pseudo2d/surface_extruder.h"
#include "tools/reduction/polygon_reduction.h"
#include "tools/text/ttf_engine.h"
#include "view_gl/renderer.h"
#include "view_soft/view_base.h"

namespace tsrn {

template <class... Engines>
void EngineRegistry::Create() {
    // Together with the order check below, this leaves neither a gap nor a duplicate: as many
    // strictly rising ids as there are slots must fill each slot once.
    static_assert(sizeof...(Engines) == static_cast<std::size_t>(EngineId::Count), "An engine is missing");
    constexpr std::array kIds{Engines::kId...};
    // Looks for a neighbour that does not rise, so ids 0, 1, 1 fail just as 0, 2, 1 do.
    static_assert(std::ranges::adjacent_find(kIds, std::greater_equal()) == kIds.end(), "Not in the order of the ids");
    ((engines_[static_cast<std::size_t>(Engines::kId)] = std::make_unique<Engines>(state())), ...);
}

// Engines are constructed in the order of this list, the two views first. A new engine needs its
// id in EngineId and its type at the matching place here, or the build stops.
void EngineRegistry::CreateModuleObjects() {
    Create<TViewBase, TTsrnOGL, TExtrude, TPolygonReduction, TExtrude2DSurface, TRttf, TRw3dmf, TRw3ds, TRwbdf,
           TRwcablemod, TRwdae, TRwddf, TRwdem, TRwdirectx, TRwdxf, TRwiv, TRwkerkythea, TRwkmz, TRwlas, TRwlp, TRwlw,
           TRwmaya, TRwmtx, TRwpng, TRwpov, TRwrbs, TRwrwx, TRwstk, TRwstl, TRwsc, TRwtddd, TRwtecplot, TRwtga, TRwts,
           TRwvrml, TRwwft, TRwx3d, TRwxaml, TRwxgl, TRwxsi>();
}

void EngineRegistry::DestroyModuleObjects() {
    // Relies on the ids of both views coming before Extrude, so a view added after it would be
    // freed too early.
    for (auto& engine : std::span(engines_).subspan(static_cast<std::size_t>(EngineId::Extrude))) engine.reset();
    // The views go last, since the others may still draw or free display lists.
    for (const EngineId view : {EngineId::OpenGl, EngineId::SoftView}) engines_[static_cast<std::size_t>(view)].reset();
}

}  // namespace tsrn
