// The mesh location, and the style that it and the measurement lines each have.
#include "api/call.h"
#include "api/host_values.h"
#include "platform/host_notifier.h"
#include "tsrn/measuring.h"
#include "view_gl/measuring/line_of_sight.h"
#include "view_gl/measuring/mesh_location.h"

namespace tsrn::api {
namespace {

using StyleField = MeasureStyle LastingModelData::*;
// These member pointers choose which of the two styles a setter changes, so each group of settings
// is written once and exported twice.
constexpr StyleField kOfLocation = &LastingModelData::meshLocationStyle;
constexpr StyleField kOfLines = &LastingModelData::measureLineStyle;

// The sign is dropped, so -2.5 is stored as 2.5.
float PixelWidth(float width) {
    return DoubleToFloat(std::abs(SanitizeDouble(width)));
}

// Changes one of the two styles and then redraws. The result is 1 once the body has run.
template <class Change>
int ChangeStyle(StyleField field, Change change) {
    return Call(0, [&](TTsrnBase& state) {
        change(state.model().*field);
        state.UpdateView();
        return 1;
    });
}

int SetLineStyle(StyleField field, const float* lineColor, const float* startColor, const float* endColor,
                 float lineWidth, float pointSize, int depthTest, int showPoints) {
    // If a colour is missing, the && stops before ChangeStyle, so the style stays as it was and
    // the result is 0. The colours are thus known to be present inside the lambda.
    return AllGiven(lineColor, startColor, endColor) && ChangeStyle(field, [&](MeasureStyle& style) {
               style.lineColor = LoadColor(lineColor);
               style.startColor = LoadColor(startColor);
               style.endColor = LoadColor(endColor);
               style.lineWidth = PixelWidth(lineWidth);
               style.endPointSize = PixelWidth(pointSize);
               style.depthTest = depthTest != 0;
               style.showEndPoints = showPoints != 0;
           });
}

// Needs only the colour pointer. The distance is stored without its sign, and show becomes a plain
// flag, so 5 counts the same as 1.
int SetObstructionStyle(StyleField field, const float* color, float pointSize, int show, double distance) {
    return color && ChangeStyle(field, [&](MeasureStyle& style) {
               style.obstructionColor = LoadColor(color);
               style.obstructionPointSize = PixelWidth(pointSize);
               style.showObstructionPoint = show != 0;
               style.obstructionDistance = std::abs(SanitizeDouble(distance));
           });
}

// Sets the observer's line and point together; a missing colour for either one leaves both
// unchanged.
int SetObserverStyle(StyleField field, const float* lineColor, const float* pointColor, float lineWidth,
                     float pointSize, int showLine, int showPoint) {
    return AllGiven(lineColor, pointColor) && ChangeStyle(field, [&](MeasureStyle& style) {
               style.observerLineColor = LoadColor(lineColor);
               style.observerPointColor = LoadColor(pointColor);
               style.observerLineWidth = PixelWidth(lineWidth);
               style.observerPointSize = PixelWidth(pointSize);
               style.showObserverLine = showLine != 0;
               style.showObserverPoint = showPoint != 0;
           });
}

}  // namespace
}  // namespace tsrn::api

using namespace tsrn;
using namespace tsrn::api;

int Tsrn_Init_Mesh_Location(uintptr_t window, int message) {
    constexpr int kFirstHostMessage = 1024;
    // A zero window or a message number below 1024 is refused, and the window and message stored
    // before stay in use: 1023 gives 0, 1024 is accepted.
    if (window == 0 || message < kFirstHostMessage) return 0;
    return Call(0, [&](TTsrnBase& state) {
        state.hostNotifier().window = window;
        state.hostNotifier().message = message;
        return 1;
    });
}

// Copies one stored point of the mesh location to the host: its state, its position in the host's
// axis order and its pixel. It only reads what earlier calls have stored and does no picking
// itself.
int Tsrn_Get_Mesh_Location(int which, int* pointState, double* position, int* x, int* y) {
    using Location = tag_MESH_LOCATION;
    // The order is part of the interface, since the host's number is the index: 0 current, 1
    // start, 2 end, 3 obstruction, 4 observer. Adding or moving an entry must keep the
    // TSRN_LOCATION constants in step.
    static constexpr std::array kPoints{&Location::current, &Location::start, &Location::end, &Location::obstruction,
                                        &Location::observer};
    // The range is checked before the number is used as an index. std::ssize gives a signed 5, so
    // the comparison with an int involves no sign conversion.
    if (which < 0 || which >= std::ssize(kPoints) || !AllGiven(pointState, position, x, y)) return 0;
    return Call(0, [&](TTsrnBase& state) {
        const LocationPoint& point = state.model().meshLocation.*kPoints[which];
        // A point that is not set gives 0 and leaves the outputs untouched, so the host must test
        // the result before reading them.
        if (!point.IsSet()) return 0;
        *pointState = static_cast<int>(point.state);
        StorePoint(point.position, state.options.axisOrder, position);
        *x = point.pixel.x;
        *y = point.pixel.y;
        return 1;
    });
}

