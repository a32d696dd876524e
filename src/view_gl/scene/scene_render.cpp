/*
 * Runs one frame from clearing to overlays. RenderScene paints the background, lets BeginScene
 * bring lists, lights, textures and matrices up to date, and then draws the stage, the model and
 * the overlays, or in a pick just what the kind of pick can hit. BeginScene depends on its order:
 * a forced change of mode comes before stale lists are dropped, and the drawing origin is settled
 * before the matrices are loaded.
 */
#include "view_gl/scene/scene_render.h"

#include "core/hooks.h"
#include "view_gl/editing/edit_passes.h"
#include "view_gl/measuring/measure_drawing.h"
#include "view_gl/scene/layer_materials.h"
#include "view_gl/scene/model_passes.h"
#include "view_gl/scene/scenery.h"

namespace tsrn {
namespace {

/// Under the identity matrix, so that the lights move with the viewer.
void SendLights(const GlFrame& frame) {
    const ViewLights& lights = frame.state.lights;
    const ToolState& tools = frame.model().tools;
    glMatrixMode(GL_MODELVIEW);
    // OpenGL transforms a light's position by the matrix current when it is sent, so this has to
    // run before LoadMatrices.
    glLoadIdentity();
    glLightModelfv(GL_LIGHT_MODEL_AMBIENT, GlColor(lights.globalAmbient).data());
    // Align mode and the edit tools force two-sided lighting, whatever the option says.
    glLightModeli(GL_LIGHT_MODEL_TWO_SIDE,
                  frame.options().twoSidedLighting || tools.alignMode || tools.editTool != EditTool::None);
    GLenum name = GL_LIGHT0;
    for (const DirectionalLight& light : lights.directional) {
        // A fourth component of 0 makes it a direction rather than a place, so distance does not
        // matter.
        const std::array<float, 4> position{light.direction.x, light.direction.y, light.direction.z, 0};
        glLightfv(name, GL_AMBIENT, GlColor(light.ambient).data());
        glLightfv(name, GL_DIFFUSE, GlColor(light.diffuse).data());
        glLightfv(name, GL_SPECULAR, GlColor(light.specular).data());
        glLightfv(name, GL_POSITION, position.data());
        // The name moves on for a disabled light too, so the third entry is always GL_LIGHT2, and
        // a light switched off since the last frame really goes out.
        SetEnabled(name++, light.enabled != 0);
    }
    hooks::OnOglLightPass();
    frame.DebugTrace("Lights Set");
}

void SetupTextureEnvironment(GlFrame& frame) {
    const ViewOptions& options = frame.options();
    glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, options.textureReplace ? GL_REPLACE : GL_MODULATE);
    if (!options.showTextures || !StyleOfView(frame.state).shaded) return;
    frame.DebugTrace("Create Texture Lists");
    frame.resources.textures.CreateTextures(frame.state);
    frame.DebugTrace("Texture Lists Created");
    // Picks do not come through here, so an animation advances only with frames that are shown,
    // and it rests while a mouse button is held.
    if (options.animateTextures && !frame.state.mouseButtonHeld) frame.resources.textures.AdvanceFilmstrips();
}

/// Points and boxes would not show what a polygon reduction does.
void ShowFacesWhileReducing(TTsrnBase& state) {
    using Mode = ViewOptions::RenderMode;
    Mode& mode = state.options.view.renderMode;
    if (!state.model().tools.reducing || (mode != Mode::Points && mode != Mode::Boxes)) return;
    mode = Mode::FlatPerMaterial;
    // The mode's style is compiled into the lists, so they all have to go; DropChanged acts on
    // this flag later in the same frame.
    state.model().refreshFlag = Refresh::Everything;
}

void DrawModel(GlFrame& frame) {
    const tag_OBJECT_DATA& model = frame.model();
    const ViewOptions::RenderMode mode = frame.options().renderMode;
    frame.DebugTrace("Ready To Draw");
    if (model.hasLandscape) {
        DrawDemLandscape(frame);
    } else if (model.tools.alignMode) {
        DrawAlignMode(frame);
    } else if (model.tools.editTool != EditTool::None) {
        // A mode outside the range from Points to Smooth draws no model.
        DrawEditLayers(frame);
    } else if (mode >= ViewOptions::RenderMode::Points && mode <= ViewOptions::RenderMode::Smooth) {
        DrawObjectRegular(frame);
        if (!frame.picking()) DrawBoundingBox(frame);
    }
}

void DrawOverlays(GlFrame& frame) {
    const ViewOptions& options = frame.options();
    if (options.pinnedCenter && options.pinToFixedCenter) DrawModelAxes(frame);
    DrawMeasureBillboards(frame);
    DrawMeshLocation(frame);
    DrawMeasureLines(frame);
    const Lasso& lasso = frame.state.lasso;
    // It takes two points to make a line.
    if (lasso.path.size() > 1) DrawPixelPath(lasso.path, ToRgb(lasso.color), frame.projection.size);
    if (options.showViewAxes) DrawViewAxes(frame);
}

}  // namespace

void RenderBackground(GlFrame& frame) {
    const Rgb color = frame.picking() ? Rgb{} : frame.Color(kColorBackground);
    glClearColor(color.r, color.g, color.b, 1);
    // Has to come before the colour mask, which also holds for clearing: the alpha of 1 could not
    // be written after it.
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    // What is drawn over an opaque colour stays opaque, whatever its own alpha.
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_FALSE);
    frame.DebugTrace("Variables initalized");
    if (frame.options().showBackground && !frame.picking() && !frame.model().hasLandscape) DrawBackground(frame);
}

void BeginScene(GlFrame& frame) {
    ShowFacesWhileReducing(frame.state);
    frame.resources.lists.DropChanged(frame.state);
    // Comes after DropChanged, because an emptied cache lets the origin return to the model's
    // centre.
    frame.resources.lists.KeepOriginNear(frame.projection, frame.model().center);
    if (!frame.picking()) {
        SendLights(frame);
        SetupTextureEnvironment(frame);
    }
    // Needs the final origin, since the positions in the lists are relative to it.
    LoadMatrices(frame.projection.modelview, frame.projection.frustum, frame.resources.lists.drawingOrigin());
    glEnable(GL_DEPTH_TEST);
    glFrontFace(GL_CW);
    // With GL_FLAT a primitive takes the colour of one of its corners, so vertex colours blend
    // across a face only in smooth modes.
    glShadeModel(StyleOfView(frame.state).smooth ? GL_SMOOTH : GL_FLAT);
    frame.DebugTrace("Viewport Set");
}

void RenderScene(GlFrame& frame) {
    RenderBackground(frame);
    BeginScene(frame);
    if (frame.picking()) {
        // A pick for MeasureLineEnd draws the lines alone, one for MeasureLine the lines and then
        // the model, and one for Billboard the model and then the billboards.
        if (frame.pick == PickKind::MeasureLine || frame.pick == PickKind::MeasureLineEnd) DrawMeasureLines(frame);
        if (frame.pick != PickKind::MeasureLineEnd) DrawModel(frame);
        if (frame.pick == PickKind::Billboard) DrawMeasureBillboards(frame);
        return;
    }
    if (frame.state.options.stage.show && !frame.model().hasLandscape) DrawStage(frame);
    DrawModel(frame);
    DrawOverlays(frame);
}

}  // namespace tsrn
