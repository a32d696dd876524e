/*
 * Unbinds the OpenGL context that is current on the thread and binds it again when the scope ends,
 * whether it came from EGL or GLX. Each release function notes the context, its display and both
 * drawables, and returns a closure that binds the same set again, or an empty one when nothing was
 * current. The constructor turns to GLX only when EGL had no context.
 */
#include "platform/host_gl_context.h"

#include <dlfcn.h>

#define EGL_NO_X11
#include <EGL/egl.h>

namespace tsrn {
namespace {

/// GLX's header would bring in all of Xlib's macros, and a host that uses GLX has loaded it already.
class GlxCalls {
public:
    using Drawable = unsigned long;

    void* (*currentContext)() = nullptr;
    void* (*currentDisplay)() = nullptr;
    Drawable (*currentDrawable)() = nullptr;
    Drawable (*currentReadDrawable)() = nullptr;
    int (*makeCurrent)(void* display, Drawable draw, Drawable read, void* context) = nullptr;

    bool Load() {
        // Gives a handle only if the process has the library loaded already; otherwise the next
        // call looks again.
        if (!library_) library_ = dlopen("libGLX.so.0", RTLD_LAZY | RTLD_NOLOAD);
        return library_ && Find(currentContext, "glXGetCurrentContext") &&
               Find(currentDisplay, "glXGetCurrentDisplay") && Find(currentDrawable, "glXGetCurrentDrawable") &&
               Find(currentReadDrawable, "glXGetCurrentReadDrawable") && Find(makeCurrent, "glXMakeContextCurrent");
    }

private:
    template <class Function>
    bool Find(Function*& function, const char* name) const {
        if (!function) function = reinterpret_cast<Function*>(dlsym(library_, name));
        return function != nullptr;
    }

    void* library_ = nullptr;
};

/// Returns what makes it current again.
std::function<void()> ReleaseGlxContext() {
    // Static, so the function pointers are looked up once and the returned closure can still use
    // them later.
    static GlxCalls glx;
    void* context = glx.Load() ? glx.currentContext() : nullptr;
    if (!context) return {};
    void* display = glx.currentDisplay();
    const GlxCalls::Drawable draw = glx.currentDrawable(), read = glx.currentReadDrawable();
    glx.makeCurrent(display, 0, 0, nullptr);
    return [=] { glx.makeCurrent(display, draw, read, context); };
}

/// Returns what makes it current again.
std::function<void()> ReleaseEglContext() {
    EGLContext context = eglGetCurrentContext();
    if (context == EGL_NO_CONTEXT) return {};
    EGLDisplay display = eglGetCurrentDisplay();
    EGLSurface draw = eglGetCurrentSurface(EGL_DRAW), read = eglGetCurrentSurface(EGL_READ);
    // The binding belongs to the thread too, so it is saved and put back before the context.
    const EGLenum api = eglQueryAPI();
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    return [=] {
        eglBindAPI(api);
        eglMakeCurrent(display, draw, read, context);
    };
}

}  // namespace

HostGlContextScope::HostGlContextScope() : restore_(ReleaseEglContext()) {
    if (!restore_) restore_ = ReleaseGlxContext();
}

HostGlContextScope::~HostGlContextScope() {
    // Unbinds what was made current during the scope, even when there is nothing to restore; the
    // returned closure is dropped on purpose.
    ReleaseEglContext();
    if (!restore_) return;
    ReleaseGlxContext();
    restore_();
}

}  // namespace tsrn
