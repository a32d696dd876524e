#pragma once

#include <chrono>
#include <functional>

namespace tsrn {

/// Calls a function again and again from the event loop: the host's own, or `PumpEvents`. Needs no display.
/// No timer ticks while a modal window waits, since whatever opened that is still at work.
class Timer {
public:
    using Clock = std::chrono::steady_clock;

    Timer() = default;
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    ~Timer() { Stop(); }

    /// Replaces what was running. `tick` may stop, restart or destroy any timer, its own included.
    void Start(std::chrono::milliseconds interval, std::function<void()> tick);
    void Stop();
    bool IsRunning() const { return tick_ != nullptr; }

    /// Ticks every timer that is due, once.
    static void RunDue();

private:
    static void ScheduleWakeUp();

    std::chrono::milliseconds interval_{};
    Clock::time_point due_;
    std::function<void()> tick_;
};

/// Runs an event's handler as a `Task`, and so that no exception reaches the event loop, which may be the host's.
void RunHandler(const std::function<void()>& handler) noexcept;

}  // namespace tsrn
