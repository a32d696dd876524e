#pragma once

#include <cstdint>
#include <vector>

#include "view_soft/frame.h"

namespace tsrn {

struct FaceColors {
    std::uint8_t fill = 0;
    std::uint8_t outline = 0;
};

/// Draws faces, lines and points so that each pixel keeps what is nearest; of equally near ones, the later.
class DepthCanvas {
public:
    explicit DepthCanvas(const WireCanvas& canvas);

    /// The scan-line paint's face: each edge covers all the columns that it crosses on a row, so outlines are unbroken.
    void ScanFace(const ProjectedFace& face, FaceColors colors);
    /// The depth-buffer paint's face: the outline is the first and last pixel of each row. One that is only a line
    /// on the screen is drawn as its edges in `linePen`.
    void FillFace(const ProjectedFace& face, FaceColors colors, std::uint8_t linePen);

    /// Nothing unless both ends lie before the eye.
    void DrawEdge(const tag_PROJECTED_POINT& a, const tag_PROJECTED_POINT& b, std::uint8_t pen);
    void PlotPoint(const tag_PROJECTED_POINT& point, std::uint8_t pen);

    /// While set, what is drawn also wins against later surfaces at its own depth, as details on a wall must.
    bool drawInFront = false;

private:
    class DepthPlane;

    int LastRow() const { return canvas_.viewport().innerBottom() - 1; }
    void Put(int x, int y, double depth, std::uint8_t pen);
    void PutRun(int first, int last, int y, const DepthPlane& plane, std::uint8_t pen);

    const WireCanvas& canvas_;
    std::vector<double> depths_;
};

}  // namespace tsrn
