/*
 * Draws the stored measurement lines and the line that is being measured with the mouse. Both are
 * brought into the same line structure and go through the same two helpers, one for the segments
 * and one for the end, obstruction and observer points. In a pick, stored lines are drawn as
 * segments alone, in the colour of their index.
 */
#include "view_gl/measuring/measure_drawing.h"
#include "view_gl/measuring/mesh_location.h"

namespace tsrn {
namespace {

/// With `pickColor`, every part has that colour.
void DrawMeasureLine(const GlFrame& frame, const tag_MEASURE_LINE& line, const MeasureStyle& style,
                     const std::optional<Rgb>& pickColor = std::nullopt) {
    const auto draw = [&](const Vec3& from, const Vec3& to, const Rgb& color, float width) {
        DrawLineStrip({from, to}, pickColor.value_or(color), width);
    };
    frame.RankInDepth(DepthRank::Measures);
    const Vec3 viewpoint = line.Viewpoint();
    if (line.hasObserver && style.showObserverLine) {
        draw(line.start, viewpoint, style.observerLineColor, style.observerLineWidth);
    }
    // An obstructed line is drawn in two parts. With the viewpoint at 0, the obstruction at 4 and
    // the end at 10, the part from 4 to 10 has the line's own colour and the part from 0 to 4 the
    // obstruction colour.
    draw(line.obstructed ? line.obstruction : viewpoint, line.end, line.color, line.width);
    if (line.obstructed) draw(viewpoint, line.obstruction, style.obstructionColor, line.width);
}

void DrawMeasureMarkers(const GlFrame& frame, const tag_MEASURE_LINE& line, const MeasureStyle& style, bool withStart,
                        bool withEnd) {
    frame.RankInDepth(DepthRank::Markers);
    if (style.showEndPoints && withStart) DrawPoint(line.start, style.startColor, style.endPointSize);
    if (style.showEndPoints && withEnd) DrawPoint(line.end, style.endColor, style.endPointSize);
    if (style.showObstructionPoint && line.obstructed) {
        DrawPoint(line.obstruction, style.obstructionColor, style.obstructionPointSize);
    }
    if (style.showObserverPoint && line.hasObserver) {
        DrawPoint(line.Viewpoint(), style.observerPointColor, style.observerPointSize);
    }
}

/// A point that is not on the mesh is shown just in front of the eye.
Vec3 ShownPosition(const LocationPoint& point, const GlProjection& view) {
    constexpr double kNearDepth = 0.1;
    return point.IsOnMesh() ? point.position : view.UnProject(view.MiddleOf(point.pixel, kNearDepth));
}

}  // namespace

void DrawMeasureLines(GlFrame& frame) {
    if (!frame.options().showMeasureLines) return;
    const MeasureStyle& style = frame.model().measureLineStyle;
    const GlStateScope scope;
    SetEnabled(GL_DEPTH_TEST, style.depthTest);
    // Each line is a copy, so the selection colour set below does not reach the model. The index
    // rises before the visibility test, so hidden lines keep their numbers.
    for (int index = -1; tag_MEASURE_LINE line : frame.model().measureLines) {
        ++index;
        if (!line.visible) continue;
        if (frame.picking()) {
            DrawMeasureLine(frame, line, style, PickColor(index));
            continue;
        }
        if (line.selected) {
            line.color = frame.options().invertSelectedLine ? InverseColor(line.color) : style.selectedColor;
        }
        DrawMeasureLine(frame, line, style);
        DrawMeasureMarkers(frame, line, style, true, true);
    }
}

void DrawMeshLocation(GlFrame& frame) {
    const tag_MESH_LOCATION& location = frame.model().meshLocation;
    if (frame.state.options.mouse.mode == MouseOptions::Mode::Normal) return;
    const MeasureStyle& style = frame.model().meshLocationStyle;
    tag_MEASURE_LINE line = MeasureLineOf(location);
    line.color = style.lineColor;
    line.width = style.lineWidth;
    // A point off the mesh has only a pixel, so a position for it is made from the current view in
    // each frame.
    line.start = ShownPosition(location.start, frame.projection);
    line.end = ShownPosition(location.end, frame.projection);

    const GlStateScope scope;
    SetEnabled(GL_DEPTH_TEST, style.depthTest);
    // A click without a drag leaves both ends on one pixel, which gives no line to show.
    const bool whole = location.start.IsSet() && location.end.IsSet() && location.start.pixel != location.end.pixel;
    if (whole) DrawMeasureLine(frame, line, style);
    // Without a whole line, a set end is marked only while it is off the mesh. The start is also
    // marked whenever there is an observer, as the observer's line leads to it.
    const auto marked = [&](const LocationPoint& end) { return whole || (end.IsSet() && !end.IsOnMesh()); };
    DrawMeasureMarkers(frame, line, style, marked(location.start) || line.hasObserver, marked(location.end));
}

}  // namespace tsrn
