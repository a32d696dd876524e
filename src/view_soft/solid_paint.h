#pragma once

#include "view_soft/color_ramps.h"
#include "view_soft/depth_canvas.h"
#include "view_soft/frame.h"

namespace tsrn {

/// Chooses the palette of a solid paint, and the entries of it that things are drawn in.
class SolidColors {
public:
    SolidColors(const TTsrnBase& state, bool shaded);

    const ShadePalette& palette() const { return palette_; }
    FaceColors OfFace(const tag_DXF_DATA& record, const ProjectedFace& face, bool facesViewer) const;
    /// For lines and points.
    std::uint8_t OfLines(std::uint8_t pen) const;

private:
    enum class Scheme { ToolPens, Ramps, Greys };

    std::uint8_t ToolPen(const tag_DXF_DATA& record, bool facesViewer) const;

    const TTsrnBase& state_;
    Scheme scheme_;
    ColorRamps ramps_;
    ShadePalette palette_;
};

/// Draws the displayed records with hidden surfaces removed, and the overlays that are switched on.
void DrawSolid(const Frame& frame, const SolidColors& colors);

}  // namespace tsrn