int Tsrn_Get_Mesh_Location_At_Point(int x, int y, int* pointState, double* position) {
    // The pointers are checked before the pick, because the pick changes the stored location and a
    // refused call should not.
    if (!AllGiven(pointState, position)) return 0;
    // The option is stored as a negative, so it is inverted here: vertex snapping is on unless
    // noVertexSnap is set.
    Call([&](TTsrnBase& state) { PickMeshLocation(state, {x, y}, !state.options.mouse.noVertexSnap); });
    // The answer is read back from the stored last pick. x and y are this function's own copies,
    // so the pixel written to them does not reach the host.
    return Tsrn_Get_Mesh_Location(TSRN_LOCATION_LAST_PICK, pointState, position, &x, &y);
}

int Tsrn_Swap_Ends_Mesh_Location() {
    return Call(0, SwapMeshLocationEnds);
}

int Tsrn_Update_Mesh_Location_ScreenXY() {
    return Call(0, UpdateMeshLocationScreenXY);
}

// Searches for the obstruction first and reads the stored point only if the search gives 1. Any
// other search result is passed on unchanged, and a null pointer gives -1.
int Tsrn_Get_Mesh_Obstruction_Point(double* position, int* x, int* y) {
    if (!AllGiven(position, x, y)) return -1;
    const int found = Call(-1, FindMeshObstruction);
    // Tsrn_Get_Mesh_Location refuses a null state pointer, so a local takes the state, which this
    // export does not report.
    int pointState = 0;
    return found == 1 ? Tsrn_Get_Mesh_Location(TSRN_LOCATION_OBSTRUCTION, &pointState, position, x, y) : found;
}

int Tsrn_Clip_At_Mesh_Obstruction_Point() {
    return Call(0, ClipAtMeshObstruction);
}

// Gives -1 without an offset and 1 once the observer is set. The offset is converted from the
// host's axis order before it is stored.
int Tsrn_Add_Mesh_Location_Observer(const double* offset) {
    if (!offset) return -1;
    return Call(-1, [&](TTsrnBase& state) {
        SetMeshLocationObserver(state, LoadPoint(offset, state.options.axisOrder));
        return 1;
    });
}

int Tsrn_Cancel_Mesh_Location_Observer() {
    return Call(0, [](TTsrnBase& state) {
        // An empty optional removes the observer through the same function that sets it, which
        // keeps it distinct from an observer at offset zero.
        SetMeshLocationObserver(state, std::nullopt);
        return 1;
    });
}

int Tsrn_Set_Mesh_Location_Parameters(const float* lineColor, const float* startColor, const float* endColor,
                                      float lineWidth, float pointSize, int depthTest, int showPoints) {
    return SetLineStyle(kOfLocation, lineColor, startColor, endColor, lineWidth, pointSize, depthTest, showPoints);
}

// Takes the same arguments as the mesh location version but changes the style of the measurement
// lines. The two styles are separate, so setting one leaves the other alone.
int Tsrn_MeasureList_Set_Parameters(const float* lineColor, const float* startColor, const float* endColor,
                                    float lineWidth, float pointSize, int depthTest, int showPoints) {
    return SetLineStyle(kOfLines, lineColor, startColor, endColor, lineWidth, pointSize, depthTest, showPoints);
}

int Tsrn_Set_Mesh_Obstruction_Parameters(const float* color, float pointSize, int show, double distance) {
    return SetObstructionStyle(kOfLocation, color, pointSize, show, distance);
}

// The host gives no distance for measurement lines, so each call also sets the obstruction
// distance in their style to 0.
int Tsrn_MeasureList_Set_Obstruction_Parameters(const float* color, float pointSize, int show) {
    return SetObstructionStyle(kOfLines, color, pointSize, show, 0);
}

int Tsrn_Set_Mesh_Location_Observer_Parameters(const float* lineColor, const float* pointColor, float lineWidth,
                                               float pointSize, int showLine, int showPoint) {
    return SetObserverStyle(kOfLocation, lineColor, pointColor, lineWidth, pointSize, showLine, showPoint);
}

int Tsrn_MeasureList_Set_Observer_Parameters(const float* lineColor, const float* pointColor, float lineWidth,
                                             float pointSize, int showLine, int showPoint) {
    return SetObserverStyle(kOfLines, lineColor, pointColor, lineWidth, pointSize, showLine, showPoint);
}

// Finds where a line given by the host meets the mesh. Gives 1 and the point on a hit; on a miss
// it gives 0 and the point is left as it was.
int Tsrn_Get_Line_Mesh_Intersection_Point(const double* start, const double* end, double minimumDistance,
                                          double* point) {
    if (!AllGiven(start, end, point)) return 0;
    return Call(0, [&](TTsrnBase& state) {
        const AxisOrder order = state.options.axisOrder;
        // Only faces whose layer exists and has its output on can be hit. The layer is tested for
        // null before its output flag is read.
        const std::optional<FaceHit> hit = IntersectLineWithMesh(
            state, LoadPoint(start, order), LoadPoint(end, order), SanitizeDouble(minimumDistance),
            [](const FacePick& face) { return face.record->layer() && face.record->layer()->output; });
        // The hit goes back in the same axis order in which the ends were read, so input and
        // output agree.
        if (hit) StorePoint(hit->point, order, point);
        return hit.has_value();
    });
}
