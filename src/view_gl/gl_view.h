#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "core/state_facet.h"
#include "platform/screen_types.h"
#include "view_gl/lights.h"
#include "view_gl/picks.h"

namespace tsrn {

class TMy_Bitmap;
struct GlProjection;
struct tag_TEXTURE_DATA;

/// The numbers are those that the host is given.
enum class SnapshotResult { Done = 1, NotRunning = -4, BadArguments = -5, NotDrawn = -6 };

/// The line that the user draws round what is to be picked. It is shown while it has two points or more.
struct Lasso {
    std::vector<PixelPoint> path;
    Rgb8 color;
};

/// The way into the OpenGL view. Every call may be made at any time: without OpenGL, or in the middle of a frame, it
/// does nothing. Pixels count from the top left corner of the view.
class OpenGlView : public StateFacet<OpenGlView> {
public:
    static constexpr int kImageBytesPerPixel = 4;

    ViewLights lights;
    Lasso lasso;
    /// Kept by the view's input. While it is set, landscapes are drawn coarsely and filmstrips stand still.
    bool mouseButtonHeld = false;
    /// A drag that has given the keyboard back also brings the pointer back into the view, which is not to take it.
    bool pointerReturns = false;

    /// Starts OpenGL if the option asks for it, then sets the model's `openGlMode` and shows that view's surface.
    void StartOpenGL();
    /// Draws the model, or the bare background when there is none. A hidden window is left alone, so this costs
    /// nothing on a server. Changes of lights, materials, colours and options need no more than this.
    void RefreshOpenGL();
    void ClearOpenGLView();

    /// The current camera's projection at the size of the view.
    GlProjection OpenGlProjection() const;

    std::optional<LayerPick> PickLayer(PixelPoint pixel);
    /// The nearest face of that layer, whatever other layers lie in front of it.
    std::optional<FacePick> PickFace(tag_LAYER_DATA& layer, PixelPoint pixel);
    /// The index of the measurement line or the billboard.
    std::optional<int> PickOverlay(PickKind kind, PixelPoint pixel);
    void AddLassoPoint(PixelPoint pixel);

    /// Draws the view at any size into `rgba`, bottom row first.
    SnapshotResult RenderSnapshot(PixelSize size, std::span<std::uint8_t> rgba);
    /// The same into a bitmap of 24 bits, at its size.
    bool RenderOglThumbnail(TMy_Bitmap& bitmap);
    /// For each pixel of a part of the view, top row first, the index of the face of `layer` that is seen there within
    /// its record, or -1. Empty when nothing could be drawn.
    std::vector<int> RenderLayerIdImage(tag_LAYER_DATA& layer, PixelRect area);

    /// The sides of textures, in pixels; 0 without OpenGL.
    int GetGpuMaxTextureSize() const;
    int GetMaxTextureSize() const;
    /// Limits them to 2 to the power of `exponent`, or with 0 to what the GPU takes. Returns the limit.
    int SetMaxTextureSize(int exponent);

    /// What is freed is made again when it is next drawn.
    void FreeLayerDisplayLists(const tag_LAYER_DATA& layer);
    void FreeOpenGLTexture(const tag_TEXTURE_DATA& texture);
    void FreeAllDisplayLists();
    void ReloadFilmstripTextures();
    /// Looks again for a background or stage image that could not be loaded.
    void RetrySceneryImages();
};

}  // namespace tsrn
