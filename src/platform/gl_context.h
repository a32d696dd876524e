#pragma once

#include <memory>
#include <string>

#include "platform/desktop.h"

namespace tsrn {

/// An OpenGL compatibility context with RGBA colour, depth and stencil buffers, and the surface it draws on.
class GlContext {
public:
    /// A current context that draws into `window`, double-buffered; with window 0 it draws off screen at `size` and
    /// needs no display. Null when that fails: `LastError` says why.
    static std::unique_ptr<GlContext> Create(WindowHandle window, PixelSize size);
    static std::string LastError();

    GlContext(const GlContext&) = delete;
    GlContext& operator=(const GlContext&) = delete;
    ~GlContext();

    /// Cheap when the context is current already.
    bool MakeCurrent();
    bool SwapBuffers();

    /// Draws into a pbuffer of this size until `EndPbuffer`, with the same display lists, textures and settings.
    bool BeginPbuffer(PixelSize size);
    void EndPbuffer();

private:
    GlContext() = default;
    void* MakePbuffer(PixelSize size) const;

    // EGL's handles, whose header stays out of this one.
    void* display_ = nullptr;
    void* config_ = nullptr;
    void* context_ = nullptr;
    void* surface_ = nullptr;
    void* pbuffer_ = nullptr;
};

}  // namespace tsrn
