/*
 * Carries requests for the OpenGL view to the single renderer held in the state. StartOpenGL
 * settles whether the model is in OpenGL mode, and RefreshOpenGL draws only while it is. Textures
 * and display lists are changed inside callbacks given to the renderer's ChangeResources, so this
 * code keeps no hold on them between calls. Where model textures are dropped, the model's
 * `texturesChanged` is set as well.
 */
#include "view_gl/gl_view.h"

#include <algorithm>

#include "core/hooks.h"
#include "core/state.h"
#include "platform/view_window.h"
#include "view_gl/renderer.h"
#include "view_gl/scene/scene_render.h"

namespace tsrn {

void OpenGlView::StartOpenGL() {
    TTsrnOGL& renderer = state().engine<TTsrnOGL>();
    const bool wanted = state().options.view.openGl;
    if (wanted && !renderer.IsRunning()) renderer.CreateContext();
    // The mode follows what was achieved, not just what was asked for: if the context could not be
    // made, the view falls back to the software image.
    model().openGlMode = wanted && renderer.IsRunning();
    state().form().ShowSurface(model().openGlMode ? ViewSurface::OglPanel : ViewSurface::SoftImage);
}

void OpenGlView::RefreshOpenGL() {
    if (!model().openGlMode) return;
    tag_VIEW_CAMERA& camera = model().currentCamera();
    // The pose is worked out before the draw, so that `drawnPose` belongs to the frame that is
    // about to be shown.
    if (camera.IsRoaming()) camera.drawnPose = RoamingViewPose(camera);
    state().engine<TTsrnOGL>().Draw(state().IsViewUsable() ? RenderScene : RenderBackground);
}

void OpenGlView::ClearOpenGLView() {
    state().engine<TTsrnOGL>().Draw(RenderBackground);
}

GlProjection OpenGlView::OpenGlProjection() const {
    return CameraProjection(model(), state().form().size());
}

void OpenGlView::AddLassoPoint(PixelPoint pixel) {
    // The colour is fixed by the first point. A change of align mode halfway leaves it alone until
    // the path has been emptied.
    if (lasso.path.empty()) {
        lasso.color = state().colorMap[model().tools.alignMode ? kColorAlignLasso : kColorEditLasso];
    }
    lasso.path.push_back(pixel);
}

int OpenGlView::GetGpuMaxTextureSize() const {
    return state().engine<TTsrnOGL>().gpuMaxTextureSize();
}

int OpenGlView::GetMaxTextureSize() const {
    const GlResources* resources = state().engine<TTsrnOGL>().resources();
    return resources ? resources->textures.sideLimit : 0;
}

int OpenGlView::SetMaxTextureSize(int exponent) {
    const double largest = GetGpuMaxTextureSize();
    // The sign of the exponent is ignored, so 11 and -11 both ask for 2048. The sum is done in
    // doubles because a large exponent would overflow an int; the minimum brings it into range
    // before the cast. On a GPU that takes 16384, an exponent of 15 asks for 32768 and gets 16384.
    const double wanted = exponent == 0 ? largest : std::exp2(std::abs(static_cast<double>(exponent)));
    const auto limit = static_cast<int>(std::min(wanted, largest));
    // An unchanged limit keeps the textures that are loaded. Without OpenGL both numbers are 0, so
    // the call ends here.
    if (limit == GetMaxTextureSize()) return limit;
    hooks::ReleaseTexturesHook();
    state().engine<TTsrnOGL>().ChangeResources([&](GlResources& resources) {
        resources.textures.sideLimit = limit;
        resources.textures.DropModelTextures();
    });
    model().texturesChanged = true;
    state().UpdateView();
    // Read back rather than returned from `limit`, so the caller learns the limit in force even if
    // the change was not carried out.
    return GetMaxTextureSize();
}

void OpenGlView::FreeLayerDisplayLists(const tag_LAYER_DATA& layer) {
    TTsrnOGL& renderer = state().engine<TTsrnOGL>();
    // IsRunning is asked first because `resources()` can be null. A layer without lists needs no
    // change of resources.
    if (!renderer.IsRunning() || !renderer.resources()->lists.Has(layer)) return;
    renderer.ChangeResources([&](GlResources& resources) { resources.lists.Drop(layer); });
}

void OpenGlView::FreeOpenGLTexture(const tag_TEXTURE_DATA& texture) {
    TTsrnOGL& renderer = state().engine<TTsrnOGL>();
    if (!renderer.IsRunning() || !renderer.resources()->textures.Find(&texture)) return;
    renderer.ChangeResources([&](GlResources& resources) { resources.textures.Drop(texture); });
}

void OpenGlView::FreeAllDisplayLists() {
    state().engine<TTsrnOGL>().ChangeResources([&](GlResources& resources) {
        // The hook runs inside the callback, ahead of the dropping of the textures.
        hooks::ReleaseTexturesHook();
        resources.lists.Clear();
        resources.textures.DropModelTextures();
        resources.errorReported = false;
        model().texturesChanged = true;
    });
}

void OpenGlView::ReloadFilmstripTextures() {
    state().engine<TTsrnOGL>().ChangeResources([&](GlResources& resources) {
        if (!state().options.view.animateTextures) hooks::ReleaseTexturesHook();
        resources.textures.DropFilmstrips();
        model().texturesChanged = true;
        hooks::CommandDoneHook();
    });
}

void OpenGlView::RetrySceneryImages() {
    state().engine<TTsrnOGL>().ChangeResources([](GlResources& resources) { resources.textures.RetrySceneryImages(); });
}

}  // namespace tsrn
