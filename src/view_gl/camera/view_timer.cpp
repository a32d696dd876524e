// The one timer that turns the camera by itself.
#include "core/state.h"

namespace tsrn {

void CameraControl::StartRevolving(const Vec3& step, std::chrono::milliseconds interval) {
    if (!IsModelVisible()) return;
    // Adding to the angles of the moment, not to those at the start, keeps whatever else turns the
    // camera in between.
    const auto revolve = [this, step] { RotateCamera(model().currentCamera().angles + step); };
    StartViewTimer(interval, revolve);
    TickViewTimer(revolve);
}

void CameraControl::StartRotateSimulation(int dx, int dy, std::chrono::milliseconds interval) {
    if (!IsModelVisible()) return;
    StartViewTimer(interval, [this, dx, dy] {
        if (model().tools.IsEditingInPlane()) return;
        const double degreesPerPixel = model().currentCamera().rotateStep;
        // Vertical pixels turn about x and horizontal ones about z: at 0.5 degrees per pixel, 10
        // pixels across give 5 degrees.
        TurnCamera({degreesPerPixel * dy, 0, degreesPerPixel * dx});
        state().UpdateView();
    });
}

void CameraControl::StopViewTimer() {
    viewTimer_.Stop();
    viewTimerPass_ = 0;
    state().ClearStatusText();
}

void CameraControl::StartViewTimer(std::chrono::milliseconds interval, std::function<void()> move) {
    viewTimerPass_ = 1;
    viewTimer_.Start(interval, [this, move = std::move(move)] { TickViewTimer(move); });
}

void CameraControl::TickViewTimer(const std::function<void()>& move) {
    constexpr int kMostCountedPasses = 1'000'000;
    // Without a visible model the timer ends, but while the mouse picks mesh locations it only
    // skips ticks.
    if (!IsModelVisible()) return StopViewTimer();
    if (!CameraMayMove()) return;
    move();
    // Once past the limit the count drops to 0 and stays there, while the camera goes on turning.
    if (viewTimerPass_ != 0 && ++viewTimerPass_ > kMostCountedPasses) viewTimerPass_ = 0;
}

}  // namespace tsrn
