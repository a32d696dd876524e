/*
 * Draws grids, axes and vertex markers straight onto the frame's canvas, in pens that index
 * whichever palette the frame began with. The stage grid, the tripod and the markers go through
 * the frame's own projection, while the corner axes build a separate one that follows only the
 * camera's rotation. The edit grid is laid out in pixels from its projected origin. Later marks
 * cover earlier ones, so the order of the calls decides what stays visible.
 */
#include "view_soft/overlays.h"

#include "core/matrix.h"
#include "core/state.h"
#include "view_soft/axis_figure.h"
#include "view_soft/stage_layout.h"

namespace tsrn {
namespace {

constexpr std::uint8_t kAxesPen = 1;

/// The places in 0..`end` - 1 that lie a whole number of `spacing` from `origin`.
std::vector<int> GridLines(int origin, double spacing, int end) {
    // For an origin of 25, a spacing of 10 and an end of 50, the first step is ceil(-2.5) = -2,
    // which gives 5, 15, 25, 35 and 45. The spacing must be above 0 or the loop would not end;
    // DrawEditGrid sees to that before it calls.
    std::vector<int> places;
    for (double step = std::ceil(-origin / spacing); origin + step * spacing < end; ++step) {
        places.push_back(FloorToInt(origin + step * spacing));
    }
    return places;
}

void MarkVertices(const Frame& frame, const tag_DXF_DATA& record) {
    if (!IsShown(record)) return;
    for (const tag_FVECTOR& vertex : record.vertices) {
        frame.canvas.PutMarker(vertex.position, frame.state.drawPens[kPenBevelLayer]);
    }
}

}  // namespace

void DrawStageGrid(const Frame& frame) {
    constexpr std::uint8_t kStagePen = 7;
    if (!frame.state.options.stage.show || frame.state.model().hasLandscape) return;
    const StageLayout stage = MakeStage(frame.state.options.stage);
    for (int x = stage.left; x <= stage.right; ++x) {
        frame.canvas.DrawSegment(stage.Crossing(x, stage.front), stage.Crossing(x, stage.back), kStagePen);
    }
    for (int y = stage.front; y <= stage.back; ++y) {
        frame.canvas.DrawSegment(stage.Crossing(stage.left, y), stage.Crossing(stage.right, y), kStagePen);
    }
}

void DrawModelAxes(const Frame& frame) {
    const ViewOptions& options = frame.state.options.view;
    if (options.pinnedCenter && options.pinToFixedCenter) DrawAxisTripod(frame, frame.state.fixedViewCentre);
}

void DrawViewAxes(const Frame& frame) {
    constexpr double kDistance = 200;
    constexpr int kMargin = 50;
    if (!frame.state.options.view.showViewAxes) return;
    const Viewport& viewport = frame.canvas.viewport();
    // The fixed distance keeps the figure the same size however far the model's camera stands.
    const Projection projection{
        Mat4Translate({0, kDistance, 0}) * ViewRotation(frame.state.model().currentCamera().angles), viewport};
    const auto inCorner = [&](const Vec3& position) {
        const tag_PROJECTED_POINT point = projection.ProjectVertex(position);
        // Moves the figure from the middle to the corner: with the centre at (200, 150), a point
        // projected there lands at (50, 250).
        return PixelPoint{point.sx - viewport.centreX() + kMargin, point.sy + viewport.centreY() - kMargin};
    };
    for (const AxisSegment& segment : kAxisFigure) {
        frame.canvas.DrawLine(inCorner(segment.from), inCorner(segment.to), kAxesPen);
    }
}

bool ShowsBoundingBox(const TTsrnBase& state) {
    const ToolState& tools = state.model().tools;
    return state.options.view.showBoundingBox && tools.editTool == EditTool::None && !tools.alignMode;
}

void DrawAxisTripod(const Frame& frame, const Vec3& origin) {
    const double scale = TripodScale(frame.state.model().extentsMin, frame.state.model().extentsMax);
    for (const AxisSegment& segment : kAxisFigure) {
        frame.canvas.DrawSegment(origin + segment.from * scale, origin + segment.to * scale, kAxesPen);
    }
}

void DrawEditGrid(const Frame& frame, const EditGrid& grid) {
    constexpr double kClosestMarks = 10;
    const double spacing = grid.step / frame.state.UnitsPerPixel();
    // A step of 5 at 0.25 units a pixel stands 20 pixels apart and is drawn. This test must
    // precede GridLines, which would loop over far too many places for a tiny spacing.
    if (IsNanOrInfinite(spacing) || spacing < kClosestMarks) return;
    const WireCanvas& canvas = frame.canvas;
    const std::uint8_t pen = frame.state.drawPens[kPenEditGrid];
    const tag_PROJECTED_POINT origin = canvas.projection().ProjectPoint(grid.origin);
    const std::vector<int> columns = GridLines(origin.sx, spacing, canvas.viewport().right());
    for (const int y : GridLines(origin.sy, spacing, canvas.viewport().bottom())) {
        for (const int x : columns) {
            // Each mark is a plus sign, three pixels wide and three high.
            for (const int arm : {-1, 0, 1}) {
                canvas.PutPixel(x + arm, y, pen);
                canvas.PutPixel(x, y + arm, pen);
            }
        }
    }
}

void DrawEditVertexMarkers(const Frame& frame, const EditDisplay& edit) {
    const tag_OBJECT_DATA& model = frame.state.model();
    for (const tag_DXF_DATA& record : *model.displayDataList) {
        // The records are told apart by address, so `editRecord` must point into the displayed
        // list. A record on the edit layer is marked even if it is the edited one.
        if (record.layer() == model.tools.editLayer || (edit.markOtherRecords && &record != edit.editRecord)) {
            MarkVertices(frame, record);
        }
    }
    const auto& pens = frame.state.drawPens;
    // These come after the records' own markers so that they show on top where vertices coincide.
    for (const Vec3& vertex : edit.selectedVertices) frame.canvas.PutMarker(vertex, pens[kPenSelectedVertex]);
    if (edit.pickedVertex) frame.canvas.PutMarker(*edit.pickedVertex, pens[kPenDefault]);
    if (edit.snapPoint) frame.canvas.PutMarker(*edit.snapPoint, pens[kPenSelectedVertex]);
}

}  // namespace tsrn
