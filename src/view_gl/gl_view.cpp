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
    model().openGlMode = wanted && renderer.IsRunning();
    state().form().ShowSurface(model().openGlMode ? ViewSurface::OglPanel : ViewSurface::SoftImage);
}

void OpenGlView::RefreshOpenGL() {
    if (!model().openGlMode) return;
    tag_VIEW_CAMERA& camera = model().currentCamera();
    if (camera.IsRoaming()) camera.drawnPose = RoamingViewPose(camera);
    state().engine<TTsrnOGL>().Draw(state().IsModelVisible() ? RenderScene : RenderBackground);
}

void OpenGlView::ClearOpenGLView() {
    state().engine<TTsrnOGL>().Draw(RenderBackground);
}

GlProjection OpenGlView::OpenGlProjection() const {
    return CameraProjection(model().currentCamera(), model().viewType != 0, state().form().size());
}

void OpenGlView::AddLassoPoint(PixelPoint pixel) {
    if (lasso.path.empty())
        lasso.color = state().colorMap[model().tools.alignMode ? kColorAlignLasso : kColorEditLasso];
    lasso.path.push_back(pixel);
}

int OpenGlView::GetGpuMaxTextureSize() const {
    return state().engine<TTsrnOGL>().gpuMaxTextureSize();
}

int OpenGlView::GetMaxTextureSize() const {
    const GlResources* resources = state().engine<TTsrnOGL>().Resources();
    return resources ? resources->textures.sideLimit : 0;
}

int OpenGlView::SetMaxTextureSize(int exponent) {
    GlResources* resources = state().engine<TTsrnOGL>().Resources();
    if (!resources) return 0;
    const double largest = GetGpuMaxTextureSize();
    const double wanted = exponent == 0 ? largest : std::exp2(std::abs(static_cast<double>(exponent)));
    const auto limit = static_cast<int>(std::min(wanted, largest));
    if (std::exchange(resources->textures.sideLimit, limit) != limit) {
        hooks::ReleaseTexturesHook();
        resources->textures.DropModelTextures();
        model().texturesChanged = true;
        state().UpdateView();
    }
    return limit;
}

void OpenGlView::FreeLayerDisplayLists(const tag_LAYER_DATA& layer) {
    if (GlResources* resources = state().engine<TTsrnOGL>().Resources()) resources->lists.Drop(layer);
}

void OpenGlView::FreeOpenGLTexture(const tag_TEXTURE_DATA& texture) {
    if (GlResources* resources = state().engine<TTsrnOGL>().Resources()) resources->textures.Drop(texture);
}

void OpenGlView::FreeAllDisplayLists() {
    GlResources* resources = state().engine<TTsrnOGL>().Resources();
    if (!resources) return;
    hooks::ReleaseTexturesHook();
    resources->lists.Clear();
    resources->textures.DropModelTextures();
    resources->errorReported = false;
    model().texturesChanged = true;
}

void OpenGlView::ReloadFilmstripTextures() {
    GlResources* resources = state().engine<TTsrnOGL>().Resources();
    if (!resources) return;
    if (!state().options.view.animateTextures) hooks::ReleaseTexturesHook();
    resources->textures.DropFilmstrips();
    model().texturesChanged = true;
    hooks::CommandDoneHook();
}

void OpenGlView::RetrySceneryImages() {
    if (GlResources* resources = state().engine<TTsrnOGL>().Resources()) resources->textures.RetrySceneryImages();
}

}  // namespace tsrn
