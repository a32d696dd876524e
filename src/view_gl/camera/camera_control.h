#pragma once

#include <chrono>
#include <functional>

#include "core/state_facet.h"
#include "core/vector.h"
#include "platform/screen_types.h"
#include "platform/timer.h"

namespace tsrn {

enum class ViewPreset { Front, Back, Right, Left, Top, Bottom };
enum class Zoom { In = 0, Out = 1, ResetDistance = 2, ResetAll = 3 };
enum class ScreenAxis { Horizontal, Vertical };

/// Moving the current camera, for both views. Each command redraws, and does nothing unless the camera may move.
class CameraControl : public StateFacet<CameraControl> {
public:
    static constexpr int kCoarsestZoomLevel = 5;

    int zoomLevel = kCoarsestZoomLevel;  ///< From 0; it chooses the size of a zoom step.
    float fieldOfViewStep = 0.1F;        ///< Degrees for each move of a drag that changes the field of view.

    /// There is a model, and the view is set up for it.
    bool IsViewUsable() const;
    /// It also has something visible.
    bool IsModelVisible() const;
    /// The view is usable, and the mouse is not picking mesh locations.
    bool CameraMayMove() const;

    void ViewFrom(ViewPreset preset);
    void ToggleViewType();
    bool SetCameraViewPoint(const Vec3& point);
    /// Brings the model's centre to the middle of the view along one axis.
    void CenterView(ScreenAxis axis);
    /// Makes what lies under a pixel the centre of the view.
    void CenterViewOnPoint(PixelPoint pixel);
    /// Moves the main camera's target by pixels, right and down; the model seems to move the other way.
    void PanCamera(int dx, int dy);
    /// Sets the angles, within the camera's locks and limits.
    void RotateCamera(const Vec3& angles);
    /// Turns on from where the camera stands, by angles about the axes of the view. Does not redraw.
    void TurnCamera(const Vec3& step);
    void ZoomCamera(Zoom zoom);

    /// The share of the initial distance that one zoom step now covers.
    double ZoomStep() const;
    /// Holds a roaming camera within its distance limits. Does not redraw.
    void ClampCameraDistance();
    double ClampCameraAngle(int axis, double angle) const;

    /// Adds `step` to the angles at once, and again after every interval.
    void StartRevolving(const Vec3& step, std::chrono::milliseconds interval);
    /// Turns the camera after every interval as a drag by these pixels would.
    void StartRotateSimulation(int dx, int dy, std::chrono::milliseconds interval);
    void StopViewTimer();
    bool IsViewTimerRunning() const { return viewTimer_.IsRunning(); }
    /// Counts the timer's ticks from 1; 0 when none runs.
    int viewTimerPass() const { return viewTimerPass_; }

private:
    bool MayRecenter() const;
    /// The point of the model, or its centre when there is none; the eye keeps its depth.
    void CenterOnPickedPoint(PixelPoint pixel);
    /// Makes a point the view's centre, or what a roaming camera looks at.
    void LookAt(const Vec3& point);
    void SetCameraAngles(const Vec3& angles);
    void AdaptZoomStep(Zoom zoom);
    void ResetCamera();
    void MoveHomeOnScreen(double right, double down);
    void StartViewTimer(std::chrono::milliseconds interval, std::function<void()> move);
    void TickViewTimer(const std::function<void()>& move);

    Timer viewTimer_;
    int viewTimerPass_ = 0;
};

}  // namespace tsrn
