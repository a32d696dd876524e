#pragma once

#include <cstdint>
#include <deque>
#include <functional>

#include "platform/desktop.h"
#include "platform/timer.h"

namespace tsrn {

struct Notification {
    WindowHandle window = 0;
    int message = 0;
    int event = 0;
    int detail = 0;
};

/// Hands notifications to the host from the event loop, never from inside a call or a handler of the library, so the
/// host may do anything in answer.
class HostNotifier {
public:
    std::function<void(const Notification&)> listener;

    /// What the host wants the view's notifications addressed with; without a window there are none.
    WindowHandle window = 0;
    int message = 0;

    /// False when nobody listens.
    bool Post(const Notification& notification);
    /// Posts an event of the view, if the host has asked for them; false when it has, but does not listen.
    bool PostViewEvent(int event) { return window == 0 || Post({window, message, event, 1}); }

private:
    void DeliverOldest();

    std::deque<Notification> waiting_;
    Timer delivery_;
};

}  // namespace tsrn
