/*
 * Keeps the running timers in one list and has the event loop woken for the one due first.
 * Starting or stopping a timer schedules that wake-up anew, as does a round of ticks. Each tick
 * goes through RunHandler, which gives it a Task and stops its exceptions.
 */
#include "platform/timer.h"

#include <algorithm>
#include <cstdio>
#include <vector>

#include "platform/task.h"
#include "platform/toolkit.h"

namespace tsrn {
namespace {

/// Never destroyed, since a host may stop the library while the process exits.
std::vector<Timer*>& RunningTimers() {
    static auto& timers = *new std::vector<Timer*>;
    return timers;
}

}  // namespace

void Timer::Start(std::chrono::milliseconds interval, std::function<void()> tick) {
    if (!IsRunning()) RunningTimers().push_back(this);
    interval_ = interval;
    due_ = Clock::now() + interval;
    tick_ = std::move(tick);
    ScheduleWakeUp();
}

void Timer::Stop() {
    if (!IsRunning()) return;
    tick_ = nullptr;
    std::erase(RunningTimers(), this);
    ScheduleWakeUp();
}

void Timer::RunDue() {
    if (IsModalWindowOpen()) return;
    const Clock::time_point start = Clock::now();
    std::vector<Timer*> timers;
    RunHandler([&] { timers = RunningTimers(); });
    for (Timer* timer : timers) {
        // An earlier tick may have destroyed this timer, so the live list is searched before the
        // pointer is followed.
        if (std::ranges::count(RunningTimers(), timer) == 0 || timer->due_ > start) continue;
        timer->due_ = start + timer->interval_;
        // A copy runs, because the tick may replace or clear tick_ while it executes.
        RunHandler([timer] { std::function(timer->tick_)(); });
    }
    ScheduleWakeUp();
}

void Timer::ScheduleWakeUp() {
    using std::chrono::milliseconds;
    if (RunningTimers().empty()) return toolkit::WakeAfter(std::nullopt);
    const Timer* next = std::ranges::min(RunningTimers(), {}, [](const Timer* timer) { return timer->due_; });
    // Rounded up: 0.4 ms cut to 0 would wake the loop too early.
    toolkit::WakeAfter(std::max(std::chrono::ceil<milliseconds>(next->due_ - Clock::now()), milliseconds::zero()));
}

void RunHandler(const std::function<void()>& handler) noexcept {
    const Task task;
    try {
        handler();
    } catch (...) {
        std::fputs("Tsrn: an event could not be handled\n", stderr);
    }
}

}  // namespace tsrn
