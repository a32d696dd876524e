#pragma once

#include <string>

#include "core/state_facet.h"

namespace tsrn {

class TMy_Bitmap;

/// The places in `ColorMaps::drawPens` that the software view draws with.
enum DrawPen {
    kPenBevelLayer = 0,  ///< Vertices that can be picked.
    kPenEditLayer = 1,
    kPenDefault = 2,  ///< The picked vertex or edge.
    kPenSelectedVertex = 3,
    kPenEditGrid = 5,
    kPenBevelPreview = 6,
    kPenLine = 7,  ///< The outlines of faces.
    kPenAlignFront = 8,
    kPenAlignBack = 9,
    kPenAlignOther = 10,
    kPenLayerTarget = 14,
    kPenLayerMove = 15,
    kPenLayerOther = 16,
    kPenBoundingBox = 19,
};

/// Making the view ready for a model, which both views, snapshots and writing depend on; and the software view's
/// picture and paint commands.
class SoftView : public StateFacet<SoftView> {
public:
    /// Points the views at the model's main list, unless an edit tool shows its own.
    void ResetSoftView();
    /// Fits the main camera as the model's `viewSetUp` asks, sets `viewReady` and draws.
    void SetUpSoftView();
    /// Clears `viewReady`; with `repaint`, blanks the picture first.
    void ClearSoftViewState(bool repaint);
    /// Draws the same picture anew after the window has changed its size.
    void SoftViewResize();

    /// Blanks the picture of either view.
    void RepaintSoftView();
    /// The picture, 8 bits a pixel with its colour table.
    const TMy_Bitmap& GetSoftViewBitmap();
    /// Saves the view, scaled to that size, in the image format that the path's extension names.
    bool SaveThumbnailImage(const std::string& path, int width, int height);

    /// The host's paint commands. They do nothing for a landscape or while an edit tool is active.
    void DrawWireframe();
    void PaintSolid();
    void PaintShaded();

private:
    void FitCamera(bool fully);
    bool AcceptsPaintCommands() const;
};

}  // namespace tsrn
