#pragma once

#include "core/color_maps.h"
#include "core/dialogs.h"
#include "core/engine.h"
#include "core/layers.h"
#include "core/main_window.h"
#include "core/messages.h"
#include "core/model.h"
#include "core/model_clearing.h"
#include "core/options.h"
#include "core/view_matrices.h"
#include "io/file_layer.h"
#include "io/format_selection.h"
#include "io/images/images.h"
#include "io/pipeline/post_read.h"
#include "io/read_driver.h"
#include "io/textures/texture_list.h"
#include "io/textures/texture_output.h"
#include "io/write_dispatch.h"
#include "io/writer_numbers.h"
#include "processing/extents.h"
#include "processing/layer_counts.h"
#include "processing/layer_merging.h"
#include "processing/mesh_cleanup.h"
#include "processing/model_normals.h"
#include "processing/pens.h"
#include "processing/quads/quad_pairing.h"
#include "terrain/from_mesh/mesh_to_landscape.h"
#include "terrain/landscapes.h"
#include "tools/editing/align_tool.h"
#include "view_gl/camera/camera_control.h"
#include "view_gl/camera/roaming_cameras.h"
#include "view_gl/gl_view.h"
#include "view_gl/lights_dialog/lights_window.h"
#include "view_gl/view_refresh.h"
#include "view_soft/soft_view.h"

namespace tsrn {

/// The library's one state object, alive from start to stop. It owns the model, the options and the engines; its
/// operations are those of its facets, each declared in the header of its subject.
// clang-format off
class TTsrnBase final :
    public Messages,
    public MainWindow,
    public Dialogs,
    public FileLayer,
    public FormatSelection,
    public WriterNumbers,
    public ReadDriver,
    public WriteDispatch,
    public ColorMaps,
    public Layers,
    public ModelClearing,
    public ViewMatrices,
    public ViewRefresh,
    public SoftView,
    public OpenGlView,
    public CameraControl,
    public RoamingCameras,
    public Extents,
    public LayerCounts,
    public LayerMerging,
    public MeshCleanup,
    public ModelNormals,
    public Pens,
    public PostRead,
    public Images,
    public Landscapes,
    public MeshToLandscape,
    public QuadPairing,
    public AlignTool,
    public TextureList,
    public TextureOutput,
    public LightsWindow,
    public EngineRegistry {
    // clang-format on
public:
    TTsrnBase();
    ~TTsrnBase();

    tag_OBJECT_DATA& model() { return model_; }
    const tag_OBJECT_DATA& model() const { return model_; }

    Options options;

private:
    /// Closes what still refers to the model or the engines, in an order in which nothing is left dangling.
    void Teardown();

    tag_OBJECT_DATA model_;
};

/// The state while the library runs; otherwise null.
extern TTsrnBase* g_TsrnBase;

template <class Self>
TTsrnBase& StateFacet<Self>::state() {
    return static_cast<TTsrnBase&>(static_cast<Self&>(*this));
}

template <class Self>
const TTsrnBase& StateFacet<Self>::state() const {
    return static_cast<const TTsrnBase&>(static_cast<const Self&>(*this));
}

template <class Self>
tag_OBJECT_DATA& StateFacet<Self>::model() {
    return state().model();
}

template <class Self>
const tag_OBJECT_DATA& StateFacet<Self>::model() const {
    return state().model();
}

inline tag_OBJECT_DATA& Engine::model() const {
    return state_.model();
}

}  // namespace tsrn
