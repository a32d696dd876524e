#include <algorithm>
#include <functional>
#include <span>

#include "core/engine.h"
#include "core/state.h"
#include "formats/dxf/dxf_engine.h"
#include "formats/engineering/lightscape/lightscape_engine.h"
#include "formats/engineering/mtx/mtx_writer.h"
#include "formats/engineering/nastran/nastran_reader.h"
#include "formats/engineering/stk/stk_engine.h"
#include "formats/engineering/tecplot/tecplot_reader.h"
#include "formats/engineering/xgl/xgl_engine.h"
#include "formats/lightwave/lightwave_engine.h"
#include "formats/studio_a/3dmf/3dmf_engine.h"
#include "formats/studio_a/3ds/3ds_engine.h"
#include "formats/studio_a/imagine/imagine_engine.h"
#include "formats/studio_a/sculpt/sculpt_engine.h"
#include "formats/studio_a/truespace/truespace_engine.h"
#include "formats/studio_b/directx/directx_engine.h"
#include "formats/studio_b/maya/maya_engine.h"
#include "formats/studio_b/povray/pov_engine.h"
#include "formats/studio_b/realimation/rbs_engine.h"
#include "formats/studio_b/rwx/rwx_engine.h"
#include "formats/studio_b/xsi/xsi_engine.h"
#include "formats/vrml_x3d/inventor/inventor_engine.h"
#include "formats/vrml_x3d/vrml/vrml_engine.h"
#include "formats/vrml_x3d/x3d/x3d_engine.h"
#include "formats/vrml_x3d/xaml/xaml_engine.h"
#include "formats/xml_scene/cablemod/cablemod_engine.h"
#include "formats/xml_scene/collada/dae_engine.h"
#include "formats/xml_scene/kerkythea/kerkythea_engine.h"
#include "formats/xml_scene/kmz/kmz_engine.h"
#include "io/images/image_codecs.h"
#include "io/images/tga_reader.h"
#include "io/stl/stl.h"
#include "io/wavefront/wavefront.h"
#include "terrain/dem/dem_engine.h"
#include "terrain/las/las_engine.h"
#include "terrain/sdts/sdts_engine.h"
#include "tools/extrusion/extrude.h"
#include "tools/pseudo2d/surface_extruder.h"
#include "tools/reduction/polygon_reduction.h"
#include "tools/text/ttf_engine.h"
#include "view_gl/renderer.h"
#include "view_soft/view_base.h"

namespace tsrn {

template <class... Engines>
void EngineRegistry::Create() {
    static_assert(sizeof...(Engines) == static_cast<std::size_t>(EngineId::Count), "An engine is missing");
    constexpr std::array kIds{Engines::kId...};
    static_assert(std::ranges::adjacent_find(kIds, std::greater_equal()) == kIds.end(), "Not in the order of the ids");
    ((engines_[static_cast<std::size_t>(Engines::kId)] = std::make_unique<Engines>(state())), ...);
}

void EngineRegistry::CreateModuleObjects() {
    Create<TViewBase, TTsrnOGL, TExtrude, TPolygonReduction, TExtrude2DSurface, TRttf, TRw3dmf, TRw3ds, TRwbdf,
           TRwcablemod, TRwdae, TRwddf, TRwdem, TRwdirectx, TRwdxf, TRwiv, TRwkerkythea, TRwkmz, TRwlas, TRwlp, TRwlw,
           TRwmaya, TRwmtx, TRwpng, TRwpov, TRwrbs, TRwrwx, TRwstk, TRwstl, TRwsc, TRwtddd, TRwtecplot, TRwtga, TRwts,
           TRwvrml, TRwwft, TRwx3d, TRwxaml, TRwxgl, TRwxsi>();
}

void EngineRegistry::DestroyModuleObjects() {
    for (auto& engine : std::span(engines_).subspan(static_cast<std::size_t>(EngineId::Extrude))) engine.reset();
    // The views go last, since the others may still draw or free display lists.
    for (const EngineId view : {EngineId::OpenGl, EngineId::SoftView}) engines_[static_cast<std::size_t>(view)].reset();
}

}  // namespace tsrn
