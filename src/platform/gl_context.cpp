/*
 * Builds an OpenGL context through EGL for an X11 window or for drawing off screen, and can
 * redirect it to a temporary pbuffer. Create obtains display, configuration, context and surface
 * in that order, since each needs the ones before it, and stops at the first failure; the
 * destructor then frees what a half-built object holds. Failed steps leave their text in one
 * string that all contexts share. While a temporary pbuffer exists, MakeCurrent prefers it to the
 * base surface.
 */
#include "platform/gl_context.h"

#define EGL_NO_X11
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "platform/shortage.h"
#include "platform/toolkit.h"

namespace tsrn {
namespace {

// Success does not clear this, so it tells something only right after a failure.
std::string g_lastError;

/// Passes a step's success on, noting the step when it failed.
bool Succeeded(bool success, const char* step) {
    if (!success) g_lastError = fmt::format("{} failed with EGL error {:#x}.", step, eglGetError());
    return success;
}

/// The displays stay initialised for the life of the process, since the host may share them.
EGLDisplay OpenDisplay(bool onScreen) {
    EGLDisplay display = onScreen ? eglGetPlatformDisplay(EGL_PLATFORM_X11_KHR, toolkit::NativeDisplay(), nullptr)
                                  : eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
    // Where the surfaceless platform is not to be had, the default display serves for drawing off
    // screen.
    if (display == EGL_NO_DISPLAY && !onScreen) display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
    return Succeeded(eglInitialize(display, nullptr, nullptr), "Opening the display") ? display : EGL_NO_DISPLAY;
}

EGLConfig ChooseConfig(EGLDisplay display, bool onScreen) {
    constexpr EGLint kChannelBits = 8;
    constexpr EGLint kDepthBits = 24;
    // clang-format off
    const EGLint wanted[] = {
        EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT,
        EGL_SURFACE_TYPE, EGL_PBUFFER_BIT | (onScreen ? EGL_WINDOW_BIT : 0),
        EGL_RED_SIZE, kChannelBits, EGL_GREEN_SIZE, kChannelBits, EGL_BLUE_SIZE, kChannelBits,
        EGL_ALPHA_SIZE, kChannelBits, EGL_DEPTH_SIZE, kDepthBits, EGL_STENCIL_SIZE, kChannelBits,
        EGL_NONE};
    // clang-format on
    constexpr EGLint kMostConfigs = 256;
    EGLConfig configs[kMostConfigs];
    // Stays 0 when the call below fails, so the search finds nothing and the step counts as
    // failed.
    EGLint count = 0;
    eglChooseConfig(display, wanted, configs, kMostConfigs, &count);

    // Deeper colours are listed first, and do not suit an ordinary window.
    const EGLConfig* match = std::find_if(configs, configs + count, [&](EGLConfig config) {
        EGLint redBits = 0;
        // EGL takes the wanted sizes as minimums, so a configuration with 10 bits of red would
        // pass too; only exactly 8 is accepted here.
        return eglGetConfigAttrib(display, config, EGL_RED_SIZE, &redBits) && redBits == kChannelBits;
    });
    return Succeeded(match != configs + count, "Choosing a pixel format") ? *match : nullptr;
}

}  // namespace

std::unique_ptr<GlContext> GlContext::Create(WindowHandle window, PixelSize size) {
    if (!platform::HasRoomForPlugIns()) {
        g_lastError = "The process is short of memory or of file descriptors.";
        return nullptr;
    }
    std::unique_ptr<GlContext> gl(new GlContext);
    gl->display_ = OpenDisplay(window != 0);
    gl->config_ = gl->display_ ? ChooseConfig(gl->display_, window != 0) : nullptr;
    if (!gl->config_) return nullptr;

    // The bound API belongs to the thread and decides what kind of context is created; EGL starts
    // out with OpenGL ES.
    eglBindAPI(EGL_OPENGL_API);
    gl->context_ = eglCreateContext(gl->display_, gl->config_, EGL_NO_CONTEXT, nullptr);
    if (!Succeeded(gl->context_, "Creating the context")) return nullptr;
    gl->surface_ = window ? eglCreateWindowSurface(gl->display_, gl->config_, window, nullptr) : gl->MakePbuffer(size);
    return Succeeded(gl->surface_, "Creating the surface") && gl->MakeCurrent() ? std::move(gl) : nullptr;
}

std::string GlContext::LastError() {
    return g_lastError;
}

GlContext::~GlContext() {
    // Surfaces are made only after the context, so without one there is nothing to free.
    if (!context_) return;
    if (eglGetCurrentContext() == context_) eglMakeCurrent(display_, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    if (pbuffer_) eglDestroySurface(display_, pbuffer_);
    if (surface_) eglDestroySurface(display_, surface_);
    eglDestroyContext(display_, context_);
}

bool GlContext::MakeCurrent() {
    EGLSurface surface = pbuffer_ ? pbuffer_ : surface_;
    // The surface is compared as well, because a pbuffer that comes or goes changes the surface
    // while the context stays the same.
    if (eglGetCurrentContext() == context_ && eglGetCurrentSurface(EGL_DRAW) == surface) return true;
    eglBindAPI(EGL_OPENGL_API);
    return Succeeded(eglMakeCurrent(display_, surface, surface, context_), "Making the context current");
}

bool GlContext::SwapBuffers() {
    return pbuffer_ || Succeeded(eglSwapBuffers(display_, surface_), "Swapping the buffers");
}

bool GlContext::BeginPbuffer(PixelSize size) {
    EndPbuffer();
    pbuffer_ = MakePbuffer(size);
    if (Succeeded(pbuffer_, "Creating the pbuffer") && MakeCurrent()) return true;
    EndPbuffer();
    return false;
}

void GlContext::EndPbuffer() {
    if (!pbuffer_) return;
    // The member is cleared first so that MakeCurrent picks the base surface. EGL keeps a
    // destroyed surface alive while it is current, so the pbuffer really goes once the switch is
    // made.
    eglDestroySurface(display_, std::exchange(pbuffer_, nullptr));
    MakeCurrent();
}

void* GlContext::MakePbuffer(PixelSize size) const {
    EGLint widest = 0;
    EGLint tallest = 0;
    eglGetConfigAttrib(display_, config_, EGL_MAX_PBUFFER_WIDTH, &widest);
    eglGetConfigAttrib(display_, config_, EGL_MAX_PBUFFER_HEIGHT, &tallest);
    if (size.width > widest || size.height > tallest) return EGL_NO_SURFACE;
    // A side of 0 is raised to 1: 0 by 200 becomes 1 by 200.
    const EGLint wanted[] = {EGL_WIDTH, std::max(size.width, 1), EGL_HEIGHT, std::max(size.height, 1), EGL_NONE};
    return eglCreatePbufferSurface(display_, config_, wanted);
}

}  // namespace tsrn
