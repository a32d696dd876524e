/*
 * Gives frames a surface, either the window or an off-screen buffer of just the wanted area, and
 * runs both kinds through `RunFrame`, which builds the `GlFrame`, sets the viewport, calls the
 * caller's drawing and reports OpenGL errors. A frame first brings the texture list up to date,
 * then raises `drawing_`, and then gets its surface. While `drawing_` is up, `CanDraw` turns
 * further frames away. Between calls `context_` and `resources_` are either both set or both null,
 * so a running context is enough reason to use the resources.
 */
#include "view_gl/renderer.h"

#include <fmt/format.h>

#include "core/scope_guard.h"
#include "core/state.h"
#include "platform/gl_context.h"
#include "platform/host_gl_context.h"
#include "platform/view_window.h"
#include "view_gl/scene/gl_frame.h"

namespace tsrn {
namespace {

std::string GlErrorName(GLenum error) {
    switch (error) {
        case GL_INVALID_ENUM: return "GL_INVALID_ENUM";
        case GL_INVALID_VALUE: return "GL_INVALID_VALUE";
        case GL_INVALID_OPERATION: return "GL_INVALID_OPERATION";
        case GL_STACK_OVERFLOW: return "GL_STACK_OVERFLOW";
        case GL_STACK_UNDERFLOW: return "GL_STACK_UNDERFLOW";
        case GL_OUT_OF_MEMORY: return "GL_OUT_OF_MEMORY";
        // Other codes appear as decimal numbers, such as 1286 for
        // GL_INVALID_FRAMEBUFFER_OPERATION.
        default: return std::to_string(error);
    }
}

}  // namespace

TTsrnOGL::TTsrnOGL(TTsrnBase& state) : Engine(state) {}

TTsrnOGL::~TTsrnOGL() {
    if (!context_) return;
    const HostGlContextScope host;
    context_->MakeCurrent();
    // Textures and display lists are deleted through OpenGL calls, so they go while their context
    // still exists and is current.
    resources_.reset();
    context_.reset();
}

void TTsrnOGL::CreateContext() {
    ViewWindow& form = state().form();
    form.CreateOglPanel();
    const HostGlContextScope host;
    auto resources = std::make_unique<GlResources>();
    context_ = GlContext::Create(form.GetOglPanelHandle(), {1, 1});
    if (!context_) {
        form.FreeOglPanel();
        ShowMessage("OpenGL will NOT be started.\n\n" + GlContext::LastError(), "OpenGL Initialization");
        return;
    }
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &gpuMaxTextureSize_);
    // Rows of pixels are packed without padding. With OpenGL's default of 4, a row of five RGB
    // pixels would take 16 bytes instead of 15. `GlStateScope` does not save these two settings,
    // so they hold until something sets them again.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // Dithering may alter a colour slightly, and a pick reads colours back as exact numbers.
    glDisable(GL_DITHER);
    resources_ = std::move(resources);
    resources_->textures.sideLimit = gpuMaxTextureSize_;
}

bool TTsrnOGL::CanDraw() const {
    return IsRunning() && model().openGlMode && !drawing_ && !state().options.view.paintingSuspended;
}

void TTsrnOGL::Draw(const Drawing& drawing) {
    const ViewWindow& form = state().form();
    if (!CanDraw() || !form.settings().visible || form.GetOglPanelHandle() == 0) return;
    CatchUpOnTextures();
    ScopedValue busy(drawing_, true);
    const HostGlContextScope host;
    if (!MakeCurrent("drawing")) return;
    const PixelSize size = form.size();
    RunFrame(size, {0, 0, size.width, size.height}, PickKind::None, drawing);
    if (context_->SwapBuffers()) {
        DebugTrace(state(), "Buffers Swapped");
    } else {
        ShowMessage(GlContext::LastError(), "OpenGL: SwapBuffers for display");
    }
}

bool TTsrnOGL::DrawOffScreen(PixelSize size, PixelRect area, PickKind pick, const Drawing& drawing) {
    if (!CanDraw()) return false;
    CatchUpOnTextures();
    ScopedValue busy(drawing_, true);
    const HostGlContextScope host;
    // The buffer has the size of the area, not of the whole view; `RunFrame` shifts the viewport
    // to match.
    if (!context_->BeginPbuffer({area.width(), area.height()})) {
        DebugTrace(state(), "PBuffer: Could NOT be created");
        return false;
    }
    {
        // The inner block ends the buffer before the last two traces, and also when the drawing
        // throws.
        const ScopeExit release([&] { context_->EndPbuffer(); });
        DebugTrace(state(), "PBuffer: PBuffer created");
        DebugTrace(state(), "PBuffer: Activated");
        RunFrame(size, area, pick, drawing);
        DebugTrace(state(), "PBuffer: PBuffer Read");
    }
    DebugTrace(state(), "PBuffer: Released");
    DebugTrace(state(), "PBuffer: Destroyed");
    return true;
}

void TTsrnOGL::ChangeResources(const std::function<void(GlResources&)>& change) {
    if (!IsRunning()) return;
    // In the middle of a frame the context is current already, so the change runs at once.
    if (drawing_) return change(*resources_);
    const HostGlContextScope host;
    if (MakeCurrent("free display lists")) change(*resources_);
}

bool TTsrnOGL::MakeCurrent(std::string_view purpose) {
    if (context_->MakeCurrent()) return true;
    ShowMessage(fmt::format("No display context for {}.", purpose), "OpenGL Display");
    return false;
}

void TTsrnOGL::CatchUpOnTextures() {
    if (!state().textureRebuildPending) return;
    const Task loading;
    state().RebuildTextureList();
}

void TTsrnOGL::RunFrame(PixelSize size, PixelRect area, PickKind pick, const Drawing& drawing) {
    // An image that fails to load must not fail the command that happened to draw, nor an earlier failure the frame.
    const Task task;
    GlFrame frame{
        .state = state(), .resources = *resources_, .projection = CameraProjection(model(), size), .pick = pick};
    frame.DebugTrace("Start Redraw");
    // The viewport keeps the full view's size and slides so that the area's bottom left pixel
    // lands on (0, 0). For a view of 800 by 600 and an area from (100, 50) to (132, 82) it starts
    // at (-100, -518).
    glViewport(-area.left, area.bottom - size.height, size.width, size.height);
    {
        const GlStateScope fresh;
        drawing(frame);
    }
    frame.DebugTrace("End Redraw");
    ReportGLError();
}

void TTsrnOGL::ReportGLError() {
    constexpr int kMostQueuedErrors = 16;
    const GLenum first = glGetError();
    if (first == GL_NO_ERROR) return;
    // Several errors can be queued, and leftovers would be blamed on the next frame. The bound
    // ends the loop should `glGetError` keep returning an error.
    for (int i = 0; i < kMostQueuedErrors && glGetError() != GL_NO_ERROR; ++i) {
    }
    bool& show = state().options.view.showGlErrors;
    // The option is tested first, so errors met while it is off do not use up the one report.
    if (!show || std::exchange(resources_->errorReported, true) || state().quiet) return;
    const HostGlContextScope aside;
    state().RunMsgBoxDialog("Error is " + GlErrorName(first), "OpenGL Error", MessageButtons::Ok, &show);
}

void TTsrnOGL::ShowMessage(std::string_view text, std::string_view caption) {
    if (!state().quiet) state().ShowMessageBox(text, caption, MessageIcon::Information);
}

}  // namespace tsrn
