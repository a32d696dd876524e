#include "platform/host_notifier.h"

namespace tsrn {

bool HostNotifier::Post(const Notification& notification) {
    if (!listener) return false;
    waiting_.push_back(notification);
    delivery_.Start({}, [this] { DeliverOldest(); });
    return true;
}

void HostNotifier::DeliverOldest() {
    const Notification notification = waiting_.front();
    waiting_.pop_front();
    if (waiting_.empty()) delivery_.Stop();
    // The host may stop the library, and so destroy this object, while it is being called.
    if (const auto notify = listener) notify(notification);
}

}  // namespace tsrn
