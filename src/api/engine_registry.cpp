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

template <class E>
void EngineRegistry::Create() {
    engines_[static_cast<std::size_t>(E::kId)] = std::make_unique<E>(state());
}

void EngineRegistry::CreateModuleObjects() {
    // No engine's constructor calls another engine.
    Create<TViewBase>();
    Create<TExtrude>();
    Create<TExtrude2DSurface>();
    Create<TPolygonReduction>();
    Create<TTsrnOGL>();
    Create<TRwddf>();
    Create<TRwdem>();
    Create<TRttf>();
    Create<TRwdxf>();
    Create<TRwlas>();
    Create<TRwstl>();
    Create<TRwwft>();
    Create<TRw3dmf>();
    Create<TRw3ds>();
    Create<TRwts>();
    Create<TRwsc>();
    Create<TRwtddd>();
    Create<TRwbdf>();
    Create<TRwcablemod>();
    Create<TRwkerkythea>();
    Create<TRwlp>();
    Create<TRwmtx>();
    Create<TRwstk>();
    Create<TRwxgl>();
    Create<TRwtecplot>();
    Create<TRwlw>();
    Create<TRwdirectx>();
    Create<TRwmaya>();
    Create<TRwpov>();
    Create<TRwrbs>();
    Create<TRwxsi>();
    Create<TRwrwx>();
    Create<TRwdae>();
    Create<TRwkmz>();
    Create<TRwxaml>();
    Create<TRwx3d>();
    Create<TRwiv>();
    Create<TRwvrml>();
}

void EngineRegistry::DestroyModuleObjects() {
    // The views are first in the array and go last, since the others may still draw or free display lists.
    for (auto engine = engines_.rbegin(); engine != engines_.rend(); ++engine) engine->reset();
}

}  // namespace tsrn
