// What the user measures on the model, and the lines and pictures with which the host annotates it.
#pragma once

#include <cstddef>
#include <memory>
#include <string>

#include "core/vector.h"
#include "platform/screen_types.h"

namespace tsrn {

class TMy_Bitmap;
class tag_DXF_DATA;

inline constexpr std::size_t kMaxMeasureNameLength = 79;

struct LocationPoint {
    /// The numbers are those that the host is given.
    enum class State { Unset = 0, WindowOnly = 1, OnMesh = 2 };

    State state = State::Unset;
    PixelPoint pixel;
    Vec3 position;
    const tag_DXF_DATA* record = nullptr;  ///< With `face`, where it lies. Only ever compared: it may be gone.
    int face = -1;

    bool IsSet() const { return state != State::Unset; }
    bool IsOnMesh() const { return state == State::OnMesh; }
};

/// The line that the user draws between two points of the model.
struct tag_MESH_LOCATION {
    enum class Progress { Idle, Dragging, Finished };

    LocationPoint current;  ///< The last pick.
    LocationPoint start;
    LocationPoint end;
    LocationPoint obstruction;  ///< Where a face first blocks the line of sight.
    LocationPoint observer;     ///< The start, moved by `observerOffset`.
    Progress progress = Progress::Idle;
    bool observerActive = false;
    Vec3 observerOffset;
};

struct MeasureStyle {
    Rgb lineColor;
    Rgb selectedColor;
    Rgb startColor;
    Rgb endColor;
    Rgb obstructionColor;
    Rgb observerLineColor;
    Rgb observerPointColor;
    float lineWidth = 2;
    float observerLineWidth = 2;
    float endPointSize = 4;
    float obstructionPointSize = 4;
    float observerPointSize = 4;
    bool depthTest = true;
    bool showEndPoints = true;
    bool showObstructionPoint = true;
    bool showObserverLine = true;
    bool showObserverPoint = true;
    double obstructionDistance = 0;  ///< Faces nearer to the start than this obstruct nothing.
};

inline constexpr MeasureStyle kMeshLocationStyle{{1, 0, 0}, {0, 1, 0}, {1, 0, 1}, {0, 1, 1},
                                                 {1, 1, 0}, {0, 0, 1}, {0, 1, 0}};
inline constexpr MeasureStyle kMeasureLineStyle{
    {0.616F, 0.094F, 0.067F}, {0, 1, 0},     {0.714F, 0.047F, 0.714F}, {0, 0.616F, 0.616F}, {0.733F, 0.733F, 0},
    {0, 0.502F, 1},           {0, 0.502F, 0}};

/// The host reads its flags back as it gave them, so they are numbers.
struct tag_MEASURE_LINE {
    std::string name;
    int visible = 1;
    int hasObserver = 0;
    int obstructed = 0;
    float width = 1;
    Rgb color;
    Vec3 start;
    Vec3 end;
    Vec3 observerOffset;
    Vec3 obstruction;
    bool selected = false;

    /// Where the line of sight begins.
    Vec3 Viewpoint() const { return hasObserver ? start + observerOffset : start; }
};

/// A picture in the scene, with a leader line from `basePoint` to it.
struct tag_MEASURE_BILLBOARD {
    static constexpr int kAnchorCount = 9;

    std::string name;
    std::shared_ptr<const TMy_Bitmap> image;  ///< Never null in the list. The view keys its texture by it.
    int anchor = 0;                           ///< Which point of the picture lies at `position`.
    bool fixed = false;                       ///< It stands at `angles`; otherwise it faces the viewer.
    int visible = 1;
    int textureReplace = 0;  ///< It is not lit.
    int type = 0;            ///< Kept for the host.
    Rgb leaderColor;
    float leaderWidth = 0;  ///< 0 for no leader.
    double height = 1;      ///< The width follows from the image's shape.
    Vec3 basePoint;
    Vec3 position;
    Vec3 angles;
    bool selected = false;
};

/// Makes `chosen` the only selected one of the lines or billboards; with null, none.
template <class Items>
void SelectOnly(Items& items, const typename Items::value_type* chosen) {
    for (auto& item : items) item.selected = &item == chosen;
}

}  // namespace tsrn
