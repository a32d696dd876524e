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

    /// False when nobody listens.
    bool Post(const Notification& notification);

private:
    void DeliverOldest();

    std::deque<Notification> waiting_;
    Timer delivery_;
};

}  // namespace tsrn
