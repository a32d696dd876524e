#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "core/engine.h"
#include "platform/screen_types.h"
#include "view_gl/picks.h"

namespace tsrn {

class GlContext;
struct GlFrame;
struct GlResources;

/// The OpenGL renderer: it owns the context and what lives in it, and gives frames a surface to draw on. Only `Draw`
/// touches the window; snapshots and picks are drawn off screen, so they work while it is hidden or covered. The
/// context is current only during a call.
class TTsrnOGL final : public Engine {
public:
    static constexpr EngineId kId = EngineId::OpenGl;
    using Drawing = std::function<void(GlFrame&)>;

    explicit TTsrnOGL(TTsrnBase& state);
    ~TTsrnOGL() override;

    /// Makes the context, on the view's panel where there is a display, or says why it cannot.
    void CreateContext();
    bool IsRunning() const { return context_ != nullptr; }
    int gpuMaxTextureSize() const { return gpuMaxTextureSize_; }

    /// Whether a frame may begin: OpenGL draws the model, painting is not suspended and no frame is under way.
    bool CanDraw() const;

    /// Draws into the window, if that is shown, and swaps.
    void Draw(const Drawing& drawing);

    /// Draws a view of `size` off screen, and keeps only `area` of it: `drawing` reads that back from (0, 0).
    /// False when there was no frame.
    bool DrawOffScreen(PixelSize size, PixelRect area, PickKind pick, const Drawing& drawing);

    /// Null without a context.
    const GlResources* resources() const { return resources_.get(); }
    /// Runs `change` with the context current, so that it can free things; not at all without one.
    void ChangeResources(const std::function<void(GlResources&)>& change);

private:
    bool MakeCurrent(std::string_view purpose);
    /// Comes before the context is made current, since it may ask the user for a missing file.
    void CatchUpOnTextures();
    void RunFrame(PixelSize size, PixelRect area, PickKind pick, const Drawing& drawing);
    void ReportGLError();
    void ShowMessage(std::string_view text, std::string_view caption);

    std::unique_ptr<GlContext> context_;
    std::unique_ptr<GlResources> resources_;
    int gpuMaxTextureSize_ = 0;
    bool drawing_ = false;
};

}  // namespace tsrn
